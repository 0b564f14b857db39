import { acctKey } from './mergeBills.ts';
import { effectiveCoverage } from './allocationRows.ts';
import type { BillIncludes, CoveragePart, DimensionFilter, List, Metric, UBill, UBillAccount } from './billRecords.ts';
import { round } from './round.ts';

/** The rules by which a ruleset divides a month, and how much of the costs they cover. */

export interface UnitShare {
  unitId: string;
  /** 0 to 1. */
  coverage: number;
  /** The cost centre's whole path. */
  unitName?: string;
}

export interface GroupRowMapping {
  /** Whether the row occurs in the month. */
  exist?: boolean;
  coverage: number;
  unitMappingList?: List<UnitShare>;
}

/** One value of what an account is divided by: given away as a whole, or row by row. */
export interface GroupMapping {
  groupKey: string;
  groupKeyDesc?: string;
  exist?: boolean;
  unitMappingList?: List<UnitShare>;
  groupRowMappingList?: List<GroupRowMapping>;
}

/** What an account was divided by once, with its filters. */
export interface GroupMappingMemory {
  groupBy: string;
  dims?: List<DimensionFilter>;
  tag?: DimensionFilter | null;
  groupMappingList?: List<GroupMapping>;
}

export interface AccountMapping {
  accountId: string;
  accountName: string;
  accountType: string;
  /** Divided resource by resource; `coverage` tells the result then, and there are no groups. */
  isResourceMapping?: boolean;
  coverage?: number;
  /** False: there is nothing of it to divide in the month. Groups tell that themselves. */
  exist?: boolean;
  groupBy?: string;
  includes?: Partial<BillIncludes> | null;
  groupMappingList?: List<GroupMapping>;
  groupMappingMem?: List<GroupMappingMemory>;
}

export interface MonthlyMapping {
  accountMappingList?: List<AccountMapping>;
}

/** A share in percent, with one decimal. */
export const pctOf = ({ coverage }: Pick<UnitShare, 'coverage'>) => Math.round(coverage * 1000) / 10;

/** Of the shares as they are stored: rounded one by one, 33.33, 33.33 and 33.34 would leave something. */
export const allocatedPercent = (shares: readonly Pick<UnitShare, 'coverage'>[]) =>
  round(
    shares.reduce((total, { coverage }) => total + coverage * 100, 0),
    4,
  );

/** As near to the whole as shares with three decimals come. */
const FULL_PERCENT = 99.95;

/** Whether somebody bears all of a row. */
export const isFullyAllocated = (shares: readonly Pick<UnitShare, 'coverage'>[]) =>
  allocatedPercent(shares) >= FULL_PERCENT;

const mean = (values: readonly number[]) => values.reduce((sum, value) => sum + value, 0) / values.length;
const sumShares = (shares?: List<UnitShare>) => (shares ?? []).reduce((sum, { coverage }) => sum + coverage, 0);
const existing = <Mapping extends { exist?: boolean }>(list?: List<Mapping>) =>
  (list ?? []).filter(({ exist }) => exist);

export const uMappingCount = (shares?: List<UnitShare>): number =>
  (shares ?? []).filter(({ coverage }) => coverage > 0).length;

export const hasCoverageInUMappingList = (shares?: List<UnitShare>): boolean => uMappingCount(shares) > 0;

export const uMappingCountInGMapping = (group?: GroupMapping): number =>
  (group?.groupRowMappingList ?? []).reduce(
    (sum, row) => (row.coverage > 0 ? sum + uMappingCount(row.unitMappingList) : sum),
    0,
  );

/** Whether a group is divided row by row. What is given away as a whole wins over its rows. */
export const isRowMapping = ({ unitMappingList, groupRowMappingList }: GroupMapping): boolean =>
  !hasCoverageInUMappingList(unitMappingList) &&
  (groupRowMappingList ?? []).some(row => hasCoverageInUMappingList(row.unitMappingList));

export const calcCoverageRMapping = ({ exist, unitMappingList }: GroupRowMapping): number =>
  exist ? sumShares(unitMappingList) : 0;

export function calcCoverageGMapping(group: GroupMapping): number {
  if (!group.exist) return 0;
  if (!isRowMapping(group)) return sumShares(group.unitMappingList);
  const rows = existing(group.groupRowMappingList);
  return rows.length > 0 ? round(mean(rows.map(calcCoverageRMapping)), 4) : 0;
}

/** Filters are the same when they were received in the same words. */
export const gMappingMemId = (groupBy?: string, dims?: List<DimensionFilter>, tag?: DimensionFilter | null): string =>
  `${groupBy ?? ''}|${JSON.stringify(dims ?? [])}|${JSON.stringify(tag ?? null)}`;

export function getActiveMemEntry({
  groupBy,
  includes,
  groupMappingMem,
}: AccountMapping): GroupMappingMemory | undefined {
  const wanted = gMappingMemId(groupBy, includes?.dimensions, includes?.tag);
  return (groupMappingMem ?? []).find(entry => gMappingMemId(entry.groupBy, entry.dims, entry.tag) === wanted);
}

/** The account with the rules now in force as all that it remembers. */
export function initGroupMappingMem(account: AccountMapping): AccountMapping {
  const { groupBy = '', includes, groupMappingList } = account;
  const entry = { groupBy, dims: includes?.dimensions, tag: includes?.tag, groupMappingList: groupMappingList ?? [] };
  return { ...account, groupMappingMem: [entry] };
}

/** Every group that is given away as a whole counts once, every other one by its rows. */
export function calcCoverageAMapping(account: AccountMapping): number {
  const groups = existing(getActiveMemEntry(account)?.groupMappingList);
  const values = groups.flatMap(group =>
    isRowMapping(group) ? existing(group.groupRowMappingList).map(calcCoverageRMapping) : [calcCoverageGMapping(group)],
  );
  return values.length > 0 ? round(mean(values), 4) : 0;
}

/**
 * How much of a month the rules cover, all accounts counting alike that have something to divide; for one cost centre,
 * what they give to it and to those below it. Null where that can't be told, or where there is nothing.
 */
export function mappingRatio({ accountMappingList }: MonthlyMapping, unit?: UnitScope): number | null {
  const ratios: number[] = [];
  for (const account of accountMappingList ?? []) {
    if (account.exist === false) continue;
    if (account.isResourceMapping) {
      if (unit || !Number.isFinite(account.coverage)) return null;
      ratios.push(account.coverage!);
    } else if (unit) {
      const points = pointsOf(account, inUnit(unit));
      if (points.length > 0) ratios.push(mean(points));
    } else if (existing(account.groupMappingList).length > 0) {
      ratios.push(calcCoverageAMapping(initGroupMappingMem(account)));
    }
  }
  return ratios.length > 0 ? mean(ratios) : null;
}

/** A cost centre with those below it. */
export interface UnitScope {
  id: string;
  /** Its whole path today. A locked month may still have an earlier one. */
  name?: string | undefined;
  /** Those of the cost centres below that are known to belong to it, whatever they were called. */
  below?: readonly string[] | undefined;
}

type Scope = (share: UnitShare) => boolean;

/** The cost centres that bear something in a bill. */
export const unitsIn = ({ billByAccount }: Pick<UBill, 'billByAccount'>): string[] => [
  ...new Set((billByAccount ?? []).flatMap(({ groups }) => (groups ?? []).flatMap(({ unitId }) => unitId ?? []))),
];

/** Tells whether a share goes to a cost centre or to one below it. */
export function inUnit({ id, name: unitName, below }: UnitScope): Scope {
  const path = unitName?.replace(/\/$/, '');
  const ids = new Set([id, ...(below ?? [])]);
  return share =>
    ids.has(share.unitId) ||
    (!!unitName && !!share.unitName && (share.unitName === unitName || share.unitName.startsWith(`${path}/`)));
}

/** What the groups and rows of an account give to a scope; none when the account has no rule for it. */
function pointsOf({ groupMappingList }: AccountMapping, inScope: Scope): number[] {
  const groups = groupMappingList ?? [];
  const concerns = groups.some(group =>
    [group, ...(group.groupRowMappingList ?? [])].some(({ unitMappingList }) => unitMappingList?.some(inScope)),
  );
  if (!concerns) return [];
  return existing(groups)
    .flatMap((group): Pick<GroupMapping, 'unitMappingList'>[] =>
      isRowMapping(group) ? existing(group.groupRowMappingList) : [group],
    )
    .map(({ unitMappingList }) => sumShares((unitMappingList ?? []).filter(inScope)));
}

export interface CoveragePoint {
  /** A month or a day. */
  period: string;
  coverage: number;
  payment: number;
}

export interface BriefCoverage {
  /** Null where it can't be told. */
  coverage: number | null;
  periods: { period: string; coverage: number | null }[];
}

/** One coverage for several periods, by what they cost before they were divided. */
export function blend(points: readonly CoveragePoint[]): number | null {
  if (points.length === 0) return null;
  if (points.some(({ coverage, payment }) => !Number.isFinite(coverage) || !Number.isFinite(payment))) return null;
  if (points.every(({ coverage, payment }) => coverage === 0 && payment === 0)) return 0;
  // What a period without coverage cost before nobody can work out.
  if (points.some(({ coverage, payment }) => coverage <= 0.0001 || payment < 0)) return null;
  if (points.every(({ payment }) => payment === 0)) return null;
  return effectiveCoverage(points);
}

export function summarizeBriefCoverage(points: readonly CoveragePoint[]): BriefCoverage {
  const months = Map.groupBy(points, ({ period }) => period.slice(0, 7));
  return {
    coverage: blend(points),
    periods: [...months]
      .sort(([one], [other]) => (one < other ? -1 : 1))
      .map(([period, list]) => ({ period, coverage: blend(list) })),
  };
}

export function summarizeParts(
  parts?: List<Pick<CoveragePart, 'month' | 'coverage' | 'payment'>>,
): BriefCoverage | null {
  if (!parts?.length) return null;
  return summarizeBriefCoverage(parts.map(({ month, coverage, payment }) => ({ period: month, coverage, payment })));
}

export interface AllocatedByRow {
  key: string;
  name: string;
  code?: string;
  providerType: string;
  amount: number;
  detailTitle: string;
  details: { key: string; name: string; amount: number; providerType: string }[];
}

type Labels = { resource: string; account: string; groupBy: (groupBy: string) => string };

/**
 * What a bill was divided by: groups of the same kind and value together, with one detail for each account. Accounts
 * divided by resource stay on their own.
 */
export function mappingBillRows({ billByAccount }: Pick<UBill, 'billByAccount'>, metric: Metric, labels: Labels) {
  const rows = new Map<string, AllocatedByRow>();
  for (const account of billByAccount ?? []) {
    const { accountType: providerType } = account;
    for (const { key, name, code, amount } of itemsOf(account, metric, labels)) {
      const rowKey = `${providerType}|${key}`;
      let row = rows.get(rowKey);
      if (!row) {
        row = { key: rowKey, name, code, providerType, amount: 0, detailTitle: labels.account, details: [] };
        rows.set(rowKey, row);
      }
      row.amount += amount;
      const detailKey = acctKey(account);
      const detail = row.details.find(each => each.key === detailKey);
      if (detail) detail.amount += amount;
      else row.details.push({ key: detailKey, name: account.accountName || account.accountId, amount, providerType });
    }
  }
  for (const row of rows.values()) row.details.sort((one, other) => other.amount - one.amount);
  return [...rows.values()];
}

function itemsOf(account: UBillAccount, metric: Metric, labels: Labels) {
  if (account.isResourceMapping) {
    const amount = account[metric].curr.total;
    return [{ key: `resource|${acctKey(account)}`, name: labels.resource, code: undefined, amount }];
  }
  const { groupBy = '', groups } = account;
  const code = labels.groupBy(groupBy);
  return (groups ?? []).map(group => ({
    key: `${groupBy}|${group.groupKey.key}`,
    name: group.groupKey.desc || group.groupKey.key,
    code,
    amount: group[metric].curr.total,
  }));
}
