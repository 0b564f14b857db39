import { expect, test } from 'vitest';
import { type StackedRecord, stackedBars } from './stackedBars.ts';

const record = (id: string, name: string, groups: Record<string, number>): StackedRecord => ({
  id,
  name,
  groups: Object.entries(groups).map(([key, total]) => ({
    groupKey: { key: '', desc: key },
    payment: { curr: { total } },
    invoice: { curr: { total: total * 2 } },
  })),
});

test('the twenty largest groups become bars, and a record without costs in them has no colour', () => {
  const many = Object.fromEntries(Array.from({ length: 22 }, (_, rank) => [`service ${rank}`, 100 - rank]));
  const { bars, series } = stackedBars(
    [record('a', '', many), record('b', 'prod', { 'service 3': 50 }), record('c', 'small', { 'service 21': 1 })],
    'invoice',
  );
  expect(bars).toHaveLength(20);
  expect(bars[0]).toEqual({
    category: 'service 3',
    total: 294,
    costs: 294,
    credits: 0,
    amounts: new Map([
      ['a', 194],
      ['b', 100],
    ]),
  });
  expect(series).toEqual([
    { id: 'a', name: 'a' },
    { id: 'b', name: 'prod' },
  ]);
});

test('credits keep their bar, but a record of credits alone has no colour', () => {
  const { bars, series } = stackedBars([record('a', 'a', { compute: 5 }), record('b', 'b', { credit: -3 })], 'payment');
  expect(bars.map(({ category, total }) => [category, total])).toEqual([
    ['compute', 5],
    ['credit', -3],
  ]);
  expect(series.map(({ id }) => id)).toEqual(['a']);
});
