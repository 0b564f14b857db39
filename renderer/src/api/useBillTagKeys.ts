import { BillsService } from './BillsService.ts';
import { qk } from './queryKeys.ts';
import { useAsyncData } from './useAsyncData.ts';

/** The tag keys that an account's bill has from one month to another, YYYY-MM. */
export const useBillTagKeys = (accountId: string, start: string, end: string, rbacAccessId?: string, enabled = true) =>
  useAsyncData(
    async () => (await BillsService.listABillTagKeys(accountId, start, end, rbacAccessId)).data?.keys ?? [],
    [accountId, start, end, rbacAccessId],
    { name: qk.bills.tagKeys(), enabled: enabled && accountId !== '' },
  );
