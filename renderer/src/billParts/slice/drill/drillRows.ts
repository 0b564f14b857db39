import type { BillDetailRow, BillGroup, Dimension, Metric } from '#common/billRecords.ts';
import { tagKeyOf } from '#common/billFilters.ts';
import { isVtagGroupBy } from '#common/virtualTags.ts';
import type { DrillAccount } from '../DrillAccount.ts';

/** The dimension of a drill over several accounts that tells them apart. */
export const ACCOUNT_DIM = '__account__';

/** One value of a column. */
export interface DrillEntry {
  key: string;
  label: string;
  cost: number;
}

export const isTagDim = (dimId: string) => tagKeyOf(dimId) !== undefined;

const dimOf = (row: BillDetailRow, dimId: string): Dimension | undefined =>
  row.dims?.find(({ groupBy }) => groupBy === dimId);

export const keyIn = (row: BillDetailRow, dimId: string): string => dimOf(row, dimId)?.groupKey?.key ?? '';

/** The rows of all accounts, each of which names its account first. */
export function rowsOfAccounts(accounts: readonly DrillAccount[]): BillDetailRow[] {
  return accounts.flatMap(({ accountId, accountName, rows }) => {
    const account = { groupBy: ACCOUNT_DIM, groupKey: { key: accountId, desc: accountName } };
    return (rows ?? []).map(row => ({ ...row, dims: [account, ...(row.dims ?? [])] }));
  });
}

/** Every dimension that occurs in the rows. */
export function dimsPresent(rows: readonly BillDetailRow[]): Set<string> {
  const present = new Set<string>();
  for (const { dims } of rows) for (const { groupBy } of dims ?? []) present.add(groupBy);
  return present;
}

/** The dimensions by which the rows of a group can be told apart: not its own, on which they all agree. */
export function dimsToDrill(
  rows: readonly BillDetailRow[],
  present: ReadonlySet<string>,
  groupBy: string,
  groupKey: string,
): string[] {
  const dims = [...present];
  const own =
    groupKey && dims.find(id => (isTagDim(id) || isVtagGroupBy(id)) && rows.every(row => keyIn(row, id) === groupKey));
  return dims.filter(id => id !== groupBy && id !== own);
}

const largestFirst = (one: DrillEntry, other: DrillEntry) => other.cost - one.cost;

/** What the rows come to by the values of a dimension. Rows without one are left out. */
export function entriesOfRows(
  rows: readonly BillDetailRow[],
  dimId: string,
  metric: Metric,
  labelOf: (key: string) => string,
): DrillEntry[] {
  const entries = new Map<string, DrillEntry>();
  for (const row of rows) {
    const groupKey = dimOf(row, dimId)?.groupKey;
    if (!groupKey?.key) continue;
    const { key, desc } = groupKey;
    let entry = entries.get(key);
    if (!entry) {
      const label = dimId === ACCOUNT_DIM ? desc || key : labelOf(key) || desc || '—';
      entries.set(key, (entry = { key, label, cost: 0 }));
    }
    entry.cost += row[metric]?.curr?.total ?? 0;
  }
  return [...entries.values()].sort(largestFirst);
}

export function entriesOfGroups(
  groups: readonly BillGroup[],
  metric: Metric,
  labelOf: (key: string) => string,
): DrillEntry[] {
  return groups
    .filter(({ groupKey }) => groupKey?.key)
    .map(({ groupKey: { key, desc }, [metric]: amounts }) => ({
      key,
      label: labelOf(key) || desc || '—',
      cost: amounts?.curr?.total ?? 0,
    }))
    .sort(largestFirst);
}

export function entriesOfAccounts(accounts: readonly DrillAccount[], metric: Metric): DrillEntry[] {
  return accounts
    .map(({ accountId, accountName, [metric]: cost }) => ({ key: accountId, label: accountName, cost: cost ?? 0 }))
    .sort(largestFirst);
}
