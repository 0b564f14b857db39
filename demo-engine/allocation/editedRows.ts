import { isFullyAllocated } from '#common/allocationMapping.ts';
import type { BillIncludes, Dimension } from '#common/billRecords.ts';
import { chosenItems } from '../bills/breakdown.ts';
import { sumCharges } from '../bills/charges.ts';
import type { Item } from '../bills/items.ts';
import { addMonths, lastDayOf } from '../days.ts';
import type { Entry, Source } from './book.ts';
import { layoutOf } from './rows.ts';
import type { Share } from './rules.ts';

/** What one share decides about: a combination of dimensions, or a resource. */
export type EditedRow = {
  id: string;
  item: Item;
  dims: Dimension[];
  shares: readonly Share[];
  /** In which the row was charged last. */
  lastMonth: string;
};

/** An account's rows: all there have ever been, or those charged in a month. */
export function rowsOf(entry: Entry, month = ''): EditedRow[] {
  const { rowOf, dimsOf } = layoutOf(entry.account, entry);
  const rows = new Map<string, EditedRow>();
  entry.items.forEach((item, index) => {
    if (month && !isChargedIn(item, month, entry.posted.until)) return;
    const id = rowOf(item);
    if (id === undefined) return;
    const lastMonth = lastMonthOf(item, entry.posted.until);
    const known = rows.get(id);
    if (!known) rows.set(id, { id, item, dims: dimsOf(item), shares: entry.shares[index]!, lastMonth });
    else if (known.lastMonth < lastMonth) known.lastMonth = lastMonth;
  });
  return [...rows.values()];
}

const earlier = (one: string, other: string) => (one < other ? one : other);

export function isChargedIn(item: Item, month: string, until: string): boolean {
  const [first, last] = [`${month}-01`, earlier(lastDayOf(month), until)];
  if (first > until) return false;
  if (item.cadence === 'once') return item.firstDay.startsWith(month) && item.firstDay <= last;
  if (item.cadence === 'month') {
    const day = `${month}-${String(item.billDay).padStart(2, '0')}`;
    return day <= last && day >= item.firstDay && day <= item.lastDay;
  }
  return item.firstDay <= last && item.lastDay >= first;
}

export function lastMonthOf(item: Item, until: string): string {
  if (item.cadence === 'once') return item.firstDay.slice(0, 7);
  const month = earlier(item.lastDay, until).slice(0, 7);
  return isChargedIn(item, month, until) ? month : addMonths(month, -1);
}

export type RowFilter = {
  search: string;
  includes: BillIncludes;
  /** "", "unassigned" or a cost centre. */
  unitId: string;
};

/** The rows that a view's search and filters leave. */
export async function matchingRows(
  { database }: Source,
  entry: Entry,
  rows: readonly EditedRow[],
  { search, includes, unitId }: RowFilter,
): Promise<EditedRow[]> {
  const passing = await passingRows();
  const words = search.trim().toLowerCase();
  return rows.filter(
    row =>
      (!passing || passing.has(row.id)) &&
      isAllocatedTo(row, unitId) &&
      (!words || searchText(entry, row).includes(words)),
  );

  async function passingRows(): Promise<Set<string | undefined> | undefined> {
    if (includes.dimensions.length === 0 && !includes.tag) return undefined;
    const { rowOf, groupBy } = layoutOf(entry.account, entry);
    const items = await chosenItems(database, entry.account.number, { groupBy, includes, narrowing: entry.includes });
    return new Set(items.map(rowOf));
  }
}

/** What is borne only in part is still to be allocated. */
export const isAllocatedTo = ({ shares }: EditedRow, unitId: string) =>
  unitId === '' ||
  (unitId === 'unassigned' ? !isFullyAllocated(shares) : shares.some(share => share.unitId === unitId));

function searchText(entry: Entry, { dims, item }: EditedRow): string {
  const resource = entry.mode === 'resource' ? [item.mrn, item.resourceName] : [];
  return [...resource, ...dims.flatMap(({ groupKey }) => [groupKey.key, groupKey.desc])].join('\n').toLowerCase();
}

/** How many rows each cost centre has a share in. */
export function unitCounts(rows: readonly EditedRow[]): Record<string, number> {
  const counts: Record<string, number> = {};
  for (const { shares } of rows) for (const { unitId } of shares) counts[unitId] = (counts[unitId] ?? 0) + 1;
  return counts;
}

/** What each item of an account cost in a month, in cents. */
export async function costsIn(source: Source, entry: Entry, month: string): Promise<Map<Item, number>> {
  const span = {
    accounts: [entry.account.number],
    start: `${month}-01`,
    end: earlier(lastDayOf(month), entry.posted.until),
    by: 'monthly',
    locked: entry.locked,
  } as const;
  const sums = await sumCharges(source.database, span, entry.items, [...entry.items.keys()]);
  return new Map(sums.map(({ slot, invoice, coupon }) => [entry.items[slot]!, invoice - coupon]));
}

/** What the rows cost in a month, so that the dearest can come first. */
export async function costOfRows(source: Source, entry: Entry, month: string): Promise<Map<string, number>> {
  const { rowOf } = layoutOf(entry.account, entry);
  const costs = new Map<string, number>();
  for (const [item, cost] of await costsIn(source, entry, month)) {
    const id = rowOf(item);
    if (id !== undefined) costs.set(id, (costs.get(id) ?? 0) + cost);
  }
  return costs;
}
