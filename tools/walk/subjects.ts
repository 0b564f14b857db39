import type { DimensionFilter, Metric } from '#common/billRecords.ts';
import { addDays, daysBetween, defaultPeriodKey, parsePeriod, type Period, previousOf } from '#common/period.ts';

export type ScopeKind = 'account' | 'all' | 'organisation' | 'cluster';

/** What costs: an account, a cost centre … */
export interface Scope {
  kind: ScopeKind;
  id: string;
  path: string;
  /** By how many days its bills come late. */
  lag?: number;
}

export const account = (id: string, lag = 0): Scope => ({ kind: 'account', id, path: `/bills/account/${id}?`, lag });
export const allAccounts: Scope = { kind: 'all', id: 'all accounts', path: '/bills/accounts?' };
/** The same costs, divided by a virtual tag. */
export const taggedAccounts = (tag: string): Scope => ({ ...allAccounts, path: `/bills/accounts?vtag=${tag}&` });
export const organisation = (id: string): Scope => ({ kind: 'organisation', id, path: `/bills/domain/${id}?` });
export const costCentre = (domain: string, id: string): Scope => ({
  kind: 'organisation',
  id,
  path: `/bills/domain/${domain}/unit/${id}?`,
});
export const cluster = (accountId: string, id: string): Scope => ({
  kind: 'cluster',
  id: `cluster ${id}`,
  path: `/k8s?account=${accountId}&cluster=${id}&`,
});

/** One question that several views answer. */
export interface Subject {
  scope: Scope;
  /** As addresses write it. */
  period: string;
  metric: Metric;
  currency: string;
  /** Of accounts: what an explorer divides the cost by, in place of the service. */
  groupBy?: string;
  /** Of accounts: only an explorer narrows a bill. */
  filter?: DimensionFilter;
}

export function nameOf({ scope, period, metric, currency, filter }: Subject): string {
  return [scope.id, period, metric, currency, ...(filter?.values ?? [])].join(', ');
}

export function addressOf({ scope, period, metric, currency, groupBy, filter }: Subject, tab: string): string {
  const params = new URLSearchParams({ ...(scope.kind !== 'cluster' && { tab }), period, currency });
  if (groupBy) params.set('groupBy', groupBy);
  if (metric === 'invoice') params.set('billType', metric);
  if (filter) params.set('dims', JSON.stringify([filter]));
  return scope.path + params.toString().replaceAll('%7E', '~');
}

function isSameSpan(one: string, other: string, today: string): boolean {
  const [a, b] = [parsePeriod(one, today), parsePeriod(other, today)];
  return a.start === b.start && a.end === b.end;
}

/** What an address of a bill leaves out or changes of what it was reached from. */
export function lostOnTheWay(address: string, { period, metric, currency }: Subject, today: string): string[] {
  const params = new URLSearchParams(address.split('?')[1]);
  const given = params.get('period') ?? params.get('day') ?? params.get('month') ?? defaultPeriodKey(today);
  const isInvoice = ['billType', 'kind', 'metric'].some(name => params.get(name) === 'invoice');
  return [
    ...(isSameSpan(given, period, today) ? [] : [`period ${given}`]),
    ...(params.get('currency') === currency ? [] : [`currency ${params.get('currency')}`]),
    ...(isInvoice === (metric === 'invoice') ? [] : [isInvoice ? 'invoice' : 'payment']),
  ];
}

/** How far the time before had come by the same day. */
function sameDayBefore(period: Period, day: string): string {
  const { start, end } = previousOf(period);
  if (period.kind !== 'month') return addDays(start, daysBetween(period.start, day) - 1);
  const same = end.slice(0, 8) + day.slice(8);
  return same < end ? same : end;
}

/** The time with which a period is compared: as much of the one before as is billed of this one. */
export function previousSpan(key: string, today: string, { lag = 0, whole = false } = {}): string {
  const period = parsePeriod(key, today);
  const { start, end } = previousOf(period);
  const billed = addDays(today, -lag);
  const isPart = !whole && period.granularity === 'daily' && period.start <= billed && billed < period.end;
  return parsePeriod(`${start}~${isPart ? sameDayBefore(period, billed) : end}`).key;
}
