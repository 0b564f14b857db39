import { pathTo } from '#common/pathTo.ts';
import type { UnitShare } from '#common/allocationMapping.ts';
import type { BillIncludes, Dimension, List } from '#common/billRecords.ts';
import { filled, query, read, withQuery, write } from './engineCalls.ts';

/** How an account is split over cost centres. */
export type AllocationBasis = 'dim' | 'tag' | 'vtag' | 'resource';

/** An account of a ruleset; a shared one is named by its access id, too. */
export interface RulesetAccount {
  accountId: string;
  rbacAccessId: string;
}

export interface BoundAccount extends RulesetAccount {
  mode?: AllocationBasis;
  /** The tag's key. */
  key?: string;
  /** Shared accounts: what the owner shares. */
  includes?: BillIncludes | null;
  /** Known of shared ones: once they no longer are, no list of accounts has them. */
  accountName?: string;
}

export interface RulesetProgress {
  month?: string;
  currency?: string;
  list?: List<RulesetAccount & { total: number; assigned: number }>;
}

interface Paginator {
  paginator: { page: number; pageSize: number };
}

export interface CombosRequest extends RulesetAccount {
  month: string;
  search?: string;
  /** "lastMonth", a dimension, or "value" for the shares. */
  sortBy?: string;
  sortDesc?: boolean;
  withAmounts?: boolean;
  /** "", "unassigned" or a cost centre. */
  unitId?: string;
  includes?: BillIncludes;
  scope: Paginator;
}

/** One combination of dimension values that occurs in an account's bills. */
export interface Combo {
  dimListId: string;
  dimList?: List<Dimension>;
  unitMappingList?: List<UnitShare>;
  lastMonth?: string;
}

export interface CombosPage {
  list?: List<Combo>;
  /** Of the account. */
  count?: number;
  unassigned?: number;
  /** That match the request. */
  total?: number;
  groupBy?: string;
  groupCounts?: Record<string, number> | null;
  unitCounts?: Record<string, number> | null;
  /** Dimensions with the same value in every row. */
  sameDims?: List<string>;
}

export type ComboSelector =
  | { dimListIds: string[] }
  | { match: Record<string, string> }
  | { all: true; filter: { search: string; unitId: string; includes: BillIncludes } };

export type SetCombosRequest = RulesetAccount & { month: string; units: UnitShare[] } & ComboSelector;

export interface RulesetMonth {
  month: string;
  /** Keeps a split of its own. */
  custom: boolean;
  locked: boolean;
  /** Has a split of its own, in use or put away. */
  kept?: boolean;
}

interface CoverageCount {
  status?: 'ok' | 'partial' | 'error';
  count: number;
  unassigned: number;
}

export interface AccountCoverage extends RulesetAccount, CoverageCount {}

export interface MonthCoverage extends CoverageCount {
  month: string;
  accounts?: List<AccountCoverage>;
}

const ACCOUNT = { rbacAccessId: '' };
const COUNT = { count: 0, unassigned: 0 };

const ruleset = (domainId: string, rulesetId: string) => pathTo`/v1/qan/domain/${domainId}/ruleset/${rulesetId}`;

/** One ruleset. An empty month means the general rule, which every month follows that has none of its own. */
export const AllocationService = {
  progress: (domainId: string, rulesetId: string, month = '') =>
    filled(read<RulesetProgress>(withQuery(`${ruleset(domainId, rulesetId)}/accounts/progress`, { month })), {
      list: [{ ...ACCOUNT, total: 0, assigned: 0 }],
    }),
  listAccounts: (domainId: string, rulesetId: string, month = '') =>
    filled(read<{ list?: List<BoundAccount> }>(withQuery(`${ruleset(domainId, rulesetId)}/accounts`, { month })), {
      list: [ACCOUNT],
    }),
  listCombos: (domainId: string, rulesetId: string, req: CombosRequest) =>
    filled(query<CombosPage>(`${ruleset(domainId, rulesetId)}/combos`, req), {
      ...COUNT,
      total: 0,
      list: [{ unitMappingList: [{ coverage: 0 }] }],
    }),
  setCombos: (domainId: string, rulesetId: string, req: SetCombosRequest) =>
    write(`${ruleset(domainId, rulesetId)}/combos/set`, req),
  bindAccount: (domainId: string, rulesetId: string, req: BoundAccount & { month: ''; bind: boolean }) =>
    write(`${ruleset(domainId, rulesetId)}/account/bind`, req),
  setMode: (
    domainId: string,
    rulesetId: string,
    req: RulesetAccount & { month: ''; mode: AllocationBasis; key: string },
  ) => write(`${ruleset(domainId, rulesetId)}/account/mode`, req),
  listMonths: (domainId: string, rulesetId: string) =>
    read<{ list?: List<RulesetMonth> }>(`${ruleset(domainId, rulesetId)}/months`),
  addException: (domainId: string, rulesetId: string, month: string) =>
    write(`${ruleset(domainId, rulesetId)}/months/exception`, { month }),
  removeException: (domainId: string, rulesetId: string, month: string) =>
    write(`${ruleset(domainId, rulesetId)}/months/exception/delete`, { month }),
  lock: (domainId: string, rulesetId: string, month: string, locked: boolean) =>
    write(`${ruleset(domainId, rulesetId)}/months/lock`, { month, lock: locked }),
  coverage: (
    domainId: string,
    rulesetId: string,
    year: number | string,
    account?: RulesetAccount,
    includeAccounts = false,
  ) =>
    filled(
      read<{ list?: List<MonthCoverage> }>(
        withQuery(`${ruleset(domainId, rulesetId)}/months/coverage`, {
          year: String(year),
          accountId: account?.accountId,
          rbacAccessId: account?.rbacAccessId,
          includeAccounts: includeAccounts ? 'true' : undefined,
        }),
      ),
      { list: [{ ...COUNT, accounts: [{ ...ACCOUNT, ...COUNT }] }] },
    ),
};
