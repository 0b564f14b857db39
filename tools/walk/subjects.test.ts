/*
 * Checks which earlier span a period is compared with when bills may lag. For September on 1
 * October with a lag of 3, bills reach 28 September, so August is taken up to the 28th.
 */
import { expect, test } from 'vitest';
import { previousSpan } from './subjects.ts';

test.each([
  { period: '2026-12', asOf: '2026-12-24', before: '2026-11-01~2026-11-24' },
  { period: '2026-03', asOf: '2026-03-30', before: '2026-02' },
  { period: '2026-09', asOf: '2026-10-01', lag: 3, before: '2026-08-01~2026-08-28' },
  { period: '2026-Q3', asOf: '2026-10-01', lag: 3, before: '2026-04-01~2026-06-30' },
  { period: 'last-7d', asOf: '2026-12-24', before: '2026-12-11~2026-12-17' },
  { period: 'last-7d', asOf: '2026-12-24', lag: 2, before: '2026-12-11~2026-12-15' },
  { period: '2026-01-01~2026-02-28', asOf: '2026-12-24', before: '2025-11-03~2025-12-31' },
])('on $asOf $period is compared with $before', ({ period, asOf, before, lag = 0 }) =>
  expect(previousSpan(period, asOf, { lag })).toBe(before),
);
