import { AccountService } from './AccountService.ts';
import { qk } from './queryKeys.ts';
import { requireQuerySuccess } from './requireQuerySuccess.ts';
import { useRead } from './useRead.ts';

/** One cloud account's record. The frame of its bill and the view within ask for it shortly after each other, once. */
export const useProvAccount = (accountId: string, rbacAccessId?: string) =>
  useRead(
    {
      queryKey: qk.bills.account(accountId, rbacAccessId),
      queryFn: async () => requireQuerySuccess(await AccountService.getProvAccount(accountId, rbacAccessId)),
      staleTime: 10_000,
    },
    accountId !== '',
  );
