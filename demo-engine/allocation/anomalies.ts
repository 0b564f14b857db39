/*
 * Finds the days on which a cost centre bears unusual costs, for the one asked for and those
 * directly below or mounted there. `organisationAnomalies` loads rates, parameters and daily
 * portions once, for the days shown and the history before them. For each cost centre `judged`
 * then builds the daily bills with `accountsOn`, takes the currency out of them again and passes
 * the series to the anomaly code that bills use. History only feeds the judgement; the answer
 * holds the days asked for.
 */
import type { AnomalyDay, Metric, RawAnomalySummary, UBillAccount } from '#common/billRecords.ts';
import { addMoney } from '../bills/allBills.ts';
import { daysOf, inCurrency, type Series, summaryOf, verdictOf } from '../bills/anomalies.ts';
import { type ParamsScope, readParams } from '../bills/anomalyParams.ts';
import { bucketsOf } from '../bills/periods.ts';
import { calendarOf, type ChargeType, historyStart } from '../bills/judge.ts';
import { moneyOf } from '../bills/money.ts';
import { loadRates, type Rates } from '../bills/rates.ts';
import { baseCurrency } from '../sample/rates.ts';
import { factorsOf, linesOf } from './bills.ts';
import { Books, type Source } from './book.ts';
import type { Scope } from './domains.ts';
import { type Label, type PeriodPortions, readPortions } from './portions.ts';
import { nodeIn, type UnitNode } from './tree.ts';

/**
 * Parameters are looked up by organisation and ruleset, so one cost centre can have others under
 * another ruleset.
 */
export const organisationParams = ({ domain, ruleset }: Pick<Scope, 'domain' | 'ruleset'>): ParamsScope => ({
  scope: `${domain.id}/${ruleset.id}`,
  groupBy: 'unit',
  filters: '',
});

type UnitDay = Pick<
  AnomalyDay,
  'timestamp' | 'granularity' | 'currency' | 'noData' | 'payment' | 'invoice' | 'coupon'
> &
  Pick<AnomalyDay, 'anomaly'> & { byAccount: UBillAccount[]; shortName: string; fullName: string };

type UnitAnomalies = { summary: RawAnomalySummary; anomalies: UnitDay[] };

/** Compares what a cost centre bears each day with the days before, for all of it and for each one below it. */
export async function organisationAnomalies(
  source: Source,
  scope: Scope,
  query: { timePeriod: { start: string; end: string }; toCurrency: string },
): Promise<UnitAnomalies & { children: (UnitAnomalies & Pick<UnitNode, 'id' | 'shortName' | 'fullName'>)[] }> {
  const { start, end } = daysOf(query.timePeriod);
  const currency = query.toCurrency || 'USD';
  const buckets = bucketsOf('daily', { start: historyStart(start), end });
  const books = new Books(source, scope.domain, scope.ruleset.id);
  const whole: Label = { key: '' };
  // The day before the first bucket is read as well: every day looks up its predecessor in
  // `periods`, and the first would find none.
  const [rates, paramsOf, periods] = await Promise.all([
    loadRates(source.database, source.today),
    readParams(source.database, organisationParams(scope)),
    readPortions(source, books, {
      by: 'daily',
      start: buckets.before,
      end,
      buckets: [buckets.before, ...buckets.list],
      // One label for all costs: here they are told apart by account alone.
      labelsOf: () => () => whole,
    }),
  ]);
  // One account that covers the day is enough for it to count. A book without entries makes every
  // day missing.
  const isMissing = (day: string) => {
    const { entries } = periods.get(day)!.book;
    return entries.every(({ posted }) => day > posted.until || day < posted.since);
  };
  const calendar = calendarOf(buckets.list, buckets.list.map(isMissing));
  // Turns a position among the shown days into one among all: with 30 days of history, offset 2 is
  // index 32.
  const first = buckets.list.indexOf(start);
  // In the order of the buckets, so an index fits both. A factor of 0.92 shows 100 as 92, and
  // dividing by it gives back the 100 that is judged.
  const factors = buckets.list.map(day => {
    const before = buckets.previous(day);
    const [now, then] = [periods.get(day)!, periods.get(before)!];
    const currencies = { own: baseCurrency, currency };
    return factorsOf(rates, { book: now.book, bucket: day }, { book: then.book, bucket: before }, currencies);
  });

  const judged = (unit: Pick<UnitNode, 'id' | 'shortName' | 'fullName'>): UnitAnomalies => {
    const days = buckets.list.map(day => {
      const before = buckets.previous(day);
      const byAccount = accountsOn({ rates, currency, periods }, { unitId: unit.id, day, before });
      return { day, byAccount, ...addMoney(byAccount) };
    });
    // Judged in one currency, whichever is shown: a rate that changes with the month is no anomaly.
    const amounts = (metric: Metric, part: ChargeType) =>
      days.map((day, index) => day[metric].curr[part] / factors[index]!.curr);
    const of = (metric: Metric) => ({
      onDemand: amounts(metric, 'onDemand'),
      subscription: amounts(metric, 'subscription'),
    });
    const series: Series = { payment: of('payment'), invoice: of('invoice') };
    const params = paramsOf(unit.id);
    // History is cut off only here, as the verdict needs the whole series. It is reached in the
    // base currency and converted with its own day's factors.
    const anomalies = days.slice(first).map(({ day, ...bill }, offset) => ({
      ...bill,
      timestamp: day,
      granularity: 'daily' as const,
      currency,
      noData: calendar.missing[first + offset]!,
      shortName: unit.shortName,
      fullName: unit.fullName,
      anomaly: inCurrency(verdictOf(calendar, series, first + offset, params, source.today), factors[first + offset]!),
    }));
    return { summary: summaryOf(anomalies, currency, params), anomalies };
  };

  // Names and children are those of the last day, for the whole period; a cost centre gone by then
  // isn't listed.
  const tree = periods.get(buckets.list.at(-1)!)!.book.tree;
  // One that isn't in that tree is still judged by its id, with empty names and no children.
  const unit = nodeIn(tree, scope.unitId) ?? { id: scope.unitId, shortName: '', fullName: '' };
  const children = [...(unit.children ?? []), ...(unit.mounts ?? [])].map(child => ({
    id: child.id,
    shortName: child.shortName,
    fullName: child.fullName,
    ...judged(child),
  }));
  const all = judged(unit);
  // The top of the organisation is also listed as the first of its own children, with the same
  // figures.
  const root = unit.fullName === '/' ? [{ id: unit.id, shortName: '/', fullName: '/', ...all }] : [];
  // Children that bore nothing on any shown day are dropped; the top stays even then.
  return {
    ...all,
    children: [...root, ...children.filter(child => child.anomalies.some(({ byAccount }) => byAccount.length > 0))],
  };
}

type Read = { rates: Rates; currency: string; periods: ReadonlyMap<string, PeriodPortions<Label>> };

/** What a cost centre bears of each account on one day, the most first. */
function accountsOn(
  { rates, currency, periods }: Read,
  { unitId, day, before }: { unitId: string; day: string; before: string },
): UBillAccount[] {
  const [now, then] = [periods.get(day)!, periods.get(before)!];
  const accounts = linesOf(now, then, unitId).map(line => ({ line, entry: line.entry }));
  // An account that comes both directly and through a mount stays two entries, as the mount's id
  // is part of the key.
  const byEntry = Map.groupBy(accounts, ({ entry }) => `${entry.accountId} ${entry.mountPoint?.id ?? ''}`);
  const list = [...byEntry.values()].map((parts): UBillAccount => {
    const { account, mountPoint } = parts[0]!.entry;
    const own = account.data.currency;
    // Each account is converted from its own currency, so accounts in different ones can be added
    // up afterwards.
    const factors = factorsOf(
      rates,
      { book: now.book, bucket: day },
      { book: then.book, bucket: before },
      { own, currency },
    );
    return {
      accountId: account.id,
      accountName: account.data.name,
      accountType: account.data.type,
      ...(mountPoint ? { mountPoint } : {}),
      ...addMoney(parts.map(({ line }) => moneyOf(line, factors))),
    };
  });
  return list.sort((one, other) => other.payment.curr.total - one.payment.curr.total);
}
