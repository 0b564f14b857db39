import { AccountService } from '#page/api/AccountService.ts';
import { qk } from '#page/api/queryKeys.ts';
import { SharingService } from '#page/api/SharingService.ts';
import { useAsyncData } from '#page/api/useAsyncData.ts';

// The tree and the redirect read the same entries, so one read serves both.

export const useOwnAccounts = () =>
  useAsyncData(() => AccountService.listProvAccounts(), [], { queryKey: qk.accounts.list() });

export const useSharedTargets = () =>
  useAsyncData(() => SharingService.listSharedTargets(), [], { queryKey: qk.sharing.targets() });
