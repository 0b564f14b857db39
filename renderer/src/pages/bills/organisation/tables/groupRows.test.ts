import { expect, test } from 'vitest';
import { group, uaccount } from '#common/billFixtures.ts';
import { groupRows } from './groupRows.ts';

test('groups of one kind are one row, and each account that is allocated by resource has its own', () => {
  const mountPoint = { id: 'm1', domainNameRemote: 'Platforms' };
  const service = { groupBy: 'service' };
  const byResource = { isResourceMapping: true, groupBy: '', groups: [group('total', 4)] };
  const rows = groupRows([
    uaccount('one', 3, { ...service, groups: [group('ec2', 3)] }),
    uaccount('two', 2, { ...service, groups: [group('ec2', 2)] }),
    uaccount('three', 1, { groupBy: 'region', groups: [group('ec2', 1)] }),
    uaccount('four', 4, byResource),
    uaccount('four', 4, { ...byResource, mountPoint }),
    uaccount('five', 5, { ...service, accountType: 'Azure', groups: [group('ec2', 5)] }),
  ]);
  expect(rows.map(({ name, accountName, money }) => [accountName ?? name, money.payment.curr.total])).toEqual([
    ['ec2', 5],
    ['ec2', 1],
    ['four', 4],
    ['four · Platforms', 4],
    ['ec2', 5],
  ]);
  expect(rows[0]!.entries.map(({ accountKey }) => accountKey)).toEqual(['one|', 'two|']);
});
