import { byTimestamp } from '#common/byTimestamp.ts';
import type { ABill, Metric } from '#common/billRecords.ts';
import { type DailyTrendPoint, dailyEstimateTrend } from '#common/estimates.ts';
import { groupKeyLabel } from '#common/groupKeyLabel.ts';
import { EPSILON } from '#common/money.ts';
import { forecastLine } from './forecastLine.ts';

export interface DailyGroup {
  name: string;
  payment: number;
  invoice: number;
}

/** One day of a daily chart. */
export interface DailyPoint extends DailyTrendPoint {
  /** The label on the axis. */
  day: string;
  /** Expected amounts on a forecast day, posted ones otherwise; the largest payment first. */
  groups: DailyGroup[];
}

/** Month and day, as in "03-05". */
export function formatDayLabel(timestamp: string): string {
  const [, month, day] = timestamp.split(/[-T]/);
  return month && day ? `${month}-${day}` : timestamp.slice(5, 10) || timestamp;
}

export function buildDailyPoints(dailyBills: readonly ABill[], today: string): DailyPoint[] {
  const bills = dailyBills.toSorted(byTimestamp);
  const dayOf = (bill: ABill) => bill.timestamp.slice(0, 10);
  const first = bills[0];
  const last = bills.at(-1);
  if (!first || !last) return [];
  const billOf = new Map(bills.map(bill => [dayOf(bill), bill]));
  return dailyEstimateTrend(bills, bills, dayOf(first), dayOf(last), today).map(point => ({
    ...point,
    day: formatDayLabel(point.date),
    groups: groupsOf(billOf.get(point.date), point.forecast),
  }));
}

function groupsOf(bill: ABill | undefined, forecast: boolean): DailyGroup[] {
  return (bill?.groups ?? [])
    .map(({ groupKey, payment, invoice }) => ({
      name: groupKeyLabel(groupKey),
      payment: (forecast ? payment?.est : payment?.curr)?.total ?? 0,
      invoice: (forecast ? invoice?.est : invoice?.curr)?.total ?? 0,
    }))
    .filter(group => Math.abs(group.payment) > EPSILON || Math.abs(group.invoice) > EPSILON)
    .toSorted((one, other) => other.payment - one.payment);
}

/** The field of a point that holds a metric's expected amount. */
export const estimateKey = (metric: Metric) => (metric === 'invoice' ? 'invoiceEST' : 'paymentEST');

/** The line of a metric's expected amounts. */
export const dailyForecast = (points: readonly DailyTrendPoint[], metric: Metric) =>
  forecastLine(
    points,
    point => point[metric],
    point => point[estimateKey(metric)],
  );
