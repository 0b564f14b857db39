import type { AnomalySummary, Metric } from '#common/billRecords.ts';
import { type ChargeType, getAnomalyRange, getIgnoredReason, type IgnoredReason } from '../days/anomalyRange.ts';
import type { AnomalyExtData } from '../days/buildAnomalyExtData.ts';

/** One day of the chart. Null where there is nothing to draw. */
export interface AnomalyChartPoint {
  time: string;
  value: number | null;
  upper: number | null;
  lower: number | null;
  band: [lower: number, upper: number] | null;
  invoice: number | null;
  coupon: number | null;
  payment: number | null;
  isAnomaly: boolean;
  /** Above the band without an alert. */
  ignored: boolean;
  ignoredReason: IgnoredReason | null;
}

/** The days between the first and the last with data. Those without any in between stay, as gaps. */
export function anomalyPoints(
  { anomalies, summary }: Pick<AnomalyExtData, 'anomalies' | 'summary'>,
  chargeType: ChargeType,
  billType: Metric,
): AnomalyChartPoint[] {
  const hasData = ({ bill }: AnomalyExtData['anomalies'][number]) => !bill.noData;
  const first = anomalies.findIndex(hasData);
  if (first < 0) return [];
  return anomalies.slice(first, anomalies.findLastIndex(hasData) + 1).map(({ anomaly, bill }) => {
    const range = getAnomalyRange(anomaly, chargeType, billType);
    const { curr, upper, lower, isAnomaly, skipped } = range;
    const missing = Boolean(bill.noData);
    const hasBand = !missing && !(skipped && upper === 0 && lower === 0);
    const ignored = hasBand && curr > upper && !isAnomaly;
    return {
      time: bill.timestamp,
      value: missing ? null : curr,
      upper: hasBand ? upper : null,
      lower: hasBand ? lower : null,
      band: hasBand ? [lower, upper] : null,
      invoice: missing ? null : bill.invoice.curr[chargeType],
      coupon: missing ? null : bill.coupon[chargeType],
      payment: missing ? null : bill.payment.curr[chargeType],
      isAnomaly,
      ignored,
      ignoredReason: ignored ? getIgnoredReason(range, chargeType, summary.onDemand.algoParams) : null,
    };
  });
}

const MAX_TICKS = 6;

/** Evenly spread days, the first and the last among them. */
export function dayTicks(points: readonly AnomalyChartPoint[]): string[] {
  const count = Math.min(MAX_TICKS, points.length);
  if (count <= 1) return points.map(({ time }) => time);
  return Array.from(
    { length: count },
    (_, tick) => points[Math.round((tick * (points.length - 1)) / (count - 1))]!.time,
  );
}

/** Bottom and top of the amount axis: room for every line and for the threshold. */
export function amountDomain(
  points: readonly AnomalyChartPoint[],
  chargeType: ChargeType,
  summary: AnomalySummary,
): [number, number] {
  const amounts = points
    .flatMap(({ value, upper, lower, invoice, payment }) => [value, upper, lower, invoice, payment])
    .filter(amount => amount !== null);
  const threshold =
    chargeType === 'onDemand' ? summary.onDemand.algoParams.minThreshold : summary.subscription.algoParams.max;
  const most = Math.max(0, ...amounts);
  const least = Math.min(0, ...amounts);
  return [
    chargeType === 'subscription' && least < 0 ? Math.floor(least * 1.1) : 0,
    Math.ceil((threshold > 0 ? Math.max(most, threshold) : most) * 1.2) || 100,
  ];
}

const ROUND_STEPS = [8, 6, 5, 4, 3, 2.5, 2, 1.5, 1.2, 1];

/** Round amounts in equal steps, as far as the axis reaches. */
export function amountTicks([bottom, top]: readonly [number, number]): number[] {
  const widest = (top - bottom) / 5;
  const unit = 10 ** Math.floor(Math.log10(widest));
  const step = ROUND_STEPS.find(round => round * unit <= widest)! * unit;
  const first = Math.ceil(bottom / step);
  return Array.from({ length: Math.floor(top / step) - first + 1 }, (_, index) => (first + index) * step);
}
