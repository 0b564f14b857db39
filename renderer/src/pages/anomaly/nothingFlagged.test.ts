import { expect, test } from 'vitest';
import { nothingFlagged } from './nothingFlagged.ts';

const may = { start: '2024-05-01', end: '2024-05-31' };

test.each([
  { case: 'a month', period: may, days: [{ noData: false }, { noData: true }], says: 'anomaly.empty' },
  { case: 'a week', period: { ...may, end: '2024-05-07' }, days: [{}], says: 'billOverview.anomaly.none' },
  { case: 'a month without a bill', period: may, days: [{ noData: true }], says: 'anomaly.noData' },
])('$case in which no day is flagged', ({ period, days, says }) => {
  expect(nothingFlagged(period, days)).toBe(says);
});
