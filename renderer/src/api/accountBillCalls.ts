/*
 * Asks the engine for bills, usage, resources and anomalies, either of one account or across
 * several. Calls for one account build their path with `account`, and most accept an
 * `rbacAccessId` for data shared by others; the cross-account ones use fixed paths. Where bills or
 * usage may be grouped by a virtual tag, the answer is awaited and its group names are rewritten
 * in place by `localize` before it is returned. The remaining calls hand back the engine's answer
 * directly or with defaults through `filled`.
 */
import { pathTo } from '#common/pathTo.ts';
import type { ABill, AnomalyAnswer, BillGroup, BillIncludes, BillMoney, GroupKey, List } from '#common/billRecords.ts';
import type { Metric, PBill, RBill, ResourceBillSummary, TimePeriod, UnitValue } from '#common/billRecords.ts';
import type { UsageBucket, UsageGroup } from '#common/billRecords.ts';
import type { AiUsageQuery, BillQuery, PBillQuery, ResourceRangeSummaryQuery } from '#common/billRequests.ts';
import type { ResourceSummaryQuery, SankeyQuery, ShareNarrowing, TableQueryScope } from '#common/billRequests.ts';
import type { UsageQuery } from '#common/billRequests.ts';
import { isVtagGroupBy, withVtagActivation } from '#common/virtualTags.ts';
import type { AnomalyAlertEvent, AnomalyCauseAnswer, AnomalySubscription } from './anomalySubscription.ts';
import type { ApiEnvelope } from './apiRequest.ts';
import { filled, query, read, remove, withQuery, write } from './engineCalls.ts';
import {
  EMPTY_CALENDAR,
  type SubscriptionCalendarData,
  type SubscriptionCalendarRequest,
} from './subscriptionCalendar.ts';
import { vtagValueLabel } from './virtualTagLabels.ts';

/**
 * Usually `groups` lists the values of the dimension; the tag entry uses `tags` instead, so a
 * reader has to check both.
 */
export interface GroupDimension {
  groupBy: string;
  groups?: List<GroupKey>;
  /** The entry "tag": the account's tag keys with their values. */
  tags?: List<{ key: string; values?: List<string> }>;
}

export interface UsageByService {
  serviceName: string;
  bill: BillMoney;
  chargeItemList?: List<{
    name: string;
    bill: Pick<BillMoney, 'payment' | 'invoice'> & { currency: string };
    usageSum?: List<UnitValue>;
  }>;
}

/**
 * The older shape, grouped by service, which `listUsage` returns; `listUsageV2` returns
 * `UsageBucket` with free grouping.
 */
export interface UsageServiceBucket {
  timestamp: string;
  byService?: List<UsageByService>;
}

/**
 * `rows` has the same type as the groups in a usage bucket, which lets `localize` rename both.
 */
export interface UsageDetailPage {
  rows?: List<UsageGroup>;
  periods?: List<string>;
  total?: number;
  facets?: Record<string, string[]>;
  ranges?: Record<string, [number, number]>;
}

export interface UsageHistoryPoint {
  timestamp: string;
  usage: number;
}

export interface UsageAnswer {
  usageList?: List<UsageBucket>;
  dailyUsage?: List<UsageHistoryPoint>;
  detailPage?: UsageDetailPage | null;
}

/**
 * Only `label` is rewritten for virtual tags. `name` and the ends of the links stay as the engine
 * sent them, so the graph keeps its connections.
 */
export interface SankeyGraph {
  data?: List<{ name: string; label: string }>;
  links?: List<{ source: string; target: string; value: number }>;
}

export interface ResourceSummaryAnswer {
  summaries?: List<ResourceBillSummary>;
  total?: number;
  dimList?: List<GroupDimension>;
  summaryOnly?: boolean;
  totalOmitted?: boolean;
}

export interface SimpleResourceRequest {
  domainId: string;
  rulesetId: string;
  /** "ALL", "NONE" (not mapped yet) or a cost centre. */
  unitId: string;
  timestamp: string;
  mappingMonth: string;
  granularity: string;
  toCurrency: string;
  includes: BillIncludes;
  scope: TableQueryScope;
}

export interface SimpleResource {
  mrn: string;
  resourceId: string;
  alias: string;
  serviceCode: string;
  serviceName: string;
  resourceTypeCode: string;
  resourceTypeName: string;
  regionCode: string;
  regionName: string;
  chargeType: string;
  unitId: string;
  /** Its whole path, where the engine tells it. */
  unitName?: string;
}

export interface ResourceChartSeries {
  groupName: string;
  timestamps?: List<string>;
  values?: List<number>;
}

/**
 * The literal types leave no choice of granularity, `groupKey` or `isDetail`. A subscription
 * varies by its grouping, metric, filters and channel, while `AnomalyNoticeRequest` can name a
 * single group.
 */
export interface AnomalySubscriptionRequest {
  title: string;
  granularity: 'daily';
  groupBy: string;
  groupKey: '';
  billType: Metric;
  toCurrency: string;
  isDetail: false;
  webhookId: string;
  checkAllGroups: boolean;
  includes: BillIncludes;
}

/**
 * Shared by `getABillAnomalyRootCause` and `notifyABillAnomaly`, so both describe an anomaly in
 * the same way.
 */
export interface AnomalyNoticeRequest {
  /** The channel; "" when only the cause is asked for. */
  webhookId: string;
  granularity: 'daily';
  groupBy: string;
  groupKey: string;
  billType: Metric;
  timePeriod: TimePeriod;
  toCurrency: string;
  includes: BillIncludes;
}

export interface AnomalyMonthSummary {
  accountId: string;
  month: string;
  at: string;
  count?: number;
  dailyCounts?: List<{ date: string; count: number }>;
}

export interface AccountBillStatus {
  accountId: string;
  rbacAccessId?: string;
  accountName: string;
  accountType?: string;
}

/**
 * Both levels may be missing and `dataPlane` may be null, hence the optional chaining wherever
 * bills are read.
 */
type Bills<Bill> = { dataPlane?: { bills?: List<Bill> } | null };

/** An answer without them says that there are none, one without any data that nobody knows. */
const NO_BILLS = { dataPlane: { bills: [] } };

const account = (accountId: string) => pathTo`/v1/qan/prov/account/${accountId}`;
/**
 * The root of all subscription calls: listing and adding use it as it is, the others append a
 * subscription id.
 */
const subscriptions = (accountId: string) => `${account(accountId)}/bills/anomaly/subscription`;

/**
 * Usage groups have no `rows`. Declaring it as undefined lets `localize` destructure both kinds of
 * group without telling them apart.
 */
type Grouped = Pick<BillGroup, 'groupKey' | 'rows'> | (Pick<UsageGroup, 'groupKey'> & { rows?: undefined });

/** Names the groups of a virtual tag; their keys stay as the engine knows them. */
function localize(groupBy: string, groups: List<Grouped> | undefined) {
  // Returning early on missing groups lets callers pass the end of an optional chain without a
  // check, and groupings other than virtual tags keep the engine's names.
  if (!groups || !isVtagGroupBy(groupBy)) return;
  const name = (groupKey?: GroupKey) => {
    // Changes the answer's own object. Only `name` is replaced, so later requests can still send
    // `key` back.
    if (groupKey) groupKey.name = vtagValueLabel(groupKey.key);
  };
  for (const { groupKey, rows } of groups) {
    name(groupKey);
    // A row may combine several dimensions, and only the one that was asked for is renamed.
    // Grouped by "vtag::env", a row with the dimensions "region" and "vtag::env" gets a new name
    // on the second alone.
    for (const { dims } of rows ?? []) name(dims?.find(dim => dim.groupBy === groupBy)?.groupKey);
  }
}

/** The same in each account's part of a bill over several. */
function localizeAccounts(groupBy: string, bills: List<PBill> | undefined) {
  // Flattens the parts of all bills into one list; missing bills or a bill without `vIzoze` add
  // nothing. Two bills with three parts and none give three calls' worth of groups.
  for (const { groups } of (bills ?? []).flatMap(({ vIzoze }) => vIzoze ?? [])) localize(groupBy, groups);
}

export const accountBillCalls = {
  async listABills(accountId: string, req: BillQuery, rbacAccessId?: string, signal?: AbortSignal) {
    const path = `${account(accountId)}/bills`;
    // The request is sent as `withVtagActivation` returns it, while the renaming below goes by the
    // caller's own `groupBy`.
    const answer = await filled(query<Bills<ABill>>(path, withVtagActivation(req), rbacAccessId, signal), NO_BILLS);
    // Each bill has its own groups, so every one is renamed; an answer without data skips the
    // loop.
    for (const bill of answer.data?.dataPlane?.bills ?? []) localize(req.groupBy, bill.groups);
    return answer;
  },
  // The single-bill form: the answer holds `bill` instead of `bills` and gets no defaults. It
  // takes no access id, unlike `listABills`.
  async getABill(accountId: string, req: BillQuery) {
    const answer = await query<{ dataPlane?: { bill?: ABill } }>(`${account(accountId)}/bill`, withVtagActivation(req));
    localize(req.groupBy, answer.data?.dataPlane?.bill?.groups);
    return answer;
  },
  // Only `amount` gets a default here; a missing `currency` is left for the caller to handle.
  getABillBalance: (accountId: string, toCurrency: string, rbacAccessId?: string) =>
    filled(
      read<{ balance?: { amount: number; currency: string } | null }>(
        withQuery(`${account(accountId)}/balance`, { toCurrency }),
        rbacAccessId,
      ),
      { balance: { amount: 0 } },
    ),
  getABillsStatus: (accountId: string, month: string, rbacAccessId?: string) =>
    read<{ status?: { currency?: string } | null }>(
      withQuery(`${account(accountId)}/bill/status`, { month }),
      rbacAccessId,
    ),
  /** Without a period: every month with data. */
  listABillDims: (
    accountId: string,
    req: { timePeriod?: TimePeriod; includes?: BillIncludes },
    rbacAccessId?: string,
  ) => query<{ groupDimList?: List<GroupDimension> }>(`${account(accountId)}/bill/dims`, req, rbacAccessId),
  listABillTagKeys: (accountId: string, startMonth: string, endMonth: string, rbacAccessId?: string) =>
    read<{ keys?: List<string> }>(
      withQuery(`${account(accountId)}/bill/tag/keys`, { startMonth, endMonth }),
      rbacAccessId,
    ),
  // The keys are not passed through `localize`, so for a virtual tag they carry the names the
  // engine sent.
  listABillGroupKeys: (
    accountId: string,
    startMonth: string,
    endMonth: string,
    groupBy: string,
    rbacAccessId?: string,
  ) =>
    read<{ keys?: List<GroupKey> }>(
      withQuery(`${account(accountId)}/bill/group/keys`, { startMonth, endMonth, groupBy }),
      rbacAccessId,
    ),
  // Sends the request as given, without `withVtagActivation`, and accepts a partial one. Its
  // buckets are split by service, so there are no groups to rename.
  listUsage: (accountId: string, req: Partial<UsageQuery>, rbacAccessId?: string) =>
    query<{ usageList?: List<UsageServiceBucket> }>(`${account(accountId)}/bill/usage`, req, rbacAccessId),
  async listUsageV2(accountId: string, req: UsageQuery, rbacAccessId?: string, signal?: AbortSignal) {
    const path = `${account(accountId)}/bill/usage/v2`;
    const answer = await query<UsageAnswer>(path, withVtagActivation(req), rbacAccessId, signal);
    // Groups turn up in two places of this answer, in each bucket and in the detail page, and both
    // need the same names or a chart and its table would disagree.
    for (const bucket of answer.data?.usageList ?? []) localize(req.groupBy, bucket.byGroup);
    // Without a detail page this passes undefined, which `localize` ignores.
    localize(req.groupBy, answer.data?.detailPage?.rows);
    return answer;
  },
  async getABillsSankey(accountId: string, req: SankeyQuery, rbacAccessId?: string, signal?: AbortSignal) {
    const answer = await query<{ dataPlane?: { sankey?: SankeyGraph | null } }>(
      `${account(accountId)}/bills/sankey`,
      withVtagActivation(req),
      rbacAccessId,
      signal,
    );
    // Nodes are not groups, so `localize` can't be used and its check has to be repeated here.
    // Without it, the labels of ordinary groupings would go through `vtagValueLabel` too.
    if (isVtagGroupBy(req.groupBy)) {
      for (const node of answer.data?.dataPlane?.sankey?.data ?? []) node.label = vtagValueLabel(node.label);
    }
    return answer;
  },
  listSubscriptionCalendar: (
    accountId: string,
    req: SubscriptionCalendarRequest,
    rbacAccessId?: string,
    signal?: AbortSignal,
  ) =>
    filled(
      query<SubscriptionCalendarData>(`${account(accountId)}/bills/subscription-calendar`, req, rbacAccessId, signal),
      EMPTY_CALENDAR,
    ),
  // For one period; `listResourceBillRangeSummary` takes a range query and answers in the same
  // shape, so one reader can serve both.
  listResourceBillSummary: (
    accountId: string,
    req: ResourceSummaryQuery,
    rbacAccessId?: string,
    signal?: AbortSignal,
  ) => query<ResourceSummaryAnswer>(`${account(accountId)}/list-resource-bill-summary`, req, rbacAccessId, signal),
  listResourceBillRangeSummary: (
    accountId: string,
    req: ResourceRangeSummaryQuery,
    rbacAccessId?: string,
    signal?: AbortSignal,
  ) =>
    query<ResourceSummaryAnswer>(`${account(accountId)}/list-resource-bill-range-summary`, req, rbacAccessId, signal),
  // Monthly only, with no period to pass. The answer has the bills in `dataPlane` and series for a
  // chart in `chartPlane`; `listRBills` gives the daily bills of a stated period.
  getResourceBillHistory: (
    accountId: string,
    req: { mrn: string; granularity: 'monthly'; parseMRN: true; toCurrency: string },
    rbacAccessId?: string,
  ) =>
    query<{ dataPlane?: { history?: List<RBill> }; chartPlane?: { history?: List<ResourceChartSeries> } }>(
      `${account(accountId)}/get-resource-bill-history`,
      req,
      rbacAccessId,
    ),
  listRBills: (
    accountId: string,
    req: { mrn: string; granularity: 'daily'; parseMRN: true; toCurrency: string; timePeriod: TimePeriod },
    rbacAccessId?: string,
  ) => query<{ dataPlane?: { list?: List<RBill> } }>(`${account(accountId)}/bill/resource`, req, rbacAccessId),
  // `mappingMonth` is sent apart from `timestamp`, so the month of the mapping and that of the
  // costs can differ.
  listResourceBillSimple: (accountId: string, req: SimpleResourceRequest, rbacAccessId?: string) =>
    query<{
      list?: List<SimpleResource>;
      total?: number;
      assigned?: number;
      unitCounts?: Record<string, number> | null;
    }>(`${account(accountId)}/list-resource-bill-simple`, req, rbacAccessId),

  // The request goes out without `withVtagActivation` and the bills come back without `localize`,
  // so group names are the engine's own. The anomaly fields and `bills` sit side by side in
  // `dataPlane`.
  listABillAnomaly: (accountId: string, req: BillQuery, rbacAccessId?: string, signal?: AbortSignal) =>
    query<{ dataPlane?: (AnomalyAnswer & { bills?: List<ABill> }) | null }>(
      `${account(accountId)}/bills/anomaly`,
      req,
      rbacAccessId,
      signal,
    ),
  getABillAnomalyRootCause: (accountId: string, req: AnomalyNoticeRequest, rbacAccessId?: string) =>
    query<AnomalyCauseAnswer>(`${account(accountId)}/bills/anomaly/cause`, req, rbacAccessId),
  listAnomalySubscriptionABill: (accountId: string, rbacAccessId?: string) =>
    read<{ list?: List<AnomalySubscription> }>(subscriptions(accountId), rbacAccessId),
  // Writes to the path that `listAnomalySubscriptionABill` reads; without an id in the path the
  // engine gets a new subscription, with one `updateAnomalySubscriptionABill` changes it.
  subscribeAnomalyABill: (accountId: string, req: AnomalySubscriptionRequest, rbacAccessId?: string) =>
    write(subscriptions(accountId), req, rbacAccessId),
  updateAnomalySubscriptionABill: (
    accountId: string,
    subscriptionId: string,
    req: AnomalySubscriptionRequest,
    rbacAccessId?: string,
  ) => write(pathTo`${subscriptions(accountId)}/${subscriptionId}`, req, rbacAccessId),
  deleteAnomalySubscriptionABill: (accountId: string, subscriptionId: string, rbacAccessId?: string) =>
    remove(pathTo`${subscriptions(accountId)}/${subscriptionId}`, rbacAccessId),
  // The undefined stands where a body would be. Leaving it out would pass the access id as the
  // body.
  notifyABillAnomalyWithSubscription: (accountId: string, subscriptionId: string, rbacAccessId?: string) =>
    write(pathTo`${subscriptions(accountId)}/${subscriptionId}/notify`, undefined, rbacAccessId),
  // Reads the alerts of one subscription page by page; `scope` selects the page.
  listABillAnomalyAlertEventsABill: (
    accountId: string,
    subscriptionId: string,
    req: { scope: TableQueryScope },
    rbacAccessId?: string,
  ) =>
    query<{ list?: List<AnomalyAlertEvent>; total?: number }>(
      pathTo`${subscriptions(accountId)}/${subscriptionId}/events`,
      req,
      rbacAccessId,
    ),
  notifyABillAnomaly: (accountId: string, req: AnomalyNoticeRequest, rbacAccessId?: string) =>
    write(`${account(accountId)}/bills/anomaly/notify`, req, rbacAccessId),

  // Covers several accounts, so no account id is in the path and no access id can be passed. The
  // groups lie one level deeper than in `listABills`, inside each account's part, hence
  // `localizeAccounts`.
  async listPBills(req: PBillQuery) {
    const answer = await query<Bills<PBill>>('/v1/qan/prov/bills', req);
    localizeAccounts(req.groupBy, answer.data?.dataPlane?.bills);
    return answer;
  },
  async getPBill(req: { month: string; toCurrency: string; groupBy: string } & ShareNarrowing) {
    const answer = await query<{ dataPlane?: { bill?: PBill | null } }>('/v1/qan/prov/bill', req);
    const bill = answer.data?.dataPlane?.bill;
    // The check is needed because `localizeAccounts` destructures each entry: a list holding null
    // or undefined would throw, while a missing list would not.
    if (bill) localizeAccounts(req.groupBy, [bill]);
    return answer;
  },
  listProvUsage: (req: object) => query('/v1/qan/prov/bills/usage', req),
  // The undefined fills the place of the access id so that `signal` arrives as the fourth
  // argument.
  listAiUsageAgg: (req: AiUsageQuery, signal?: AbortSignal) =>
    query<{ usageList?: List<UsageBucket> }>('/v1/qan/prov/bills/ai-usage', req, undefined, signal),
  // The accounts are named in the body by `accountIds`; the defaults are the same as for the
  // calendar of one account.
  listPBillSubscriptionCalendar: (req: SubscriptionCalendarRequest & { accountIds: string[] }, signal?: AbortSignal) =>
    filled(
      query<SubscriptionCalendarData>('/v1/qan/prov/bills/subscription-calendar', req, undefined, signal),
      EMPTY_CALENDAR,
    ),
  listAccountBillStatus: (month: string) =>
    filled(read<{ statusList?: List<AccountBillStatus> }>(withQuery('/v1/qan/prov/bill/status', { month })), {
      statusList: [{ accountName: '' }],
    }),
  // Both options turn into undefined when unset: an empty `month` counts as none, and `readOnly:
  // false` is passed as undefined, not as the text "false". Only true becomes "true".
  listAnomalySummaries: (month?: string, options?: { readOnly?: boolean }) =>
    filled(
      read<{ list?: List<AnomalyMonthSummary> }>(
        withQuery('/v1/qan/anomaly/summary', {
          month: month || undefined,
          readOnly: options?.readOnly ? 'true' : undefined,
        }),
      ),
      { list: [{ count: 0 }] },
    ),

  // The account id is needed twice, as the argument for the path and inside the body.
  updateRawBill: (
    accountId: string,
    req: { accountId: string; billList: { month: string; amount: number }[] },
  ): Promise<ApiEnvelope> => write(`${account(accountId)}/raw`, req),
  // `includes` can narrow what is cleared within the period; `purgeABill` takes a period alone.
  clearABill: (accountId: string, req: { timePeriod: TimePeriod; includes: BillIncludes }) =>
    write(`${account(accountId)}/bills/clear`, req),
  // The answer may carry a `jobId`, so a reply alone doesn't prove that the bills are already
  // gone.
  purgeABill: (accountId: string, req: { timePeriod: TimePeriod }) =>
    write<{ jobId?: string }>(`${account(accountId)}/bills/purge`, req),
};
