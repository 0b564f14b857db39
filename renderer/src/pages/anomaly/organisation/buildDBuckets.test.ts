import { expect, test } from 'vitest';
import { buildDBuckets } from './buildDBuckets.ts';

const names = (...children: { id: string; shortName?: string }[]) =>
  buildDBuckets({ children }, 'All Groups(unit)', 'd1').map(({ groupKey, groupId }) => [groupKey.key, groupId]);
const root = { id: 'd1', shortName: '/' };
const whole = ['All Groups(unit)', 'd1'];

test('cost centres can be chosen where there are several', () => {
  expect(names(root, { id: 'a', shortName: 'Web' })).toEqual([whole]);
  expect(names(root, { id: 'a', shortName: 'Web' }, { id: 'x' })).toEqual([whole, ['Web', 'a'], ['x', 'x']]);
});
