/*
 * Checks how back-end counts and metric peaks become text, above all where a number is missing or
 * zero.
 */
import { expect, test } from 'vitest';
import { backendsOf, metricVal } from './lbFigures.ts';

// A missing available count is read as 0, but a missing or negative total makes the whole text a
// dash and is not reported as down.
test.each([
  { case: 'all answer', total: 4, available: 4, text: '4 / 4', isDown: false },
  { case: 'one answers', total: 4, available: 1, text: '4 / 1', isDown: false },
  { case: 'none is reported to answer', total: 4, available: undefined, text: '4 / 0', isDown: true },
  { case: 'there are none', total: 0, available: 0, text: '0 / 0', isDown: true },
  { case: 'their number is unknown', total: undefined, available: 3, text: '—', isDown: false },
  { case: 'the provider gives no number', total: -1, available: 0, text: '—', isDown: false },
])('back-ends of which $case: $text', ({ total, available, text, isDown }) =>
  expect(backendsOf({ backendTotal: total, backendAvailable: available })).toEqual({ text, isDown }),
);

test('a peak is whole and grouped, or has as many decimals as its metric', () => {
  const peak = { available: true, avg: 0, max: 12_345.67 };
  expect(metricVal(peak)).toBe((12_346).toLocaleString());
  expect(metricVal(peak, { decimals: 1, suffix: ' Kbps' })).toBe('12345.7 Kbps');
  expect(metricVal({ ...peak, available: false })).toBe('—');
  expect(metricVal(undefined)).toBe('—');
});
