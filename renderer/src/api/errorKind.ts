import { ApiError, RemoteReadOnlyError } from './apiRequest.ts';

export type ErrorKind = 'forbidden' | 'not-found' | 'error';

function statusOf(error: unknown): unknown {
  if (typeof error !== 'object' || error === null) return undefined;
  const { status, response } = error as { status?: unknown; response?: { status?: unknown } | null };
  return status ?? response?.status;
}

/** The host answered in place of the engine, which it couldn't reach. */
export const isOutOfReach = (error: unknown): boolean => statusOf(error) === 503;

/** The engine, or what stands before it, has had too many calls for the moment. */
export const isTooMuch = (error: unknown): boolean => statusOf(error) === 429;

/** It was deleted, or the user may no longer see it: to ask again is no use. */
export const isGone = (error: unknown): boolean => errorKind(error) !== 'error';

/** The engine doesn't know the call: it is an older one, or has only just begun to start. */
const isUnknownCall = (error: unknown) => error instanceof ApiError && error.isForeign && error.status === 404;

/** The engine couldn't be asked, had too much to do, or the session has ended: the same may work later. */
export const mayWorkLater = (error: unknown): boolean =>
  isUnknownCall(error) || [401, 408, 429, 502, 503, 504].includes(statusOf(error) as number);

/** Which state panel tells of a failed read. */
export function errorKind(error: unknown): ErrorKind {
  if (error instanceof ApiError && error.isForeign) return 'error';
  switch (statusOf(error)) {
    case 403:
      return 'forbidden';
    case 404:
      return 'not-found';
    default:
      return 'error';
  }
}

/** Whether a request was understood and not done, in place of failing or finding the engine out of reach. */
export function isRefusal(error: unknown): boolean {
  if (error instanceof RemoteReadOnlyError) return true;
  const status = statusOf(error);
  return typeof status === 'number' && status < 500;
}
