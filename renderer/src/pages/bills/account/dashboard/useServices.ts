import { BillsService } from '#page/api/BillsService.ts';
import { qk } from '#page/api/queryKeys.ts';
import { useAsyncData } from '#page/api/useAsyncData.ts';

/** The services that an account used from one day to another. */
export function useServices(accountId: string, start: string, end: string) {
  const { data, ...read } = useAsyncData(
    () => BillsService.listABillDims(accountId, { timePeriod: { start, end }, includes: { dimensions: [] } }),
    [accountId, start, end],
    { queryKey: qk.bills.dims(accountId, start, end), enabled: accountId !== '' },
  );
  return { ...read, services: data?.data?.groupDimList?.find(({ groupBy }) => groupBy === 'service')?.groups ?? [] };
}
