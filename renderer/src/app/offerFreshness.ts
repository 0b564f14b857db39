import type { OfferSyncStatus } from '#page/api/OfferService.ts';

/** From this age on data counts as old. */
const DAY = 24 * 3600 * 1000;

export interface StaleOfferData {
  kind: 'builtin' | 'cache';
  at: string;
}

/** The oldest data that is a day old or older; an engine with a source of its own looks after it itself. */
export function staleData(status: OfferSyncStatus | null, now = Date.now()): StaleOfferData | null {
  if (status?.source !== 'public') return null;
  const old = (status.items ?? []).flatMap(({ source: kind, dataAt: at }) =>
    (kind === 'builtin' || kind === 'cache') && Date.parse(at) <= now - DAY ? [{ kind, at } as const] : [],
  );
  return old.toSorted((a, b) => Date.parse(a.at) - Date.parse(b.at))[0] ?? null;
}

export const isOfferFresh = (status: OfferSyncStatus | null) => status !== null && !status.syncing;
