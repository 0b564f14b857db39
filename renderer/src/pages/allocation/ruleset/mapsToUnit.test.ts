import { expect, test } from 'vitest';
import type { GroupMapping } from '#common/allocationMapping.ts';
import { mapsToUnit } from './mapsToUnit.ts';

const to = (unitName: string, coverage = 1) => [{ unitId: unitName, unitName, coverage }];
const byRows = { coverage: 1, unitMappingList: to('/Fin/Payroll') };

test.each<{ case: string; group: Partial<GroupMapping>; is: boolean }>([
  { case: 'gives to it', group: { unitMappingList: to('/Fin') }, is: true },
  { case: 'gives to one below', group: { unitMappingList: to('/Fin/Payroll') }, is: true },
  { case: 'gives to one whose name begins alike', group: { unitMappingList: to('/Finance') }, is: false },
  { case: 'gives row by row', group: { groupRowMappingList: [byRows] }, is: true },
  {
    case: 'given away as a whole, its rows no longer count',
    group: { unitMappingList: to('/Ops'), groupRowMappingList: [byRows] },
    is: false,
  },
])('an account that $case', ({ group, is }) => {
  const account = {
    accountId: 'a',
    accountName: '',
    accountType: 'AWS',
    groupMappingList: [{ groupKey: 'g', ...group }],
  };
  expect(mapsToUnit(account, { id: 'fin', name: '/Fin' }, ['a'])).toBe(is);
});

test('a month that was locked before a cost centre was renamed is known by its ids', () => {
  const account = {
    accountId: 'a',
    accountName: '',
    accountType: 'AWS',
    groupMappingList: [
      { groupKey: 'g', unitMappingList: [{ unitId: 'pay', unitName: '/Money/Payroll', coverage: 1 }] },
    ],
  };
  expect(mapsToUnit(account, { id: 'fin', name: '/Fin' }, [])).toBe(false);
  expect(mapsToUnit(account, { id: 'fin', name: '/Fin', below: ['pay'] }, [])).toBe(true);
});

test('an account divided by resource names no cost centre: its bill tells', () => {
  const account = { accountId: 'a', accountName: '', accountType: 'Azure', isResourceMapping: true };
  expect(mapsToUnit(account, { id: 'fin', name: '/Fin' }, ['a'])).toBe(true);
  expect(mapsToUnit(account, { id: 'fin', name: '/Fin' }, ['b'])).toBe(false);
});
