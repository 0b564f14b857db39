import type { List } from '#common/billRecords.ts';
import { BillsService } from '#page/api/BillsService.ts';
import type {
  SubscriptionCalendarData,
  SubscriptionCalendarEntry,
  SubscriptionCalendarRequest,
} from '#page/api/subscriptionCalendar.ts';

interface Caller {
  accountId: string;
  rbacAccessId: string | undefined;
  signal: AbortSignal;
  /** The message of a failure for which the engine has none. */
  failure: string;
  /** The most entries that an answer may hold. */
  limit?: number;
}

/** One call of the calendar. */
export async function requestSubscriptionCalendar(
  request: SubscriptionCalendarRequest,
  { accountId, rbacAccessId, signal, failure, limit = Infinity }: Caller,
): Promise<SubscriptionCalendarData> {
  const answer = await BillsService.listSubscriptionCalendar(accountId, request, rbacAccessId, signal);
  const entries: List<SubscriptionCalendarEntry> = answer.data?.entries ?? [];
  if (answer.code !== 0 || !answer.data || !Array.isArray(entries) || entries.length > limit) {
    throw new Error(answer.error?.message || failure);
  }
  return { ...answer.data, entries };
}
