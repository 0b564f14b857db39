import type { ProvAccount } from '#common/accountRecords.ts';
import type { BillIncludes, DimensionFilter, Metric } from '#common/billRecords.ts';
import type { Queries } from './database.ts';
import { every, sql, type Sql } from './sql.ts';
import { newId } from './users.ts';

/** Owns the sample company's things: everyone who signs in works with them, or in a team the user of this id. */
export const workspace = 'workspace';

export type AccountRecord = Omit<ProvAccount, 'id' | 'createdAt' | 'updatedAt' | 'userId'> & {
  lag?: number;
  /** Days for which the provider sent nothing. */
  missingDays?: string[];
  /** A sync leaves out what passes these filters. */
  skipped?: DimensionFilter[];
};
/** Kept of a deleted account, so that the list of jobs can still name it. */
export type FormerAccountRecord = Pick<AccountRecord, 'name' | 'type'>;
export type DomainRecord = { name: string; desc: string };
export type UnitRecord = { domainId: string; parentId: string; name: string; desc: string };
export type MountRecord = {
  domainId: string;
  parentId: string;
  domainIdRemote: string;
  unitIdRemote: string;
  rulesetIdRemote: string;
  nameOverride: string;
};
export type RulesetRecord = { domainId: string; name: string };
export type VTagRecord = { key: string; values: { id: string; value: string; desc: string }[] };
/** Gives a value to listed units of an account, or to everything in it that passes a filter. */
export type VTagGroupRecord = {
  keyId: string;
  valId: string;
  name: string;
  accountId: string;
  /** As they were when it was saved: the account may be gone. */
  accountName: string;
  accountType: string;
  /** Empty where the filter decides. */
  mrns: string[];
  /** The units are combinations of dimensions, not resources. */
  byDimList: boolean;
  includes: BillIncludes;
  /** Somebody saved it, so that the bills are rewritten from then on. */
  saved: boolean;
  /** Why it is in no bills, if it isn't. */
  error: string;
  /** Its writing into the bills ended after so many months, if it did. */
  stoppedAfter: number | null;
};
export type RecipientRecord = { userId: string; userName: string; userEmail: string };
export type TeamRecord = { teamName: string; teamDesc: string; members: string[] };
export type GrantRecord = {
  /** A recipient or a team. */
  holderId: string;
  /** The user who made it, where the workspace owns it. */
  sharedBy?: string;
  targetType: 'account' | 'unit';
  targetId: string;
  attributes: Partial<BillIncludes> & { tags?: DimensionFilter | null; domainId?: string; unitId?: string };
  role?: string;
};
export type ChannelRecord = {
  type: string;
  name: string;
  desc: string;
  language: string;
  url: string;
  secret: string;
  enabled: boolean;
  notify: boolean;
  emailProps: Record<string, unknown>;
};
export type ReportAccount = {
  accountId: string;
  groupBy: string;
  enabled: boolean;
  accountType: string;
  accountName: string;
  groupByList: string[];
};
export type ReportRecord = {
  channelId: string;
  /** Who made it: it shows what they may see. */
  userId: string;
  type: string;
  name: string;
  spec: string;
  language: string;
  enabled: boolean;
  payload: {
    accounts: ReportAccount[];
    account: ReportAccount;
    domain: { domainId: string; ruleset: string; unitId: string; domainName: string; unitName: string };
    rbacAccessId: string;
    toCurrency: string;
  };
};
/** A job runs by the clock: what it shows follows from when it started, so that every engine says the same. */
export type JobRecord = {
  type: string;
  accounts: string[];
  invokedRole: string;
  steps: string[];
  seconds: number;
  error?: string;
  /** Milliseconds after the start. */
  canceledAfter?: number;
};
export type AlertSubscriptionRecord = {
  /** An account, or a cost centre under a ruleset. */
  scope: string;
  title: string;
  groupBy: string;
  billType: Metric;
  toCurrency: string;
  webhookId: string;
  checkAllGroups: boolean;
  includes?: Partial<BillIncludes>;
};
export type AlertEventRecord = { subscriptionId: string; month: string; groupKey: string; success: boolean };
/** How the days of a group are judged, as far as somebody has chosen that. */
export type AnomalyParamsRecord = {
  scope: string;
  groupBy: string;
  filters: string;
  /** "" for the whole scope, "*" for every group. */
  group: string;
  chargeType: 'onDemand' | 'subscription';
  params: Record<string, unknown>;
};
/** One month; its bounds stay as they were written. */
export type BudgetPeriodRecord = {
  id: string;
  budgetId: string;
  startDate: string;
  endDate: string;
  amount: number;
  currency: string;
  createdAt: string;
  updatedAt: string;
  userId: string;
};
export type BudgetRecord = {
  name: string;
  type: string;
  targetId: string;
  targetType: 'account' | 'unit';
  rbacAccessId: string;
  attributes: Record<string, unknown>;
  budgetPeriods: BudgetPeriodRecord[];
  periodType: string;
};
export type BudgetRuleRecord = {
  budgetId: string;
  thresholdPercentage: number;
  webhookId: string;
  webhookType: string;
  isEnabled: boolean;
  lastAlertedAt: string;
};
/** A bucket of the user's own, into which raw bills are exported. */
export type BillExportRecord = {
  name: string;
  provider: string;
  accessKey: string;
  secretKey: string;
  region: string;
  bucket: string;
  filePrefix: string;
  folderName: string;
  accountIds: string[];
  /** By account: when its files were written first and last. */
  written: Record<string, { first: string; last: string }>;
};
export type DiscountRecord = {
  accountId: string;
  type: string;
  enabled: boolean;
  /** First and last day. */
  duration: { start: string; end: string };
  /** What is left of a payment. */
  detail: { discount: number };
};
/** What a group of a month's bill costs, whatever its charges say. */
export type OverrideRecord = {
  accountId: string;
  month: string;
  groupBy: string;
  groupKey: string;
  includes: BillIncludes;
  payment: number;
};
/** The days for which a reseller sells an account at a factor of the list price. */
export type ResellerRecord = {
  accountId: string;
  desc: string;
  enabled: boolean;
  duration: { start: string; end: string };
  factor: number;
};
/** A page of charts. The engine never looks into its panels. */
export type DashboardRecord = { name: string; desc: string; panels: string };
export type ExchangeRecord = { rates: Record<string, number> };

export type RecordKinds = {
  account: AccountRecord;
  formerAccount: FormerAccountRecord;
  domain: DomainRecord;
  unit: UnitRecord;
  mount: MountRecord;
  ruleset: RulesetRecord;
  vtag: VTagRecord;
  vtagGroup: VTagGroupRecord;
  recipient: RecipientRecord;
  team: TeamRecord;
  grant: GrantRecord;
  channel: ChannelRecord;
  report: ReportRecord;
  job: JobRecord;
  exchange: ExchangeRecord;
  alertSubscription: AlertSubscriptionRecord;
  alertEvent: AlertEventRecord;
  anomalyParams: AnomalyParamsRecord;
  budget: BudgetRecord;
  budgetRule: BudgetRuleRecord;
  discount: DiscountRecord;
  override: OverrideRecord;
  billExport: BillExportRecord;
  reseller: ResellerRecord;
  dashboard: DashboardRecord;
};

export type Stored<Kind extends keyof RecordKinds> = {
  id: string;
  number: number;
  owner: string;
  createdAt: string;
  updatedAt: string;
  data: RecordKinds[Kind];
};

/** One table of everything that users create and edit, in the order of its creation. */
export const recordTable = sql`create table if not exists records (
  number int generated always as identity unique, kind text not null, id text not null, owner text not null,
  created_at timestamptz not null default now(), updated_at timestamptz not null default now(), data jsonb not null,
  primary key (kind, id))`;

const storedColumns = sql`id, number, owner, data, to_json(created_at) #>> '{}' as "createdAt", to_json(updated_at) #>> '{}' as "updatedAt"`;

/** Records of a kind whose fields equal the given ones. */
export function listRecords<Kind extends keyof RecordKinds>(
  queries: Queries,
  kind: Kind,
  { owner, having }: { owner?: string; having?: Partial<RecordKinds[Kind]> } = {},
): Promise<Stored<Kind>[]> {
  const conditions: Sql[] = [sql`kind = ${kind}`];
  if (owner !== undefined) conditions.push(sql`owner = ${owner}`);
  if (having) conditions.push(sql`data @> ${JSON.stringify(having)}::jsonb`);
  return queries.rows(sql`select ${storedColumns} from records where ${every(conditions)} order by number`);
}

export function findRecord<Kind extends keyof RecordKinds>(
  queries: Queries,
  kind: Kind,
  id: string,
): Promise<Stored<Kind> | undefined> {
  return queries.row(sql`select ${storedColumns} from records where kind = ${kind} and id = ${id}`);
}

export async function addRecord<Kind extends keyof RecordKinds>(
  queries: Queries,
  kind: Kind,
  data: RecordKinds[Kind],
  { id = newId(kind[0]!), owner = workspace, createdAt }: { id?: string; owner?: string; createdAt?: string } = {},
): Promise<Stored<Kind>> {
  const time = sql`coalesce(${createdAt ?? null}::timestamptz, now())`;
  const added = await queries.row<Stored<Kind>>(sql`
    insert into records (kind, id, owner, data, created_at, updated_at)
    values (${kind}, ${id}, ${owner}, ${JSON.stringify(data)}, ${time}, ${time})
    returning ${storedColumns}`);
  return added!;
}

/** Replaces the given fields; all others stay. */
export async function changeRecord<Kind extends keyof RecordKinds>(
  queries: Queries,
  kind: Kind,
  id: string,
  change: Partial<RecordKinds[Kind]>,
): Promise<void> {
  await queries.rows(sql`
    update records set data = data || ${JSON.stringify(change)}::jsonb, updated_at = now()
    where kind = ${kind} and id = ${id}`);
}

/** Removes the records of a kind whose fields equal the given ones. */
export async function removeMatching<Kind extends keyof RecordKinds>(
  queries: Queries,
  kind: Kind,
  having: Partial<RecordKinds[Kind]>,
): Promise<void> {
  await queries.rows(sql`delete from records where kind = ${kind} and data @> ${JSON.stringify(having)}::jsonb`);
}

export async function removeRecords(queries: Queries, kind: keyof RecordKinds, ids: readonly string[]): Promise<void> {
  await queries.rows(sql`delete from records where kind = ${kind} and id = any(${ids})`);
}
