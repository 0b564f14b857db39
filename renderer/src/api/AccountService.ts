/*
 * Maps each operation on a provider account to one engine route. Paths about an existing account
 * start from `account`, and most methods hand the helper's promise straight back, so the caller
 * sees the engine's envelope as it came. Two methods wait for the answer first:
 * `createProvAccount` rejects when no usable id came back, and `listProvTypes` replaces the raw
 * definitions with normalized, sorted ones. Provider types, permissions and AWS exports can be
 * asked for before an account exists; those routes carry the type or the credentials instead of an
 * account id. Nothing is kept between calls.
 */
import { pathTo } from '#common/pathTo.ts';
import type { CronSpec, ProvAccount, ProviderDef } from '#common/accountRecords.ts';
import type { Amount, BillIncludes, DimensionFilter, GroupKey, InvoiceAmounts, List } from '#common/billRecords.ts';
import type { OnDemandAlgoParams, PaymentAmounts, SubscriptionAlgoParams } from '#common/billRecords.ts';
import type { ApiEnvelope } from './apiRequest.ts';
import { filled, query, put, read, remove, withQuery, write } from './engineCalls.ts';
import { normalizeProviderDef, sortProviderDefs, type RawProviderDef } from './providerDefs.ts';

export interface AccountRequest {
  name: string;
  type: string;
  desc: string;
  location: string;
  defaultGroupBy: string;
  credential: Record<string, string>;
  ext: Record<string, unknown>;
}

/** Only what changes. */
export interface AccountUpdate extends Partial<Omit<AccountRequest, 'type'>> {
  /**
   * Schedules can be set only by an update; `AccountRequest` has no field for them.
   */
  cronSpec?: CronSpec;
  resourceCronSpec?: CronSpec;
}

export interface AccountPermission {
  code: string;
  api?: { name: string; docs: string };
  type: string;
  enabled: boolean;
  extra?: { usage?: string; usageWhen?: string } | null;
}

export interface PermissionAnswer {
  permissions?: List<AccountPermission>;
  policyList?: List<{ name: string; content: string }>;
  validationSupported?: boolean;
}

/**
 * On-demand updates pass a `Partial` as `Params`, so single parameters can be sent; subscription
 * updates need the complete set.
 */
export interface AnomalyParamsRequest<Params> {
  granularity: string;
  groupBy: string;
  groupKey: string;
  includes: BillIncludes;
  params: Params;
  applyToAll: boolean;
}

export interface BillOverrideRow {
  origin: {
    groupKey: GroupKey;
    currency: string;
    price: Amount;
    coupon: Amount;
    invoice: InvoiceAmounts;
    payment: PaymentAmounts;
  };
  /**
   * A `value` of 0 doesn't tell whether an override is there; `exist` does, and the whole object
   * may be null or absent.
   */
  paymentOverride?: { exist: boolean; value: number } | null;
}

export interface BillOverrides {
  /** The month. */
  timestamp: string;
  groupBy: string;
  /**
   * Sent in another form than `BillOverrideRow` is read: the key is a plain string instead of a
   * `GroupKey`, and the payment a bare number.
   */
  overrides: { groupKey: string; payment: number; includes: BillIncludes; disabled: boolean }[];
}

/** A cost export that an AWS account offers. */
export interface AwsExport {
  name: string;
  arn: string;
  exportType?: string;
  dataTable?: string;
  statusCode?: string;
  selected?: boolean;
  /**
   * Lets undeclared fields through as `unknown`, so they have to be narrowed before use.
   */
  [field: string]: unknown;
}

/**
 * The literal `Action` ties each payload to its own action: a resolve payload doesn't compile with
 * 'LIST_EXPORTS'.
 */
interface AwsAction<Action extends string, Payload> {
  provider: string;
  action: Action;
  payload: Payload;
}

type AwsLogin = { accessKey: string; secretKey: string; location: string };

const account = (accountId: string) => pathTo`/v1/qan/prov/account/${accountId}`;

/** Creating an account counts only when the engine names it. */
export function createdAccountId(answer: ApiEnvelope<{ account?: { id?: unknown } | null }>): string {
  // The optional chain turns missing data or a null account into undefined, which the type check
  // below rejects with a readable error.
  const id = answer.data?.account?.id;
  // A missing code counts as 0. With id "a1" and no code, "a1" is returned; with code 5 it throws
  // despite the id, and so does an id of blanks.
  if ((answer.code ?? 0) === 0 && typeof id === 'string' && id.trim()) return id;
  // `||` rather than `??`, so that an empty message gives way to the fixed text, too.
  throw new Error(answer.error?.message || 'Account creation failed: no account was returned');
}

export const AccountService = {
  listProvAccounts: () => read<{ accountList?: List<ProvAccount> }>('/v1/qan/prov/account'),
  getProvAccount: (accountId: string, rbacAccessId?: string) =>
    read<{ account?: ProvAccount | null }>(account(accountId), rbacAccessId),
  async createProvAccount(req: AccountRequest) {
    const answer = await put<{ account?: ProvAccount }>('/v1/qan/prov/account', req);
    // Called for its throw alone; the caller still gets the whole envelope.
    createdAccountId(answer);
    return answer;
  },
  updateProvAccount: (accountId: string, req: AccountUpdate) => write(account(accountId), req),
  deleteProvAccount: (accountId: string) => remove(account(accountId)),
  async listProvTypes(): Promise<ApiEnvelope<{ defList: ProviderDef[] }>> {
    const answer = await read<{ defList?: List<RawProviderDef> }>('/v1/qan/prov/types');
    // Normalizing comes before sorting, so the order rests on normalized definitions. A null or
    // missing list becomes an empty one.
    const defList = sortProviderDefs((answer.data?.defList ?? []).map(normalizeProviderDef));
    // `defList` stands last to win over the raw list. An answer without data still gets `{
    // defList: [] }` and keeps its code and error.
    return { ...answer, data: { ...answer.data, defList } };
  },
  listAccountPermissions: (provType: string) =>
    read<PermissionAnswer>(withQuery('/v1/qan/prov/account/permissions', { type: provType })),
  /** An account that exists already sends an empty `credential`. */
  checkAccountPermissions: (req: {
    accountId: string;
    type: string;
    location: string;
    credential: Record<string, string>;
  }) => query<PermissionAnswer>('/v1/qan/prov/account/permissions', req),
  checkAccountCredHealth: (accountId: string) =>
    read<{ health?: { code: string; message?: string } | null }>(`${account(accountId)}/cred-health`),

  updateAnomalyParamsOnDemand: (
    accountId: string,
    req: AnomalyParamsRequest<Partial<OnDemandAlgoParams>>,
    rbacAccessId?: string,
  ) => write(`${account(accountId)}/bill/anomaly/params/ondemand`, req, rbacAccessId),
  updateAnomalyParamsSubscription: (
    accountId: string,
    req: AnomalyParamsRequest<SubscriptionAlgoParams>,
    rbacAccessId?: string,
  ) => write(`${account(accountId)}/bill/anomaly/params/subscription`, req, rbacAccessId),

  getBillOverride: (accountId: string, req: { month: string; groupBy: string; includes: BillIncludes }) =>
    filled(
      query<{
        override?: { groups?: List<BillOverrideRow> } | null;
      }>(`${account(accountId)}/bill/override/list`, req),
      {
        override: {
          groups: [{ origin: { groupKey: { key: '' } }, paymentOverride: { value: 0 } }],
        },
      },
    ),
  setBillOverride: (accountId: string, req: BillOverrides) => write(`${account(accountId)}/bill/override`, req),
  lockAccount: (accountId: string) => write(`${account(accountId)}/lock`),
  unlockAccount: (accountId: string) => write(`${account(accountId)}/unlock`),
  // The month goes into the query string, and no body is sent.
  lockBill: (accountId: string, month: string) => write(withQuery(`${account(accountId)}/bill/lock`, { month })),
  unlockBill: (accountId: string, month: string) => write(withQuery(`${account(accountId)}/bill/unlock`, { month })),
  /** What is left out when bills are synced. */
  getSkipBillDims: (accountId: string) =>
    read<{ includes?: { dimensions?: List<DimensionFilter> } | null }>(`${account(accountId)}/bill/skip`),
  // The list is required here, though a read may leave out `includes` or its dimensions.
  updateSkipBillDims: (accountId: string, req: { includes: { dimensions: DimensionFilter[] } }) =>
    write(`${account(accountId)}/bill/skip`, req),
  updateProvAccountBillApi: (accountId: string, req: { billApi: string }) =>
    write(`${account(accountId)}/billApi`, req),

  // The payload must be an empty object: the path names the account, so no login is sent.
  accountActionAwsListExport: (accountId: string, req: AwsAction<'LIST_EXPORTS', Record<string, never>>) =>
    query<{ data?: List<AwsExport> }>(`${account(accountId)}/action`, req),
  accountActionAwsResolveExport: (accountId: string, req: AwsAction<'RESOLVE_EXPORT', { exportArn: string }>) =>
    query<{ data?: AwsExport | null }>(`${account(accountId)}/action`, req),
  /** For an account that doesn't exist yet: the credentials travel with the question. */
  provActionAwsListExport: (req: AwsAction<'LIST_EXPORTS', AwsLogin>) =>
    query<{ data?: List<AwsExport> }>('/v1/qan/prov/action', req),
  provActionAwsResolveExport: (req: AwsAction<'RESOLVE_EXPORT', AwsLogin & { exportArn: string }>) =>
    query<{ data?: AwsExport | null }>('/v1/qan/prov/action', req),

  downloadAccountsAsYaml: () => window.qan.account.exportYaml(),
};
