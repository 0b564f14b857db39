import type { ApiEnvelope } from '#page/api/apiRequest.ts';

/** Throws unless a write was confirmed; with the engine's reason, if it gave one. */
export function requireDone(answer: ApiEnvelope): void {
  if (answer.code !== 0) throw new Error(answer.error?.message ?? '');
}
