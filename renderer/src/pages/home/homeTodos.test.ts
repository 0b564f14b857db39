import { expect, test } from 'vitest';
import type { AsyncJob } from '#page/api/JobService.ts';
import { failedSyncs } from './homeTodos.ts';
import { sharedRows } from './sharedRows.ts';

test('the latest sync of its bills decides for an account', () => {
  const job = (type: string, state: string, ...ids: string[]) =>
    ({ type, state, error: `${state}!`, updatedAt: '', accountList: ids.map(id => ({ id })) }) as AsyncJob;
  const active = [job('SyncAll', 'running', 'a')];
  const recent = [
    job('SyncResource', 'success', 'b'),
    job('ExportBills', 'failed', 'e'),
    job('SyncBills', 'failed', 'a', 'b'),
    job('SyncBills', 'success', 'c'),
    job('SyncBills', 'failed', 'c', 'd'),
  ];
  expect(failedSyncs(active, recent).map(({ accountId }) => accountId)).toEqual(['b', 'd']);
});

test('shared accounts and cost centers lead to their bills, under their grant', () => {
  const account = { accountId: 'x/1', accountName: 'Shop', accountType: 'AWS', adminName: 'Mara', rbacAccessId: 'g1' };
  const nameless = { adminName: '', adminEmail: 'ines@fernhill.example' };
  const whole = { id: '', name: '', domainId: 'd', domainName: 'Fernhill', rbacAccessId: 'g2', ...nameless };
  const unit = { id: 'u', name: '/Games', domainId: 'd', domainName: 'Fernhill', rbacAccessId: 'g3' };
  const rows = sharedRows({
    userTargets: { sharedAccounts: [account], sharedUnits: [whole] },
    teamTargetsList: [
      { teamId: 't', teamName: 'Review', sharedUnits: [unit, { ...unit, name: '/', rbacAccessId: 'g4' }] },
    ],
  });
  expect(rows.map(({ name, via, to }) => [name, via, to])).toEqual([
    ['Shop', 'Mara', '/bills/account/x%2F1?grant=g1'],
    ['Fernhill', 'ines@fernhill.example', '/bills/domain/d?grant=g2'],
    ['Fernhill · /Games', 'Review', '/bills/domain/d/unit/u?grant=g3'],
    ['Fernhill', 'Review', '/bills/domain/d/unit/u?grant=g4'],
  ]);
});
