import { AccountService } from './AccountService.ts';
import { qk } from './queryKeys.ts';
import { requireQuerySuccess } from './requireQuerySuccess.ts';
import { useRead } from './useRead.ts';

/** One cloud account's record. */
export const useProvAccount = (accountId: string, rbacAccessId?: string) =>
  useRead(
    {
      queryKey: qk.bills.account(accountId, rbacAccessId),
      queryFn: async () => requireQuerySuccess(await AccountService.getProvAccount(accountId, rbacAccessId)),
    },
    accountId !== '',
  );
