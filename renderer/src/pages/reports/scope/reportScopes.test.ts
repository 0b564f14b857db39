import { expect, test } from 'vitest';
import type { ProvAccount } from '#common/accountRecords.ts';
import { emptyNfAccount, emptyNfDomain, type ReportSubscription } from '#page/api/notificationRecords.ts';
import type { SharedUnitTarget } from '#page/api/SharingService.ts';
import type { ReportScopeContext } from './ReportScopeContext.ts';
import { subInvalidReason } from './reportScopes.ts';
import { scopeAccounts } from './scopeAccounts.ts';

const unit = {
  rbacAccessId: 'new',
  id: 'u1',
  name: 'Robotics',
  domainId: 'd1',
  domainName: 'Works',
} as SharedUnitTarget;
const context: ReportScopeContext = {
  accountMap: new Map([['a1', { id: 'a1', name: 'Shop', type: 'AWS' } as ProvAccount]]),
  accountsReady: true,
  sharedAccounts: new Map(),
  sharedAccountsByAccountId: new Map(),
  sharedUnits: new Map([['new', unit]]),
  sharedUnitsByUnitId: new Map([['u1', unit]]),
  sharedReady: true,
  domainMap: new Map(),
  unitMap: new Map(),
};
const unread = { ...context, accountMap: new Map(), accountsReady: false, sharedUnits: new Map(), sharedReady: false };
const account = (accountId: string) => ({ ...emptyNfAccount(), accountId });

type Row = Pick<ReportSubscription, 'type' | 'payload'> & {
  case: string;
  in?: ReportScopeContext;
  is: string | undefined;
};

test.each<Row>([
  { case: 'no target at all', type: 'aBill', payload: { account: emptyNfAccount(), rbacAccessId: '' }, is: 'invalid' },
  { case: 'no payload', type: 'uBillRbac', payload: null, in: unread, is: 'invalid' },
  { case: 'a batch of nothing', type: 'pBill', payload: { accounts: [] }, is: undefined },
  { case: 'a batch of deleted accounts', type: 'pBill', payload: { accounts: [account('gone')] }, is: undefined },
  { case: 'all accounts gone', type: 'aBill', payload: { accounts: [account('x'), account('y')] }, is: 'deleted' },
  { case: 'one account left', type: 'aBill', payload: { accounts: [account('x'), account('a1')] }, is: undefined },
  { case: 'accounts not read', type: 'aBill', payload: { account: account('x') }, in: unread, is: undefined },
  {
    case: 'a new grant of the same cost centre',
    type: 'uBillRbac',
    payload: { domain: { ...emptyNfDomain(), unitId: 'u1' }, rbacAccessId: 'old' },
    is: undefined,
  },
  { case: 'an ended grant', type: 'uBillRbac', payload: { rbacAccessId: 'old' }, is: 'revoked' },
  { case: 'grants not read', type: 'aBillRbac', payload: { rbacAccessId: 'old' }, in: unread, is: undefined },
])('$case: $is', ({ type, payload, in: known = context, is }) => {
  expect(subInvalidReason({ type, payload }, known)).toBe(is);
});

test('accounts are named by whatever still knows them', () => {
  const report = (payload: ReportSubscription['payload'], type = 'aBillRbac') =>
    scopeAccounts({ id: 'r', name: '', spec: '', enabled: true, type, payload }, context);
  const stored = { ...account('gone'), accountName: 'Pop-up', accountType: 'GCP' };
  expect(report({ account: stored, rbacAccessId: 'old' })).toEqual([{ id: 'gone', name: 'Pop-up', type: 'GCP' }]);
  expect(report({ rbacAccessId: 'old' })).toEqual([{ id: 'old', name: '', type: '' }]);
  expect(report({ accounts: [account('a1')] }, 'resource')).toEqual([{ id: 'a1', name: 'Shop', type: 'AWS' }]);
  expect(report({ accounts: [] }, 'resource')).toEqual([]);
});
