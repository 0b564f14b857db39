import type { Amount, DimensionFilter, UnitValue } from './billRecords.ts';
import { fillEmpty } from './fillEmpty.ts';
import type { UtilMetric } from './inventoryRecords.ts';
import { readNumber } from './readNumber.ts';

/** An amount's parts, the quantities of a unit, and what was to be expected of a day. */
const AMOUNTS = ['total', 'onDemand', 'curr', 'prev', 'est', 'expected', 'upper', 'lower'];
const TAG_COVERAGE = ['paymentForTag', 'paymentTotal', 'resourceCount', 'resourceCountCovered', 'resourceCountTotal'];
/** Under these names stand amounts. What is expected isn't among them: where nothing is told of it, nobody knows it. */
const POSTED = new Set(['curr', 'prev', 'price', 'coupon', 'arrears', 'idle']);
const QUANTITIES = new Set(['usageByUnit', 'priceByUnit', 'runningPeriodByUnit', 'usageSum']);
/** Costs without a region, say, are a group whose key is empty. */
const GROUP_KEY = { key: '', desc: '' };
/** What else is computed with, by the name under which it stands. */
const EMPTY = new Map<string, object>([
  // The verdict on one day.
  ['range', { isAnomaly: false, skipped: false, curr: 0, prev: 0, expected: 0, upper: 0, lower: 0 }],
  ['groupKey', GROUP_KEY],
  ['groupDimList', [{ groups: [GROUP_KEY] }]],
  ['sankey', { data: [{ name: '', label: '' }], links: [{ source: '', target: '', value: 0 }] }],
  ['dailyUsage', [{ usage: 0 }]],
  ['contributors', [{ contributionPct: 0 }]],
  ['tagCoverage', { paymentForTag: 0, paymentTotal: 0, resourceCountCovered: 0, resourceCountTotal: 0 }],
  ['orderList', [{ payment: 0, invoice: 0, count: 0 }]],
  ['coverageParts', [{ coverage: 0, payment: 0, invoice: 0, coupon: 0, price: 0 }]],
]);
const FILTERS = new Set(['dimensions', 'tag', 'tags']);
const NUMBERS = new Set([...AMOUNTS, ...TAG_COVERAGE]);

/** Spelled out, since a large answer has millions. */
function fillAmount(amount: Partial<Amount> | null): void {
  if (amount === null) return;
  amount.total ??= 0;
  amount.onDemand ??= 0;
  amount.subscription ??= 0;
}

/** Who tells what is expected on demand, or of subscriptions, leaves out the other where that is 0. */
function fillExpected(amount: Partial<Amount>): void {
  if (amount.onDemand !== undefined) amount.subscription ??= 0;
  else if (amount.subscription !== undefined) amount.onDemand = 0;
}

function fillQuantities(units: unknown): void {
  if (!Array.isArray(units)) return;
  for (const unit of units as Partial<UnitValue>[]) {
    unit.curr ??= 0;
    unit.prev ??= 0;
    unit.est ??= 0;
  }
}

/** A filter without values lets any through. */
function fillFilters(filters: object): void {
  for (const filter of [filters].flat() as (Partial<DimensionFilter> | null)[]) if (filter?.key) filter.values ??= [];
}

/** How busy a resource is, by what was measured. Every figure has an average: without one it is 0, as all that is missing. */
function fillFigures(metrics: object): void {
  for (const figure of Object.values(metrics) as (Partial<UtilMetric> | null)[]) {
    if (figure?.avg === undefined) fillEmpty(figure, { avg: 0, p95: 0, max: 0, sum: 0 });
  }
}

/**
 * Some engines write amounts as texts, which would join instead of adding up: they become numbers here, once, in place.
 * Those that are left out are 0, and the group of what has none goes by an empty key.
 */
export function readAmounts(value: unknown): void {
  if (typeof value !== 'object' || value === null) return;
  if (Array.isArray(value)) {
    for (const entry of value) readAmounts(entry);
    return;
  }
  const record = value as Record<string, unknown>;
  // Nearly all records are amounts in order, which need no closer look.
  if (typeof record['onDemand'] === 'number' && typeof record['total'] === 'number') {
    if (typeof record['subscription'] === 'number') return;
  }
  for (const key in record) {
    const field = record[key];
    if (typeof field === 'object') {
      const empty = EMPTY.get(key);
      if (empty) fillEmpty(field, empty);
      else if (FILTERS.has(key) && field !== null) fillFilters(field);
      else if (key === 'metrics' && field !== null) fillFigures(field);
      else if (POSTED.has(key)) fillAmount(field as Partial<Amount> | null);
      else if (key === 'est' && field !== null) fillExpected(field as Partial<Amount>);
      else if (QUANTITIES.has(key)) fillQuantities(field);
      readAmounts(field);
    }
    // An account's settings call an id "subscription", too.
    else if (typeof field === 'string' && (NUMBERS.has(key) || (key === 'subscription' && 'onDemand' in record))) {
      record[key] = readNumber(field) ?? field;
    }
  }
}
