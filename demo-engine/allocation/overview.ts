import { isFullyAllocated } from '#common/allocationMapping.ts';
import type { Dimension, TimePeriod } from '#common/billRecords.ts';
import { distinctNames } from '#common/distinctNames.ts';
import { segments } from '#common/segments.ts';
import { loadRates } from '../bills/rates.ts';
import { listMonths as monthsBetween } from '../days.ts';
import { billsMonthsOnly } from '../providers.ts';
import type { Stored } from '../records.ts';
import { factorsOf } from './bills.ts';
import { accountKey, general, listMonths, type RuledAccount, type Share, shareOf } from './rules.ts';
import { costsIn, isChargedIn, rowsOf } from './editedRows.ts';
import { type Book, Books, type Entry, mountedWhole, type Source, withMounted } from './book.ts';
import { grantedUnits, type Scope } from './domains.ts';
import { layoutOf } from './rows.ts';
import { everyNode } from './tree.ts';

type Status = 'ok' | 'partial' | 'error';
type Count = { status: Status; count: number; unassigned: number };

/** How many rows of each month have a cost centre, for all accounts of a ruleset or for one. */
export async function coverageOf(
  books: Books,
  months: readonly string[],
  account: RuledAccount | undefined,
): Promise<(Count & { month: string; accounts: (RuledAccount & Count)[] })[]> {
  const wanted = (each: RuledAccount) => !account || accountKey(each) === accountKey(account);
  const ids = new Map<Entry['items'], (string | undefined)[]>();
  return Promise.all(
    months.map(async month => {
      const book = await books.of(month);
      const counted = borneIn(book)
        .filter(wanted)
        .map(entry => {
          const { items } = entry;
          if (!ids.has(items)) ids.set(items, items.map(layoutOf(entry.account, entry).rowOf));
          return { ...pairOf(entry), status: 'ok' as Status, ...countRows(entry, ids.get(items)!, month) };
        });
      // A locked month has no rows of what it lacks, and never will.
      const lost = (book.rates ? [] : book.unreadable).filter(wanted).map(binding => ({
        ...pairOf(binding),
        status: 'error' as Status,
        count: 0,
        unassigned: 0,
      }));
      const accounts = [...counted, ...lost];
      const sum = (field: 'count' | 'unassigned') => accounts.reduce((total, each) => total + each[field], 0);
      const status: Status = lost.length === 0 ? 'ok' : counted.length > 0 ? 'partial' : 'error';
      return { month, status, count: sum('count'), unassigned: sum('unassigned'), accounts };
    }),
  );
}

const ownOf = (entries: readonly Entry[]) => entries.filter(({ mountPoint }) => !mountPoint);

/** The accounts of a book, each with all that is borne of it. */
const borneIn = (book: Book) => ownOf(book.entries).map(entry => withMounted(entry, book));

const pairOf = ({ accountId, rbacAccessId }: RuledAccount): RuledAccount => ({ accountId, rbacAccessId });

function countRows({ items, shares, posted }: Entry, ids: readonly (string | undefined)[], month: string) {
  const rows = new Map<string, boolean>();
  items.forEach((item, index) => {
    const id = ids[index];
    if (id === undefined || !isChargedIn(item, month, posted.until)) return;
    // Of one row mounted cost centres may bear some costs and not others.
    rows.set(id, rows.get(id) !== false && isFullyAllocated(shares[index]!));
  });
  return { count: rows.size, unassigned: [...rows.values()].filter(allocated => !allocated).length };
}

/** Per account, what a month cost and how much of it has a cost centre, in one currency. */
export async function progressOf(source: Source, books: Books, month: string, currency: string) {
  const [book, rates] = await Promise.all([books.of(month), loadRates(source.database, source.today)]);
  return Promise.all(
    borneIn(book).map(async entry => {
      const { total, assigned } = await costOf(source, entry, month);
      const own = entry.account.data.currency;
      const factor = factorsOf(rates, { book, bucket: month }, undefined, { own, currency }).curr / 100;
      const amount = (cents: number) => Math.round(cents * factor * 100) / 100;
      return { ...pairOf(entry), total: amount(total), assigned: amount(assigned) };
    }),
  );
}

/**
 * What an organisation's accounts cost that none of its cost centres bears, and those of organisations that it has mounted as a
 * whole. No single cost centre lacks any of it.
 */
export async function unallocatedCost(
  source: Source,
  { domain, ruleset, unitId }: Scope,
  { start, end }: TimePeriod,
  currency: string,
): Promise<number> {
  if (unitId !== domain.id) return 0;
  const [books, rates] = [new Books(source, domain, ruleset.id), await loadRates(source.database, source.today)];
  const mounted = await mountedWhole(source, domain);
  const leftIn = async (month: string, days?: TimePeriod) => {
    const book = await books.of(month);
    // A month that was locked before an organisation was mounted has none of its costs.
    const mounts = new Set(everyNode(book.tree).map(({ mountPoint }) => mountPoint?.id));
    const organisations = mounted.flatMap(each => (mounts.has(each.mountId) ? each.organisations : []));
    const theirs = await Promise.all(organisations.map(async each => ownOf((await each.of(month)).entries)));
    // Several may divide one account: only what is borne of it here tells what is left.
    const unborne = theirs.flat().map(entry => ({ ...entry, shares: entry.items.map(() => []) }));
    const entries = new Map([...unborne, ...ownOf(book.entries)].map(entry => [entry.accountId, entry]));
    const costs = Array.from(entries.values(), async each => {
      const entry = withMounted(each, book);
      const { type, currency: own } = entry.account.data;
      if (days && billsMonthsOnly(type)) return 0;
      const { total, assigned } = await costOf(source, entry, month, days);
      return (total - assigned) * factorsOf(rates, { book, bucket: month }, undefined, { own, currency }).curr;
    });
    return sumUp(await Promise.all(costs));
  };
  const costs = segments(start, end).flatMap(({ granularity, ...span }) =>
    granularity === 'daily'
      ? leftIn(span.start.slice(0, 7), span)
      : monthsBetween(span.start, span.end).map(month => leftIn(month)),
  );
  return sumUp(await Promise.all(costs)) / 100;
}

const sumUp = (amounts: readonly number[]) => amounts.reduce((sum, amount) => sum + amount, 0);

async function costOf(
  source: Source,
  entry: Entry,
  month: string,
  days?: TimePeriod,
): Promise<{ total: number; assigned: number }> {
  const costs = await costsIn(source, entry, month, days);
  const sum = { total: 0, assigned: 0 };
  entry.items.forEach((item, index) => {
    const cost = costs.get(item) ?? 0;
    sum.total += cost;
    sum.assigned += cost * shareOf(entry.shares[index]!);
  });
  return sum;
}

type NamedShare = Share & { unitName: string };

/**
 * The rules of a month, account by account, with what mounted cost centres bear; with `granted`, as far as they concern
 * that cost centre and those below it.
 */
export async function monthlyMapping(source: Source, books: Books, month: string, granted = '') {
  const book = await books.of(month);
  const allowed = grantedUnits(book.tree, granted);
  const names = new Map(everyNode(book.tree).map(({ id, fullName }) => [id, fullName]));
  const seen = (shares: readonly Share[]): NamedShare[] =>
    shares
      .filter(({ unitId }) => !allowed || allowed.has(unitId))
      .map(share => ({ ...share, unitName: names.get(share.unitId) ?? '' }));
  const concerned = borneIn(book).filter(({ shares }) => !allowed || shares.some(list => seen(list).length > 0));
  const accountMappingList = await Promise.all(
    concerned.map(async entry => {
      const { account, mode, includes } = entry;
      const isResourceMapping = mode === 'resource';
      const { total, assigned } = isResourceMapping ? await costOf(source, entry, month) : { total: 0, assigned: 0 };
      return {
        accountId: account.id,
        accountName: account.data.name,
        accountType: account.data.type,
        isResourceMapping,
        coverage: total > 0 ? Math.round((assigned / total) * 1e4) / 1e4 : 0,
        exist: rowsOf(entry, month).length > 0,
        groupBy: layoutOf(account, entry).groupBy,
        includes: { dimensions: includes?.dimensions ?? [], ...(includes?.tag ? { tag: includes.tag } : {}) },
        groupMappingList: isResourceMapping
          ? []
          : groupMappings(entry, month, seen).map(group =>
              // What others bear is only there to be counted.
              allowed && !isBorne(group) ? { ...group, groupKey: '', groupKeyDesc: '' } : group,
            ),
      };
    }),
  );
  return { accountMappingList };
}

function groupMappings(entry: Entry, month: string, seen: (shares: readonly Share[]) => NamedShare[]) {
  const { groupBy } = layoutOf(entry.account, entry);
  const present = new Set(rowsOf(entry, month).map(({ id }) => id));
  const rows = rowsOf(entry)
    .filter(({ id, shares }) => present.has(id) || shares.length > 0)
    .map(row => ({
      ...row,
      group: groupKeyOf(row.dims, groupBy),
      exist: present.has(row.id),
      units: seen(row.shares),
    }));
  return [...Map.groupBy(rows, ({ group }) => group.key).values()].map(list => {
    const [first] = list;
    const alike = list.every(({ units }) => JSON.stringify(units) === JSON.stringify(first!.units));
    return {
      groupKey: first!.group.key,
      groupKeyDesc: first!.group.desc,
      exist: list.some(({ exist }) => exist),
      // What all rows share belongs to the whole group.
      unitMappingList: alike ? first!.units : [],
      groupRowMappingList: alike
        ? []
        : list.map(({ exist, units }) => ({ exist, coverage: shareOf(units), unitMappingList: units })),
    };
  });
}

const isBorne = ({ unitMappingList, groupRowMappingList }: ReturnType<typeof groupMappings>[number]) =>
  [unitMappingList, ...groupRowMappingList.map(row => row.unitMappingList)].some(shares => shares.length > 0);

const groupKeyOf = (dims: readonly Dimension[], groupBy: string) =>
  dims.find(dim => dim.groupBy === groupBy)?.groupKey ?? { key: '', desc: '' };

/**
 * A ruleset for people to read: what each account's rows are, and who pays for them; with `granted`, as far as they concern
 * that cost centre. Months that are divided otherwise, or were locked, have rules of their own.
 */
export async function describeRules(
  source: Source,
  domain: Stored<'domain'>,
  ruleset: Stored<'ruleset'>,
  granted = '',
) {
  const books = new Books(source, domain, ruleset.id);
  const rulesOf = async (month: string) => describeBook(await books.of(month), granted);
  const months = (await listMonths(source.database, ruleset.id)).map(async of => ({
    ...of,
    ...((of.custom || of.locked) && { accounts: await rulesOf(of.month) }),
  }));
  return { name: ruleset.data.name, accounts: await rulesOf(general), months: await Promise.all(months) };
}

function describeBook({ entries, tree }: Book, granted: string) {
  const allowed = grantedUnits(tree, granted);
  const names = new Map(everyNode(tree).map(({ id, fullName }) => [id, fullName]));
  const own = ownOf(entries);
  const called = distinctNames(own.map(({ account: { id, data } }) => ({ id, name: data.name })));
  const accounts = own.map(entry => ({
    account: called.get(entry.account.id),
    provider: entry.account.data.type,
    basis: entry.mode,
    ...(entry.key ? { key: entry.key } : {}),
    rules: rowsOf(entry).flatMap(({ item, dims, shares: all }) => {
      const shares = all.filter(({ unitId }) => !allowed || allowed.has(unitId));
      if (shares.length === 0) return [];
      const row = entry.mode === 'resource' ? { resource: item.mrn } : fieldsOf(dims);
      return [
        { ...row, costCentres: Object.fromEntries(shares.map(share => [names.get(share.unitId), share.coverage])) },
      ];
    }),
  }));
  return allowed ? accounts.filter(({ rules }) => rules.length > 0) : accounts;
}

const fieldsOf = (dims: readonly Dimension[]) =>
  Object.fromEntries(dims.map(({ groupBy, groupKey }) => [groupBy, groupKey.key]));
