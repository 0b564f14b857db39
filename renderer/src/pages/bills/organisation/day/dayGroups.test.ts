import { expect, test } from 'vitest';
import { group, uaccount } from '#common/billFixtures.ts';
import { dayGroups } from './dayGroups.ts';

test('a group that several cost centres share is one line of its account, and apart from that of a mounted copy', () => {
  const groups = [group('EC2', 8), { ...group('EC2', 4), unitId: 'unit-web' }, group('S3', 16)];
  const mountPoint = { id: 'mount-1', nameOverride: 'Shared' };
  const accounts = [uaccount('shop', 28, { groups }), uaccount('shop', 4, { groups: [group('EC2', 4)], mountPoint })];
  // Three quarters of the samples' amounts are on demand.
  const lines = dayGroups(accounts, { metric: 'payment', forecast: false, byResource: 'By resource' });
  expect(lines.map(({ account, groupKey, amount }) => [account.mountPoint?.id, groupKey, amount])).toEqual([
    [undefined, 'S3', 12],
    [undefined, 'EC2', 9],
    ['mount-1', 'EC2', 3],
  ]);
});
