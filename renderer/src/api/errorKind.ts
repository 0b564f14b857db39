export type ErrorKind = 'forbidden' | 'not-found' | 'error';

/** Which state panel tells of a failed read. */
export function errorKind(error: unknown): ErrorKind {
  if (typeof error !== 'object' || error === null) return 'error';
  const { status, response } = error as { status?: unknown; response?: { status?: unknown } | null };
  switch (status ?? response?.status) {
    case 403:
      return 'forbidden';
    case 404:
      return 'not-found';
    default:
      return 'error';
  }
}
