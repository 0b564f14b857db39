import type { DimensionFilter, Metric } from '#common/billRecords.ts';
import {
  addDays,
  daysBetween,
  defaultPeriodKey,
  isWholeMonths,
  lastDay,
  parsePeriod,
  previousOf,
  shiftMonth,
} from '#common/period.ts';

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

/** The time with which a period is compared: as much of the one before as is billed of this one, while it runs. */
export function previousSpan(key: string, today: string, { lag = 0, whole = false } = {}): string {
  const { kind, start, end } = parsePeriod(key, today);
  const asOf = addDays(today, -lag);
  // Months by hand are months.
  if (kind === 'range' && isWholeMonths(start, end)) {
    const months = 12 * (Number(end.slice(0, 4)) - Number(start.slice(0, 4))) + monthOf(end) - monthOf(start) + 1;
    return keyOf(shiftMonth(start, -months), addDays(start, -1));
  }
  const previous = previousOf({ kind, start, end });
  const isMonths = kind === 'month' || kind === 'quarter' || kind === 'year';
  // A month that is over may still lack its last bills.
  const isBilled = end < today && (end <= asOf || !isMonths);
  if (whole || isBilled || asOf < start) return keyOf(previous.start, previous.end);
  if (!isMonths) {
    return keyOf(previous.start, addDays(previous.start, daysBetween(start, asOf) - 1));
  }
  const last = lastDay(Number(previous.start.slice(0, 4)), monthOf(previous.start) + monthOf(asOf) - monthOf(start));
  const same = last.slice(0, 8) + asOf.slice(8);
  return keyOf(previous.start, same < last ? same : last);
}

const monthOf = (day: string) => Number(day.slice(5, 7));
const keyOf = (start: string, end: string) => parsePeriod(`${start}~${end}`).key;
