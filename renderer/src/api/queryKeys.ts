import type { BillIncludes } from '#common/billRecords.ts';

/** The granted access id ends a key. Without one it is "", so that an own and an empty grant share the entry. */
const grant = (rbacAccessId?: string | null) => rbacAccessId || '';

type Page = [accountId: string, jobState: string, jobType: string, page: number, pageSize: number];

/**
 * The keys under which answers of the engine are cached. A shorter key is the prefix of longer ones: invalidating it
 * refreshes them all. Every reader of a key fills it with the same call.
 */
export const qk = {
  accounts: {
    list: () => ['accounts', 'list'] as const,
    providerTypes: () => ['accounts', 'providerTypes'] as const,
    detail: (accountId: string) => ['accounts', 'detail', accountId] as const,
  },
  domains: {
    list: () => ['domains', 'list'] as const,
  },
  sharing: {
    targets: () => ['sharing', 'targets'] as const,
    rbacUsers: () => ['sharing', 'rbacUsers'] as const,
    rbacUser: (rbacUserId: string) => ['sharing', 'rbacUser', rbacUserId] as const,
    teams: () => ['sharing', 'teams'] as const,
    team: (teamId: string) => ['sharing', 'team', teamId] as const,
    accountShares: (accountId: string) => ['sharing', 'accountShares', accountId] as const,
  },
  units: {
    list: (domainId: string) => ['units', 'list', domainId] as const,
  },
  rulesets: {
    list: (domainId: string) => ['rulesets', 'list', domainId] as const,
    mapping: (domainId: string, rulesetId: string, month: string) =>
      ['rulesets', 'mapping', domainId, rulesetId, month] as const,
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
    detail: (product: string, id: string) => ['resources', 'detail', product, id] as const,
    trend: (accountId: string, mrn: string, metricId: string, start: string, end: string) =>
      ['resources', 'trend', accountId, mrn, metricId, start, end] as const,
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
    /** Months as YYYY-MM. */
    tagKeys: (accountId: string, start: string, end: string, rbacAccessId?: string) =>
      ['bills', 'tagKeys', accountId, start, end, grant(rbacAccessId)] as const,
    account: (accountId: string, rbacAccessId?: string) =>
      ['bills', 'account', accountId, grant(rbacAccessId)] as const,
    status: (accountId: string, month: string, rbacAccessId?: string) =>
      ['bills', 'status', accountId, month, grant(rbacAccessId)] as const,
    balance: (accountId: string, currency: string, rbacAccessId?: string) =>
      ['bills', 'balance', accountId, currency, grant(rbacAccessId)] as const,
  },
  exchange: {
    list: () => ['exchange', 'list'] as const,
    supported: () => ['exchange', 'supported'] as const,
  },
  discount: {
    list: (accountId: string) => ['discount', 'list', accountId] as const,
    types: (accountType: string) => ['discount', 'types', accountType] as const,
  },
  reseller: {
    list: (accountId: string) => ['reseller', 'list', accountId] as const,
  },
  dashboards: {
    all: () => ['dashboards'] as const,
    list: () => ['dashboards', 'list'] as const,
    detail: (dashboardId: string) => ['dashboards', 'detail', dashboardId] as const,
    /** Panels that could not be saved when their page closed. */
    unsaved: (dashboardId: string) => ['dashboards', 'unsaved', dashboardId] as const,
  },
  /** Readers append the granted access id; those of the events of an account put the page before it. */
  anomaly: {
    subsABill: (accountId: string) => ['anomaly', 'subs', 'abill', accountId] as const,
    events: () => ['anomaly', 'events'] as const,
    eventsABill: (accountId: string, subscriptionId: string) =>
      ['anomaly', 'events', 'abill', accountId, subscriptionId] as const,
    subsUBill: (domainId: string, unitId: string, rulesetId: string) =>
      ['anomaly', 'subs', 'ubill', domainId, unitId, rulesetId] as const,
    eventsUBill: (domainId: string, subscriptionId: string) =>
      ['anomaly', 'events', 'ubill', domainId, subscriptionId] as const,
  },
  notifications: {
    lists: () => ['notifications', 'list'] as const,
    /** `channelKey`: the ids of the channels, joined by ",". */
    list: (channelKey: string) => ['notifications', 'list', channelKey] as const,
    smtp: () => ['notifications', 'smtp'] as const,
  },
  jobs: {
    lists: () => ['jobs', 'list'] as const,
    recent: () => ['jobs', 'recent'] as const,
    /** Counts pages from 0; the request counts them from 1. */
    list: (...page: Page) => ['jobs', 'list', ...page] as const,
  },
  billExport: {
    lists: () => ['billExport', 'list'] as const,
    /** `scope`: an account id, or "" for all accounts. */
    list: (scope: string) => ['billExport', 'list', scope] as const,
    files: (exportId: string, accountId: string) => ['billExport', 'files', exportId, accountId] as const,
  },
  offer: {
    syncStatus: () => ['offer', 'syncStatus'] as const,
  },
};
