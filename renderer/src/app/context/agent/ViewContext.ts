import type { ProvAccount } from '#common/accountRecords.ts';

/** One account, all accounts, or an organisation's allocated costs. */
export type BillBrowser = 'ABILL' | 'PBILL' | 'DBILL';

export interface ViewContextAccount {
  id: string;
  name: string;
  provider: ProvAccount['type'];
}

/** What a bill view tells the agent about itself. */
export interface ViewContext {
  browser: BillBrowser;
  /** Name of the account, organisation or cost centre, or of all accounts. */
  scope: string;
  scopeId?: string | undefined;
  /** Provider type. */
  provider?: string | undefined;
  /** As the view writes it. */
  period?: string | undefined;
  /** Name of the view. */
  view?: string | undefined;
  groupBy?: string | undefined;
  /** One text for each filter; absent rather than empty. */
  filters?: readonly string[] | undefined;
  ruleset?: string | undefined;
  rulesetId?: string | undefined;
  currency: string;
  accounts?: readonly ViewContextAccount[] | undefined;

  // Figures that some views carry along. The agent reads its own from the engine.
  total?: number | undefined;
  momChangePct?: number | undefined;
  topGroups?: readonly { name: string; amount: number; share: number }[] | undefined;
  noData?: boolean | undefined;
  /** An AI usage view. */
  aiUsage?: boolean | undefined;
}
