/*
 * Reads the top resources of a single bill and shows them with the period before. The account type
 * chooses between two calls: a range ranking with a comparison period, or the first page of the
 * sorted resource summary. Both end as the same kind of rows for ResourceTopList. As in the range
 * card, the filters are narrowed to the bill's groups first, and an empty axis stops the read.
 */
import type { ABill, BillFilters, Metric } from '#common/billRecords.ts';
import { parsePeriod, previousOf } from '#common/period.ts';
import { BillsService } from '#page/api/BillsService.ts';
import { useGrant } from '#page/api/GrantContext.tsx';
import { useRead } from '#page/api/useRead.ts';
import { listRangeTopResources, summariesOf, TOP_RESOURCES } from './listRangeTopResources.ts';
import { ResourceTopList } from './ResourceTopList.tsx';
import { resourceCardIncludes } from './resourceCardIncludes.ts';
import { supportsResourceTop } from './supportsResourceTop.ts';

interface TopResourcesCardProps extends BillFilters {
  accountId: string;
  metric?: Metric;
  /** False: the account's bills don't tell of resources. */
  hasResourceBill?: boolean | undefined;
  abill: Pick<ABill, 'type' | 'timestamp' | 'granularity' | 'span' | 'groups'>;
  currency: string;
  groupBy: string;
}

/** The dearest resources of one month's or one day's bill. */
export function TopResourcesCard({
  accountId,
  metric = 'payment',
  hasResourceBill,
  abill,
  currency,
  filterDimensions,
  filterTags,
  groupBy,
}: TopResourcesCardProps) {
  const { rbacAccessId } = useGrant();
  const { type, timestamp, granularity, span } = abill;
  const { emptyAxis, ...includes } = resourceCardIncludes([abill], groupBy, filterDimensions, filterTags);
  // A bill with a span covers just that stretch, so the span goes before the timestamp. A plain
  // "2024-03" becomes 2024-03-01 to 2024-03-31.
  const period = parsePeriod(span ? `${span.start}~${span.end}` : timestamp);
  const { start, end } = period;
  // False for "Ksyun", for example, which then goes the way of the paged summary.
  const ranked = supportsResourceTop(type);
  const asked = [metric, accountId, start, end, currency, includes, rbacAccessId ?? ''];
  // The key ends with the chosen call, so answers of the two never share a cache entry.
  // `staleTime` keeps an answer fresh for 30 seconds while it is in use; `gcTime` 0 drops it once
  // nothing uses it.
  const read = useRead(
    {
      queryKey: ['bills', 'resourceTop', ...asked, ranked ? 'range-provider-v4' : 'summary'],
      // The signal goes into either call, so that an abandoned read can be aborted.
      queryFn: async ({ signal }) => {
        if (ranked) {
          // For March 2024 the comparison period is 2024-02-01 to 2024-02-29, which fills the
          // previous amounts.
          const range = { accountId, start, end, currency, includes, rbacAccessId, signal };
          return listRangeTopResources({
            ...range,
            summaryOnly: true,
            sortBy: metric,
            comparisonPeriod: previousOf(period),
          });
        }
        // Page 1, sorted downwards by the metric and as long as the top list, is the ranking
        // itself; without the sort it would be just some five resources.
        const scope = {
          paginator: { page: 1, pageSize: TOP_RESOURCES },
          sort: { column: metric, desc: true },
          globalFilter: { query: '' },
          columnFilters: '[]',
        };
        const request = { timestamp, granularity, includes, toCurrency: currency, scope };
        // summariesOf throws on an answer with a failure code, while a successful answer without a
        // list counts as empty here.
        return summariesOf(await BillsService.listResourceBillSummary(accountId, request, rbacAccessId, signal)) ?? [];
      },
      staleTime: 30_000,
      gcTime: 0,
    },
    !!accountId && hasResourceBill !== false && !emptyAxis,
  );
  // `compared` holds for both calls, as the rows tell of the period before in either case.
  return (
    <ResourceTopList
      read={read}
      metric={metric}
      hasResourceBill={hasResourceBill}
      accountType={type}
      currency={currency}
      groupBy={groupBy}
      scope={timestamp}
      compared
    />
  );
}
