import { expect, test } from 'vitest';
import { firstTarget, isKnown, parseRememberedScope } from './anomalyTarget.ts';

test.each([
  { address: '/anomaly/account/a%2Fb?month=2026-03', is: { kind: 'account', id: 'a/b' } },
  { address: '/anomaly/domain/d1/unit/u1?period=2026-Q1&grant=g', is: { kind: 'domain', id: 'd1' } },
  { address: '/anomaly/accounts', is: undefined },
  { address: '/anomaly?next=/anomaly/account/a', is: undefined },
  { address: '/anomaly/account/%E0%A4%A', is: undefined },
])('"$address" shows $is.kind $is.id', ({ address, is }) => {
  expect(parseRememberedScope(address)).toEqual(is);
});

const account = { accountId: 'a2', rbacAccessId: 'g1' };
const unit = { domainId: 'd2', id: '', rbacAccessId: 'g2' };
// Only what a test reads.
const shared = { accounts: [account], units: [unit] } as unknown as Parameters<typeof firstTarget>[0]['shared'];

test('a scope is known as long as it is the user’s own or shared with them', () => {
  const known = { accounts: [{ id: 'a1' }], domains: [{ id: 'd1' }], shared };
  const ids = ['a1', 'a2', 'd1'];
  expect(ids.map(id => isKnown({ kind: 'account', id }, known))).toEqual([true, true, false]);
  expect(['d1', 'd2', 'a1'].map(id => isKnown({ kind: 'domain', id }, known))).toEqual([true, true, false]);
});

test('the section begins with own accounts, then with what is shared', () => {
  expect(firstTarget({ accounts: [{ id: 'a1' }], shared })).toBe('/anomaly/account/a1');
  expect(firstTarget({ accounts: [], shared })).toBe('/anomaly/account/a2?grant=g1');
  expect(firstTarget({ accounts: [], shared: { ...shared, accounts: [] } })).toBe('/anomaly/domain/d2?grant=g2');
  expect(firstTarget({ accounts: [], shared: { accounts: [], units: [] } })).toBeUndefined();
});
