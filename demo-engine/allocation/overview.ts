/*
 * Sums up how far an organisation's costs are allocated, and puts its rules into a readable form.
 * Counts and costs start from the entries of a month's book, matched by position: an item, its
 * shares and its row id have the same index. Coverage and progress first merge in what is mounted,
 * while the two listings of rules take an account's own entries as they are. Where a set of
 * allowed cost centres is given, shares of others are dropped before rows and accounts are chosen.
 */
import { isFullyAllocated } from '#common/allocationMapping.ts';
import type { Dimension } from '#common/billRecords.ts';
import { loadRates } from '../bills/rates.ts';
import type { Stored } from '../records.ts';
import { factorsOf } from './bills.ts';
import { accountKey, general, listMonths, type RuledAccount, type Share, shareOf } from './rules.ts';
import { costsIn, isChargedIn, rowsOf } from './editedRows.ts';
import { Books, type Entry, type Source, withMounted } from './book.ts';
import { layoutOf } from './rows.ts';
import { everyNode } from './tree.ts';

type Status = 'ok' | 'partial' | 'error';
/**
 * A row that is borne only in part counts as unassigned too.
 */
type Count = { status: Status; count: number; unassigned: number };

/** How many rows of each month have a cost centre, for all accounts of a ruleset or for one. */
export async function coverageOf(
  books: Books,
  months: readonly string[],
  account: RuledAccount | undefined,
): Promise<(Count & { month: string; accounts: (RuledAccount & Count)[] })[]> {
  const wanted = (each: RuledAccount) => !account || accountKey(each) === accountKey(account);
  // Row ids are kept per entry object, so months whose books hold the same entry work them out
  // once.
  const ids = new Map<Entry, (string | undefined)[]>();
  return Promise.all(
    months.map(async month => {
      const book = await books.of(month);
      const counted = ownOf(book.entries)
        .filter(wanted)
        .map(entry => {
          if (!ids.has(entry)) ids.set(entry, entry.items.map(layoutOf(entry.account, entry).rowOf));
          // The ids come from the entry before merging and are used by index afterwards, so
          // merging must leave the items in their order.
          const borne = withMounted(entry, book.entries);
          return { ...pairOf(entry), status: 'ok' as Status, ...countRows(borne, ids.get(entry)!, month) };
        });
      const lost = book.unreadable.filter(wanted).map(binding => ({
        ...pairOf(binding),
        status: 'error' as Status,
        count: 0,
        unassigned: 0,
      }));
      const accounts = [...counted, ...lost];
      const sum = (field: 'count' | 'unassigned') => accounts.reduce((total, each) => total + each[field], 0);
      // Unreadable accounts alone give "error", some beside readable ones "partial". A month
      // without any accounts is "ok".
      const status: Status = lost.length === 0 ? 'ok' : counted.length > 0 ? 'partial' : 'error';
      return { month, status, count: sum('count'), unassigned: sum('unassigned'), accounts };
    }),
  );
}

/**
 * Mounted entries are left out because they are no accounts of the organisation itself;
 * withMounted gets them through the full list of entries.
 */
export const ownOf = (entries: readonly Entry[]) => entries.filter(({ mountPoint }) => !mountPoint);

const pairOf = ({ accountId, rbacAccessId }: RuledAccount): RuledAccount => ({ accountId, rbacAccessId });

/**
 * Several items can make up one row, which counts once; the last item charged in the month decides
 * whether it is allocated.
 */
function countRows({ items, shares, posted }: Entry, ids: readonly (string | undefined)[], month: string) {
  const rows = new Map<string, boolean>();
  items.forEach((item, index) => {
    const id = ids[index];
    if (id !== undefined && isChargedIn(item, month, posted.until)) rows.set(id, isFullyAllocated(shares[index]!));
  });
  return { count: rows.size, unassigned: [...rows.values()].filter(allocated => !allocated).length };
}

/** Per account, what a month cost and how much of it has a cost centre, in one currency. */
export async function progressOf(source: Source, books: Books, month: string, currency: string) {
  const [book, rates] = await Promise.all([books.of(month), loadRates(source.database, source.today)]);
  return Promise.all(
    ownOf(book.entries).map(async entry => {
      const { total, assigned } = await costOf(source, withMounted(entry, book.entries), month);
      const own = entry.account.data.currency;
      // Costs are in cents, hence the division: at a rate of 1.1, 1000 cents become 11.00 in the
      // currency asked for.
      const factor = factorsOf(rates, { book, bucket: month }, undefined, { own, currency }).curr / 100;
      const amount = (cents: number) => Math.round(cents * factor * 100) / 100;
      return { ...pairOf(entry), total: amount(total), assigned: amount(assigned) };
    }),
  );
}

/**
 * Items without charges in the month add nothing. A cost of 1000 cents for which shareOf gives 0.6
 * adds 1000 to the total and 600 to what is assigned.
 */
async function costOf(source: Source, entry: Entry, month: string): Promise<{ total: number; assigned: number }> {
  const costs = await costsIn(source, entry, month);
  const sum = { total: 0, assigned: 0 };
  entry.items.forEach((item, index) => {
    const cost = costs.get(item) ?? 0;
    sum.total += cost;
    sum.assigned += cost * shareOf(entry.shares[index]!);
  });
  return sum;
}

type NamedShare = Share & { unitName: string };

/** The rules of a month, account by account; with `allowed`, as far as they concern those cost centres. */
export async function monthlyMapping(source: Source, books: Books, month: string, allowed?: ReadonlySet<string>) {
  const { entries, tree } = await books.of(month);
  const names = new Map(everyNode(tree).map(({ id, fullName }) => [id, fullName]));
  // A cost centre that is no longer in the month's tree keeps its share, with an empty name.
  const seen = (shares: readonly Share[]): NamedShare[] =>
    shares
      .filter(({ unitId }) => !allowed || allowed.has(unitId))
      .map(share => ({ ...share, unitName: names.get(share.unitId) ?? '' }));
  // Without `allowed`, accounts that have no shares at all stay in the list; with it, one visible
  // share is needed.
  const concerned = ownOf(entries).filter(({ shares }) => !allowed || shares.some(list => seen(list).length > 0));
  const accountMappingList = await Promise.all(
    concerned.map(async entry => {
      const { account, mode, includes } = entry;
      const isResourceMapping = mode === 'resource';
      // Only resource mappings have their costs read; for others coverage stays 0. It is rounded
      // to four places, so 200 of 300 cents give 0.6667, and a total that isn't positive gives 0.
      const { total, assigned } = isResourceMapping ? await costOf(source, entry, month) : { total: 0, assigned: 0 };
      return {
        accountId: account.id,
        accountName: account.data.name,
        accountType: account.data.type,
        isResourceMapping,
        coverage: total > 0 ? Math.round((assigned / total) * 1e4) / 1e4 : 0,
        groupBy: layoutOf(account, entry).groupBy,
        includes: { dimensions: includes?.dimensions ?? [], ...(includes?.tag ? { tag: includes.tag } : {}) },
        groupMappingList: isResourceMapping ? [] : groupMappings(entry, month, seen),
      };
    }),
  );
  return { accountMappingList };
}

/**
 * Puts rows together by the key of the account's main dimension, and lists them singly only where
 * their visible shares differ.
 */
function groupMappings(entry: Entry, month: string, seen: (shares: readonly Share[]) => NamedShare[]) {
  const { groupBy } = layoutOf(entry.account, entry);
  const present = new Set(rowsOf(entry, month).map(({ id }) => id));
  // All rows ever charged are looked at, since a rule may outlast its costs. Those without charges
  // in the month stay only if they have shares, and are marked as not existing.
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
    // Compared as text, so the order of the shares matters as well. Two rows borne wholly by the
    // same cost centre become one rule for the group; if one of them is borne by half, both are
    // listed.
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

/**
 * Rows without that dimension all end up in one group with an empty key.
 */
const groupKeyOf = (dims: readonly Dimension[], groupBy: string) =>
  dims.find(dim => dim.groupBy === groupBy)?.groupKey ?? { key: '', desc: '' };

/** A ruleset for people to read: what each account's rows are, and who pays for them; of `allowed` cost centres alone, if given. */
export async function describeRules(
  source: Source,
  domain: Stored<'domain'>,
  ruleset: Stored<'ruleset'>,
  allowed?: ReadonlySet<string>,
) {
  // Reads the rules kept under `general`, not those of a single month.
  const { entries, tree } = await new Books(source, domain, ruleset.id).of(general);
  const names = new Map(everyNode(tree).map(({ id, fullName }) => [id, fullName]));
  const accounts = ownOf(entries).map(entry => ({
    account: entry.account.data.name,
    provider: entry.account.data.type,
    basis: entry.mode,
    ...(entry.key ? { key: entry.key } : {}),
    rules: rowsOf(entry).flatMap(({ item, dims, shares: all }) => {
      const shares = all.filter(({ unitId }) => !allowed || allowed.has(unitId));
      // Rows that nobody visible pays for are left out, so what is unallocated doesn't show up
      // here.
      if (shares.length === 0) return [];
      const row = entry.mode === 'resource' ? { resource: item.mrn } : fieldsOf(dims);
      return [
        { ...row, costCentres: Object.fromEntries(shares.map(share => [names.get(share.unitId), share.coverage])) },
      ];
    }),
  }));
  // Accounts left without rules are dropped only when `allowed` narrows the view; otherwise they
  // show that nothing is set for them.
  return {
    name: ruleset.data.name,
    months: await listMonths(source.database, ruleset.id),
    accounts: allowed ? accounts.filter(({ rules }) => rules.length > 0) : accounts,
  };
}

/**
 * Each dimension becomes a field of its own: groupBy "region" with the key "north" gives region:
 * "north".
 */
const fieldsOf = (dims: readonly Dimension[]) =>
  Object.fromEntries(dims.map(({ groupBy, groupKey }) => [groupBy, groupKey.key]));
