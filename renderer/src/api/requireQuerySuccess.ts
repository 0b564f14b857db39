/** Hands an answer on, or throws when it is an envelope that tells of a failure. */
export function requireQuerySuccess<T>(value: T): T {
  const envelope = value as { code?: unknown; error?: { message?: string } | null } | null | undefined;
  const code = typeof envelope === 'object' ? envelope?.code : undefined;
  if (typeof code === 'number' && code !== 0) throw new Error(envelope?.error?.message ?? String(code));
  return value;
}
