import { currentMonthKey, parsePeriod, type PeriodKey, today } from '#common/period.ts';
import type { HomeScope } from '#page/app/context/agent/agentScope.ts';
import type { ViewContext } from '#page/app/context/agent/ViewContext.ts';
import { urlFilters } from '#page/billParts/address/filterParams.ts';
import { urlPeriod } from '#page/billParts/address/urlPeriod.ts';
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
function periodKeyOf({ period = '' }: Pick<ViewContext, 'period'>): PeriodKey {
  const written = period.replaceAll(' ', '');
  const { key, start, end } = parsePeriod(written);
  return written === key || written === `${start}~${end}` ? key : '';
}

/**
 * By what a page narrows its bill, as the agent's tools take it. The address keeps the filters for the views that have them; the
 * dashboard of a bill shows one service at a time.
 */
function filtersBeside({ pathname, searchParams: params }: URL): string {
  const tab = params.get('tab') ?? '';
  const service = tab === 'dashboard' && params.get('service');
  if (service) return `&filters=${JSON.stringify([{ key: 'service', values: [service] }])}`;
  const isFiltered = pathname.startsWith('/anomaly/') || ['explorer', 'anomaly'].includes(tab) || params.has('grant');
  if (!isFiltered) return '';
  const { filterDimensions, filterTags } = urlFilters(params.get('dims'), params.get('tag'));
  const filters = filterDimensions.length > 0 ? `&filters=${JSON.stringify(filterDimensions)}` : '';
  return filterTags ? `${filters}&tag=${JSON.stringify(filterTags)}` : filters;
}

/**
 * The bill that a page is about, by its address, days and filters: a bill itself, its unusual days, and the start page, which sums
 * up all accounts. None for the others.
 */
export function billBeside(path: string): string | undefined {
  const url = new URL(path, 'http://page');
  const { pathname, searchParams } = url;
  const [, named] = /^\/(?:bills|anomaly)(\/(?:accounts$|account\/|domain\/).*)/.exec(pathname) ?? [];
  // The dashboard of all accounts is that of one of them.
  const isOfOne = named === '/accounts' && searchParams.get('tab') === 'dashboard';
  const picked = searchParams.get('acct');
  if (isOfOne && !picked) return undefined;
  const scope = isOfOne ? `/account/${picked}` : named;
  const { start, end } = parsePeriod(scope ? urlPeriod(searchParams, today()) : currentMonthKey());
  const grant = scope && searchParams.get('grant');
  const filters = scope ? filtersBeside(url) : '';
  const bill = `/bills${scope ?? '/accounts'}?start=${start}&end=${end}${grant ? `&accessId=${grant}` : ''}${filters}`;
  return scope || pathname === '/' ? bill : undefined;
}

/** The scope in which a conversation of the panel goes on on the agent's own page: one account, one organisation or all. */
export function keptScope(context: ViewContext | undefined): HomeScope {
  const { browser, scope: name = '', scopeId: id, accessId, provider, organisationId: domainId } = context ?? {};
  const common = { period: context ? periodKeyOf(context) : '', from: 'bills' } as const;
  if (!id) return { kind: 'all', ...common };
  const known = { id, name, ...common, ...(accessId && { accessId }) };
  if (browser === 'DBILL') return { kind: 'domain', ...known, ...(domainId && { domainId }) };
  // Of all accounts the AI usage may be that of one.
  return { kind: 'account', ...known, ...(provider && { provider }) };
}

/** The same for a new one there, whose period is a month. */
export function handoffOf(context: ViewContext | undefined): HomeScope {
  const scope = keptScope(context);
  return /^\d{4}-\d{2}$/.test(scope.period) ? scope : { ...scope, period: '' };
}
