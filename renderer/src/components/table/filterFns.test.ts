/*
 * Calls the tables' filter functions directly, with a bare row that answers every request with one
 * fixed value, so that no table has to be built. The moving of sort keys and the judging of a
 * refresh's outcome are checked in the same way.
 */
import { expect, test } from 'vitest';
import { menuFilterFn } from './menuFilterFn.ts';
import { moveSortKey } from './moveSortKey.ts';
import { multiSelectFilterFn, multiSelectListFilterFn } from './multiSelectFilterFn.ts';
import { rangeFilterFn } from './rangeFilterFn.ts';
import { refreshSucceeded } from './refreshSucceeded.ts';
import { cellSearchFilterFn } from './searchFilterFn.ts';

const row = (value: unknown) => ({ getValue: () => value });

// Both bounds belong to the range, and null leaves an end open. The text '7' counts as a number; a
// null cell passes up to 10 and fails from 5, as 0 would, but undefined fails even where only the
// upper end is set.
test.each([
  { range: undefined, passes: ['no number', null, 5], fails: [] },
  { range: [null, 10] as const, passes: [10, -3, null, '7'], fails: [10.5, 'no number', undefined] },
  { range: [5, null] as const, passes: [5, 1e12], fails: [null, '', 4.99] },
])('a range of $range keeps the numbers within it', ({ range, passes, fails }) => {
  for (const value of passes) expect(rangeFilterFn(row(value), 'x', range), String(value)).toBe(true);
  for (const value of fails) expect(rangeFilterFn(row(value), 'x', range), String(value)).toBe(false);
});

test('only the list form looks into a cell of several values', () => {
  // 'a,b' holds two values for the list form but is one text for the other; 'ab' shows that
  // neither matches a part of a value.
  const cells = ['a', 'a,b', ['x', 'a'], 'ab'];
  expect(cells.map(cell => multiSelectFilterFn(row(cell), 'x', ['a']))).toEqual([true, false, false, false]);
  expect(cells.map(cell => multiSelectListFilterFn(row(cell), 'x', ['a']))).toEqual([true, true, true, false]);
  expect(multiSelectFilterFn(row('b'), 'x', [])).toBe(true);
  expect(multiSelectListFilterFn(row('b'), 'x', undefined)).toBe(true);
});

test('a column without a filter function takes what its menu sets, and whole texts only', () => {
  // The kind of filter follows from the value set: a text, a pair with an open end, or a list of
  // choices.
  expect(menuFilterFn(row('Azure China'), 'x', 'Azure')).toBe(false);
  expect(menuFilterFn(row(12), 'x', [10, null])).toBe(true);
  expect(menuFilterFn(row('b'), 'x', ['a', 'b'])).toBe(true);
});

test('an amount is found as it is shown, and as it is', () => {
  const found = (query: string) => cellSearchFilterFn(row(8045.7751), 'x', query);
  // The third query matches only the unrounded digits, since the amount is shown as 8,045.78. A
  // lone currency sign finds nothing, although the shown text contains it.
  expect(['$8,045.78', '8,045', '8045.77', '$', '9,045'].map(found)).toEqual([true, true, true, false, false]);
});

test('a sort key moves to the place it is dropped on', () => {
  const keys = ['a', 'b', 'c'].map(id => ({ id, desc: false }));
  expect(moveSortKey(keys, 2, 0).map(key => key.id)).toEqual(['c', 'a', 'b']);
  // The target is the key's index in the finished list, so moving from 0 to 1 puts a behind b.
  expect(moveSortKey(keys, 0, 1).map(key => key.id)).toEqual(['b', 'a', 'c']);
});

// No outcome at all counts as success. Rows left from before don't make up for an error, and one
// failure in a list fails the whole.
test.each([
  { outcome: undefined, ok: true },
  { outcome: false, ok: false },
  { outcome: { isError: true, data: 'old rows' }, ok: false },
  { outcome: { isError: false }, ok: true },
  { outcome: [true, false], ok: false },
])('a refresh that ends with $outcome succeeded: $ok', ({ outcome, ok }) => {
  expect(refreshSucceeded(outcome)).toBe(ok);
});
