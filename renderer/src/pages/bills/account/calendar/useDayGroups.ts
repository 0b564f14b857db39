/*
 * Wraps the one-day read in a cached query whose key holds the account, the day, the currency, the
 * grouping, the filters and the grant. A change to one of them therefore leads to a separate
 * entry.
 */
import { useGrant } from '#page/api/GrantContext.tsx';
import { useRead } from '#page/api/useRead.ts';
import type { SubscriptionCalendarRequest } from '#page/api/subscriptionCalendar.ts';
import { readCalendarDayGroups } from './readCalendarDayGroups.ts';

/** A posted day's bill with its groups. */
export function useDayGroups(accountId: string, request: SubscriptionCalendarRequest, date: string, enabled: boolean) {
  const { rbacAccessId } = useGrant();
  const { toCurrency, groupBy, includes } = request;
  return useRead(
    {
      queryKey: ['calendar-day-groups', accountId, date, toCurrency, groupBy, includes, rbacAccessId ?? ''],
      // Takes only the grouping, filters and currency from the request; its own range is ignored
      // in favour of the date.
      queryFn: ({ signal }) => readCalendarDayGroups(accountId, date, request, rbacAccessId, signal),
      staleTime: 30_000,
      gcTime: 30_000,
    },
    enabled && !!accountId,
  );
}
