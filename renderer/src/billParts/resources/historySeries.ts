import { byTimestamp } from '#common/byTimestamp.ts';
import type { ChargeItem, Granularity, RBill } from '#common/billRecords.ts';
import { EPSILON } from '#common/money.ts';
import type { ResourceChartSeries } from '#page/api/accountBillCalls.ts';
import { isInvoiced } from './flattenChargeItemElements.ts';

/** The orange of everything estimated in a resource's history. */
export const EST_COLOR = '#d8601d';

export interface HistoryPoint {
  label: string;
  ts: string;
  estimation: number;
  /** One for each charge item of the chart, in order. */
  values: number[];
}

export const isEstimation = ({ groupName }: ResourceChartSeries) => groupName.toLowerCase() === 'estimation';

export function formatAxisLabel(period: string, granularity: Granularity): string {
  return granularity === 'daily' ? period.slice(5, 10) || period : period.slice(0, 7);
}

const nameOf = ({ name, code }: ChargeItem) => name || code;

/** What each charge item cost from day to day. Items that were never invoiced make no series of their own. */
export function buildChargeItemPaymentMetrics(history: readonly RBill[]): ResourceChartSeries[] {
  const rows = history.toSorted(byTimestamp);
  const series = new Map<string, number[]>();
  for (const item of rows.flatMap(({ chargeItems }) => chargeItems ?? [])) {
    if (isInvoiced(item))
      series.set(
        nameOf(item),
        rows.map(() => 0),
      );
  }
  for (const [index, { chargeItems }] of rows.entries()) {
    for (const item of chargeItems ?? []) {
      const values = series.get(nameOf(item));
      if (values) values[index]! += item.bill?.payment?.curr?.total ?? 0;
    }
  }
  const timestamps = rows.map(({ timestamp }) => timestamp);
  return Array.from(series, ([groupName, values]) => ({ groupName, timestamps, values })).filter(({ values }) =>
    values.some(value => Math.abs(value) > EPSILON),
  );
}

/** The estimates by axis label: the engine's own series, else those of the bills. */
export function buildEstimationMap(
  metrics: readonly ResourceChartSeries[],
  history: readonly RBill[],
  granularity: Granularity,
): Map<string, number> {
  const own = metrics.find(isEstimation);
  const estimates: [period: string, estimate: number][] = own
    ? (own.timestamps ?? []).map((period, index) => [period, own.values?.[index] ?? 0])
    : history
        .map(({ timestamp, invoice }): [string, number] => [timestamp, invoice?.est?.total ?? 0])
        .filter(([, estimate]) => estimate > EPSILON);
  return new Map(estimates.map(([period, estimate]) => [formatAxisLabel(period, granularity), estimate]));
}

/** The columns of the chart. A charge item may tell only of the periods in which there was any. */
export function historyPoints(
  metrics: readonly ResourceChartSeries[],
  history: readonly RBill[],
  granularity: Granularity,
): HistoryPoint[] {
  const items = metrics.filter(metric => !isEstimation(metric));
  const estimates = buildEstimationMap(metrics, history, granularity);
  const amounts = items.map(({ timestamps, values }) => new Map(timestamps?.map((ts, index) => [ts, values?.[index]])));
  return [...new Set(items.flatMap(({ timestamps }) => timestamps ?? []))].sort().map(ts => {
    const label = formatAxisLabel(ts, granularity);
    return { label, ts, estimation: estimates.get(label) ?? 0, values: amounts.map(byPeriod => byPeriod.get(ts) ?? 0) };
  });
}
