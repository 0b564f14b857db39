import { expect, test } from 'vitest';
import type { AsyncJob } from '#page/api/JobService.ts';
import { failedSyncs, needsAllocation, orgProgress, unallocatedPercent } from './homeTodos.ts';
import { sharedRows } from './sharedRows.ts';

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

test('the latest sync of its bills decides for an account, whatever else was done to it since', () => {
  const job = (type: string, state: string, ...ids: string[]) =>
    ({ type, state, error: `${state}!`, updatedAt: '', accountList: ids.map(id => ({ id })) }) as AsyncJob;
  const active = [job('SyncAll', 'running', 'a')];
  const recent = [
    job('SyncResource', 'success', 'b'),
    job('SyncBills', 'canceled', 'b'),
    job('ExportBills', 'failed', 'e'),
    job('delete_account', 'success', 'f'),
    job('SyncBills', 'failed', 'a', 'b', 'f'),
    job('SyncBills', 'success', 'c'),
    job('SyncBills', 'failed', 'c', 'd'),
  ];
  expect(failedSyncs(active, recent).map(({ accountId }) => accountId)).toEqual(['b', 'd']);
});

test('shared accounts and cost centers lead to their bills, under their grant', () => {
  const account = { accountId: 'x/1', accountName: 'Shop', accountType: 'AWS', adminName: 'Mara', rbacAccessId: 'g1' };
  const whole = { id: '', name: '', domainId: 'd', domainName: 'Fernhill', rbacAccessId: 'g2' };
  const unit = { id: 'u', name: '/Games', domainId: 'd', domainName: 'Fernhill', rbacAccessId: 'g3' };
  const rows = sharedRows({
    userTargets: { sharedAccounts: [account], sharedUnits: [whole] },
    teamTargetsList: [
      { teamId: 't', teamName: 'Review', sharedUnits: [unit, { ...unit, name: '/', rbacAccessId: 'g4' }] },
    ],
  });
  expect(rows.map(({ name, via, to }) => [name, via, to])).toEqual([
    ['Shop', 'Mara', '/bills/account/x%2F1?grant=g1'],
    ['Fernhill', '', '/bills/domain/d?grant=g2'],
    ['Fernhill · /Games', 'Review', '/bills/domain/d/unit/u?grant=g3'],
    ['Fernhill', 'Review', '/bills/domain/d/unit/u?grant=g4'],
  ]);
});
