import { monthBefore } from '#common/period.ts';
import type { RulesetAccount } from '#page/api/AllocationService.ts';
import { BillsService } from '#page/api/BillsService.ts';
import { qk } from '#page/api/queryKeys.ts';
import { requireQuerySuccess } from '#page/api/requireQuerySuccess.ts';
import { useCurrentMonth } from '#page/components/useToday.ts';

export interface ResourceMonthCounts {
  month: string;
  total: number;
  assigned: number;
  unitCounts: Record<string, number>;
}

export const resScope = (page: number, pageSize: number, query = '') => ({
  paginator: { page, pageSize },
  sort: { column: '', desc: true },
  globalFilter: { query },
  columnFilters: '',
});

/** The month whose resources stand for all: the last one that is complete. */
export const useLatestResourceMonth = () => monthBefore(useCurrentMonth());

/** How many of an account's resources a month has, and how many of them have a cost centre. */
export async function resourceMonth(
  accountId: string,
  rbacAccessId: string,
  { domainId, rulesetId }: { domainId: string; rulesetId: string },
  month: string,
  mappingMonth = 'default',
): Promise<ResourceMonthCounts> {
  const answer = await BillsService.listResourceBillSimple(
    accountId,
    {
      domainId,
      rulesetId,
      unitId: 'ALL',
      timestamp: month,
      mappingMonth,
      granularity: 'monthly',
      toCurrency: '',
      includes: { dimensions: [] },
      scope: resScope(1, 1),
    },
    rbacAccessId || undefined,
  );
  const { total, assigned, unitCounts } = requireQuerySuccess(answer).data ?? {};
  return { month, total: total ?? 0, assigned: assigned ?? 0, unitCounts: unitCounts ?? {} };
}

/** Whoever asks for the same counts shares their answer. */
export const resourceCountsKey = (
  { domainId, rulesetId }: { domainId: string; rulesetId: string },
  { accountId, rbacAccessId }: RulesetAccount,
  month: string,
  mappingMonth = 'default',
) =>
  [
    ...qk.allocation.ruleset(domainId, rulesetId),
    'resources',
    accountId,
    rbacAccessId,
    'month',
    month,
    mappingMonth,
  ] as const;
