/*
 * Reads an account's bills through `useRead`, with key and request taken from shared options.
 */
import { billDataOptions } from './billQueries.ts';
import { useRead } from './useRead.ts';
import type { BillQuery } from '#common/billRequests.ts';

/** An account's bills of one period. */
export function useABillData(accountId: string, req: BillQuery, rbacAccessId?: string, enabled = true) {
  // Without an account id, `enabled` has no effect.
  return useRead(billDataOptions(accountId, req, rbacAccessId), enabled && accountId !== '');
}
