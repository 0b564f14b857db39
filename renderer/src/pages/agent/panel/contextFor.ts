import type { HomeScope } from '#page/app/context/agent/agentScope.ts';
import type { ViewContext } from '#page/app/context/agent/ViewContext.ts';

/** How much of the page beside the panel goes with a question. */
export type ContextMode = 'view' | 'scope' | 'all' | 'none';

const OF_ONE_SCOPE = [
  'scopeId',
  'provider',
  'accounts',
  'view',
  'groupBy',
  'filters',
  'ruleset',
  'rulesetId',
] as const satisfies (keyof ViewContext)[];

function without<Key extends keyof ViewContext>(view: ViewContext, left: readonly Key[]): Omit<ViewContext, Key> {
  const kept = { ...view };
  for (const key of left) delete kept[key];
  return kept;
}

/** What the mode leaves of the view; `allLabel` names all accounts. */
export function contextFor(
  mode: ContextMode,
  view: ViewContext | undefined,
  allLabel: string,
): ViewContext | undefined {
  if (!view || mode === 'none') return undefined;
  if (mode === 'view') return view;
  return mode === 'scope'
    ? without(view, ['view', 'groupBy', 'filters'])
    : { ...without(view, OF_ONE_SCOPE), browser: 'PBILL', scope: allLabel };
}

/** The same for the agent's own page, which knows one account, one organisation or all, and months. */
export function handoffOf(context: ViewContext | undefined): HomeScope {
  const { browser, scope: name = '', scopeId: id, provider, period = '' } = context ?? {};
  const common = { period: /^\d{4}-\d{2}$/.test(period) ? period : '', from: 'bills' } as const;
  if (browser === 'ABILL' && id) return { kind: 'account', id, name, ...(provider && { provider }), ...common };
  if (browser === 'DBILL' && id) return { kind: 'domain', id, name, ...common };
  return { kind: 'all', ...common };
}
