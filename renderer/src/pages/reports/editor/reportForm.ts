import type { ProvAccount } from '#common/accountRecords.ts';
import { ownGroupBy } from '#common/billFilters.ts';
import {
  emptyNfAccount,
  emptyNfDomain,
  type NfPayload,
  type ReportFields,
  type ReportSubscription,
} from '#page/api/notificationRecords.ts';
import type { SharedAccountTarget, SharedUnitTarget } from '#page/api/SharingService.ts';
import type { ReportFixedScope } from './ReportFixedScope.ts';
import { type ScheduleForm, scheduleForm, scheduleText } from './scheduleForm.ts';

/** What the editor holds. Each kind of scope keeps its own choices while another one is looked at. */
export interface ReportForm {
  /** One of `REPORT_SCOPES`, or "resource". */
  scope: string;
  name: string;
  channelId: string;
  currency: string;
  /** "" follows the channel. */
  language: string;
  accountId: string;
  accountGroupBy: string;
  /** In the order in which they were ticked. */
  accountIds: readonly string[];
  groupBys: Readonly<Record<string, string>>;
  /** "" for the first one. */
  domainId: string;
  /** "" for the whole organisation. */
  unitId: string;
  /** The grants of what others share. */
  sharedAccountId: string;
  sharedGroupBy: string;
  sharedUnitId: string;
  schedule: ScheduleForm;
}

interface Origin {
  stored?: ReportSubscription | undefined;
  channelId?: string | undefined;
  initialScope?: string | undefined;
  fixed?: ReportFixedScope | undefined;
}

export function reportForm({ stored, channelId = '', initialScope = 'aBill', fixed }: Origin): ReportForm {
  const { account, accounts, domain, rbacAccessId, toCurrency } = stored?.payload ?? {};
  const inDomain = fixed?.scope === 'uBill' ? fixed : domain;
  return {
    scope: stored?.type ?? fixed?.scope ?? initialScope,
    name: stored?.name ?? '',
    channelId,
    currency: toCurrency || 'CNY',
    language: stored?.language ?? '',
    accountId: fixed?.scope === 'aBill' ? fixed.accountId : (account?.accountId ?? ''),
    accountGroupBy: account?.groupBy ?? '',
    accountIds: (accounts ?? []).map(({ accountId }) => accountId),
    groupBys: Object.fromEntries((accounts ?? []).map(({ accountId, groupBy }) => [accountId, groupBy])),
    domainId: inDomain?.domainId ?? '',
    unitId: inDomain?.unitId ?? '',
    sharedAccountId: rbacAccessId ?? '',
    sharedGroupBy: account?.groupBy ?? '',
    sharedUnitId: rbacAccessId ?? '',
    schedule: scheduleForm(stored?.spec),
  };
}

/** What the choices lead to, as far as it has been read. */
export interface ReportTargets {
  accounts: readonly ProvAccount[];
  /** Of the single account, whether chosen or its default. */
  accountGroupBy: string;
  accountIds: readonly string[];
  domainId: string;
  sharedAccount: SharedAccountTarget | undefined;
  sharedGroupBy: string;
  sharedUnit: SharedUnitTarget | undefined;
  /** The first one of the organisation, which is the one that all its bills are under. */
  rulesetId: string;
}

export type ReportField = 'name' | 'channel' | 'account' | 'domain' | 'unit' | 'ruleset';

/** What is missing, in no particular order. A ruleset has no field: the engine decides it. */
export function missingFields(form: ReportForm, targets: ReportTargets): ReadonlySet<ReportField> {
  const { scope } = form;
  const missing: Record<ReportField, boolean> = {
    name: form.name.trim() === '',
    channel: form.channelId === '',
    account:
      (scope === 'aBill' && form.accountId === '') ||
      (scope === 'pBill' && targets.accountIds.length === 0) ||
      (scope === 'aBillRbac' && !targets.sharedAccount),
    domain: scope === 'uBill' && targets.domainId === '',
    unit: scope === 'uBillRbac' && !targets.sharedUnit,
    ruleset: ['uBill', 'uBillRbac'].includes(scope) && targets.rulesetId === '',
  };
  return new Set((Object.keys(missing) as ReportField[]).filter(field => missing[field]));
}

/** The message that tells of what is missing, under `notification`. */
export function missingText(missing: ReadonlySet<ReportField>, scope: string): string {
  if (missing.has('channel')) return 'report.channelRequired';
  if (missing.has('name')) return 'required';
  if (missing.has('domain')) return 'report.domainRequired';
  if (missing.has('unit') || (missing.has('account') && scope === 'aBillRbac')) return 'report.sharedRequired';
  return missing.has('ruleset') ? 'report.rulesetUnavailable' : 'report.accountRequired';
}

export function reportFields(form: ReportForm, targets: ReportTargets, stored?: ReportSubscription): ReportFields {
  return {
    type: form.scope,
    name: form.name.trim(),
    spec: scheduleText(form.schedule),
    payload: {
      accounts: [],
      account: emptyNfAccount(),
      domain: emptyNfDomain(),
      rbacAccessId: '',
      toCurrency: form.currency,
      ...scopePart(form, targets, stored),
    },
    language: form.language,
  };
}

const named = (accountId: string, groupBy: string) => ({ ...emptyNfAccount(), accountId, groupBy, enabled: true });

function scopePart(form: ReportForm, targets: ReportTargets, stored?: ReportSubscription): Partial<NfPayload> {
  const { rulesetId: ruleset, sharedAccount, sharedUnit } = targets;
  switch (form.scope) {
    case 'aBill':
      return { account: named(form.accountId, targets.accountGroupBy) };
    case 'pBill': {
      const defaults = new Map(targets.accounts.map(account => [account.id, ownGroupBy(account)]));
      return { accounts: targets.accountIds.map(id => named(id, form.groupBys[id] || defaults.get(id) || '')) };
    }
    case 'uBill':
      return { domain: { ...emptyNfDomain(), domainId: targets.domainId, ruleset, unitId: form.unitId } };
    case 'aBillRbac':
      if (!sharedAccount) return {};
      return {
        account: named(sharedAccount.accountId, targets.sharedGroupBy),
        rbacAccessId: sharedAccount.rbacAccessId,
      };
    case 'uBillRbac': {
      if (!sharedUnit) return {};
      const { domainId, id: unitId, rbacAccessId } = sharedUnit;
      return { domain: { ...emptyNfDomain(), domainId, unitId, ruleset }, rbacAccessId };
    }
    default:
      // A kind that is made elsewhere keeps what it covers.
      return Object.fromEntries(Object.entries(stored?.payload ?? {}).filter(([, part]) => part != null));
  }
}
