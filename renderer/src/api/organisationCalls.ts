/*
 * Gathers the calls with which the renderer reads and changes organisations: their cost centres
 * and mounts, the rulesets that spread costs over them, and the bills, usage and anomalies that
 * result. Apart from listing and creating organisations, the paths start with what `domain`
 * builds, and `unit` and `subscriptions` extend it. A call hands its path and request to a helper
 * of `engineCalls.ts`, together with the grant and the abort signal where it takes them. Nothing
 * is kept between calls, so the caller names organisation, cost centre and ruleset anew. Only a
 * few calls fill gaps in an answer; after the others the caller has to expect missing or null
 * parts.
 */
import { pathTo } from '#common/pathTo.ts';
import type { MonthlyMapping } from '#common/allocationMapping.ts';
import type { AllocatedResource, AnomalyDay, DBill, DimensionFilter, List, Metric } from '#common/billRecords.ts';
import type { MountPoint, OnDemandAlgoParams, RawAnomalySummary, SubscriptionAlgoParams } from '#common/billRecords.ts';
import type { TimePeriod, UBill, UBillAccount, UBillAccountGroupRow, UsageGroup } from '#common/billRecords.ts';
import type { TableQueryScope, UBillQuery } from '#common/billRequests.ts';
import type { ResourceSummaryAnswer } from './accountBillCalls.ts';
import type { AnomalyAlertEvent, AnomalyCauseAnswer, AnomalySubscription } from './anomalySubscription.ts';
import { filled, query, put, read, remove, withQuery, write } from './engineCalls.ts';

/** An organisation. */
export interface Domain {
  id: string;
  name: string;
  desc?: string;
}

/**
 * Says how costs are spread over cost centres. An organisation can have several, so requests for
 * mappings, usage and anomalies name one by its id.
 */
export interface Ruleset {
  id: string;
  name: string;
}

/** A cost centre in its tree. The top one stands for the organisation itself. */
export interface Unit {
  id: string;
  /** Its own name; of a mount, the mount's name. */
  shortName: string;
  /** The path from the root, "/" for the root. */
  fullName: string;
  /**
   * Its own cost centres only. What is mounted below it stands in `mounts`, so a walk through the
   * whole tree has to follow both lists.
   */
  children?: List<Unit>;
  mounts?: List<Unit>;
  /** Only on mounts. */
  mountPoint?: MountPoint | null;
}

/**
 * The flat form of a `Unit`: the path that is `fullName` there is called `name` here.
 */
export interface UnitListEntry {
  id: string;
  /** The whole path; "/" for the root. */
  name: string;
}

/**
 * Assigns the resources that `filter` picks to a cost centre. The grant travels in this body, as
 * `setResourceMapping` passes none to `write`.
 */
export interface ResourceMappingRequest {
  domainId: string;
  rulesetId: string;
  accountId: string;
  rbacAccessId: string;
  /** "default": the mapping holds for every month. */
  month: string;
  /** The bill month whose resources are on show. */
  listMonth: string;
  filter: {
    dims: DimensionFilter[];
    tag?: DimensionFilter;
    mrnList: string[];
    search?: string;
    only?: string;
    /** "" removes the mapping. */
    unitId: string;
    coverage: number;
  };
}

/**
 * Names one span of time by `granularity` and `timestamp` together, where the requests for a range
 * carry a `timePeriod`.
 */
interface BucketRequest {
  rulesetId: string;
  granularity: string;
  timestamp: string;
  toCurrency: string;
}

/** One day of what a cost centre bears, with the verdict on it. */
export interface UBillAnomalyDay extends Pick<
  AnomalyDay,
  'timestamp' | 'granularity' | 'currency' | 'noData' | 'payment' | 'invoice' | 'coupon' | 'anomaly'
> {
  byAccount?: List<UBillAccount>;
  shortName?: string;
  fullName?: string;
}

/** What was found in a cost centre, and in each one below it. */
export interface UBillAnomalyPlane {
  summary?: RawAnomalySummary;
  anomalies?: List<UBillAnomalyDay>;
  /** "/" names the organisation itself. */
  children?: List<UBillAnomalyPlane & { id: string; shortName?: string; fullName?: string }>;
}

/**
 * The organisation's id stands here and is also the first argument of the calls, which builds the
 * path. A caller has to give the same id in both places.
 */
interface UBillAnomalyQuery {
  domainId: string;
  /** Absent for the whole organisation. */
  unitId?: string;
  groupId: string;
  groupBy: string;
  rulesetId: string;
  granularity: string;
  timePeriod: TimePeriod;
  toCurrency: string;
}

/**
 * Serves two calls with one shape: the search for a cause and the sending of a notice.
 */
interface UBillAnomalyNotice extends UBillAnomalyQuery {
  /** "" when only the cause is asked for. */
  webhookId: string;
  billType: Metric;
}

/**
 * Both calls that take this accept either kind of `params`. Only the path tells the engine which
 * kind it gets, so the caller has to pick the call that fits.
 */
interface UBillAnomalyParams {
  domainId: string;
  rulesetId: string;
  groupId: string;
  groupBy: string;
  granularity: string;
  params: Partial<OnDemandAlgoParams> | SubscriptionAlgoParams;
  applyToAll: boolean;
}

/**
 * What can still be changed in a subscription. The fields that `UBillSubscription` adds are sent
 * at its creation only.
 */
interface UBillSubscriptionUpdate {
  title: string;
  domainId: string;
  unitId: string;
  rulesetId: string;
  billType: Metric;
  toCurrency: string;
  webhookId: string;
  checkAllGroups: boolean;
}

interface UBillSubscription extends UBillSubscriptionUpdate {
  granularity: string;
  rbacAccessId: string;
  groupBy: string;
}

/**
 * `Omit` has to come first: a plain intersection would demand that `summaries` be of both types at
 * once.
 */
type AllocatedResources = Omit<ResourceSummaryAnswer, 'summaries'> & { summaries?: List<AllocatedResource> };
type Bills<Bill> = { dataPlane?: { bills?: List<Bill> } | null };
type Usage = { dataPlane?: { usage?: { usageList?: List<UsageGroup> } | null } | null };

/**
 * Stands for a group and for a row in `EMPTY_MAPPING`. The spread there copies the outer object
 * only, so both hold the same `unitMappingList` array; treat it as read-only.
 */
const SHARED = { coverage: 0, unitMappingList: [{ coverage: 0 }] };
/**
 * One account with one group with one row, all at coverage 0, so that code which walks down the
 * levels finds something on each of them. It is built once and used for each call, so a caller
 * should copy before it edits.
 */
const EMPTY_MAPPING = {
  accountMappingList: [{ coverage: 0, groupMappingList: [{ ...SHARED, groupRowMappingList: [SHARED] }] }],
};

const domain = (domainId: string) => pathTo`/v1/qan/domain/${domainId}`;
const unit = (domainId: string, unitId: string) => pathTo`${domain(domainId)}/unit/${unitId}`;
const subscriptions = (domainId: string) => `${domain(domainId)}/bills/anomaly/subscription`;

export const organisationCalls = {
  /** The user's own organisations. */
  async listDomains(): Promise<Domain[]> {
    // Unwraps the answer itself, unlike the other calls here: without `data` or with a null list
    // the caller gets an empty array.
    const answer = await read<{ domainList?: List<Domain> }>('/v1/qan/domain');
    return answer.data?.domainList ?? [];
  },
  createDomain: (req: { name: string; desc: string }) => put<{ domain?: Domain }>('/v1/qan/domain', req),
  // Sends the name alone, though `createDomain` takes a description as well.
  updateDomain: (domainId: string, name: string) => write(domain(domainId), { name }),
  deleteDomain: (domainId: string) => remove(domain(domainId)),
  getDomainDetail: (domainId: string) =>
    read<{ domainDetail?: { domainName: string; ruleset?: List<Ruleset> } }>(domain(domainId)),

  /** The engine ignores the grant here: read a shared organisation with `getUnitTree` and an empty unit id. */
  listUnits: (domainId: string, rbacAccessId?: string) =>
    read<{ list?: List<UnitListEntry>; tree?: Unit | null }>(`${domain(domainId)}/unit`, rbacAccessId),
  /** `unitId`: "" for the whole organisation. */
  getUnitTree: (domainId: string, unitId: string, rbacAccessId?: string) =>
    read<{ tree?: Unit | null }>(`${unit(domainId, unitId)}/tree`, rbacAccessId),
  /** `parentId`: "" for the first level. */
  createUnit: (domainId: string, req: { parentId: string; name: string; desc: string }) =>
    put(`${domain(domainId)}/unit`, req),
  // Shares its path with `createUnit`; `put` creates and `write` changes. The cost centre's id
  // therefore goes in the body, while `deleteUnit` has it in the path.
  updateUnit: (domainId: string, req: { id: string; name: string; desc: string }) =>
    write(`${domain(domainId)}/unit`, req),
  deleteUnit: (domainId: string, unitId: string) => remove(unit(domainId, unitId)),
  // Hangs a cost centre of another organisation into this one. The fields ending in `Remote` name
  // the source, `domainId` and `parentId` the place where it appears.
  mountUnit: (
    domainId: string,
    req: {
      domainIdRemote: string;
      unitIdRemote: string;
      rbacAccessId: string;
      rulesetIdRemote: string;
      domainId: string;
      /** The organisation's id for the first level. */
      parentId: string;
      nameOverride: string;
    },
  ) => write(`${domain(domainId)}/mount`, req),
  // Takes the id of the mount point, not that of the cost centre behind it.
  unmountUnit: (domainId: string, mountPointId: string) => write(`${domain(domainId)}/unmount`, { id: mountPointId }),
  updateMountUnit: (domainId: string, mountPointId: string, nameOverride: string) =>
    write(`${domain(domainId)}/mount/update`, { id: mountPointId, nameOverride }),

  listDBills: (domainId: string, req: UBillQuery, rbacAccessId?: string) =>
    query<Bills<DBill>>(`${domain(domainId)}/bills`, req, rbacAccessId),
  /** `unitId`: the organisation's own id stands for all of it. */
  listUBills: (domainId: string, unitId: string, req: UBillQuery, rbacAccessId?: string) =>
    query<Bills<UBill>>(`${unit(domainId, unitId)}/bills`, req, rbacAccessId),
  // An empty `unitId` counts like an absent one. With "d1" and "u1" the path is
  // `/v1/qan/domain/d1/unit/u1/bill/rows`, without a unit `/v1/qan/domain/d1/bill/rows`.
  listUBillAccountGroupRows: (
    domainId: string,
    unitId: string | undefined,
    req: BucketRequest & { accountId: string; mountPointId: string },
    rbacAccessId?: string,
    signal?: AbortSignal,
  ) =>
    query<{ dataPlane?: { list?: List<UBillAccountGroupRow> } | null }>(
      `${unitId ? unit(domainId, unitId) : domain(domainId)}/bill/rows`,
      req,
      rbacAccessId,
      signal,
    ),
  getUBillUsage: (
    domainId: string,
    unitId: string,
    req: BucketRequest & {
      accountId: string;
      groupKey: string;
      chargeType: string;
      iterateAll: boolean;
    },
    rbacAccessId?: string,
    signal?: AbortSignal,
  ) => query<Usage>(`${unit(domainId, unitId)}/usage`, req, rbacAccessId, signal),
  // Asks without account, group or charge type, which `getUBillUsage` requires. `limit` is a
  // switch here, but a number in `listUBillRBillRangeSummary`.
  getUBillUsageAll: (
    domainId: string,
    unitId: string,
    req: BucketRequest & { limit: boolean; iterateAll: boolean },
    rbacAccessId?: string,
    signal?: AbortSignal,
  ) => query<Usage>(`${unit(domainId, unitId)}/usage/all`, req, rbacAccessId, signal),
  // Gives an empty list and a total of 0 in place of missing ones, so a table can show the answer
  // without checks of its own.
  listUBillRBillSummary: (
    domainId: string,
    unitId: string,
    req: BucketRequest & { accountId: string; groupKey: string; iterateAll: boolean; scope: TableQueryScope },
    rbacAccessId?: string,
    signal?: AbortSignal,
  ) =>
    filled(
      query<AllocatedResources>(`${unit(domainId, unitId)}/list-resource-bill-summary`, req, rbacAccessId, signal),
      { summaries: [], total: 0 },
    ),
  // Covers a whole period and takes a `limit` instead of a table's `scope`. Its answer is not
  // filled, so `summaries` may be missing.
  listUBillRBillRangeSummary: (
    domainId: string,
    unitId: string,
    req: {
      rulesetId: string;
      accountId: string;
      groupKey: string;
      timePeriod: TimePeriod;
      toCurrency: string;
      iterateAll: boolean;
      limit: number;
    },
    rbacAccessId?: string,
    signal?: AbortSignal,
  ) =>
    query<AllocatedResources>(`${unit(domainId, unitId)}/list-resource-bill-range-summary`, req, rbacAccessId, signal),

  // The organisation's name comes along, which helps with a shared one: `getDomainDetail` takes no
  // grant.
  listRuleset: (domainId: string, rbacAccessId?: string) =>
    read<{ list?: List<Ruleset>; domainName?: string }>(`${domain(domainId)}/ruleset`, rbacAccessId),
  // A month without a mapping yields `EMPTY_MAPPING` rather than null.
  getRulesetMonthlyMapping: (domainId: string, rulesetId: string, month: string, rbacAccessId?: string) =>
    filled(
      read<{ monthlyMapping?: MonthlyMapping | null }>(
        pathTo`${domain(domainId)}/ruleset/${rulesetId}/mapping/${month}`,
        rbacAccessId,
      ),
      { monthlyMapping: EMPTY_MAPPING },
    ),
  // The path names no month, unlike that of the read; `mapping` is handed on as the caller built
  // it.
  updateRulesetMonthlyMapping: (domainId: string, rulesetId: string, mapping: object) =>
    write(pathTo`${domain(domainId)}/ruleset/${rulesetId}/mapping`, mapping),
  // Both months go into the query string, so the body is an empty object.
  copyRulesetMonthlyMapping: (domainId: string, rulesetId: string, from: string, to: string) =>
    write(withQuery(pathTo`${domain(domainId)}/ruleset/${rulesetId}/mapping/copy`, { from, to }), {}),
  setResourceMapping: (req: ResourceMappingRequest) =>
    write(`${domain(req.domainId)}/ruleset/resource/mapping/set`, req),
  // The type asks only for what the path needs, but the whole object is handed on as the body.
  deleteResourceMapping: (req: { domainId: string }) =>
    write(`${domain(req.domainId)}/ruleset/resource/mapping/delete`, req),

  listUBillAnomaly: (domainId: string, req: UBillAnomalyQuery, rbacAccessId?: string) =>
    query<{ dataPlane?: UBillAnomalyPlane | null }>(`${domain(domainId)}/bills/anomaly`, req, rbacAccessId),
  getUBillAnomalyRootCause: (domainId: string, req: UBillAnomalyNotice, rbacAccessId?: string) =>
    query<AnomalyCauseAnswer>(`${domain(domainId)}/bills/anomaly/cause`, req, rbacAccessId),
  // The two paths for parameters say `bill`, where the other anomaly paths say `bills`.
  updateUBillAnomalyParamsOnDemand: (domainId: string, req: UBillAnomalyParams, rbacAccessId?: string) =>
    write(`${domain(domainId)}/bill/anomaly/params/ondemand`, req, rbacAccessId),
  updateUBillAnomalyParamsSubscription: (domainId: string, req: UBillAnomalyParams, rbacAccessId?: string) =>
    write(`${domain(domainId)}/bill/anomaly/params/subscription`, req, rbacAccessId),
  listAnomalySubscriptionUBill: (
    domainId: string,
    req: { domainId: string; unitId: string; rulesetId: string },
    rbacAccessId?: string,
  ) => query<{ list?: List<AnomalySubscription> }>(subscriptions(domainId), req, rbacAccessId),
  // Creates through `write` and a path of its own, not through `put` as organisations and cost
  // centres do.
  subscribeAnomalyUBill: (domainId: string, req: UBillSubscription, rbacAccessId?: string) =>
    write(`${subscriptions(domainId)}/create`, req, rbacAccessId),
  updateAnomalySubscriptionUBill: (
    domainId: string,
    subscriptionId: string,
    req: UBillSubscriptionUpdate,
    rbacAccessId?: string,
  ) => write(pathTo`${subscriptions(domainId)}/${subscriptionId}`, req, rbacAccessId),
  deleteAnomalySubscriptionUBill: (domainId: string, subscriptionId: string, rbacAccessId?: string) =>
    remove(pathTo`${subscriptions(domainId)}/${subscriptionId}`, rbacAccessId),
  // There is no body; `undefined` keeps its place so that the grant stays the third argument.
  notifyUBillAnomalyWithSubscription: (domainId: string, subscriptionId: string, rbacAccessId?: string) =>
    write(pathTo`${subscriptions(domainId)}/${subscriptionId}/notify`, undefined, rbacAccessId),
  listUBillAnomalyAlertEvents: (
    domainId: string,
    subscriptionId: string,
    req: { scope: TableQueryScope },
    rbacAccessId?: string,
  ) =>
    query<{ list?: List<AnomalyAlertEvent>; total?: number }>(
      pathTo`${subscriptions(domainId)}/${subscriptionId}/events`,
      req,
      rbacAccessId,
    ),
  notifyUBillAnomaly: (domainId: string, req: UBillAnomalyNotice, rbacAccessId?: string) =>
    write(`${domain(domainId)}/bills/anomaly/notify`, req, rbacAccessId),
};
