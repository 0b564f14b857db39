interface AccountTexts {
  /** The interface's words for a user without a name, and for the local workspace. */
  unnamed: string;
  local: string;
}

interface EngineUserNames {
  fullName?: string | undefined;
  email?: string | undefined;
}

/** How the sidebar names who works here: the workspace's user, or outside one the machine's. */
export function accountName(user: EngineUserNames | null, identity: string, texts: AccountTexts) {
  const name = (user ? user.fullName || user.email : identity) || texts.unnamed;
  // The machine's own name is only shown for its own user.
  const details = user?.email && user.email !== identity ? [user.email] : [identity, texts.local];
  const subtitle = user && details.find(text => text.trim() && text.trim() !== name.trim());
  return { name, subtitle: subtitle ?? '', initial: (name.trim()[0] ?? 'U').toUpperCase() };
}
