import { BillsService } from './BillsService.ts';
import { qk } from './queryKeys.ts';
import { useAsyncData } from './useAsyncData.ts';

/** How an account's bill of a month stands, and in which currency it was made out. */
export const useBillStatus = (accountId: string, month: string, rbacAccessId?: string, enabled = true) =>
  useAsyncData(() => BillsService.getABillsStatus(accountId, month, rbacAccessId), [accountId, month, rbacAccessId], {
    name: qk.bills.status(),
    enabled: enabled && accountId !== '',
  });
