import type {
  AnomalyAnswer,
  AnomalyDay,
  AnomalyRange,
  AnomalyResult,
  GroupKey,
  Metric,
  RawAnomalySummary,
} from '#common/billRecords.ts';
import { EPSILON } from '#common/money.ts';
import { tellingMetric } from '#common/tellingMetric.ts';
import type { Queries } from '../database.ts';
import { lastDayOf } from '../days.ts';
import type { Stored } from '../records.ts';
import { getOrAdd, type AccountBillQuery } from './accountBills.ts';
import { accountScope, paramsGroup, readParams } from './anomalyParams.ts';
import { readBreakdown, type Breakdown, type Slices } from './breakdown.ts';
import { dimensionOf } from './items.ts';
import { calendarOf, historyStart, judge, lookback, type AlgoParams, type Calendar, type ChargeType } from './judge.ts';
import { moneyOf, sumOf, units, type Factors, type Sums } from './money.ts';

const chargeTypes: ChargeType[] = ['onDemand', 'subscription'];

/** Amounts of one scope or group, day by day. */
export type Series = Record<Metric, Record<ChargeType, number[]>>;

export type AnomalyQuery = AccountBillQuery & { skipGroups: boolean };

/** Compares every day with the days before it, for the account as a whole and for each group. */
export async function anomaliesOf(
  queries: Queries,
  account: Stored<'account'>,
  today: string,
  query: AnomalyQuery,
): Promise<AnomalyAnswer> {
  const { groupBy } = query;
  const { start, end } = daysOf(query.timePeriod);
  const dimension = dimensionOf(groupBy);
  const groups = new Map<string, { index: number; key: GroupKey }>();
  const [breakdown, paramsOf] = await Promise.all([
    readBreakdown(
      queries,
      account,
      today,
      { ...query, granularity: 'daily', timePeriod: { start: historyStart(start), end } },
      items =>
        items.map(item => {
          const key = dimension(item);
          return getOrAdd(groups, key.key, index => ({ index, key })).index;
        }),
    ),
    readParams(queries, accountScope(account.id, groupBy, query.includes)),
  ]);
  const currency = query.toCurrency || account.data.currency;
  if (!breakdown) return { summary: summaryOf([], currency, paramsOf('')), anomalies: [], groups: [] };

  const days = breakdown.buckets.list.map(day => ({
    day,
    slices: breakdown.slices(day),
    factors: breakdown.factors(day),
  }));
  const calendar = calendarOf(
    days.map(({ day }) => day),
    days.map(({ day }) => breakdown.noData(day)),
  );
  const first = calendar.days.indexOf(start);
  const judged = (pick: SumsOf, group: string) => {
    const sums = days.map(({ slices }) => pick(slices.curr));
    const series = seriesOf(sums);
    const paid = sums.map(paidOn);
    const params = paramsOf(group);
    const anomalies = days.slice(first).map(({ day, slices, factors }, offset): AnomalyDay => ({
      ...dayOf(breakdown, groupBy, day),
      ...moneyOf({ curr: pick(slices.curr), prev: pick(slices.prev), est: slices.est && pick(slices.est) }, factors),
      anomaly: inCurrency(verdictOf(calendar, { series, paid }, first + offset, params, today), factors),
    }));
    return { anomalies, summary: summaryOf(anomalies, currency, params) };
  };
  const whole = judged(slots => sumOf(slots.values()), '');
  if (query.skipGroups || groupBy === 'total') return { ...whole, groups: [] };

  const list = [...groups.values()].flatMap(({ index, key }) => {
    if (!days.some(({ slices }) => slices.curr.has(index))) return [];
    const { anomalies, summary } = judged(slots => slots.get(index), paramsGroup(key.key));
    // A group that only the days before know has none of its own, unless its end is what is unusual.
    const charged = days.slice(first).some(({ slices }) => slices.curr.has(index));
    const hasDays = charged || anomalies.some(({ anomaly }) => isFlagged(anomaly));
    return [
      {
        groupKey: key,
        summary,
        anomalies: hasDays ? anomalies : [],
        dimList: [{ groupBy, groupKey: key }],
        cost: anomalies.reduce((sum, day) => sum + day.payment.curr.total, 0),
      },
    ];
  });
  list.sort((one, other) => other.cost - one.cost);
  return { ...whole, groups: list.map(({ cost: _cost, ...group }) => group) };
}

const isFlagged = ({ payment, invoice }: AnomalyResult) =>
  [payment, invoice].some(metric => chargeTypes.some(part => metric[part].range.isAnomaly));

type SumsOf = (slots: Slices['curr']) => Sums | undefined;

/** Both ends may be months. */
export function daysOf({ start, end }: { start: string; end: string }) {
  return { start: start.length === 7 ? `${start}-01` : start, end: end.length === 7 ? lastDayOf(end) : end };
}

function dayOf({ account, currency, noData }: Breakdown, groupBy: string, day: string) {
  return {
    id: account.id,
    name: account.data.name,
    type: account.data.type,
    groupBy,
    granularity: 'daily' as const,
    timestamp: day,
    currency,
    noData: noData(day),
  };
}

/** In the account's own currency: what is unusual mustn't depend on the currency in which somebody looks at it. */
function seriesOf(days: readonly (Sums | undefined)[]): Series {
  const amounts = (metric: Metric, chargeType: ChargeType) =>
    days.map(sums => {
      if (!sums) return 0;
      // What somebody has entered for a month tells nothing of its days, and would make the next month's look unusual.
      return units(sums[metric][chargeType] + (metric === 'payment' ? sums.entered[chargeType] : 0), 1);
    });
  const payment = { onDemand: amounts('payment', 'onDemand'), subscription: amounts('payment', 'subscription') };
  // Without coupons both are the same, and need to be judged only once.
  const invoice = (chargeType: ChargeType) => {
    const invoiced = amounts('invoice', chargeType);
    const paid = payment[chargeType];
    return invoiced.every((amount, index) => amount === paid[index]) ? paid : invoiced;
  };
  return { payment, invoice: { onDemand: invoice('onDemand'), subscription: invoice('subscription') } };
}

type Paid = Record<ChargeType, number>;

const paidOn = (sums: Sums | undefined): Paid => ({
  onDemand: units(sums?.payment.onDemand ?? 0, 1),
  subscription: units(sums?.payment.subscription ?? 0, 1),
});

/**
 * The verdicts on one day: of both bill types, and of both charge types in each. `paid` is what the bill has, also where
 * somebody has entered it.
 */
export function verdictOf(
  calendar: Calendar,
  { series, paid }: { series: Series; paid: readonly Paid[] },
  index: number,
  params: AlgoParams,
  today: string,
): AnomalyResult {
  const range = (metric: Metric, chargeType: ChargeType) => ({
    range: judge(calendar, series[metric][chargeType], index, chargeType, params, today),
  });
  const invoice = { onDemand: range('invoice', 'onDemand'), subscription: range('invoice', 'subscription') };
  const payable = (chargeType: ChargeType) =>
    series.invoice[chargeType] === series.payment[chargeType] ? invoice[chargeType] : range('payment', chargeType);
  const payment = {
    onDemand: isPaidOtherwise(series, index) ? invoice.onDemand : payable('onDemand'),
    subscription: payable('subscription'),
  };
  const asBilled = (chargeType: ChargeType) => {
    const [curr, prev] = [paid[index]![chargeType], paid[index - 1]?.[chargeType] ?? 0];
    return { range: inProportion(payment[chargeType].range, curr, prev) };
  };
  return {
    payment: { onDemand: asBilled('onDemand'), subscription: asBilled('subscription') },
    invoice,
  };
}

/** What counts as another share of the invoice. */
const otherShare = 0.1;

/**
 * Whether another share of the invoice was paid on days by which this one would be judged: credits or a discount have ended
 * since, or begun. That is told once, on its first day; beside those days an ordinary Saturday would be an anomaly, too.
 */
function isPaidOtherwise({ payment, invoice }: Series, index: number): boolean {
  if (payment.onDemand === invoice.onDemand) return false;
  const shareOn = (day: number) => {
    const invoiced = invoice.onDemand[day] ?? 0;
    return invoiced >= EPSILON ? payment.onDemand[day]! / invoiced : undefined;
  };
  const share = shareOn(index) ?? 0;
  const differsOn = (day: number) => Math.abs((shareOn(day) ?? share) - share) > otherShare;
  if (share < 0.01 || differsOn(index - 1)) return false;
  for (let day = Math.max(0, index - lookback); day < index; day++) if (differsOn(day)) return true;
  return false;
}

/** The same verdict for other amounts. */
function inProportion(range: AnomalyRange, curr: number, prev: number): AnomalyRange {
  if (curr === range.curr) return { ...range, prev };
  const factor = curr / range.curr;
  const scaled = (amount: number) => (factor > 0 && Number.isFinite(factor) ? units(amount * 100, factor) : amount);
  const { expected, upper, lower } = range;
  return { ...range, curr, prev, expected: scaled(expected), upper: scaled(upper), lower: scaled(lower) };
}

/** The same verdict, with its amounts in the currency of the bill. */
export function inCurrency({ payment, invoice }: AnomalyResult, factors: Factors): AnomalyResult {
  if (factors.curr === 1 && factors.prev === 1) return { payment, invoice };
  const converted = ({ range: { curr, prev, expected, upper, lower, ...verdict } }: { range: AnomalyRange }) => ({
    range: {
      ...verdict,
      curr: units(curr * 100, factors.curr),
      prev: units(prev * 100, factors.prev),
      expected: units(expected * 100, factors.curr),
      upper: units(upper * 100, factors.curr),
      lower: units(lower * 100, factors.curr),
    },
  });
  const both = (of: AnomalyResult[Metric]) => ({
    onDemand: converted(of.onDemand),
    subscription: converted(of.subscription),
  });
  return { payment: both(payment), invoice: both(invoice) };
}

export function summaryOf(
  days: readonly { anomaly: AnomalyResult }[],
  currency: string,
  params: AlgoParams,
): RawAnomalySummary {
  const count = (metric: Metric, part: ChargeType) =>
    days.filter(day => day.anomaly[metric][part].range.isAnomaly).length;
  const [onDemand, subscription] = chargeTypes.map(part => ({
    anomalyCountPayment: count('payment', part),
    anomalyCountInvoice: count('invoice', part),
  }));
  return {
    currency,
    onDemand: { ...onDemand, algoParams: params.onDemand },
    subscription: { ...subscription, algoParams: params.subscription },
  };
}

/** How many anomalies each day of a month had, days without any left out. */
export function dailyCounts({ anomalies }: AnomalyAnswer): { date: string; count: number }[] {
  return (anomalies ?? []).flatMap(day => {
    const { onDemand, subscription } = day.anomaly[tellingMetric([day], 'payment')];
    const count = [onDemand, subscription].filter(({ range }) => range.isAnomaly).length;
    return count > 0 ? [{ date: day.timestamp, count }] : [];
  });
}
