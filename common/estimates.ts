import { providerHas, providerHasInAnyCase } from './providerFeatures.ts';
import type { ABill, Amount, Granularity, Metric, PBill, TimePeriod } from './billRecords.ts';
import { zeroAmount } from './mergeBills.ts';
import { addDays, isCompared, isWholeMonths, monthEnd, monthStart } from './period.ts';
import { parsePeriod, type PeriodKey, previousOf, shiftMonth, today } from './period.ts';
import { comparedBuckets, comparedSegments, segments, type RequestSegment } from './segments.ts';

/**
 * Telling posted amounts from expected ones. The engine marks a month or day for which nothing is posted yet with
 * `noData` and, where it can, gives an estimate. "As of" is the day that counts as today.
 */
export interface BillRow {
  timestamp: string;
  noData?: boolean;
  payment: MetricAmounts;
  invoice: MetricAmounts;
}

interface MetricAmounts {
  curr?: Amount;
  prev?: Amount;
  est?: Amount;
}

export interface DailyTrendPoint {
  date: string;
  payment: number | null;
  invoice: number | null;
  paymentEST: number | null;
  invoiceEST: number | null;
  forecast: boolean;
}

export type RangeEstimate = Pick<Amount, 'total' | 'onDemand' | 'subscription'>;

/** Which requests the cost brief of an account needs, and what they can show. */
export interface BillingPlan {
  dailySupported: boolean;
  currentSupported: boolean;
  previousSupported: boolean;
  granularity: Granularity;
  /** The period and the one before it, together. */
  requests: RequestSegment[];
  /** The last day to ask usage for. */
  usageEnd: string;
  currBuckets: string[];
  prevBuckets: string[];
}

/** One account's bill of one day or month, in a view over several accounts. */
export interface AccountAmounts {
  type: string;
  noData?: boolean;
  payment: MetricAmounts;
  invoice: MetricAmounts;
}

export interface DayOfAccounts<Account extends AccountAmounts> {
  timestamp: string;
  noData?: boolean;
  accounts: readonly Account[];
}

/** One day over several accounts. */
export interface AggregatedDay<Account extends AccountAmounts = ABill> {
  timestamp: string;
  /** Those that report days and have data. */
  accounts: Account[];
  /** Those that report days. */
  forecastAccounts: Account[];
  forecast: boolean;
  noData: boolean;
  payment: Required<MetricAmounts>;
  invoice: Required<MetricAmounts>;
}

export interface MonthlyOnlyAccount {
  id: string;
  name: string;
  type: string;
  /** Every month asked for has data. */
  available: boolean;
  amount: number;
}

const MAX_TREND_DAYS = 1000;
const MAX_ESTIMATE_MONTHS = 240;

export function supportsDailyCostData(type?: string): boolean {
  return !providerHasInAnyCase('monthlyOnly', type);
}

export function supportsSubscriptionForecast(type: string): boolean {
  return providerHas('subscriptionForecast', type);
}

const total = (amount?: Amount) => amount?.total;
const hasEstimate = (row: Record<Metric, MetricAmounts>) =>
  (total(row.payment?.est) ?? 0) > 0 || (total(row.invoice?.est) ?? 0) > 0;

export function costBriefBillingPlan(key: PeriodKey, type?: string): BillingPlan {
  const period = parsePeriod(key);
  const previous = previousOf(period);
  const dailySupported = supportsDailyCostData(type);
  const supported = ({ start, end }: TimePeriod) =>
    dailySupported || segments(start, end).every(segment => segment.granularity === 'monthly');
  const currentSupported = supported(period);
  const previousSupported = supported(previous);
  const granularity = dailySupported ? period.granularity : 'monthly';

  const { start, end } = period;
  const now = today();
  const hasPrevious = previousSupported && isCompared(period, now);
  let requests: RequestSegment[] = [];
  if (currentSupported) {
    if (granularity === 'daily') requests = [{ start: hasPrevious ? previous.start : start, end, granularity }];
    else requests = hasPrevious ? comparedSegments(previous, period) : segments(start, end);
  }
  const buckets = comparedBuckets(previous, period, granularity);
  return {
    dailySupported,
    currentSupported,
    previousSupported,
    granularity,
    requests,
    usageEnd: dailySupported && period.end > now ? now : period.end,
    currBuckets: currentSupported ? buckets.curr : [],
    prevBuckets: hasPrevious ? buckets.prev : [],
  };
}

/** Day by day what was posted, and what is expected as far as the engine looks ahead. */
export function dailyEstimateTrend(
  rows: readonly BillRow[],
  forecasts: readonly BillRow[],
  start: string,
  end: string,
  asOf: string,
): DailyTrendPoint[] {
  const day = (row: BillRow) => row.timestamp.slice(0, 10);
  const actuals = new Map(rows.map(row => [day(row), row]));
  const predictions = new Map(
    forecasts.filter(row => row.noData && day(row) >= start && day(row) <= end).map(row => [day(row), row]),
  );
  const predicted = [...predictions.values()].some(hasEstimate) ? [...predictions.keys()] : [];
  const horizon = [asOf, ...predicted].reduce((latest, date) => (date > latest ? date : latest));
  const last = horizon < end ? horizon : end;

  const points: DailyTrendPoint[] = [];
  for (let date = start; date <= last && points.length < MAX_TREND_DAYS; date = addDays(date, 1)) {
    const actual = actuals.get(date);
    const open = !actual || actual.noData || date > asOf;
    const prediction = open ? predictions.get(date) : undefined;
    const forecast = !!prediction && hasEstimate(prediction);
    const posted = (metric: Metric) => {
      const amount = date > asOf || !actual || actual.noData ? undefined : total(actual[metric]?.curr);
      // Zero for today means that nothing is posted yet.
      return amount === undefined || (amount === 0 && date === asOf) ? null : amount;
    };
    const expected = (metric: Metric) => {
      const amount = forecast ? total(prediction[metric]?.est) : undefined;
      return amount === undefined || amount < 0 ? null : amount;
    };
    points.push({
      date,
      payment: posted('payment'),
      invoice: posted('invoice'),
      paymentEST: expected('payment'),
      invoiceEST: expected('invoice'),
      forecast,
    });
  }
  return points;
}

/** Whether the engine says what a period of such an account will have cost. Linode tells of no days, but of the month. */
export const isEstimated = (type?: string): boolean => supportsDailyCostData(type) || type === 'Linode';

/**
 * What a range will have cost: posted amounts for the past, the engine's estimates for the rest. Null where it is
 * over, and as soon as a month or day has neither, since a smaller sum would look like the answer. Whole months within a
 * range of days count as such where their bills are known: days lack what is billed by the month.
 */
export function backendRangeEstimate(
  monthlyRows: readonly BillRow[],
  dailyRows: readonly BillRow[],
  metric: Metric,
  start: string,
  end: string,
  asOf: string,
): RangeEstimate | null {
  if (end < asOf) return null;
  const sum: RangeEstimate = { total: 0, onDemand: 0, subscription: 0 };
  const whole = isWholeMonths(start, end);
  const months = new Map(monthlyRows.map(row => [row.timestamp, row]));
  const days = whole ? new Map<string, BillRow>() : oneRowPerDay(dailyRows);
  const stop = whole ? monthEnd(end) : end;
  const limit = whole ? MAX_ESTIMATE_MONTHS : MAX_TREND_DAYS;

  let day = whole ? monthStart(start) : start;
  for (let count = 0; day <= stop && count < limit; count++) {
    const month = day.slice(0, 7);
    const isMonth = whole || (day === monthStart(day) && monthEnd(day) <= stop && months.has(month));
    const row = isMonth ? months.get(month) : days.get(day);
    const open = isMonth ? month >= asOf.slice(0, 7) : row?.noData;
    if (!row || (row.noData && !open)) return null;
    const amount = open ? row[metric]?.est : row[metric]?.curr;
    const value = total(amount);
    if (value === undefined || (row.noData && value <= 0)) return null;
    sum.total += value;
    sum.onDemand += amount?.onDemand ?? 0;
    sum.subscription += amount?.subscription ?? 0;
    day = isMonth ? shiftMonth(day, 1) : addDays(day, 1);
  }
  return sum;
}

/** A day may come twice, posted and predicted: what is posted wins. */
function oneRowPerDay(rows: readonly BillRow[]): Map<string, BillRow> {
  const days = new Map<string, BillRow>();
  for (const row of rows) {
    const known = days.get(row.timestamp);
    if (!known || known.noData || !row.noData) days.set(row.timestamp, row);
  }
  return days;
}

/** What one point of a trend shows. */
export function trendEstimateValues(
  row: BillRow,
  metric: Metric,
  asOf: string,
): { actual: number | null; estimate: number | null } {
  const monthly = row.timestamp.length < 10;
  const now = monthly ? asOf.slice(0, 7) : asOf;
  const bucket = row.timestamp.slice(0, now.length);
  const actual = row.noData || bucket > now ? undefined : total(row[metric]?.curr);
  const ongoing = monthly ? bucket >= now : row.noData;
  const estimate = ongoing ? total(row[metric]?.est) : undefined;
  return { actual: actual ?? null, estimate: estimate !== undefined && estimate > 0 ? estimate : null };
}

/** What the current month will have cost over all accounts. */
export function homeForecast(bill: BillRow | null | undefined, metric: Metric, asOf = today()): number | null {
  if (!bill) return null;
  return backendRangeEstimate([bill], [], metric, monthStart(asOf), monthEnd(asOf), asOf)?.total ?? null;
}

/** The part of a span for which there can be daily estimates. */
export function forecastDateRange(start: string, end: string, asOf: string): TimePeriod | null {
  const first = monthStart(asOf);
  const from = start > first ? start : first;
  return from > end ? null : { start: from, end };
}

/** The days of a span, each summed over the accounts that report days. */
export function aggregateDailyRows<Account extends AccountAmounts>(
  days: readonly DayOfAccounts<Account>[],
  start: string,
  end: string,
  asOf?: string | null,
): AggregatedDay<Account>[] {
  return days.filter(({ timestamp }) => timestamp >= start && timestamp <= end).map(day => aggregateDay(day, asOf));
}

function aggregateDay<Account extends AccountAmounts>(
  day: DayOfAccounts<Account>,
  asOf?: string | null,
): AggregatedDay<Account> {
  const forecastAccounts = day.accounts.filter(({ type }) => supportsDailyCostData(type));
  const accounts = forecastAccounts.filter(({ noData }) => !noData);
  const open = accounts.length === 0 || (!!asOf && day.timestamp > asOf);
  const forecast = open && forecastAccounts.some(entry => entry.noData && hasEstimate(entry));
  const amounts = (metric: Metric) => ({
    curr: sumAmounts(accounts.map(entry => entry[metric]?.curr)),
    prev: sumAmounts(accounts.map(entry => entry[metric]?.prev)),
    est: forecast
      ? sumAmounts(forecastAccounts.map(entry => (entry.noData ? entry[metric]?.est : entry[metric]?.curr)))
      : zeroAmount(),
  });
  return {
    timestamp: day.timestamp,
    accounts,
    forecastAccounts,
    forecast,
    noData: !!day.noData || accounts.length === 0,
    payment: amounts('payment'),
    invoice: amounts('invoice'),
  };
}

function sumAmounts(amounts: readonly (Amount | undefined)[]): Amount {
  const sum = zeroAmount();
  for (const amount of amounts) {
    const value = total(amount);
    if (!amount || value === undefined) continue;
    sum.total += value;
    sum.onDemand += amount.onDemand ?? 0;
    sum.subscription += amount.subscription ?? 0;
    sum.overridden ||= !!amount.overridden;
  }
  return sum;
}

/** The accounts that a daily view leaves out, each with its sum. */
export function monthlyOnlyAccounts(
  entries: readonly (Omit<AccountAmounts, 'invoice'> & { id: string; name: string })[],
): MonthlyOnlyAccount[] {
  const accounts = new Map<string, MonthlyOnlyAccount>();
  for (const { id, name, type, noData, payment } of entries) {
    if (supportsDailyCostData(type)) continue;
    const known = accounts.get(id);
    accounts.set(id, {
      id,
      name: name || id,
      type,
      available: (known?.available ?? true) && !noData,
      amount: (known?.amount ?? 0) + (total(payment?.curr) ?? 0),
    });
  }
  return [...accounts.values()];
}

/** The accounts of a bill, so that code which reads `payment` reads the chosen metric. */
export function homeAccounts(bill: Pick<PBill, 'vIzoze'>, metric: Metric): ABill[] {
  return (bill.vIzoze ?? []).map(entry => ({ ...entry, payment: entry[metric] }));
}

export function homeDaily<Day extends Pick<PBill, 'vIzoze'>>(days: readonly Day[], metric: Metric) {
  return days.map(day => ({ ...day, accounts: homeAccounts(day, metric) }));
}

/** Whether a card may state its rows' share: they can't be more than the whole, but for rounding. */
export function compositionShareKnown(whole: number, shown: number, known: boolean): boolean {
  return known && Number.isFinite(whole) && Number.isFinite(shown) && whole > 0 && shown - whole <= 0.015;
}
