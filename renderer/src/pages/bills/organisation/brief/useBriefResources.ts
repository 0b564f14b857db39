import { resolveDetailUnitId } from '#common/allocationRows.ts';
import type { AllocatedResource, Metric, TimePeriod, UBill, UBillAccount } from '#common/billRecords.ts';
import { acctKey } from '#common/mergeBills.ts';
import { granularityOf } from '#common/segments.ts';
import { askEach } from '#common/askEach.ts';
import { BillsService } from '#page/api/BillsService.ts';
import { useGrant } from '#page/api/GrantContext.tsx';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import type { AllocationSource } from '../AllocationSource.ts';

/** A resource and the account through which it reached the organisation. */
export interface BriefResource extends AllocatedResource {
  owner: UBillAccount;
}

export interface BriefResources {
  /** The dearest few. */
  resources: BriefResource[];
  /** Of all there are. */
  count: number;
}

const TOP = 5;
/** Others wait for the engine, too. */
export const REQUESTS_AT_ONCE = 4;

/** The resources that cost a cost centre most, from the dearest of each account. */
export function useBriefResources(
  { domainId, unitId, rulesetId, currency }: AllocationSource,
  bill: UBill,
  metric: Metric,
  range: TimePeriod | undefined,
) {
  const { rbacAccessId } = useGrant();
  // Where more was refunded than charged, a single resource may still be among the dearest.
  const accounts = (bill.billByAccount ?? []).filter(account => account[metric].curr.total !== 0);
  const distinct = [...new Map(accounts.map(account => [acctKey(account), account])).values()];
  const accountKeys = distinct.map(acctKey).join();
  const { timestamp } = bill;

  async function dearestOf(owner: UBillAccount, signal: AbortSignal): Promise<BriefResources> {
    const unit = resolveDetailUnitId(owner, unitId, domainId);
    const request = { rulesetId, accountId: owner.accountId, groupKey: '', toCurrency: currency, iterateAll: true };
    const { data } = range
      ? await BillsService.listUBillRBillRangeSummary(
          domainId,
          unit,
          { ...request, timePeriod: { start: range.start, end: range.end }, limit: TOP },
          rbacAccessId,
          signal,
        )
      : await BillsService.listUBillRBillSummary(
          domainId,
          unit,
          {
            ...request,
            timestamp,
            granularity: granularityOf(timestamp),
            scope: {
              paginator: { page: 1, pageSize: TOP },
              sort: { column: metric, desc: true },
              globalFilter: { query: '' },
              columnFilters: '[]',
            },
          },
          rbacAccessId,
          signal,
        );
    const summaries = data?.summaries ?? [];
    return {
      resources: summaries.map(resource => ({ ...resource, owner })),
      count: data?.total ?? (range ? 0 : summaries.length),
    };
  }
  return useAsyncData(
    async ({ signal }): Promise<BriefResources> => {
      const found = await askEach(distinct, dearestOf, { signal, atOnce: REQUESTS_AT_ONCE });
      return {
        resources: found
          .flatMap(({ resources }) => resources)
          .toSorted((one, other) => other[metric].curr.total - one[metric].curr.total)
          .slice(0, TOP),
        count: found.reduce((sum, { count }) => sum + count, 0),
      };
    },
    // oxlint-disable-next-line react/exhaustive-deps -- the accounts' keys stand for them
    [domainId, unitId, rulesetId, currency, timestamp, range?.start, range?.end, metric, accountKeys, rbacAccessId],
    { enabled: domainId !== '' && rulesetId !== '' && distinct.length > 0 },
  );
}
