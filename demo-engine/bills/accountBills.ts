/*
 * Turns the charges of one account into a bill for each bucket of the period, with groups and,
 * unless they are skipped, detail rows beneath them. layOut numbers the items' slots while
 * readBreakdown runs; the sums come back under those numbers, and billOf looks them up bucket by
 * bucket. A slot is an index into `cells`, and each cell holds an index into `groups`, so neither
 * array may be reordered after layOut.
 */
import type { ABill, BillGroup, Dimension, GroupKey, List, TagCoverage } from '#common/billRecords.ts';
import type { Queries } from '../database.ts';
import { addMonths, lastDayOf } from '../days.ts';
import type { Stored } from '../records.ts';
import { addUp, readBreakdown, sliceAt, type Breakdown, type BreakdownQuery, type Slices } from './breakdown.ts';
import { dimensionOf, unassigned, type Item } from './items.ts';
import { moneyOf, sumOf, units, type Factors } from './money.ts';

export type AccountBillQuery = BreakdownQuery & { groupBy: string; skipRows?: boolean };

/** An empty list is answered as null. */
export const orNull = <Entry>(list: Entry[]): List<Entry> => (list.length ? list : null);

/** A group of the bill; with rows, one combination of dimensions within it. */
type Cell = { group: number; dims: Dimension[] };

/**
 * `cells` is indexed by slot. With skipRows each group has exactly one cell, and both indexes are
 * the same.
 */
type Layout = { groups: GroupKey[]; cells: Cell[]; skipRows: boolean };

/** The bills of one account, one for each day or month of the period. */
export async function accountBills(
  queries: Queries,
  account: Stored<'account'>,
  today: string,
  query: AccountBillQuery,
): Promise<ABill[]> {
  let layout: Layout | undefined;
  // readBreakdown calls this back once it has read and filtered the items, so the layout has to be
  // caught on the way. It does so before it returns any breakdown, which is why `layout!` holds
  // below.
  const breakdown = await readBreakdown(queries, account, today, query, items => {
    const laidOut = layOut(items, account, query);
    layout = laidOut;
    return laidOut.slots;
  });
  if (!breakdown) return [];
  const { buckets, posted } = breakdown;
  // There is nothing to tell of the time before the first charges, and no forecast beyond the next month.
  const end = lastDayOf(addMonths(today.slice(0, 7), 1));
  // Keeps a bucket that overlaps the span even in part: the month in which the first charges fall
  // stays, although it begins before them. With today 2024-05-17, `end` is 2024-06-30 and a bucket
  // for July is dropped.
  return buckets.list
    .filter(bucket => buckets.lastDay(bucket) >= posted.since && buckets.firstDay(bucket) <= end)
    .map(bucket => billOf(breakdown, layout!, query, bucket));
}

/** Gives each item its cell. */
function layOut(
  items: readonly Item[],
  account: Stored<'account'>,
  { groupBy, skipRows = false }: AccountBillQuery,
): Layout & { slots: number[] } {
  const dimension = dimensionOf(groupBy);
  // rowDimensions leaves out the bare tag names, so a bill grouped by one certain tag, told by the
  // "::", gets that dimension added to its rows.
  const names = skipRows ? [] : [...rowDimensions(account), ...(groupBy.includes('::') ? [groupBy] : [])];
  const rowKeys = names.map(name => ({ name, dimension: dimensionOf(name) }));
  const groups = new Map<string, { index: number; key: GroupKey }>();
  const cells = new Map<string, { index: number; cell: Cell }>();
  const slots = items.map(item => {
    const key = dimension(item);
    const group = getOrAdd(groups, key.key, index => ({ index, key }));
    const dims = rowKeys.map(row => ({ groupBy: row.name, groupKey: row.dimension(item) }));
    // JSON keeps the borders between keys: "a" and "b,c" stay apart from "a,b" and "c", which a
    // plain join would merge. Items that agree in every key share a cell, and their sums are added
    // up there.
    const identity = skipRows ? key.key : JSON.stringify([key.key, dims.map(dim => dim.groupKey.key)]);
    return getOrAdd(cells, identity, index => ({ index, cell: { group: group.index, dims } })).index;
  });
  return {
    groups: [...groups.values()].map(({ key }) => key),
    cells: [...cells.values()].map(({ cell }) => cell),
    skipRows,
    slots,
  };
}

/** The dimensions of a bill's detail rows: all that the account can be grouped by. */
export function rowDimensions(account: Stored<'account'>): string[] {
  return (account.data.groups ?? []).filter(name => !['total', 'tag', 'vtag'].includes(name));
}

/**
 * `make` is given the size before the entry is added, so new entries are numbered 0, 1, 2 in the
 * order in which they are first seen. The numbers serve as array indexes, so nothing may be
 * deleted from such a map.
 */
export function getOrAdd<Value>(map: Map<string, Value>, key: string, make: (index: number) => Value): Value {
  const known = map.get(key);
  if (known !== undefined) return known;
  const made = make(map.size);
  map.set(key, made);
  return made;
}

function billOf(
  breakdown: Breakdown,
  layout: Layout,
  { groupBy, granularity }: AccountBillQuery,
  bucket: string,
): ABill {
  const { account, currency, rates } = breakdown;
  const factors = breakdown.factors(bucket);
  const slices = breakdown.slices(bucket);
  const { curr, prev, est } = slices;
  return {
    id: account.id,
    name: account.data.name,
    type: account.data.type,
    groupBy,
    granularity,
    timestamp: bucket,
    currency,
    noData: breakdown.noData(bucket),
    rateList: rates.listed([account.data.currency, currency], bucket.slice(0, 7)),
    ...moneyOf({ curr: sumOf(curr.values()), prev: sumOf(prev.values()), est: est && sumOf(est.values()) }, factors),
    ...(groupBy.startsWith('tag::') ? { tagCoverage: tagCoverageOf(layout, slices, factors) } : {}),
    groups: orNull(groupsOf(layout, slices, factors)),
  };
}

function groupsOf({ groups, cells, skipRows }: Layout, slices: Slices, factors: Factors): BillGroup[] {
  // Folds cells into their groups: if slots 0 and 1 both belong to group 0, their sums end up
  // together under 0.
  const byGroup = (slots: Slices['curr']) => addUp([slots], slot => cells[slot]!.group);
  // Without rows a cell is a group.
  const { curr, prev, est } = slices;
  const grouped = skipRows ? slices : { curr: byGroup(curr), prev: byGroup(prev), est: est && byGroup(est) };
  // The layout covers the whole period, so a group may have nothing in this bucket; sliceAt then
  // gives undefined and the group is left out.
  const list = groups.flatMap((groupKey, group): BillGroup[] => {
    const sums = sliceAt(grouped, group);
    return sums ? [{ groupKey, resourceCount: sums.curr?.resources ?? 0, ...moneyOf(sums, factors) }] : [];
  });
  // Sorts the new list only. `groups` must keep its order, since the cells below still refer to it
  // by index.
  list.sort((one, other) => other.payment.curr.total - one.payment.curr.total);
  if (skipRows) return list;

  // The map's keys are the GroupKey objects themselves, compared by identity. The lookup below
  // works because `list` carries the same objects; a copied groupKey would find no rows.
  const rows = Map.groupBy(
    cells.flatMap((cell, slot) => {
      const sums = sliceAt(slices, slot);
      return sums ? [{ group: groups[cell.group]!, row: { dims: cell.dims, ...moneyOf(sums, factors) } }] : [];
    }),
    ({ group }) => group,
  );
  for (const group of list) group.rows = orNull(rows.get(group.groupKey)?.map(({ row }) => row) ?? []);
  return list;
}

/** How much of the payment and of the resources has the tag that the bill is grouped by. */
function tagCoverageOf({ groups, cells }: Layout, { curr }: Slices, factors: Factors): TagCoverage {
  // Looks at the current sums alone, not at the period before or the forecast. A slot leads to its
  // cell and from there to its group, whose key tells whether the tag has a value.
  const total = sumOf(curr.values());
  const tagged = sumOf(
    [...curr].filter(([slot]) => groups[cells[slot]!.group]!.key !== unassigned).map(([, sums]) => sums),
  );
  return {
    paymentForTag: units(tagged.payment.onDemand + tagged.payment.subscription, factors.curr),
    paymentTotal: units(total.payment.onDemand + total.payment.subscription, factors.curr),
    resourceCountCovered: tagged.resources,
    resourceCountTotal: total.resources,
  };
}
