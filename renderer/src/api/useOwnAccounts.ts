import { AccountService } from './AccountService.ts';
import { qk } from './queryKeys.ts';
import { useAsyncData } from './useAsyncData.ts';

/** The user's own cloud accounts. */
export const useOwnAccounts = () =>
  useAsyncData(() => AccountService.listProvAccounts(), [], { name: qk.accounts.list() });
