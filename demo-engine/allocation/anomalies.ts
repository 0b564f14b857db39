import { isDeepStrictEqual } from 'node:util';
import type {
  AnomalyDay,
  AnomalyRange,
  AnomalyResult,
  Metric,
  RawAnomalySummary,
  UBillAccount,
} from '#common/billRecords.ts';
import { LATEST_BILLS } from '#common/estimates.ts';
import { isKnownRange } from '#common/judgedDays.ts';
import { providerHas } from '#common/providerFeatures.ts';
import { getOrAdd } from '../bills/accountBills.ts';
import { addMoney } from '../bills/allBills.ts';
import { daysOf, inCurrency, type Series, summaryOf, verdictOf } from '../bills/anomalies.ts';
import { type ParamsScope, readParams } from '../bills/anomalyParams.ts';
import { type Buckets, bucketsOf } from '../bills/buckets.ts';
import { calendarOf, type ChargeType, historyStart, leastHistory } from '../bills/judge.ts';
import { moneyOf, units } from '../bills/money.ts';
import { addDays, monthEarlier } from '../days.ts';
import { loadRates, type Rates } from '../bills/rates.ts';
import { baseCurrency } from '../sample/rates.ts';
import { factorsOf, linesOf, readNoData } from './bills.ts';
import { type Book, Books, type Entry, type Source } from './book.ts';
import type { Scope } from './domains.ts';
import { entryKey, type Label, type PeriodPortions, readPortions } from './portions.ts';
import { nodeIn, type UnitNode } from './tree.ts';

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
  const [rates, paramsOf, periods] = await Promise.all([
    loadRates(source.database, source.today),
    readParams(source.database, organisationParams(scope)),
    readPortions(source, books, {
      by: 'daily',
      start: buckets.before,
      end,
      buckets: [buckets.before, ...buckets.list],
      labelsOf: () => () => whole,
    }),
  ]);
  const opened = [...periods.values()].map(({ book }) => book);
  const isNoData = await readNoData(source, opened, buckets);
  // A share that changes with a month is no anomaly: the days before are divided by the rules of the day that is judged.
  const dated = buckets.list.slice(buckets.list.indexOf(start));
  const spans = await Promise.all(
    [...Map.groupBy(dated, day => periods.get(day)!.book)].map(async ([book, days]): Promise<Span> => {
      const around = bucketsOf('daily', { start: historyStart(days[0]!), end: days.at(-1)! });
      const earlier = new Set(around.list.map(day => periods.get(day)!.book));
      const changed = new Set([...earlier].filter(then => !isDividedAlike(then, book)));
      const others = around.list.filter(day => changed.has(periods.get(day)!.book));
      const divided = await Promise.all(
        [...Map.groupBy(others, day => periods.get(day)!.book)].map(([then, list]) =>
          readPortions(source, only(dividedAs(book, then)), {
            by: 'daily',
            start: list[0]!,
            end: list.at(-1)!,
            buckets: list,
            labelsOf: () => () => whole,
          }),
        ),
      );
      return { buckets: around, days, periods: new Map([periods, ...divided].flatMap(part => [...part])) };
    }),
  );

  const judgedIn = (span: Span, unit: Pick<UnitNode, 'id' | 'shortName' | 'fullName'>): UnitDay[] => {
    const { list, previous } = span.buckets;
    const missing = list.map(day => isNoData.ofUnit(day, periods.get(day)!.book, unit.id));
    const calendar = calendarOf(list, missing);
    const factors = list.map(day => {
      const before = previous(day);
      const [now, then] = [span.periods.get(day)!, span.periods.get(before)!];
      const currencies = { own: baseCurrency, currency };
      return factorsOf(rates, { book: now.book, bucket: day }, { book: then.book, bucket: before }, currencies);
    });
    const days = list.map(day => {
      const of = { unitId: unit.id, day, before: previous(day) };
      const accounts = accountsOn({ rates, currency, periods: span.periods }, of);
      const byAccount = accounts.map(({ bill }) => bill);
      return { accounts, bill: { timestamp: day, byAccount, ...addMoney(byAccount) } };
    });
    // Judged in one currency, whichever is shown: a rate that changes with the month is no anomaly.
    const costsOf = (all: readonly { accounts: AccountOn[] }[], isCounted: (account: AccountOn) => boolean) => {
      const counted = all.map(({ accounts }) => accounts.filter(isCounted));
      const bills = counted.map(accounts => addMoney(accounts.map(({ bill }) => bill)));
      const amounts = (metric: Metric, part: ChargeType) =>
        bills.map((bill, index) => {
          const entered = counted[index]!.reduce((sum, account) => sum + account.entered[part], 0);
          return (bill[metric].curr[part] + (metric === 'payment' ? entered : 0)) / factors[index]!.curr;
        });
      const of = (metric: Metric) => ({
        onDemand: amounts(metric, 'onDemand'),
        subscription: amounts(metric, 'subscription'),
      });
      const series: Series = { payment: of('payment'), invoice: of('invoice') };
      const paid = bills.map(({ payment }, index) => ({
        onDemand: payment.curr.onDemand / factors[index]!.curr,
        subscription: payment.curr.subscription / factors[index]!.curr,
      }));
      return { series, paid };
    };
    const params = paramsOf(unit.id);
    const knownCosts = new Map<string, ReturnType<typeof costsOf>>();
    const billed = new Set(days.flatMap(({ accounts }) => accounts.map(({ bill }) => bill.accountId)));
    /** Accounts whose bill of a day isn't there: beside what they cost before, a rise in the others would pass for usual. */
    const awaitedOn = (index: number): ReadonlySet<string> => {
      const day = list[index]!;
      const awaited = isNoData.borneBy(periods.get(day)!.book, unit.id).filter(entry => isNoData.ofAccount(day, entry));
      return new Set(awaited.map(({ accountId }) => accountId).filter(id => billed.has(id)));
    };
    const costsWithout = (awaited: ReadonlySet<string>) =>
      getOrAdd(knownCosts, [...awaited].join(' '), () => costsOf(days, ({ bill }) => !awaited.has(bill.accountId)));
    const begins = [...new Set(days.flatMap(({ accounts }) => accounts.map(({ since }) => since)))].filter(
      since => since > list[0]!,
    );
    /**
     * Before an account's first bill its use is taken for as much as in its first week: the beginning would be a step beside which
     * neither a rise stands out nor what comes every month.
     */
    const filled = days.map(({ accounts }, place) => {
      // A locked month doesn't know what was synced of earlier ones since.
      const isThere = new Set(accounts.map(({ bill }) => bill.accountId));
      const later = begins.flatMap(since => {
        const weeks = Math.ceil((list.indexOf(since) - place) / 7);
        const inFirstWeek = weeks > 0 ? days[place + weeks * 7]?.accounts : undefined;
        return (inFirstWeek ?? []).filter(account => account.since === since && !isThere.has(account.bill.accountId));
      });
      return { accounts: [...accounts, ...later] };
    });
    /** What accounts cost whose bills had begun by a day, but for those that are awaited. */
    const costsKnownBy = (last: string, part: ChargeType, awaited: ReadonlySet<string>) =>
      getOrAdd(knownCosts, [part, begins.filter(since => since <= last).length, ...awaited].join(' '), () =>
        costsOf(
          // What is charged once a month would come once a week.
          part === 'subscription' ? days : filled,
          ({ since, bill }) => since <= last && !awaited.has(bill.accountId),
        ),
      );
    /** An account that was connected lately cost something before, too: that it is there is no rise, then or on the days after. */
    const anomalyOn = (index: number): AnomalyResult => {
      const awaited = awaitedOn(index);
      const verdictBy = (costs: ReturnType<typeof costsOf>) => verdictOf(calendar, costs, index, params, source.today);
      const verdict = verdictBy(costsWithout(awaited));
      const known = (metric: Metric, part: ChargeType, last: string) => {
        const { range } = verdict[metric][part];
        if (!isKnownRange(range) || !begins.some(since => since <= list[index]!)) return { range };
        return { range: withAdded(verdictBy(costsKnownBy(last, part, awaited))[metric][part].range, range) };
      };
      const monthAgo = monthEarlier(list[index]!);
      const lately = params.onDemand.useSubscriptionAlgo ? monthAgo : addDays(list[index]!, -leastHistory);
      const of = (metric: Metric) => ({
        onDemand: known(metric, 'onDemand', lately),
        subscription: known(metric, 'subscription', monthAgo),
      });
      return { payment: of('payment'), invoice: of('invoice') };
    };
    return span.days.map(day => {
      const index = list.indexOf(day);
      return {
        ...days[index]!.bill,
        granularity: 'daily',
        currency,
        noData: calendar.missing[index]!,
        shortName: unit.shortName,
        fullName: unit.fullName,
        anomaly: inCurrency(anomalyOn(index), factors[index]!),
      };
    });
  };
  const judged = (unit: Pick<UnitNode, 'id' | 'shortName' | 'fullName'>): UnitAnomalies => {
    const anomalies = spans.flatMap(span => judgedIn(span, unit));
    anomalies.sort((one, other) => (one.timestamp < other.timestamp ? -1 : 1));
    return { summary: summaryOf(anomalies, currency, paramsOf(unit.id)), anomalies };
  };

  const tree = periods.get(buckets.list.at(-1)!)!.book.tree;
  const unit = nodeIn(tree, scope.unitId) ?? { id: scope.unitId, shortName: '', fullName: '' };
  const children = [...(unit.children ?? []), ...(unit.mounts ?? [])].map(child => ({
    id: child.id,
    shortName: child.shortName,
    fullName: child.fullName,
    ...judged(child),
  }));
  const all = judged(unit);
  const root = unit.fullName === '/' ? [{ id: unit.id, shortName: '/', fullName: '/', ...all }] : [];
  return {
    ...all,
    children: [...root, ...children.filter(child => child.anomalies.some(({ byAccount }) => byAccount.length > 0))],
  };
}

type Read = { rates: Rates; currency: string; periods: ReadonlyMap<string, PeriodPortions<Label>> };

/** Days that the same rules divide, with those before that they are judged by. */
type Span = Pick<Read, 'periods'> & { buckets: Buckets; days: readonly string[] };

/** Whatever was before a day divided by the rules of its month, as the day is judged: what drove it goes by the same. */
export async function booksAsJudged(
  source: Source,
  { domain, ruleset }: Pick<Scope, 'domain' | 'ruleset'>,
  day: string,
): Promise<Pick<Books, 'of'> & { book: Book }> {
  const books = new Books(source, domain, ruleset.id);
  const book = await books.of(day.slice(0, 7));
  return {
    book,
    of: async month => {
      const then = await books.of(month);
      return then === book ? book : dividedAs(book, then);
    },
  };
}

const only = (book: Book): Pick<Books, 'of'> => ({ of: () => Promise.resolve(book) });

/** A month's rules for what another one cost. A locked one has kept that: the account may be gone by now. */
function dividedAs(book: Book, other: Book): Book {
  const kept = new Map(other.entries.map(({ accountId, locked }) => [accountId, locked]));
  const entries = book.entries.map(({ locked: _locked, ...entry }) => {
    const locked = kept.get(entry.accountId);
    return locked ? { ...entry, locked } : entry;
  });
  return { ...book, entries, rates: other.rates };
}

/** Whether the rules of a later month would give everyone what they bore in an earlier one. Most locked months are alike. */
function isDividedAlike(then: Book, now: Book): boolean {
  if (then === now) return true;
  const later = new Map(now.entries.map(entry => [entryKey(entry), entry]));
  const isAlike = (entry: Entry) => {
    const other = later.get(entryKey(entry));
    if (!other) return false;
    const shares = new Map(other.items.map(({ id }, index) => [id, other.shares[index]!]));
    return entry.items.every(({ id }, index) => isDeepStrictEqual(shares.get(id), entry.shares[index]));
  };
  return (
    then.entries.length === now.entries.length && isDeepStrictEqual(then.tree, now.tree) && then.entries.every(isAlike)
  );
}

/** `entered`: what amounts that somebody has entered take off the payment; `since`: from when the account's costs are known. */
type AccountOn = { bill: UBillAccount; entered: Record<ChargeType, number>; since: string };

/** The day of an account's first bill. If that came long after it was connected, it had cost nothing before. */
function knownSince({ account: { data }, posted: { since, made = since } }: Entry): string {
  const isForgotten = data.missingDays?.includes(addDays(since, -1));
  const wasFree = !providerHas('unsynced', data.type) && !isForgotten && addDays(made, LATEST_BILLS) < since;
  return wasFree ? '' : since;
}

/** The verdict on some accounts, for all of them: whatever the others cost is usual. */
function withAdded({ isAnomaly, ...some }: AnomalyRange, { curr, prev }: AnomalyRange): AnomalyRange {
  const added = curr - some.curr;
  const [expected, upper, lower] = [some.expected + added, some.upper + added, some.lower + added];
  return { isAnomaly, skipped: !isAnomaly && some.curr > some.upper, curr, prev, expected, upper, lower };
}

/** What a cost centre bears of each account on one day, the most first. */
function accountsOn(
  { rates, currency, periods }: Read,
  { unitId, day, before }: { unitId: string; day: string; before: string },
): AccountOn[] {
  const [now, then] = [periods.get(day)!, periods.get(before)!];
  const accounts = linesOf(now, then, unitId).map(line => ({ line, entry: line.entry }));
  const byEntry = Map.groupBy(accounts, ({ entry }) => `${entry.accountId} ${entry.mountPoint?.id ?? ''}`);
  const list = [...byEntry.values()].map((parts): AccountOn => {
    const { entry } = parts[0]!;
    const { account, mountPoint } = entry;
    const own = account.data.currency;
    const factors = factorsOf(
      rates,
      { book: now.book, bucket: day },
      { book: then.book, bucket: before },
      { own, currency },
    );
    const entered = (part: ChargeType) =>
      parts.reduce((sum, { line }) => sum + units(line.curr?.entered[part] ?? 0, factors.curr), 0);
    return {
      entered: { onDemand: entered('onDemand'), subscription: entered('subscription') },
      since: knownSince(entry),
      bill: {
        accountId: account.id,
        accountName: account.data.name,
        accountType: account.data.type,
        ...(mountPoint ? { mountPoint } : {}),
        ...addMoney(parts.map(({ line }) => moneyOf(line, factors))),
      },
    };
  });
  return list.sort((one, other) => other.bill.payment.curr.total - one.bill.payment.curr.total);
}
