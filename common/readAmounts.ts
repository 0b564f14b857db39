import { readNumber } from './readNumber.ts';

/** An amount's parts, the quantities of a unit, and what was to be expected of a day. */
const AMOUNTS = ['total', 'onDemand', 'curr', 'prev', 'est', 'expected', 'upper', 'lower'];
const TAG_COVERAGE = ['paymentForTag', 'paymentTotal', 'resourceCount', 'resourceCountCovered', 'resourceCountTotal'];
const NUMBERS = new Set([...AMOUNTS, ...TAG_COVERAGE]);

/**
 * Some engines write amounts as texts, which would join instead of adding up: they become numbers here, once, in place.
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
    if (typeof field === 'object') readAmounts(field);
    // An account's settings call an id "subscription", too.
    else if (typeof field === 'string' && (NUMBERS.has(key) || (key === 'subscription' && 'onDemand' in record))) {
      record[key] = readNumber(field) ?? field;
    }
  }
}
