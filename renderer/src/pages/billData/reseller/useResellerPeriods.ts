import { qk } from '#page/api/queryKeys.ts';
import { ResellerService } from '#page/api/ResellerService.ts';
import { useAsyncData } from '#page/api/useAsyncData.ts';

export const useResellerPeriods = (accountId: string) =>
  useAsyncData(async () => (await ResellerService.listResellers(accountId)).data?.resellerList ?? [], [accountId], {
    name: qk.reseller.list(),
    enabled: accountId !== '',
  });
