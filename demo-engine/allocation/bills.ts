import type { Granularity, GroupKey, TimePeriod, UBill, UBillAccount } from '#common/billRecords.ts';
import { providerHas } from '#common/providerFeatures.ts';
import { isNarrowed } from '../access.ts';
import { getOrAdd } from '../bills/accountBills.ts';
import { addMoney } from '../bills/allBills.ts';
import { billedSince, isCutByLock, isPreviousBegun, isPreviousCut, isUnknown } from '../bills/breakdown.ts';
import { bucketsOf, type Buckets } from '../bills/buckets.ts';
import { enteredMonths, isJustUnentered, isUnentered } from '../bills/enteredMonths.ts';
import { dimensionOf } from '../bills/items.ts';
import { moneyOf, sumOf, type Factors, type Sums } from '../bills/money.ts';
import { loadRates, type Rates } from '../bills/rates.ts';
import type { Queries } from '../database.ts';
import { addDays } from '../days.ts';
import { billsMonthsOnly } from '../providers.ts';
import { sql } from '../sql.ts';
import { Books, type Book, type Entry, type LockedCharges, type Source } from './book.ts';
import type { Scope } from './domains.ts';
import {
  entryKey,
  labelsAsIn,
  readCompared,
  wholeOf,
  type Label,
  type PeriodPortions,
  type Portion,
} from './portions.ts';
import { layoutOf } from './rows.ts';
import { everyNode, nodeIn, type UnitNode } from './tree.ts';
import { unsharedIn } from './withdrawn.ts';

export type OrganisationQuery = {
  granularity: Granularity;
  timePeriod: TimePeriod;
  toCurrency: string;
  /** The month whose names the groups get; empty for each one's own. */
  namedAs?: string;
};

/** What a cost centre bears under one label, now and in the period before. */
export type Line<L extends Label> = Omit<Portion<L>, 'sums'> & {
  unitName: string;
  curr?: Sums;
  prev?: Sums;
  est?: Sums;
};

type Group = Label & { groupKey: GroupKey };

/** The bills of an organisation or of one of its cost centres, one for each day or month of the period. */
export async function organisationBills(source: Source, scope: Scope, query: OrganisationQuery): Promise<UBill[]> {
  const buckets = bucketsOf(query.granularity, query.timePeriod);
  const books = new Books(source, scope.domain, scope.ruleset.id);
  const labelsOf = query.namedAs ? labelsAsIn(await books.of(query.namedAs), groupsOf) : groupsOf;
  const [rates, portions] = await Promise.all([
    loadRates(source.database, source.today),
    readCompared(source, books, buckets, labelsOf),
  ]);
  const opened = [...portions.values()].map(({ period }) => period.book);
  const isNoData = await readNoData(source, opened, buckets);
  return buckets.list.map(bucket => {
    const { period, before } = portions.get(bucket)!;
    const unit = nodeIn(period.book.tree, scope.unitId);
    const currency = query.toCurrency || 'USD';
    const of = { scope, bucket, buckets, isNoData, rates, period, before, currency };
    // Where the month was locked before the cost centre was made, nobody can tell what that would have cost.
    if (!unit) {
      const none = new Bill({ ...of, before: { ...before, curr: new Map() } });
      return { ...none.of({ id: scope.unitId, shortName: '', fullName: '' }), noData: true };
    }
    const bill = new Bill(of);
    const below = [...(unit.children ?? []), ...(unit.mounts ?? [])].map(node => bill.of(node));
    const own = bill.of(unit);
    return {
      ...own,
      children: below.filter(child => child.billByAccount!.length > 0),
      ...unsharedIn(period.book, own),
    };
  });
}

/** Whether nothing is known of what an account, or all that a cost centre bears, cost in a day or month. */
type NoData = {
  ofAccount: (bucket: string, entry: Entry) => boolean;
  ofUnit: (bucket: string, book: Book, unitId: string) => boolean;
  /** Whether somebody has entered or uploaded an account's bill since its month was locked without one. */
  cameAfterLock: (bucket: string, entry: Entry) => boolean;
  /** What a cost centre bears, also of accounts without any bill. */
  borneBy: (book: Book, unitId: string) => readonly Entry[];
  /** Whether nobody has entered an account's bill of a month yet though there was one before, or only after a lock. */
  isUnentered: (bucket: string, entry: Entry) => boolean;
};

export async function readNoData({ database }: Source, books: readonly Book[], buckets: Buckets): Promise<NoData> {
  const accounts = [...new Set(books)].flatMap(({ entries }) =>
    entries.map(({ account }) => ({ number: account.number, type: account.data.type })),
  );
  const period = { start: buckets.list[0] ?? buckets.before, end: buckets.list.at(-1) ?? buckets.before };
  const [entered, lacked] = await Promise.all([
    enteredMonths(database, accounts, period),
    lackedWhenLocked(database, books),
  ]);
  // A locked month keeps what it had, whatever became of the account's bills.
  const isLeftOut = (bucket: string, { locked }: Entry) =>
    !!locked && bucket.startsWith(locked.month) && lacked.has(idOf(locked));
  const ofAccount: NoData['ofAccount'] = (bucket, entry) => {
    const { account, posted, locked } = entry;
    return (
      (buckets.granularity === 'daily' && billsMonthsOnly(account.data.type)) ||
      isLeftOut(bucket, entry) ||
      isUnknown(bucket, buckets, account, { posted, entered: locked ? new Map() : entered })
    );
  };
  const borne = new Map([...new Set(books)].map(book => [book, bearing(book)]));
  const cameAfterLock: NoData['cameAfterLock'] = (bucket, entry) =>
    isLeftOut(bucket, entry) && entered.get(entry.account.number)?.has(bucket.slice(0, 7)) === true;
  return {
    ofAccount,
    cameAfterLock,
    ofUnit(bucket, book, unitId) {
      const own = borne.get(book)!(unitId);
      return (own.length > 0 ? own : book.entries).every(entry => ofAccount(bucket, entry));
    },
    borneBy: (book, unitId) => borne.get(book)!(unitId),
    isUnentered(bucket, entry) {
      const { account, posted } = entry;
      const isOpen = isUnentered(bucket, account, { posted, entered }) || isJustUnentered(bucket, account, entered);
      return isOpen || (bucket.length === 7 && cameAfterLock(bucket, entry));
    },
  };
}

const idOf = ({ rulesetId, month, entry }: LockedCharges) => `${rulesetId} ${month} ${entry}`;

/** The parts of locked months whose bill nobody had entered or uploaded by then: a later one isn't in them. */
async function lackedWhenLocked(queries: Queries, books: readonly Book[]): Promise<ReadonlySet<string>> {
  const brought = books
    .flatMap(({ entries }) => entries)
    .flatMap(({ account, locked }) => (locked && providerHas('unsynced', account.data.type) ? locked : []));
  if (brought.length === 0) return new Set();
  const kept = await queries.rows<LockedCharges>(sql`
    select distinct ruleset_id as "rulesetId", month, entry from locked_charges
    where (ruleset_id, month, entry) in (
      select * from unnest(${brought.map(({ rulesetId }) => rulesetId)}::text[], ${brought.map(({ month }) => month)}::text[],
        ${brought.map(({ entry }) => entry)}::int[]))`);
  return new Set(brought.map(idOf)).difference(new Set(kept.map(idOf)));
}

/** Finds the accounts of which a cost centre or one below it bears something. */
function bearing({ tree, entries }: Book): (unitId: string) => readonly Entry[] {
  const bearers = new Map(
    entries.map(entry => [entry, new Set(entry.shares.flatMap(list => list.map(({ unitId }) => unitId)))]),
  );
  const known = new Map<string, readonly Entry[]>();
  return wanted =>
    getOrAdd(known, wanted, () => {
      const unit = nodeIn(tree, wanted);
      const below = new Set(unit && everyNode(unit).map(({ id }) => id));
      return entries.filter(entry => !bearers.get(entry)!.isDisjointFrom(below));
    });
}

/** An account's groups: the values by which it is divided, or a single one where that is done by resource. */
function groupsOf(entry: Entry) {
  const dimension = dimensionOf(layoutOf(entry.account, entry).groupBy);
  return (item: Parameters<typeof dimension>[0]): Group => {
    const groupKey = dimension(item);
    return { key: groupKey.key, groupKey };
  };
}

/** Sets the portions of a period beside those of the one before, for a cost centre with all below it. */
export function linesOf<L extends Label>(
  { book, curr, charged, est }: PeriodPortions<L>,
  before: PeriodPortions<L> | undefined,
  unitId: string,
): Line<L>[] {
  const lines = new Map<string, Line<L>>();
  const namesIn = ({ tree }: Book) => {
    const unit = nodeIn(tree, unitId);
    return new Map(unit && everyNode(unit).map(({ id, fullName }) => [id, fullName]));
  };
  const latest = namesIn(book);
  // A locked month knows its accounts as they were: whether bills are missing now, it can't tell.
  const entries = new Map(book === before?.book ? [] : book.entries.map(entry => [entryKey(entry), entry]));
  const add = (from: Book, portions: PeriodPortions<L>['est'], field: 'curr' | 'prev' | 'est') => {
    const names = from === book ? latest : namesIn(from);
    for (const [key, { sums, ...portion }] of portions ?? []) {
      if (!names.has(portion.unitId)) continue;
      const unitName = latest.get(portion.unitId) ?? names.get(portion.unitId)!;
      const known = lines.get(key);
      // Whoever bore it before has no share in what it costs now.
      const isLost = field === 'prev' && charged.has(wholeOf(portion));
      if (known) known[field] = sums;
      else {
        const entry = entries.get(entryKey(portion.entry)) ?? portion.entry;
        lines.set(key, { ...portion, entry, unitName, [field]: sums, ...(isLost && { coverage: 0 }) });
      }
    }
  };
  add(book, curr, 'curr');
  add(book, est, 'est');
  if (before) add(before.book, before.curr, 'prev');
  return [...lines.values()].filter(({ curr: now, prev, est: due }) =>
    [now, prev, due].some(sums => sums && !sums.isEmpty),
  );
}

/** Amounts in another currency, by the rates that the month was locked with, if it is. */
export function factorsOf(
  rates: Rates,
  { book, bucket }: { book: Book; bucket: string },
  before: { book: Book; bucket: string } | undefined,
  { own, currency }: { own: string; currency: string },
): Factors {
  const factor = (of: { book: Book; bucket: string }) =>
    of.book.rates && own !== currency
      ? of.book.rates[currency]! / of.book.rates[own]!
      : rates.factor(own, currency, of.bucket.slice(0, 7));
  return { curr: factor({ book, bucket }), prev: before ? factor(before) : 1 };
}

type BillPeriod = {
  scope: Scope;
  bucket: string;
  buckets: Buckets;
  isNoData: NoData;
  rates: Rates;
  period: PeriodPortions<Group>;
  before: PeriodPortions<Group>;
  currency: string;
};

/** Writes the bills of one period, for a cost centre and for those below it. */
class Bill {
  readonly #of: BillPeriod;
  readonly #entriesBefore: ReadonlyMap<string, Entry>;

  constructor(of: BillPeriod) {
    this.#of = of;
    this.#entriesBefore = new Map(of.before.book.entries.map(entry => [entryKey(entry), entry]));
  }

  of({ id, shortName, fullName }: Pick<UnitNode, 'id' | 'shortName' | 'fullName'>): UBill {
    const { scope, bucket, buckets, isNoData, rates, period, before, currency } = this.#of;
    const lines = linesOf(period, before, id);
    const borne = Map.groupBy(lines, ({ entry }) => entryKey(entry));
    const bearsNow = new Map(isNoData.borneBy(period.book, id).map(entry => [entryKey(entry), entry]));
    const unentered = [...bearsNow].filter(([key, entry]) => !borne.has(key) && isNoData.isUnentered(bucket, entry));
    const accounts = [
      ...Array.from(borne, ([key, list]) => this.#account(list[0]!.entry, list, bearsNow.has(key))),
      ...unentered.map(([, entry]) => ({ ...this.#account(entry, [], true), isUnentered: true })),
    ];
    accounts.sort((one, other) => other.payment.curr.total - one.payment.curr.total);
    const currencies = Map.groupBy(accounts, ({ currency: own }) => own);
    return {
      id,
      shortName,
      fullName,
      rulesetId: scope.ruleset.id,
      rulesetName: scope.ruleset.data.name,
      ...(lines[0]?.unitId === id && lines[0].entry.mountPoint ? { mountPoint: lines[0].entry.mountPoint } : {}),
      timestamp: bucket,
      granularity: buckets.granularity,
      currency,
      noData: isNoData.ofUnit(bucket, period.book, id),
      rateList: rates
        .listed([...currencies.keys(), currency], bucket.slice(0, 7))
        .map(listed => ({ ...listed, rate: period.book.rates?.[listed.currencyCode] ?? listed.rate })),
      ...addMoney(accounts),
      billByAccount: accounts.map(({ currency: _own, ...account }) => account),
      billByCurrency: [...currencies].map(([own, list]) => ({
        currency: own,
        ...addMoney(list, this.#factors(currency, own)),
      })),
      children: [],
    };
  }

  /** `isBearer`: still bears some of the account. Nothing is missing of what others have borne since the month before. */
  #account(entry: Entry, lines: readonly Line<Group>[], isBearer: boolean): UBillAccount & { currency: string } {
    const { account, mountPoint, includes } = entry;
    const { bucket, buckets, isNoData, period } = this.#of;
    const own = account.data.currency;
    const isWithdrawn = period.book.withdrawn?.some(({ accountId, isPart }) => accountId === account.id && !isPart);
    const isLocked = entry.locked?.month === bucket.slice(0, 7) || undefined;
    const factors = this.#factors(own, this.#of.currency);
    const sum = (field: 'curr' | 'prev' | 'est') => sumOf(lines.flatMap(line => line[field] ?? []));
    const est = lines.some(line => line.est) ? { est: sum('est') } : {};
    const groups = lines.map(line => ({
      groupKey: line.label.groupKey,
      unitId: line.unitId,
      unitName: line.unitName,
      coverage: line.coverage,
      resourceCount: line.curr?.resources ?? 0,
      ...moneyOf(line, factors),
    }));
    groups.sort((one, other) => other.payment.curr.total - one.payment.curr.total);
    return {
      accountId: account.id,
      accountName: account.data.name,
      accountType: account.data.type,
      groupBy: layoutOf(account, entry).groupBy,
      isResourceMapping: entry.mode === 'resource',
      noData: (isWithdrawn && !lines.some(({ curr }) => curr)) || (isBearer && isNoData.ofAccount(bucket, entry)),
      ...(this.#isPreviousCut(entry) && { isPreviousCut: true }),
      billedSince: billedSince(bucket, buckets, account, entry.posted),
      ...(isPreviousBegun(bucket, buckets, account, entry.posted) && { isPreviousBegun: true }),
      ...(isBearer &&
        (isCutByLock(bucket, buckets, account, entry.posted, isLocked) || isNoData.cameAfterLock(bucket, entry)) && {
          isCutByLock: true,
        }),
      currency: own,
      ...(includes && isNarrowed({ narrowing: includes }) ? { isPart: true } : {}),
      ...(mountPoint ? { mountPoint } : {}),
      ...moneyOf({ curr: sum('curr'), prev: sum('prev'), ...est }, factors),
      groups,
    };
  }

  /** A month that was locked before its last bills had come is known as far as it was then. */
  #isPreviousCut(entry: Entry): boolean {
    const { bucket, buckets } = this.#of;
    const { account, posted, locked } = this.#entriesBefore.get(entryKey(entry)) ?? entry;
    // For a single day that it lacks, nobody should go without the comparison all month.
    const until = locked ? addDays(posted.until, 1) : posted.until;
    return isPreviousCut(bucket, buckets, account, { ...posted, until });
  }

  #factors(own: string, currency: string): Factors {
    const { rates, period, before, bucket, buckets } = this.#of;
    const now = { book: period.book, bucket };
    return factorsOf(rates, now, { book: before.book, bucket: buckets.previous(bucket) }, { own, currency });
  }
}
