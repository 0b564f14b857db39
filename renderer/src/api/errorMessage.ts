/** The text of anything that was thrown, if it has one. */
export function errorMessage(error: unknown): string | undefined {
  if (typeof error === 'string') return error.trim() ? error : undefined;
  const message = (error as { message?: unknown } | null | undefined)?.message;
  return typeof message === 'string' ? message : undefined;
}
