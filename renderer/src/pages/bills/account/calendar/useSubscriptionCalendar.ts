/*
 * Joins the range reader, which cuts and merges, with the single call to the engine, under one
 * cached query. The key holds the whole request, so the parts are not cached by themselves.
 */
import { useGrant } from '#page/api/GrantContext.tsx';
import type { SubscriptionCalendarRequest } from '#page/api/subscriptionCalendar.ts';
import { useRead } from '#page/api/useRead.ts';
import { readSubscriptionCalendarRange } from './readSubscriptionCalendarRange.ts';
import { requestSubscriptionCalendar } from './requestSubscriptionCalendar.ts';

/** The days of a range on which subscriptions were charged. */
export function useSubscriptionCalendar(accountId: string, request: SubscriptionCalendarRequest, enabled = true) {
  const { rbacAccessId } = useGrant();
  // A reversed range would make the reader throw, so it disables the read instead.
  return useRead(
    {
      queryKey: ['subscription-calendar', accountId, request, rbacAccessId ?? ''],
      // The parts share one signal, and a part that fails rejects the whole range, so no partly
      // filled calendar is returned.
      queryFn: ({ signal }) =>
        readSubscriptionCalendarRange(request, segment =>
          requestSubscriptionCalendar(segment, {
            accountId,
            rbacAccessId,
            signal,
            failure: 'Subscription calendar failed',
          }),
        ),
      staleTime: 30_000,
      gcTime: 0,
    },
    enabled && !!accountId && request.start <= request.end,
  );
}
