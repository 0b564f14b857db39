/*
 * Pins how distances in time are worded at the limits between units, with the clock frozen at one
 * moment so that each offset gives a fixed distance.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { formatDateTime, formatRelativeTime, timeAgo } from './time.ts';

const NOW = Date.UTC(2024, 4, 20, 12);

// Both formatters read Date.now(); on a running clock the distances would drift between making the
// input and wording it.
beforeEach(() => vi.useFakeTimers({ now: NOW }));
afterEach(() => vi.useRealTimers());

// At -46 s one form already rounds to a minute while the short one waits for 60.
test.each([
  { seconds: -44, relative: 'now', short: 'just now' },
  { seconds: -46, relative: '1 minute ago', short: 'just now' },
  { seconds: -61, relative: '1 minute ago', short: '1 minute ago' },
  { seconds: -3599, relative: '60 minutes ago', short: '60 minutes ago' },
  { seconds: 3600, relative: 'in 1 hour', short: 'in 1 hour' },
  { seconds: -86_400, relative: 'yesterday', short: 'yesterday' },
  { seconds: -60 * 86_400, relative: '2 months ago', short: '2 months ago' },
  { seconds: -365 * 86_400, relative: 'last year', short: 'last year' },
])('$seconds s from now: $relative, $short', ({ seconds, relative, short }) => {
  const time = NOW + seconds * 1000;
  expect(formatRelativeTime(new Date(time).toISOString(), 'en')).toBe(relative);
  expect(timeAgo(time, 'en')).toBe(short);
});

test('the wording follows the language, and what is no time stays as it is', () => {
  expect([formatRelativeTime(new Date(NOW - 300_000).toISOString()), timeAgo(NOW, 'zh-TW')]).toEqual([
    '5分钟前',
    '刚刚',
  ]);
  // Without an offset the text is read as local time, so this holds in whichever zone the test
  // runs.
  expect(['', 'soon', '2024-01-05T13:04:05'].map(formatDateTime)).toEqual(['—', 'soon', '2024/01/05 13:04:05']);
  expect([formatRelativeTime(''), formatRelativeTime('soon')]).toEqual(['—', 'soon']);
});
