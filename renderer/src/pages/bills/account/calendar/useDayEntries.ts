/*
 * Reads a single page of a day's charges, cached per account, day, page and filters. The forecast
 * flag picks the engine's mode and is part of the key, so posted and expected entries of one day
 * are kept apart. Without an account the read stays disabled.
 */
import { useGrant } from '#page/api/GrantContext.tsx';
import { useRead } from '#page/api/useRead.ts';
import { CALENDAR_DAY_PAGE_SIZE, type DayDetail } from '#page/billParts/calendar/DayDetail.ts';
import { requestSubscriptionCalendar } from './requestSubscriptionCalendar.ts';

/** One page, counted from 0, of the subscriptions that were charged on a day or are expected to be. */
export function useDayEntries(
  { accountId, request, date, metric }: Omit<DayDetail, 'bill'>,
  forecast: boolean,
  page: number,
  enabled: boolean,
) {
  const { rbacAccessId } = useGrant();
  const { toCurrency, groupBy, includes } = request;
  const filters = [toCurrency, groupBy, includes, rbacAccessId ?? '', metric];
  return useRead(
    {
      queryKey: ['subscription-calendar', accountId, 'resources', forecast, date, page, ...filters],
      queryFn: ({ signal }) => {
        // The day replaces the range of the request, so both ends fall on it.
        const day = { ...request, start: date, end: date, date, sortBy: metric };
        // The engine counts pages from 1: page 0 here is asked for as 1.
        const paging = { page: page + 1, pageSize: CALENDAR_DAY_PAGE_SIZE };
        // The limit equals the page size, so an answer with more entries than asked for is an
        // error.
        return requestSubscriptionCalendar(
          { ...day, ...paging, mode: forecast ? 'estimate' : 'resources' },
          { accountId, rbacAccessId, signal, failure: 'Subscription resources failed', limit: CALENDAR_DAY_PAGE_SIZE },
        );
      },
      staleTime: 30_000,
      gcTime: 30_000,
    },
    enabled && !!accountId,
  );
}
