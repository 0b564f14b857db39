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

test('what a range without bills costs is unknown', () => {
  expect(rangeFigures([])).toEqual({
    periods: 0,
    total: NaN,
    idle: NaN,
    invoice: NaN,
    gross: NaN,
    coupon: NaN,
    average: NaN,
    peak: null,
    lowest: null,
    idlest: null,
    discount: null,
  });
});
