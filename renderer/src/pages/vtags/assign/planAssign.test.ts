import { expect, test } from 'vitest';
import type { VTagMappingGroup } from '#page/api/VtService.ts';
import { planAssign } from './planAssign.ts';

const group = (groupId: string, valId: string, mrns: string[], accountId = 'shop') =>
  ({ groupId, groupName: valId, valId, mrns, accountId, includes: null }) as unknown as VTagMappingGroup;

const groups = [
  group('condition', 'A', []),
  group('a', 'A', ['1', '2', '3']),
  group('b', 'B', ['4']),
  group('b2', 'B', ['5']),
  group('elsewhere', 'A', ['1'], 'office'),
];
const all = (units: string, value: string): [string, string][] => units.split('').map(unit => [unit, value]);

test.each([
  { case: 'all units of a value: it goes before the other grows', draft: all('123', 'B'), writes: ['-a', 'b 4123'] },
  { case: 'some units to a value of no group', draft: all('12', 'C'), writes: ['a 3', '+Name of C 12'] },
  { case: 'no value at all', draft: all('14', ''), writes: ['a 23', '-b'] },
  { case: 'the value that the units have', draft: all('31', 'A'), writes: [] },
  { case: 'no value for what has none', draft: all('9', ''), writes: [] },
  {
    case: 'as many out as in',
    draft: [...all('1', 'B'), ...all('4', 'A')],
    writes: ['a 234', 'b 1'],
  },
])('$case', ({ draft, writes }) => {
  const plan = planAssign(groups, 'shop', new Map(draft), id => `Name of ${id}`);
  expect(
    plan.map(step =>
      'remove' in step ? `-${step.remove}` : `${step.save.groupId || `+${step.save.groupName}`} ${step.mrns.join('')}`,
    ),
  ).toEqual(writes);
});
