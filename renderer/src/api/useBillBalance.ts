import { BillsService } from './BillsService.ts';
import { qk } from './queryKeys.ts';
import { useAsyncData } from './useAsyncData.ts';

export const useBillBalance = (accountId: string, currency: string, rbacAccessId?: string) =>
  useAsyncData(
    () => BillsService.getABillBalance(accountId, currency, rbacAccessId),
    [accountId, currency, rbacAccessId],
    { name: qk.bills.balance(), enabled: accountId !== '' },
  );
