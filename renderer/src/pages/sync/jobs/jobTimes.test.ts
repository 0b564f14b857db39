/*
 * Checks the time texts and the step counter at their edges: missing, negative and unreadable
 * input, and the change from one unit to the next.
 */
import { expect, test } from 'vitest';
import { formatElapsed, formatElapsedClock, formatShortDateTime, stepSec } from './jobTimes.ts';

// 3725 is 62 × 60 + 5, and stays in minutes.
test.each([
  [undefined, '0s'],
  [-3, '0s'],
  [59, '59s'],
  [60, '1m'],
  [3725, '62m 5s'],
])('%s seconds read "%s"', (seconds, text) => expect(formatElapsed(seconds)).toBe(text));

test.each([
  ['', '—'],
  ['90s', '01:30'],
  ['5m', '05:00'],
  ['1h 2m 3s', '1:02:03'],
  ['2h', '2:00:00'],
  ['abc', 'abc'],
])('a running time of "%s" reads "%s"', (elapsed, clock) => expect(formatElapsedClock(elapsed)).toBe(clock));

test('a running step counts from its start, a finished one keeps its time', () => {
  const startedAt = '2026-03-07T09:00:00Z';
  // 75.4 seconds after the start, which rounds to 75.
  const now = Date.parse(startedAt) + 75_400;
  const step = { index: 0, name: 'Read bills', elapsedSec: 12.6, startedAt };
  expect(stepSec({ ...step, state: 'Running' }, now)).toBe(75);
  // A clock before the start gives 0, not a negative time.
  expect(stepSec({ ...step, state: 'running' }, 0)).toBe(0);
  expect(stepSec({ ...step, state: 'success' }, now)).toBe(13);
});

test('a short time is local and padded', () => {
  // Built from local parts, so the expected text holds in every time zone. Month 2 is March.
  expect(formatShortDateTime(new Date(2026, 2, 7, 9, 5).toISOString())).toBe('03/07 09:05');
  expect(formatShortDateTime('soon')).toBe('—');
});
