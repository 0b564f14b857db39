import { expect, test } from 'vitest';
import { rangeFigures } from './rangeFigures.ts';

const point = (timestamp: string, total: number, idle = 0) => ({
  timestamp,
  total,
  idle,
  invoice: total,
  gross: total * 2,
  coupon: 0,
});

test('a period without cost lowers the average, but sets no record', () => {
  const figures = rangeFigures([point('01', 40, 10), point('02', 0, 5), point('03', 40, 4), point('04', 20, 30)]);
  expect(figures).toMatchObject({ periods: 4, total: 100, idle: 49, average: 25, discount: 50 });
  expect([figures.peak, figures.lowest, figures.idlest].map(each => each?.timestamp)).toEqual(['01', '04', '04']);
});

test('a part of a month counts, but is neither averaged nor ranked, unless it is the highest already', () => {
  const points = [point('2026-09', 5), point('2026-10', 40), point('2026-11', 60), point('2026-12', 1)];
  const figures = rangeFigures(points, month => month > '2026-09' && month < '2026-12');
  expect(figures).toMatchObject({
    total: 106,
    average: 50,
    peak: { timestamp: '2026-11' },
    lowest: { timestamp: '2026-10' },
  });
  const risen = rangeFigures([...points, point('2027-01', 61)], month => month > '2026-09' && month < '2026-12');
  expect(risen).toMatchObject({ average: 50, peak: { timestamp: '2027-01' } });
  expect(rangeFigures(points, () => false)).toMatchObject({ total: 106, average: null, peak: null });
});

test('what a range without bills costs is unknown', () => {
  expect(rangeFigures([])).toEqual({
    periods: 0,
    total: NaN,
    idle: NaN,
    invoice: NaN,
    gross: NaN,
    coupon: NaN,
    average: null,
    peak: null,
    lowest: null,
    idlest: null,
    discount: null,
  });
});
