import { expect, test } from 'vitest';
import { ubill } from '#common/billFixtures.ts';
import { trendSeries } from './trendSeries.ts';

const NAMES = ['period', 'a.b', 'Shop', 'Fin', 'Ops', 'Web', 'Data', 'Lab', 'Rest'];

test('cost centres keep apart whatever they are called, and the smallest of many share one series, refunds too', () => {
  const costs = (amounts: number[]) =>
    amounts.map((amount, place) => ubill('2024-05', `u${place}`, amount, { shortName: NAMES[place]! }));
  const bills = [
    ubill('2024-05', 'org', 45, { children: costs([9, 8, 7, 6, 5, 4, 3, 2, 1]) }),
    ubill('2024-04', 'org', 10, { children: costs([10, 0, 0, 0, 0, 0, 0, 0, -2]) }),
  ];
  const options = { dimension: 'unit', metric: 'payment', granularity: 'monthly' } as const;
  expect(trendSeries(bills, options, 'Others')).toEqual({
    series: [...NAMES.slice(0, 8), 'Others'],
    rows: [
      { period: '2024-04', values: [10, 0, 0, 0, 0, 0, 0, 0, -2] },
      { period: '2024-05', values: [9, 8, 7, 6, 5, 4, 3, 2, 1] },
    ],
  });
});
