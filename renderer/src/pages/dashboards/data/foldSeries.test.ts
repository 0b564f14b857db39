import { expect, test } from 'vitest';
import { capSeries, toCategories } from './foldSeries.ts';

const model = (...columns: number[][]) => ({
  series: columns.map((_, place) => `s${place}`),
  rows: columns[0]!.map((_, row) => ({
    timestamp: `2026-12-0${row + 1}`,
    values: columns.map(values => values[row]!),
  })),
});

test('the ninth category and all after it become one, unless they come to nothing', () => {
  const big = [1, 2, 3, 4, 5, 6, 7, 8].map(value => [value * 10, 1]);
  const folded = toCategories(model(...big, [2, 1], [0, 0], [0.5, 0.25]), 'Others');
  expect(folded).toHaveLength(9);
  expect(folded[0]).toEqual({ name: 's7', value: 81 });
  expect(folded[8]).toEqual({ name: 'Others', value: 3.75 });
  expect(toCategories(model(...big, [2, 1], [-3, 0]), 'Others')).toHaveLength(8);
});

test('a chart over time keeps the eight largest series, and the others of each period as the last', () => {
  const ten = model(...[1, 9, 2, 8, 3, 7, 4, 6, 5, 10].map(value => [value, value * 2]));
  const { series, rows } = capSeries(ten, 'Others');
  expect(series).toEqual(['s9', 's1', 's3', 's5', 's7', 's8', 's6', 's4', 'Others']);
  expect(rows.map(({ values }) => values)).toEqual([
    [10, 9, 8, 7, 6, 5, 4, 3, 3],
    [20, 18, 16, 14, 12, 10, 8, 6, 6],
  ]);
  const eight = model(...[1, 2, 3, 4, 5, 6, 7, 8].map(value => [value]));
  expect(capSeries(eight, 'Others')).toBe(eight);
});
