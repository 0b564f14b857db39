import { mergeUnitPairs } from './aggregateUsage.ts';
import type { BillGroup, BillMoney, Granularity, List, UBill, UBillAccount } from './billRecords.ts';
import type { CoveragePart, UBillAccountGroupRow, UnitValue, UsageGroup } from './billRecords.ts';
import { groupKeyLabel } from './groupKeyLabel.ts';
import { acctKey, mergeBills, mergeNoData, sumMoney } from './mergeBills.ts';

/** What cost centres bear of the cloud accounts, over several periods. */

/** One period's record: a month YYYY-MM, or a day. */
export interface PeriodEntry<Row> {
  month: string;
  row: Row;
}

export interface AccountPeriod {
  month: string;
  bill: UBillAccount;
}

export interface MergedGroupRow extends UBillAccountGroupRow {
  coverageParts: CoveragePart[];
}

/** A usage row of an organisation. One period's row has no parts. */
export interface AllocatedUsageRow extends UsageGroup {
  coverageParts?: CoveragePart[];
}

export interface MergedUsageRow extends AllocatedUsageRow {
  coverage: number;
  coverageParts: CoveragePart[];
}

/** The cost centre under which the engine knows an account's details. */
export function resolveDetailUnitId(
  { mountPoint }: Pick<UBillAccount, 'mountPoint'>,
  unitId: string | undefined,
  domainId: string,
): string {
  if (mountPoint) return `${mountPoint.id}-${mountPoint.unitIdRemote || mountPoint.domainIdRemote || ''}`;
  return unitId || domainId;
}

/**
 * The share over several periods: what was allocated of the costs that it was allocated from. Credits weigh like costs,
 * or else the share could leave the range of its parts.
 */
export function effectiveCoverage(parts: readonly Pick<CoveragePart, 'coverage' | 'payment'>[]): number {
  let allocated = 0;
  let whole = 0;
  for (const { coverage, payment } of parts) {
    if (!(coverage > 0.0001)) continue;
    allocated += Math.abs(payment);
    whole += Math.abs(payment) / coverage;
  }
  return whole > 0.005 ? allocated / whole : (parts[0]?.coverage ?? 0);
}

const paymentOf = (bill?: Partial<BillMoney> | null) => bill?.payment?.curr?.total ?? 0;
const largest = (counts: readonly (number | undefined)[]) => Math.max(0, ...counts.map(count => count ?? 0));

export function mergeGroups(groups: readonly BillGroup[]): BillGroup[] {
  const files = Map.groupBy(groups, group => `${groupKeyLabel(group.groupKey)}|${group.unitId ?? ''}`);
  return Array.from(files.values(), file => {
    const { groupKey, unitId, unitName } = file[0]!;
    const parts = file.map(group => ({ coverage: group.coverage ?? 0, payment: paymentOf(group) }));
    const resourceCount = largest(file.map(group => group.resourceCount));
    const coverage = effectiveCoverage(parts);
    return { ...sumMoney(file), groupKey, unitId, unitName, coverage, resourceCount };
  });
}

/** The entries of one allocated account. */
export function mergeAccountList(entries: readonly UBillAccount[]): UBillAccount {
  const { accountId, accountName, accountType, mountPoint, groupBy, isResourceMapping } = entries[0]!;
  const merged: UBillAccount = {
    ...sumMoney(entries),
    accountId,
    accountName,
    accountType,
    mountPoint,
    ...(groupBy !== undefined && { groupBy }),
    ...(isResourceMapping !== undefined && { isResourceMapping }),
    groups: mergeGroups(entries.flatMap(({ groups }) => groups ?? [])),
  };
  mergeNoData(entries, merged);
  return merged;
}

export function mergeAccountsAcrossBills(bills: readonly Pick<UBill, 'billByAccount'>[]): UBillAccount[] {
  const entries = bills.flatMap(bill => bill.billByAccount ?? []);
  return Array.from(Map.groupBy(entries, acctKey).values(), mergeAccountList);
}

/** The cost centres right below. */
export function mergeChildrenAcrossBills(bills: readonly UBill[]): UBill[] {
  const children = bills.flatMap(bill => bill.children ?? []);
  return Array.from(Map.groupBy(children, ({ id }) => id).values(), file => {
    const { id, shortName, fullName, rulesetName, rulesetId, mountPoint } = file[0]!;
    const merged: UBill = {
      ...(mergeBills(file) as ReturnType<typeof mergeBills> & { granularity: Granularity }),
      id,
      shortName,
      fullName,
      rulesetName,
      rulesetId,
      mountPoint,
      billByCurrency: [],
      billByAccount: mergeAccountsAcrossBills(file),
    };
    mergeNoData(file, merged);
    return merged;
  });
}

export function monthlyBillsByAccount(
  bills: readonly UBill[],
  granularity: string = 'monthly',
): Map<string, AccountPeriod[]> {
  const entries = bills.flatMap(({ timestamp, billByAccount }) => {
    const month = timestamp.slice(0, granularity === 'daily' ? 10 : 7);
    return (billByAccount ?? []).map(bill => ({ month, bill }));
  });
  return Map.groupBy(entries, ({ bill }) => acctKey(bill));
}

type PartSource = {
  month: string;
  coverage?: number;
  bill?: Partial<BillMoney>;
  usageByUnit?: List<UnitValue>;
  priceByUnit?: List<UnitValue>;
};

/** Newest first. */
export function partsFromBills(entries: readonly PartSource[]): CoveragePart[] {
  return entries
    .map(({ month, coverage = 0, bill, ...units }) => ({
      month,
      coverage,
      payment: paymentOf(bill),
      invoice: bill?.invoice?.curr?.total ?? 0,
      coupon: bill?.coupon?.total ?? 0,
      price: bill?.price?.total ?? 0,
      ...units,
    }))
    .sort((a, b) => (a.month > b.month ? -1 : a.month < b.month ? 1 : 0));
}

export function mergeGroupRows(entries: readonly PeriodEntry<UBillAccountGroupRow>[]): MergedGroupRow[] {
  const files = Map.groupBy(entries, ({ row }) => {
    const dims = (row.dims ?? []).map(({ groupBy, groupKey }) => `${groupBy}:${groupKeyLabel(groupKey)}`);
    return `${row.unitId ?? ''}|${dims.join('/')}`;
  });
  return Array.from(files.values(), file => {
    const { unitId, unitName, dims } = file[0]!.row;
    const coverageParts = partsFromBills(file.map(({ month, row }) => ({ month, coverage: row.coverage, bill: row })));
    const coverage = effectiveCoverage(coverageParts);
    return { ...sumMoney(file.map(({ row }) => row)), unitId, unitName, dims, coverage, coverageParts };
  });
}

/** The usage rows of one account and cost centre. Quantities add up; the unit price stays the first period's. */
export function mergeUsage(entries: readonly PeriodEntry<UsageGroup>[]): MergedUsageRow[] {
  const files = Map.groupBy(entries, ({ row }) => row.uniqKey ?? '');
  return Array.from(files.values(), file => {
    const rows = file.map(({ row }) => row);
    const coverageParts = partsFromBills(
      file.map(({ month, row: { coverage, bill, usageByUnit, priceByUnit } }) => ({
        month,
        coverage,
        bill,
        usageByUnit,
        priceByUnit,
      })),
    );
    return {
      ...rows[0]!,
      bill: mergeBills(rows.map(({ bill }) => bill)),
      usageByUnit: mergeUnitPairs(...rows.map(row => row.usageByUnit)),
      runningPeriodByUnit: mergeUnitPairs(...rows.map(row => row.runningPeriodByUnit)),
      resourceCount: {
        curr: largest(rows.map(row => row.resourceCount?.curr)),
        prev: largest(rows.map(row => row.resourceCount?.prev)),
      },
      coverage: effectiveCoverage(coverageParts),
      coverageParts,
    };
  });
}

/** The same for any rows: the key of a charge item says neither whose it is nor who bears it. */
export function mergeAllocatedUsage(entries: readonly PeriodEntry<UsageGroup>[]): MergedUsageRow[] {
  const owners = Map.groupBy(entries, ({ row }) => `${row.accountId ?? ''}|${row.unitId ?? ''}`);
  return [...owners.values()].flatMap(mergeUsage);
}

/** What a row was in each of its periods, by some figure; none for the row of one period. */
export function partEntries<Value>(
  { coverageParts }: { coverageParts?: List<CoveragePart> },
  valueOf: (part: CoveragePart) => Value,
): { month: string; value: Value }[] | undefined {
  return coverageParts?.map(part => ({ month: part.month, value: valueOf(part) }));
}
