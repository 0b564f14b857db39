/*
 * Checks how groups of several records add up to bars, which records get a colour, and in which
 * order records come.
 */
import { expect, test } from 'vitest';
import { largestFirst, type StackedRecord, stackedBars } from './stackedBars.ts';

/**
 * Invoices are twice the payments, so a figure read by the wrong metric shows.
 */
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
  // The invoices of ranks 0 to 19 are 200 down to 162. Service 20 has 160, and service 21 has 158
  // + 2 = 160, so both fall behind the twentieth bar, and 'c' loses its colour with them.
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

test('credits keep their bar and their colour', () => {
  const { bars, series } = stackedBars([record('a', 'a', { compute: 5 }), record('b', 'b', { credit: -3 })], 'payment');
  expect(bars.map(({ category, total }) => [category, total])).toEqual([
    ['compute', 5],
    ['credit', -3],
  ]);
  expect(series.map(({ id }) => id)).toEqual(['a', 'b']);
});

test('the record that costs most comes first, whatever it got back', () => {
  // Net of its credit 'b' would be 1 against 5; counting costs alone it is 9.
  const records = [record('a', 'a', { compute: 5 }), record('b', 'b', { compute: 9, credit: -8 })];
  expect(largestFirst(records, 'payment').map(({ id }) => id)).toEqual(['b', 'a']);
});
