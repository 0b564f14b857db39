import { AccountService } from '#page/api/AccountService.ts';

/** What of an account's bills a sync leaves out. */
export const readSkipped = async (accountId: string) =>
  (await AccountService.getSkipBillDims(accountId)).data?.includes?.dimensions ?? [];
