import type { ABill, Metric, PBill } from '#common/billRecords.ts';
import type { ViewContext, ViewContextAccount } from './ViewContext.ts';

interface View {
  period?: string | undefined;
  view?: string | undefined;
  metric?: Metric | undefined;
  currency: string;
}

interface AccountView extends View {
  accountName: string;
  accountId: string;
  provider?: string | undefined;
  groupBy?: string | undefined;
  filters?: readonly string[] | undefined;
}

interface AllocationView extends View {
  scope: string;
  scopeId?: string | undefined;
  /** Of a cost centre. */
  organisation?: string | undefined;
  organisationId?: string | undefined;
  ruleset?: string | undefined;
  rulesetId?: string | undefined;
}

/** The agent takes amounts for payments unless the view says otherwise. */
const viewOf = ({ view, metric }: View) => (metric === 'invoice' ? `${view} · Invoice` : view);

const withFilters = (filters: readonly string[] | undefined) => (filters?.length ? { filters } : {});

const accountOf = ({ id, name, type }: ABill): ViewContextAccount => ({ id, name: name || id, provider: type });

export function buildAbillContext(input: AccountView): ViewContext {
  const { accountName, accountId, provider, period, groupBy, filters, currency } = input;
  const scope = { browser: 'ABILL', scope: accountName, scopeId: accountId, provider } as const;
  return { ...scope, period, view: viewOf(input), groupBy, ...withFilters(filters), currency };
}

export const buildAbillRangeContext = buildAbillContext;

export function buildPbillContext(
  input: View & {
    vIzoze: readonly ABill[];
    scope: string;
    groupBy?: string | undefined;
    filters?: readonly string[] | undefined;
  },
): ViewContext {
  const { vIzoze, scope, period, groupBy, filters, currency } = input;
  const accounts = vIzoze.map(accountOf);
  return { browser: 'PBILL', scope, period, view: viewOf(input), groupBy, ...withFilters(filters), currency, accounts };
}

export function buildPbillRangeContext(input: View & { pbills: readonly PBill[]; scope: string }): ViewContext {
  const { pbills, scope, period, currency } = input;
  // An account keeps its first place, and goes by the name that it had last.
  const accounts = new Map<string, ViewContextAccount>();
  for (const bill of pbills) for (const each of bill.vIzoze ?? []) accounts.set(each.id, accountOf(each));
  return {
    browser: 'PBILL',
    scope,
    period,
    view: viewOf(input),
    groupBy: 'account',
    currency,
    accounts: [...accounts.values()],
  };
}

export function buildDbillContext(input: AllocationView & { groupBy?: string | undefined }): ViewContext {
  return { ...buildDbillRangeContext(input), groupBy: input.groupBy };
}

export function buildDbillRangeContext(input: AllocationView): ViewContext {
  const { scope, scopeId, organisation, organisationId, period, ruleset, rulesetId, currency } = input;
  const place = { scope, scopeId, ...(organisation && { organisation, organisationId }) };
  return { browser: 'DBILL', ...place, period, view: viewOf(input), ruleset, rulesetId, currency };
}
