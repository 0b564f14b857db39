interface EngineUserNames {
  fullName?: string | undefined;
  email?: string | undefined;
}

/** How the sidebar names the signed-in user; `fallback` and `local` are texts of the interface. */
export function accountName(user: EngineUserNames | null, fallback: string, local: string) {
  const name = user?.fullName || user?.email || fallback;
  const differs = (text: string | undefined) => !!text?.trim() && text.trim() !== name.trim();
  const subtitle = user ? [user.email, local].find(differs) : undefined;
  return { name, subtitle, initial: (name.trim()[0] ?? 'U').toUpperCase() };
}
