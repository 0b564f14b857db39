/*
 * Checks how daily bills become chart points: sorted by day, with posted amounts up to today and
 * expected ones after it, and each point's groups ranked by payment. The bills are built by a
 * helper that fills in only the fields these tests need.
 */
import { expect, test } from 'vitest';
import type { ABill } from '#common/billRecords.ts';
import { buildDailyPoints, formatDayLabel } from './dailyPoints.ts';

const amounts = (curr: number, est = 0) => ({ curr: { total: curr }, est: { total: est } });
/**
 * Without an estimate, `est && est / 4` stays undefined, so `amounts` falls back to 0; passing
 * one, even 0, also sets `noData`.
 */
const day = (timestamp: string, curr: number, est?: number) =>
  ({
    timestamp,
    noData: est !== undefined,
    payment: amounts(curr, est),
    invoice: amounts(curr, est),
    groups: [
      { groupKey: { key: '', desc: 'small' }, payment: amounts(curr / 4, est && est / 4), invoice: amounts(0) },
      { groupKey: { key: 'large', desc: '' }, payment: amounts(curr / 2, est && est / 2), invoice: amounts(0) },
      { groupKey: { key: 'nothing', desc: '' }, payment: amounts(0.004), invoice: amounts(-0.004) },
    ],
  }) as unknown as ABill;

test('days are drawn in their order, posted up to today and expected from then on', () => {
  // The days are given out of order and one carries a time, so both the sorting and the cut to a
  // plain date are put to use.
  const points = buildDailyPoints(
    [day('2024-03-03', 0, 8), day('2024-03-01T00:00:00Z', 4), day('2024-03-02', 6)],
    '2024-03-02',
  );
  expect(points.map(point => [point.day, point.payment, point.paymentEST])).toEqual([
    ['03-01', 4, null],
    ['03-02', 6, null],
    ['03-03', null, 8],
  ]);
  // The third day is a forecast, so its groups show estimates: 8 / 2 = 4 comes before 8 / 4 = 2,
  // and the group whose estimate is 0 drops out.
  expect(points[2]!.groups.map(group => [group.name, group.payment])).toEqual([
    ['large', 4],
    ['small', 2],
  ]);
});

test('days ahead without an estimate leave nothing to draw', () => {
  expect(buildDailyPoints([day('2024-03-05', 0, 0)], '2024-03-02')).toEqual([]);
  expect(buildDailyPoints([], '2024-03-02')).toEqual([]);
});

test('a month alone is its own label', () => {
  expect(formatDayLabel('2024-03')).toBe('03');
});
