import { askEach } from '#common/askEach.ts';
import type { Granularity, RBill, TimePeriod } from '#common/billRecords.ts';
import { addDays, dailyTimePeriodForBillMonth, shiftMonth } from '#common/period.ts';
import { bucketsOf, type RequestSegment } from '#common/segments.ts';
import type { ResourceChartSeries } from '#page/api/accountBillCalls.ts';
import { BillsService } from '#page/api/BillsService.ts';
import { buildChargeItemPaymentMetrics } from './historySeries.ts';

export interface ResourceHistory {
  rows: RBill[];
  metrics: ResourceChartSeries[];
}

interface HistoryRequest {
  accountId: string;
  mrn: string;
  currency: string;
  view: Granularity;
  /** A month or a day: the daily view shows its month. */
  billMonth: string;
  /** What the view around shows; days of it come with the month before. */
  range: RequestSegment | undefined;
  rbacAccessId: string | undefined;
  today: string;
}

/** A resource's bills: the months that the engine keeps, or the days around the bill that is looked at. */
export async function readResourceHistory({
  accountId,
  mrn,
  currency,
  view,
  billMonth,
  range,
  rbacAccessId,
  today,
}: HistoryRequest): Promise<ResourceHistory> {
  const request = { mrn, parseMRN: true, toCurrency: currency } as const;
  if (view === 'monthly') {
    const monthly = { ...request, granularity: view };
    const { data } = await BillsService.getResourceBillHistory(accountId, monthly, rbacAccessId);
    return { rows: data?.dataPlane?.history ?? [], metrics: data?.chartPlane?.history ?? [] };
  }
  const timePeriod = range?.granularity === 'daily' ? daysAround(range, today) : dailyTimePeriodForBillMonth(billMonth);
  const daily = { ...request, granularity: view, timePeriod };
  const { data } = await BillsService.listRBills(accountId, daily, rbacAccessId);
  const rows = data?.dataPlane?.list ?? [];
  return { rows, metrics: buildChargeItemPaymentMetrics(rows) };
}

/** What a resource cost whoever bears a part of it, in one month or day; undefined where that was nothing. */
export type ReadBorne = (timestamp: string, signal: AbortSignal) => Promise<RBill | undefined>;

/** The same of the part that somebody bears, which the engine tells period by period: a year, or the days of a month. */
export async function readBorneHistory(
  { view, billMonth, today }: Pick<HistoryRequest, 'view' | 'billMonth' | 'today'>,
  read: ReadBorne,
  signal: AbortSignal,
): Promise<ResourceHistory> {
  const period =
    view === 'monthly' ? { start: shiftMonth(today, -12), end: today } : dailyTimePeriodForBillMonth(billMonth);
  const timestamps = bucketsOf(period, view).filter(timestamp => timestamp <= today);
  const found = await askEach(timestamps, read, { signal, atOnce: PERIODS_AT_ONCE });
  const rows = found.flatMap((bill, index) =>
    bill ? [{ ...bill, timestamp: timestamps[index]!, granularity: view }] : [],
  );
  return { rows: rows.toReversed(), metrics: buildChargeItemPaymentMetrics(rows) };
}

const PERIODS_AT_ONCE = 4;

function daysAround({ start, end }: TimePeriod, today: string): TimePeriod {
  const before = addDays(end, -30);
  return { start: start < before ? start : before, end: end < today ? end : today };
}
