/*
 * Asks the bills service for a range of a single day in daily steps and picks that day's bill from
 * the answer. A failed or malformed answer throws, so null is left to mean that the list holds no
 * bill for the day.
 */
import type { ABill } from '#common/billRecords.ts';
import type { BillRequest } from '#common/billRequests.ts';
import { BillsService } from '#page/api/BillsService.ts';

/** One day's bill with its groups; null when there is none. */
export async function readCalendarDayGroups(
  accountId: string,
  date: string,
  { groupBy, includes, toCurrency }: Pick<BillRequest, 'groupBy' | 'includes' | 'toCurrency'>,
  rbacAccessId?: string,
  signal?: AbortSignal,
): Promise<ABill | null> {
  const answer = await BillsService.listABills(
    accountId,
    { groupBy, includes, toCurrency, granularity: 'daily', timePeriod: { start: date, end: date }, skipRows: true },
    rbacAccessId,
    signal,
  );
  if (answer.code !== 0) throw new Error(answer.error?.message || 'Daily groups failed');
  const bills = answer.data?.dataPlane?.bills;
  if (!Array.isArray(bills)) throw new Error('Invalid daily groups response');
  // The match is on the whole string, so the date has to be written just as the bill's timestamp
  // is.
  return bills.find(({ timestamp }) => timestamp === date) ?? null;
}
