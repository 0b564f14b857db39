/** Begins the keys under which the page knows who is signed in to a workspace. */
export const workspaceMetaKey = (id: string) => ['workspaces', 'meta', id];
