import type { Granularity, RBill, TimePeriod } from '#common/billRecords.ts';
import { addDays, dailyTimePeriodForBillMonth } from '#common/period.ts';
import type { RequestSegment } from '#common/segments.ts';
import { BillsService } from '#page/api/BillsService.ts';
import { buildChargeItemPaymentMetrics, type RBillChartMetric } from './historySeries.ts';

export interface ResourceHistory {
  rows: RBill[];
  metrics: RBillChartMetric[];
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

function daysAround({ start, end }: TimePeriod, today: string): TimePeriod {
  const before = addDays(end, -30);
  return { start: start < before ? start : before, end: end < today ? end : today };
}
