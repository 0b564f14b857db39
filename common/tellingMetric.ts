import type { Metric } from './billRecords.ts';
import { EPSILON } from './money.ts';

/** An engine may leave out what is 0. */
type Charged = { [metric in Metric]?: { curr?: { total?: number } | null } | null };

/**
 * By which bill unusual days can be told. Where credits pay for all of them nothing is to pay, whatever is used: only what
 * was invoiced tells how fast the credits go. A list asks for each of its days alone: else one that is payable would hide
 * what was unusual before.
 */
export function tellingMetric(days: readonly Charged[], asked: Metric): Metric {
  const has = (metric: Metric) => days.some(day => Math.abs(day[metric]?.curr?.total ?? 0) >= EPSILON);
  return asked === 'payment' && !has('payment') && has('invoice') ? 'invoice' : asked;
}
