/*
 * Runs readBorneHistory with a fake reader and checks which periods it asks for, that a period
 * without a bill leaves no row, and that the newest row comes first.
 */
import { expect, test } from 'vitest';
import { money } from '#common/billFixtures.ts';
import { readBorneHistory } from './readResourceHistory.ts';

test.each([
  { view: 'monthly', first: '2024-02', last: '2025-02', periods: 13 },
  { view: 'daily', first: '2025-02-01', last: '2025-02-03', periods: 3 },
] as const)('the $view history of a borne part is asked for up to today', async ({ view, first, last, periods }) => {
  const asked: string[] = [];
  const read = async (timestamp: string) => {
    asked.push(timestamp);
    // Nothing was borne in the first period.
    return timestamp === first ? undefined : { ...money(5), timestamp: '', granularity: view, currency: 'USD' };
  };
  // Monthly goes back twelve months and includes both ends, hence 13; daily cuts February after
  // the third, hence 3.
  const request = { view, billMonth: '2025-02', today: '2025-02-03' };
  const { rows } = await readBorneHistory(request, read, new AbortController().signal);
  expect([asked.length, asked.includes(first), rows.length]).toEqual([periods, true, periods - 1]);
  expect(rows[0]!.timestamp).toBe(last);
});
