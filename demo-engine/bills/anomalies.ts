/*
 * Judges the daily charges of an account against earlier days, for the whole and for each group.
 * anomaliesOf reads more days than were asked for, turns them into series with one amount a day,
 * and has verdictOf pass single days of these to `judge`. The extra days serve as history and get
 * no verdict of their own. Judging happens in the account's own currency; inCurrency converts the
 * finished verdicts for display, and summaryOf counts them.
 */
import type {
  AnomalyAnswer,
  AnomalyDay,
  AnomalyRange,
  AnomalyResult,
  GroupKey,
  Metric,
  RawAnomalySummary,
} from '#common/billRecords.ts';
import type { Queries } from '../database.ts';
import { lastDayOf } from '../days.ts';
import type { Stored } from '../records.ts';
import { getOrAdd, type AccountBillQuery } from './accountBills.ts';
import { accountScope, readParams } from './anomalyParams.ts';
import { readBreakdown, type Breakdown, type Slices } from './breakdown.ts';
import { dimensionOf } from './items.ts';
import { calendarOf, historyStart, judge, type AlgoParams, type Calendar, type ChargeType } from './judge.ts';
import { moneyOf, sumOf, units, type Factors, type Sums } from './money.ts';

/**
 * summaryOf takes its results apart by position, so on-demand has to stay first.
 */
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
  // Filled by the callback within readBreakdown, so it is complete only after the await. The slots
  // are group indexes here, with no cells in between.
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
  // Without a breakdown the answer still carries the parameters of the whole scope, with counts of
  // zero.
  if (!breakdown) return { summary: summaryOf([], currency, paramsOf('')), anomalies: [], groups: [] };

  // Holds the history too, and is worked out once for the whole and all groups.
  const days = breakdown.buckets.list.map(day => ({
    day,
    slices: breakdown.slices(day),
    factors: breakdown.factors(day),
  }));
  const calendar = calendarOf(
    days.map(({ day }) => day),
    days.map(({ day }) => breakdown.noData(day)),
  );
  // The position of the first day asked for. With 30 days of history it is 30, and the day at
  // offset 2 is judged at index 32 of the series.
  const first = calendar.days.indexOf(start);
  // Does the same work for the whole and for a group; `pick` says which sums of a day count. The
  // series is built from all days, while verdicts are made only from `first` on.
  const judged = (pick: SumsOf, group: string) => {
    const series = seriesOf(days.map(({ slices }) => pick(slices.curr)));
    const params = paramsOf(group);
    const anomalies = days.slice(first).map(({ day, slices, factors }, offset): AnomalyDay => ({
      ...dayOf(breakdown, groupBy, day),
      ...moneyOf({ curr: pick(slices.curr), prev: pick(slices.prev), est: slices.est && pick(slices.est) }, factors),
      anomaly: inCurrency(verdictOf(calendar, series, first + offset, params, today), factors),
    }));
    return { anomalies, summary: summaryOf(anomalies, currency, params) };
  };
  const whole = judged(slots => sumOf(slots.values()), '');
  if (query.skipGroups || groupBy === 'total') return { ...whole, groups: [] };

  const list = [...groups.values()].flatMap(({ index, key }) => {
    // An item can pass the filters without a charge in these days; a group made of such items
    // alone is left out.
    if (!days.some(({ slices }) => slices.curr.has(index))) return [];
    const { anomalies, summary } = judged(slots => slots.get(index), key.key);
    // A group that only the days before know has none of its own.
    const charged = days.slice(first).some(({ slices }) => slices.curr.has(index));
    return [
      {
        groupKey: key,
        summary,
        anomalies: charged ? anomalies : [],
        dimList: [{ groupBy, groupKey: key }],
        cost: anomalies.reduce((sum, day) => sum + day.payment.curr.total, 0),
      },
    ];
  });
  // `cost` is the group's current payment over the days asked for. It only serves this order and
  // is taken out again below.
  list.sort((one, other) => other.cost - one.cost);
  return { ...whole, groups: list.map(({ cost: _cost, ...group }) => group) };
}

/**
 * Undefined stands for a day on which the group has no sums.
 */
type SumsOf = (slots: Slices['curr']) => Sums | undefined;

/** Both ends may be months. */
export function daysOf({ start, end }: { start: string; end: string }) {
  // The month 2024-02 becomes 2024-02-01 as a start and 2024-02-29 as an end; full dates pass
  // unchanged.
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
  // A day without sums counts as 0 and isn't skipped, since the series must have one entry for
  // each day of the calendar. The factor 1 leaves the currency as it is.
  const amounts = (metric: Metric, chargeType: ChargeType) =>
    days.map(sums => (sums ? units(sums[metric][chargeType], 1) : 0));
  const payment = { onDemand: amounts('payment', 'onDemand'), subscription: amounts('payment', 'subscription') };
  // Without coupons both are the same, and need to be judged only once.
  const invoice = (chargeType: ChargeType) => {
    const invoiced = amounts('invoice', chargeType);
    const paid = payment[chargeType];
    // Hands back the very array of the payments if all amounts agree; verdictOf recognises it by
    // identity, so a copy would be judged a second time.
    return invoiced.every((amount, index) => amount === paid[index]) ? paid : invoiced;
  };
  return { payment, invoice: { onDemand: invoice('onDemand'), subscription: invoice('subscription') } };
}

/** The verdicts on one day: of both bill types, and of both charge types in each. */
export function verdictOf(
  calendar: Calendar,
  series: Series,
  index: number,
  params: AlgoParams,
  today: string,
): AnomalyResult {
  const range = (metric: Metric, chargeType: ChargeType) => ({
    range: judge(calendar, series[metric][chargeType], index, chargeType, params, today),
  });
  const payment = { onDemand: range('payment', 'onDemand'), subscription: range('payment', 'subscription') };
  // Compares the arrays themselves, not their amounts. If they are one, payment and invoice share
  // one verdict object, so a change to either would show in both.
  const invoice = (chargeType: ChargeType) =>
    series.invoice[chargeType] === series.payment[chargeType] ? payment[chargeType] : range('invoice', chargeType);
  return { payment, invoice: { onDemand: invoice('onDemand'), subscription: invoice('subscription') } };
}

/** The same verdict, with its amounts in the currency of the bill. */
export function inCurrency({ payment, invoice }: AnomalyResult, factors: Factors): AnomalyResult {
  // With both factors at 1 the verdicts go through as they are, shared objects included.
  if (factors.curr === 1 && factors.prev === 1) return { payment, invoice };
  // The amounts of a verdict are whole units while `units` takes hundredths, so 12.5 goes in as
  // 1250. Only `prev` uses the rate of the period before; the bounds and the expected amount
  // belong to the current day. Whether it is an anomaly is carried over, not judged again.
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
  // Counts days for one metric and one charge type, so a day unusual in both charge types adds to
  // both counts.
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
  // Looks at payments only, so a day counts 1 or 2: one for each charge type that is unusual.
  // Invoices would often repeat the same verdict. Null anomalies give an empty list.
  return (anomalies ?? []).flatMap(({ timestamp, anomaly }) => {
    const count = [anomaly.payment.onDemand, anomaly.payment.subscription].filter(
      ({ range }) => range.isAnomaly,
    ).length;
    return count > 0 ? [{ date: timestamp, count }] : [];
  });
}
