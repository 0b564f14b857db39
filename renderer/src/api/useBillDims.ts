import type { TimePeriod } from '#common/billRecords.ts';
import type { GroupDimension } from './accountBillCalls.ts';
import { BillsService } from './BillsService.ts';
import { qk } from './queryKeys.ts';
import { requireQuerySuccess } from './requireQuerySuccess.ts';
import { useRead } from './useRead.ts';

interface DimsScope {
  /** Absent: every month with data. */
  timePeriod?: TimePeriod | undefined;
  rbacAccessId?: string | undefined;
}

/** The engine may list the whole among a dimension's values. */
const withoutWhole = ({ groups, ...dimension }: GroupDimension): GroupDimension => ({
  ...dimension,
  ...(groups && { groups: groups.filter(({ key }) => key !== 'total') }),
});

/** What an account's bill can be told apart by, whatever a view filters by. */
export function billDimsOptions(accountId: string, { timePeriod, rbacAccessId }: DimsScope = {}) {
  const request = { ...(timePeriod && { timePeriod }), includes: { dimensions: [] } };
  return {
    queryKey: qk.bills.dims(accountId, timePeriod?.start ?? '', timePeriod?.end ?? '', rbacAccessId),
    queryFn: async () => {
      const answer = requireQuerySuccess(await BillsService.listABillDims(accountId, request, rbacAccessId));
      return (answer.data?.groupDimList ?? []).map(withoutWhole);
    },
  };
}

export const useBillDims = (accountId: string, { enabled = true, ...scope }: DimsScope & { enabled?: boolean } = {}) =>
  useRead(billDimsOptions(accountId, scope), enabled && accountId !== '');
