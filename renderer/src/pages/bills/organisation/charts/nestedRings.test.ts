import { expect, test } from 'vitest';
import { abill, group } from '#common/billFixtures.ts';
import { compactLegend, nestedRings } from './nestedRings.ts';

const COLORS = ['red', 'green', 'blue'];

test('a group has one colour around every account, and what costs nothing is left out', () => {
  const small = abill('2024-05', [group('ec2', 1), group('s3', 4)], { id: 'small', name: 'Small' });
  const large = abill('2024-05', [group('ec2', 20), group('free', 0.004)], { id: 'large', name: 'Large' });
  const { accounts, groups, rings } = nestedRings([small, large], 'payment', COLORS);
  expect(accounts.map(({ name, color }) => [name, color])).toEqual([
    ['Large', 'green'],
    ['Small', 'red'],
  ]);
  expect(groups.map(({ name }) => name)).toEqual(['ec2', 's3']);
  expect(rings.map(({ name, items }) => [name, ...items.map(item => `${item.name} ${item.fill}`)])).toEqual([
    ['Large', 'ec2 red', 'free blue'],
    ['Small', 'ec2 red', 's3 green'],
  ]);
  expect(rings.reduce((sum, { value }) => sum + value, 0)).toBeCloseTo(25.004, 9);
});

test.each([
  { count: 5, names: ['1', '2', '3', '4', '5'], last: 5 },
  { count: 6, names: ['1', '2', '3', '4', 'Others'], last: 11 },
])('a legend of five lines holds $count items', ({ count, names, last }) => {
  const items = Array.from({ length: count }, (_, place) => {
    const name = String(place + 1);
    return { key: name, name, color: '', value: place + 1 };
  });
  const legend = compactLegend(items, 5, 'Others', '');
  expect(legend.map(({ name }) => name)).toEqual(names);
  expect(legend.at(-1)!.value).toBe(last);
});
