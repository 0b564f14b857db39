import { parsePeriod, type PeriodKey } from '#common/period.ts';
import type { HomeScope } from '#page/app/context/agent/agentScope.ts';
import type { ViewContext } from '#page/app/context/agent/ViewContext.ts';
import { getDefaultCurrency } from '#page/config/currency.ts';

/** How much of the page beside the panel goes with a question. */
export type ContextMode = 'view' | 'scope' | 'all' | 'none';

const OF_ONE_SCOPE = [
  'scopeId',
  'organisation',
  'organisationId',
  'accessId',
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

/** In which the pages show several accounts together: that of a single one is in its own currency. */
export const commonCurrency = ({ browser, currency }: ViewContext): string =>
  browser === 'ABILL' ? getDefaultCurrency() : currency;

/** What the mode leaves of the view; `allLabel` names all accounts. */
export function contextFor(
  mode: ContextMode,
  view: ViewContext | undefined,
  allLabel: string,
): ViewContext | undefined {
  if (!view || mode === 'none') return undefined;
  if (mode === 'view') return view;
  if (mode === 'scope') return without(view, ['view', 'groupBy', 'filters']);
  return { ...without(view, OF_ONE_SCOPE), browser: 'PBILL', scope: allLabel, currency: commonCurrency(view) };
}

/** The key of a view's period, also of a month that is written by its days; none for what can't be read. */
function periodKeyOf({ period = '' }: Partial<ViewContext> = {}): PeriodKey {
  const written = period.replaceAll(' ', '');
  const { key, start, end } = parsePeriod(written);
  return written === key || written === `${start}~${end}` ? key : '';
}

/** The same for the agent's own page, which knows one account, one organisation or all, and months. */
export function handoffOf(context: ViewContext | undefined): HomeScope {
  const { browser, scope: name = '', scopeId: id, accessId, provider } = context ?? {};
  const domainId = context?.organisationId;
  const period = periodKeyOf(context);
  const months = { period: /^\d{4}-\d{2}$/.test(period) ? period : '', from: 'bills' } as const;
  const common = { ...months, ...(accessId && { accessId }) };
  // The AI usage of all accounts may be narrowed to one of them.
  if (browser !== 'DBILL' && id) return { kind: 'account', id, name, ...(provider && { provider }), ...common };
  if (browser === 'DBILL' && id) return { kind: 'domain', id, name, ...(domainId && { domainId }), ...common };
  return { kind: 'all', ...months };
}

/** The scope in which a conversation of the panel goes on there: with the quarter, week or days that it is about, too. */
export const keptScope = (context: ViewContext | undefined): HomeScope => ({
  ...handoffOf(context),
  period: periodKeyOf(context),
});
