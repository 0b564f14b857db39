import type { List } from '#common/billRecords.ts';
import { query, read } from './engineCalls.ts';

export interface OfferSyncItem {
  /** "builtin", "cache", or where else the data in use comes from. */
  source: string;
  dataAt: string;
  /** False when its last sync failed. */
  ok: boolean;
}

/** How fresh the catalogue of regions, products and prices is. */
export interface OfferSyncStatus {
  source: string;
  syncing: boolean;
  items?: List<OfferSyncItem>;
}

export const OfferService = {
  getSyncStatus: async () => (await read<OfferSyncStatus>('/v1/qan/offer/sync-status')).data,
  syncNow: async () => (await query<OfferSyncStatus>('/v1/qan/offer/sync', undefined)).data,
};
