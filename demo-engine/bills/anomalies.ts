import type {
  ABill,
  AnomalyAnswer,
  AnomalyDay,
  AnomalyRange,
  AnomalyResult,
  Metric,
  OnDemandAlgoParams,
  RawAnomalySummary,
  SubscriptionAlgoParams,
} from '#common/billRecords.ts';
import type { Queries } from '../database.ts';
import { addDays } from '../days.ts';
import type { Stored } from '../records.ts';
import { accountBills, type AccountBillQuery } from './accountBills.ts';

const onDemandParams: OnDemandAlgoParams = {
  enabled: true,
  windowSize: 7,
  newNormalDays: 7,
  alpha: 0.8,
  beta: 0.1,
  gamma: 0.1,
  confidenceLevel: 0.95,
  seasonLen: 7,
  sensitivity: 100,
  allowDecrease: false,
  minThreshold: 10,
  minIncreaseThreshold: 30,
  useSubscriptionAlgo: false,
};

const subscriptionParams: SubscriptionAlgoParams = {
  enabled: true,
  trendSensitivity: 100,
  windowSize: 90,
  allowNegative: false,
  max: 0,
};

type Part = 'onDemand' | 'subscription';

const metrics: Metric[] = ['payment', 'invoice'];
const windows: Record<Part, number> = { onDemand: onDemandParams.windowSize, subscription: 35 };

/** Compares every day with the days before it, for the account as a whole and for each group. */
export async function anomaliesOf(
  queries: Queries,
  account: Stored<'account'>,
  today: string,
  query: AccountBillQuery & { skipGroups: boolean },
): Promise<AnomalyAnswer> {
  const { start, end } = query.timePeriod;
  const timePeriod = { start: addDays(start, -windows.subscription), end: end < today ? end : today };
  if (start > today) return { summary: summaryOf([], account.data.currency), anomalies: [], groups: [] };
  const bills = await accountBills(queries, account, today, {
    ...query,
    granularity: 'daily',
    timePeriod,
    skipRows: true,
  });
  const days = judged(
    bills.map(({ groups: _groups, ...bill }) => bill),
    start,
  );
  const currency = query.toCurrency || account.data.currency;
  return {
    summary: summaryOf(days, currency),
    anomalies: days,
    groups: query.skipGroups || query.groupBy === 'total' ? [] : groupsOf(bills, start, query.groupBy, currency),
  };
}

function groupsOf(bills: readonly ABill[], start: string, groupBy: string, currency: string) {
  const keys = new Map(
    bills.flatMap(({ groups }) => (groups ?? []).map(({ groupKey }) => [groupKey.key, groupKey] as const)),
  );
  const byDay = bills.map(bill => new Map((bill.groups ?? []).map(group => [group.groupKey.key, group])));
  return [...keys.values()].flatMap(groupKey => {
    const own = bills.flatMap((bill, index): ABill[] => {
      const group = byDay[index]!.get(groupKey.key);
      if (!group) return [];
      const { groups: _groups, ...day } = bill;
      const { price, coupon, arrears, invoice, payment, discount } = group;
      return [{ ...day, price, coupon, arrears, invoice, payment, discount }];
    });
    const anomalies = judged(own, start);
    return [{ groupKey, summary: summaryOf(anomalies, currency), anomalies, dimList: [{ groupBy, groupKey }] }];
  });
}

/** The days from `start` on, each with the verdict on it. */
function judged(bills: readonly ABill[], start: string): AnomalyDay[] {
  return bills.flatMap((bill, index) => {
    if (bill.timestamp < start) return [];
    const verdicts = metrics.map(metric => {
      const verdict = (part: Part) => ({ range: rangeOf(bills, index, metric, part) });
      return [metric, { onDemand: verdict('onDemand'), subscription: verdict('subscription') }];
    });
    return [{ ...bill, anomaly: Object.fromEntries(verdicts) as AnomalyResult }];
  });
}

function rangeOf(bills: readonly ABill[], index: number, metric: Metric, part: Part): AnomalyRange {
  const amountOf = (bill: ABill | undefined) => bill?.[metric].curr[part] ?? 0;
  const [curr, prev] = [amountOf(bills[index]), amountOf(bills[index - 1])];
  const history = bills
    .slice(Math.max(0, index - windows[part]), index)
    .filter(bill => !bill.noData)
    .map(amountOf);
  if (history.length < windows.onDemand || bills[index]!.noData) {
    return { isAnomaly: false, skipped: true, curr, prev, expected: 0, upper: 0, lower: 0 };
  }
  const { expected, spread } = part === 'onDemand' ? usualUse(history) : usualSubscriptions(history);
  const [upper, lower] = [cents(expected + spread), cents(Math.max(0, expected - spread))];
  const { minThreshold, minIncreaseThreshold } = onDemandParams;
  const isRise = part === 'subscription' || (curr > minThreshold && curr - prev >= minIncreaseThreshold);
  return { isAnomaly: curr > upper && isRise, skipped: false, curr, prev, expected: cents(expected), upper, lower };
}

/** Use stays near its average; the band leaves room for a tenth more, or for three times the usual stray. */
function usualUse(history: readonly number[]) {
  const expected = history.reduce((sum, value) => sum + value, 0) / history.length;
  const deviation = Math.sqrt(history.reduce((sum, value) => sum + (value - expected) ** 2, 0) / history.length);
  return { expected, spread: Math.max(deviation * 3, Math.abs(expected) * 0.1) };
}

/** Subscriptions come in single large charges: anything up to the largest of the last weeks is usual. */
function usualSubscriptions(history: readonly number[]) {
  const largest = Math.max(0, ...history);
  return { expected: largest / 2, spread: largest / 2 + largest * 0.05 };
}

const cents = (value: number) => Math.round(value * 100) / 100;

function summaryOf(days: readonly AnomalyDay[], currency: string): RawAnomalySummary {
  const count = (metric: Metric, part: Part) => days.filter(day => day.anomaly[metric][part].range.isAnomaly).length;
  const counts = (part: Part) => ({
    anomalyCountPayment: count('payment', part),
    anomalyCountInvoice: count('invoice', part),
  });
  return {
    currency,
    onDemand: { ...counts('onDemand'), algoParams: onDemandParams },
    subscription: { ...counts('subscription'), algoParams: subscriptionParams },
  };
}

/** How many anomalies each day of a month had, days without any left out. */
export function dailyCounts({ anomalies }: AnomalyAnswer): { date: string; count: number }[] {
  return (anomalies ?? []).flatMap(({ timestamp, anomaly }) => {
    const count = [anomaly.payment.onDemand, anomaly.payment.subscription].filter(
      ({ range }) => range.isAnomaly,
    ).length;
    return count > 0 ? [{ date: timestamp, count }] : [];
  });
}
