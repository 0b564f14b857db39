import { expect, test, vi } from 'vitest';
import { readSavedAnomalySummaries, savedAnomalyHighlights, summaryMonths } from './savedAnomalies.ts';

const accounts = [
  { id: 'a', name: 'Shop', type: 'AWS' },
  { id: 'l', name: 'Status', type: 'Linode' },
];
const summary = (month: string, at: string, count: number, days: Record<string, number> = {}) => ({
  accountId: 'a',
  month,
  at,
  count,
  dailyCounts: Object.entries(days).map(([date, found]) => ({ date, count: found })),
});
const june = summary('2026-06', '2026-07-01T12:00:00', 3, { '2026-06-03': 1, '2026-06-20': 2 });

test.each([
  { case: 'a whole month', summaries: [june], start: '2026-06-01', end: '2026-06-30', count: 3, pending: 0 },
  { case: 'part of a month, by day', summaries: [june], start: '2026-06-10', end: '2026-06-30', count: 2, pending: 0 },
  {
    case: 'part of a month whose days don’t add up',
    summaries: [{ ...june, count: 9 }],
    start: '2026-06-10',
    end: '2026-06-30',
    count: undefined,
    pending: 1,
  },
  {
    case: 'a month without a summary',
    summaries: [june],
    start: '2026-06-01',
    end: '2026-07-09',
    count: undefined,
    pending: 1,
  },
  {
    case: 'this month up to today, saved yesterday',
    summaries: [summary('2026-07', '2026-07-08T12:00:00', 1, { '2026-07-02': 1 })],
    start: '2026-07-01',
    end: '2026-07-09',
    count: 1,
    pending: 1,
  },
  {
    case: 'part of a month without anomalies, whose empty list came as null',
    summaries: [
      { ...summary('2026-06', '2026-07-01T12:00:00', 0), dailyCounts: null },
      summary('2026-07', '2026-07-09T12:00:00', 1, { '2026-07-02': 1 }),
    ],
    start: '2026-06-10',
    end: '2026-07-09',
    count: 1,
    pending: 0,
  },
  {
    case: 'the later of two summaries',
    summaries: [june, summary('2026-06', '2026-07-02T12:00:00', 1, { '2026-06-03': 1 }), { ...june, at: 'soon' }],
    start: '2026-06-01',
    end: '2026-06-30',
    count: 1,
    pending: 0,
  },
])('$case', ({ summaries, start, end, count, pending }) => {
  const found = savedAnomalyHighlights(accounts, summaries, start, end, '2026-07-09');
  expect(found.accountRows.map(row => row.count)).toEqual(count === undefined ? [] : [count]);
  expect(found.pending).toHaveLength(pending);
});

test('months are read four at a time, and one failure fails them all', async () => {
  expect(summaryMonths('2025-11-15', '2026-01-02')).toEqual(['2025-11', '2025-12', '2026-01']);
  let running = 0;
  let most = 0;
  const read = vi.fn(async (month: string) => {
    most = Math.max(most, ++running);
    await Promise.resolve();
    running -= 1;
    return { code: month === '2026-06' ? 7 : 0, data: { list: [summary(month, '', 0)] } };
  });
  expect(await readSavedAnomalySummaries('2025-01-01', '2025-06-30', read)).toHaveLength(6);
  expect(most).toBe(4);
  await expect(readSavedAnomalySummaries('2026-05-01', '2026-06-30', read)).rejects.toThrow('Unable to read');
});
