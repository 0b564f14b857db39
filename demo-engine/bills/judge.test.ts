import { expect, test } from 'vitest';
import { listDays } from '../days.ts';
import { calendarOf, defaultParams, judge } from './judge.ts';

test('a new fixed price is told on the day it begins, not on those after it', () => {
  const days = listDays('2026-01-01', '2026-02-02');
  const calendar = calendarOf(
    days,
    days.map(() => false),
  );
  const amounts = days.map(day => (day < '2026-01-31' ? 5 : 45));
  const flagged = days.filter(
    (_, index) => judge(calendar, amounts, index, 'onDemand', defaultParams, '2026-02-03').isAnomaly,
  );
  expect(flagged).toEqual(['2026-01-31']);
});
