/*
 * Reads the top resources of a range and passes the result to the shared list. The filters are
 * first narrowed to the groups that the bills show, then they go into both the query key and the
 * request. Nothing is asked when the account is missing, has no resource bills or has no group
 * with a value.
 */
import type { ABill, BillFilters, Metric } from '#common/billRecords.ts';
import { useGrant } from '#page/api/GrantContext.tsx';
import { useRead } from '#page/api/useRead.ts';
import { listRangeTopResources } from './listRangeTopResources.ts';
import { ResourceTopList } from './ResourceTopList.tsx';
import { resourceCardIncludes } from './resourceCardIncludes.ts';
import { supportsResourceTop } from './supportsResourceTop.ts';

interface RangeTopResourcesCardProps extends BillFilters {
  accountId: string;
  metric?: Metric;
  /** False: the account's bills don't tell of resources. */
  hasResourceBill?: boolean | undefined;
  /** The bills of the range, the oldest first. */
  vizoze: readonly Pick<ABill, 'type' | 'groups'>[];
  /** Months or days; both belong to the range. */
  start: string;
  end: string;
  currency: string;
  groupBy: string;
}

/** The dearest resources of several months or days. */
export function RangeTopResourcesCard({
  accountId,
  metric = 'payment',
  hasResourceBill,
  vizoze,
  start,
  end,
  currency,
  groupBy,
  filterDimensions,
  filterTags,
}: RangeTopResourcesCardProps) {
  const { rbacAccessId } = useGrant();
  // The first bill speaks for the account; with no bills the type is undefined.
  const accountType = vizoze[0]?.type;
  // `emptyAxis` is split off because it decides whether to ask and is no part of the request's
  // filters.
  const { emptyAxis, ...includes } = resourceCardIncludes(vizoze, groupBy, filterDimensions, filterTags);
  // Providers without the short ranking still get the range call, but with the full, counted
  // answer.
  const summaryOnly = supportsResourceTop(accountType);
  const range = { accountId, start, end, currency, includes, rbacAccessId, summaryOnly, sortBy: metric };
  // What changes the answer must be in the key, or a cached list would show for another question.
  // `groupBy` has its effect through `includes`.
  const asked = [metric, accountId, start, end, currency, includes, rbacAccessId ?? ''];
  // The last argument switches the read on. An undefined `hasResourceBill` counts as yes; just
  // false stops it. Without the `emptyAxis` check, a filter with no values would be sent.
  const read = useRead(
    {
      queryKey: ['bills', 'resourceRangeTop', ...asked, summaryOnly, 'provider-v4'],
      queryFn: ({ signal }) => listRangeTopResources({ ...range, signal }),
      staleTime: 30_000,
      gcTime: 0,
    },
    !!accountId && hasResourceBill !== false && !emptyAxis,
  );
  // A range of one month or day shows a single date, others "2024-03 ~ 2024-05".
  return (
    <ResourceTopList
      read={read}
      metric={metric}
      hasResourceBill={hasResourceBill}
      accountType={accountType}
      currency={currency}
      groupBy={groupBy}
      scope={start === end ? start : `${start} ~ ${end}`}
    />
  );
}
