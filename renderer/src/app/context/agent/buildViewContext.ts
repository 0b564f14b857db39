/*
 * Turns the fields a bill view has at hand into the ViewContext that the agent is told. Each
 * builder sets the browser code itself and copies fields by name, so anything more in the input
 * stays out. The builders share small helpers for accounts and filters, keep no state and can be
 * called in any order.
 */
import type { ABill, PBill } from '#common/billRecords.ts';
import type { ViewContext, ViewContextAccount } from './ViewContext.ts';

interface View {
  period?: string | undefined;
  view?: string | undefined;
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
  ruleset?: string | undefined;
  rulesetId?: string | undefined;
}

/**
 * Spread into the result, an empty or missing list adds no key at all, which keeps filters absent
 * rather than empty.
 */
const withFilters = (filters: readonly string[] | undefined) => (filters?.length ? { filters } : {});

/**
 * An account whose name is empty goes by its id.
 */
const accountOf = ({ id, name, type }: ABill): ViewContextAccount => ({ id, name: name || id, provider: type });

export function buildAbillContext(input: AccountView): ViewContext {
  const { accountName, accountId, provider, period, view, groupBy, filters, currency } = input;
  const scope = { browser: 'ABILL', scope: accountName, scopeId: accountId, provider } as const;
  return { ...scope, period, view, groupBy, ...withFilters(filters), currency };
}

export function buildPbillContext(
  input: View & {
    vIzoze: readonly ABill[];
    scope: string;
    groupBy?: string | undefined;
    filters?: readonly string[] | undefined;
  },
): ViewContext {
  const { vIzoze, scope, period, view, groupBy, filters, currency } = input;
  const accounts = vIzoze.map(accountOf);
  return { browser: 'PBILL', scope, period, view, groupBy, ...withFilters(filters), currency, accounts };
}

export function buildPbillRangeContext(input: View & { pbills: readonly PBill[]; scope: string }): ViewContext {
  const { pbills, scope, period, view, currency } = input;
  // An account keeps its first place, and goes by the name that it had last.
  const accounts = new Map<string, ViewContextAccount>();
  // Setting a key that a Map already holds replaces the value but not its position: bills with a
  // "Shop", b "Lab", then a "Web shop" give a "Web shop", b "Lab". A bill without accounts adds
  // none.
  for (const bill of pbills) for (const each of bill.vIzoze ?? []) accounts.set(each.id, accountOf(each));
  // The caller can't choose the grouping here; it is fixed to accounts.
  return { browser: 'PBILL', scope, period, view, groupBy: 'account', currency, accounts: [...accounts.values()] };
}

export function buildDbillContext(input: AllocationView & { groupBy?: string | undefined }): ViewContext {
  const { scope, scopeId, period, view, groupBy, ruleset, rulesetId, currency } = input;
  return { browser: 'DBILL', scope, scopeId, period, view, groupBy, ruleset, rulesetId, currency };
}

export function buildDbillRangeContext(input: AllocationView): ViewContext {
  const { scope, scopeId, period, view, ruleset, rulesetId, currency } = input;
  return { browser: 'DBILL', scope, scopeId, period, view, ruleset, rulesetId, currency };
}
