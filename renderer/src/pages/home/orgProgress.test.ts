import { expect, test } from 'vitest';
import { needsAllocation, orgProgress, unallocatedPercent } from './orgProgress.ts';

test.each([
  { case: 'half a cent', total: 10, assigned: 9.995, needed: true, share: '<0.1%' },
  { case: 'less than half a cent', total: 10, assigned: 9.996, needed: false, share: '<0.1%' },
  { case: 'a thousandth', total: 5000, assigned: 4995, needed: true, share: '0.1%' },
  { case: 'nothing at all', total: 0, assigned: 0, needed: false },
])('unallocated cost, $case', ({ total, assigned, needed, share }) => {
  const progress = orgProgress({ list: [{ accountId: 'a', rbacAccessId: '', total, assigned }] });
  expect(needsAllocation(progress)).toBe(needed);
  if (share) expect(unallocatedPercent(progress)).toBe(share);
});

test('an account that gave back more than it cost hides nobody else’s unallocated cost', () => {
  const list = [
    { accountId: 'refund', rbacAccessId: '', total: -50, assigned: 0 },
    { accountId: 'over', rbacAccessId: '', total: 20, assigned: 30 },
    { accountId: 'open', rbacAccessId: '', total: 40, assigned: 10 },
  ];
  expect(orgProgress({ list })).toMatchObject({ total: 60, left: 30 });
});
