import type { BillIncludes } from '#common/billRecords.ts';

/** The granted access id ends a key. Without one it is "", so that an own and an empty grant share the entry. */
const grant = (rbacAccessId?: string | null) => rbacAccessId || '';

/** Keys of one name. Without its inputs, it is the name of them all, behind which `useAsyncData` puts its `deps`. */
const keys =
  <Inputs extends unknown[] = []>(...name: string[]) =>
  (...inputs: Inputs | []): readonly unknown[] => [...name, ...inputs];

type Page = [accountId: string, jobState: string, jobType: string, page: number, pageSize: number];

/**
 * The keys under which answers of the engine are cached. A shorter key is the prefix of longer ones: invalidating it
 * refreshes them all. Every reader of a key fills it with the same call.
 */
export const qk = {
  accounts: {
    list: () => ['accounts', 'list'] as const,
    providerTypes: () => ['accounts', 'providerTypes'] as const,
    detail: keys<[accountId: string]>('accounts', 'detail'),
  },
  domains: {
    list: () => ['domains', 'list'] as const,
  },
  sharing: {
    all: () => ['sharing'] as const,
    targets: () => ['sharing', 'targets'] as const,
    rbacUsers: () => ['sharing', 'rbacUsers'] as const,
    rbacUser: keys<[rbacUserId: string]>('sharing', 'rbacUser'),
    teams: () => ['sharing', 'teams'] as const,
    team: keys<[teamId: string]>('sharing', 'team'),
    accountShares: keys<[accountId: string]>('sharing', 'accountShares'),
  },
  units: {
    list: keys<[domainId: string]>('units', 'list'),
  },
  rulesets: {
    list: () => ['rulesets', 'list'] as const,
    mapping: () => ['rulesets', 'mapping'] as const,
  },
  allocation: {
    ruleset: (domainId: string, rulesetId: string) => ['allocation', domainId, rulesetId] as const,
    accounts: (domainId: string, rulesetId: string, month: string) =>
      ['allocation', domainId, rulesetId, 'accounts', month] as const,
    combos: (domainId: string, rulesetId: string, req: object) =>
      ['allocation', domainId, rulesetId, 'combos', req] as const,
    months: (domainId: string, rulesetId: string) => ['allocation', domainId, rulesetId, 'months'] as const,
    /** `account`: "" for all, "all" with every account's coverage, or account id and granted access id joined by "::". */
    coverage: (domainId: string, rulesetId: string, year: string | number, account: string) =>
      ['allocation', domainId, rulesetId, 'coverage', year, account] as const,
  },
  channels: {
    list: () => ['channels', 'list'] as const,
  },
  vt: {
    list: () => ['vt', 'list'] as const,
    groups: (keyId: string) => ['vt', 'groups', keyId] as const,
  },
  resources: {
    all: () => ['resources'] as const,
    summary: () => ['resources', 'summary'] as const,
    list: (product: string, req: object) => ['resources', 'list', product, req] as const,
    stats: (product: string) => ['resources', 'stats', product] as const,
    detail: () => ['resources', 'detail'] as const,
    trend: () => ['resources', 'trend'] as const,
  },
  bills: {
    usageSummary: (
      accountId: string,
      periods: unknown,
      groupBy: string,
      currency: string,
      includes: BillIncludes,
      rbacAccessId?: string,
    ) => ['bills', 'usageSummary', accountId, periods, groupBy, currency, includes, grant(rbacAccessId)] as const,
    /** Both ends are empty for all time. */
    dims: (accountId: string, start: string, end: string, rbacAccessId?: string) =>
      ['bills', 'dims', accountId, start, end, grant(rbacAccessId)] as const,
    unposted: (accountId: string, start: string, end: string, display: string, rbacAccessId?: string) =>
      ['bills', 'unposted', accountId, start, end, display, grant(rbacAccessId)] as const,
    tagKeys: () => ['bills', 'tagKeys'] as const,
    account: (accountId: string, rbacAccessId?: string) =>
      ['bills', 'account', accountId, grant(rbacAccessId)] as const,
    status: () => ['bills', 'status'] as const,
    balance: () => ['bills', 'balance'] as const,
  },
  exchange: {
    list: () => ['exchange', 'list'] as const,
    supported: () => ['exchange', 'supported'] as const,
  },
  discount: {
    list: keys<[accountId: string]>('discount', 'list'),
    types: () => ['discount', 'types'] as const,
  },
  reseller: {
    list: keys<[accountId: string]>('reseller', 'list'),
  },
  dashboards: {
    all: () => ['dashboards'] as const,
    list: () => ['dashboards', 'list'] as const,
    detail: keys<[dashboardId: string]>('dashboards', 'detail'),
  },
  anomaly: {
    subsABill: keys<[accountId: string]>('anomaly', 'subs', 'abill'),
    eventsABill: () => ['anomaly', 'events', 'abill'] as const,
    subsUBill: keys<[domainId: string, unitId: string, rulesetId: string]>('anomaly', 'subs', 'ubill'),
    eventsUBill: () => ['anomaly', 'events', 'ubill'] as const,
  },
  notifications: {
    list: () => ['notifications', 'list'] as const,
    smtp: () => ['notifications', 'smtp'] as const,
  },
  jobs: {
    recent: () => ['jobs', 'recent'] as const,
    /** Counts pages from 0; the request counts them from 1. */
    list: keys<Page>('jobs', 'list'),
  },
  billExport: {
    /** `scope`: an account id, or "" for all accounts. */
    list: keys<[scope: string]>('billExport', 'list'),
    files: () => ['billExport', 'files'] as const,
  },
  offer: {
    syncStatus: () => ['offer', 'syncStatus'] as const,
  },
};
