/** The one workspace that is always there. */
export const LOCAL_WORKSPACE_ID = 'local';

/** A remote workspace takes no writes unless the user has said so. */
export function isWorkspaceReadOnly(workspace: { type: string; readOnly?: boolean | undefined }): boolean {
  return workspace.type === 'remote' && workspace.readOnly !== false;
}

export function isProxyActive(proxy: { kind: string; enabled?: boolean | undefined } | null | undefined): boolean {
  return !!proxy && proxy.kind !== 'none' && proxy.enabled !== false;
}
