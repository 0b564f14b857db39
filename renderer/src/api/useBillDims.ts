import type { TimePeriod } from '#common/billRecords.ts';
import { BillsService } from './BillsService.ts';
import { qk } from './queryKeys.ts';
import { requireQuerySuccess } from './requireQuerySuccess.ts';
import { useRead } from './useRead.ts';

interface DimsScope {
  /** Absent: every month with data. */
  timePeriod?: TimePeriod | undefined;
  rbacAccessId?: string | undefined;
}

/** What an account's bill can be told apart by, whatever a view filters by. */
export function billDimsOptions(accountId: string, { timePeriod, rbacAccessId }: DimsScope = {}) {
  const request = { ...(timePeriod && { timePeriod }), includes: { dimensions: [] } };
  return {
    queryKey: qk.bills.dims(accountId, timePeriod?.start ?? '', timePeriod?.end ?? '', rbacAccessId),
    queryFn: async () =>
      requireQuerySuccess(await BillsService.listABillDims(accountId, request, rbacAccessId)).data?.groupDimList ?? [],
  };
}

export const useBillDims = (accountId: string, { enabled = true, ...scope }: DimsScope & { enabled?: boolean } = {}) =>
  useRead(billDimsOptions(accountId, scope), enabled && accountId !== '');
