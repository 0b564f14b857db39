import { expect, test } from 'vitest';
import { group, money, uaccount } from '#common/billFixtures.ts';
import { scopeOfPath } from './renderDbillScope.tsx';
import { chooseRows } from './useAllocatedRows.ts';

const groups = [group('production', 1), group('test', 1)];
const account = uaccount('shop', 2, { groupBy: 'vtag::Environment', groups });
const row = (environment: string, project: string) => ({
  ...money(1),
  unitId: 'web',
  coverage: 1,
  coverageParts: [],
  dims: [
    { groupBy: 'vtag::Environment', groupKey: { key: environment, desc: '' } },
    { groupBy: 'project', groupKey: { key: project, desc: '' } },
  ],
});

test('a group has only its own rows where a project is called like it', () => {
  const rows = [row('production', 'production'), row('test', 'production'), row('production', 'sandbox')];
  expect(chooseRows(rows, account, { defaultGroupKey: 'production' })).toEqual([rows[0], rows[2]]);
});

test.each([
  { path: ['project', 'production'], scope: { groupKey: '', filters: [{ id: 'project', value: ['production'] }] } },
  { path: ['vtag::Environment', 'production'], scope: { groupKey: 'production', filters: [] } },
])('what is drilled to by $path.0 is asked for by it', ({ path: [dimId = '', value = ''], scope }) => {
  expect(scopeOfPath(account, [{ dimId, value }])).toEqual(scope);
});
