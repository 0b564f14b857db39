/*
 * Checks how spans are cut into monthly and daily requests, and into which buckets they fall. Each
 * expected text is a segment's start and end.
 */
import { expect, test, vi } from 'vitest';
import { bucketsOf, segments, spanTimestamps } from './segments.ts';

// 2024 is a leap year: up to 02-28 February is partial and goes by days, up to 02-29 it is one
// whole month. The last row ends before a day past the year 9999 is computed.
test.each([
  { start: '2024-01-01', end: '2024-12-31', are: ['2024-01 2024-12'] },
  { start: '2024-01', end: '2024-03', are: ['2024-01 2024-03'] },
  { start: '2024-01-15', end: '2024-02-10', are: ['2024-01-15 2024-01-31', '2024-02-01 2024-02-10'] },
  { start: '2024-02-01', end: '2024-02-28', are: ['2024-02-01 2024-02-28'] },
  { start: '2024-02-01', end: '2024-02-29', are: ['2024-02 2024-02'] },
  {
    start: '2024-01-15',
    end: '2024-05-10',
    are: ['2024-01-15 2024-01-31', '2024-02 2024-04', '2024-05-01 2024-05-10'],
  },
  { start: '2024-02-02', end: '2024-02-01', are: [] },
  { start: '9999-12-30', end: '9999-12-31', are: ['9999-12-30 9999-12-31'] },
])('$start to $end takes $are.length requests', ({ start, end, are }) => {
  const found = segments(start, end);
  expect(found.map(segment => `${segment.start} ${segment.end}`)).toEqual(are);
  for (const segment of found) expect(segment.granularity).toBe(segment.start.length > 7 ? 'daily' : 'monthly');
});

test('buckets run over the turn of a year', () => {
  expect(bucketsOf({ start: '2023-11-15', end: '2024-02-03' }, 'monthly')).toEqual([
    '2023-11',
    '2023-12',
    '2024-01',
    '2024-02',
  ]);
  expect(bucketsOf({ start: '2023-12-31', end: '2024-01-01' }, 'daily')).toEqual(['2023-12-31', '2024-01-01']);
});

test('nothing after today is asked for', () => {
  // Months count from 0 here, so today is 2024-06-03.
  vi.useFakeTimers({ now: new Date(2024, 5, 3, 12) });
  // As text '2024-06' sorts before '2024-06-03', so the running month stays and '2024-07' to
  // '2024-09' drop out.
  expect(spanTimestamps('2024-04-29', '2024-09-30')).toEqual(['2024-04-29', '2024-04-30', '2024-05', '2024-06']);
  expect(spanTimestamps('2024-06-02', '2024-06-30')).toEqual(['2024-06-02', '2024-06-03']);
  vi.useRealTimers();
});
