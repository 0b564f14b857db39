import { aggregateUsageGroups } from '#common/aggregateUsage.ts';
import type { List, UnitValue, UsageGroup } from '#common/billRecords.ts';
import type { UsageAnswer, UsageDetailPage } from '#page/api/accountBillCalls.ts';
import { chargeItemLabel } from '../charts/chartGroups.ts';
import type { UsageDetailModel } from './UsageDetailModel.ts';

/** The engine's answer, a page of rows or whole lists of usage, in the one form that tables read. */
export function toUsageDetailModel(
  answer: { data?: UsageAnswer | null },
  chargeItemKey: string | undefined,
): UsageDetailModel {
  const page = answer.data?.detailPage;
  if (page) return pageModel(page);
  const buckets = (answer.data?.usageList ?? []).map(({ timestamp, byGroup }) => ({
    timestamp,
    byGroup: (byGroup ?? []).filter(row => !chargeItemKey || chargeItemLabel(row) === chargeItemKey),
  }));
  return {
    rows: buckets.length > 1 ? aggregateUsageGroups(buckets) : (buckets[0]?.byGroup ?? []),
    periods: buckets.map(({ timestamp }) => timestamp),
  };
}

function pageModel({ rows, periods, total, facets, ranges }: UsageDetailPage): UsageDetailModel {
  return {
    rows: periods && periods.length > 1 ? (rows ?? []).map(withUnitLists) : (rows ?? []),
    periods: periods ?? [],
    paged: true,
    ...(total !== undefined && { total }),
    ...(facets && { facets }),
    ...(ranges && { ranges }),
  };
}

const complete = (units: List<UnitValue> | undefined) =>
  (units ?? []).map(unit => ({ ...unit, attr: unit.attr ?? [] }));

/** Rows that the engine has merged may lack the lists that merged rows of the page's own always have. */
function withUnitLists(row: UsageGroup): UsageGroup {
  return {
    ...row,
    usageByUnit: complete(row.usageByUnit),
    priceByUnit: complete(row.priceByUnit),
    runningPeriodByUnit: complete(row.runningPeriodByUnit),
    ...(row.periods && {
      periods: row.periods.map(period => ({
        ...period,
        usageByUnit: complete(period.usageByUnit),
        priceByUnit: complete(period.priceByUnit),
      })),
    }),
  };
}
