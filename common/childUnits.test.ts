import { expect, test } from 'vitest';
import { amount, group, money, uaccount, ubill } from './billFixtures.ts';
import { childUnits } from './childUnits.ts';

test('a cost centre stands beside those below it with what it bears itself', () => {
  const groups = [group('ecs', 30, { unitId: 'web' }), group('ecs', 8, { unitId: 'shop' })];
  const shop = ubill('2024-05', 'shop', 8);
  const bill = ubill('2024-05', 'web', 38, {
    billByAccount: [uaccount('a', 38, { groups }), uaccount('b', 0, { groups: [] })],
    children: [shop, ubill('2024-05', 'web', 38)],
  });
  const [below, itself, ...more] = childUnits(bill);
  expect(below).toBe(shop);
  expect(itself).toMatchObject({ id: 'web', payment: { curr: { total: 30 } }, billByAccount: [{ accountId: 'a' }] });
  expect(more).toEqual([]);
  expect(childUnits({ ...bill, id: 'org' })).toHaveLength(2);
});

test('a cost centre itself doesn’t seem to cost less while the bill of one of its accounts is missing', () => {
  const own = (accountId: string, payment: ReturnType<typeof money>['payment'], noData: boolean) => {
    const groups = [group('Invoices', 0, { payment, unitId: 'shop' })];
    return uaccount(accountId, 0, { payment, noData, groups });
  };
  const accounts = [
    own('aws', { curr: amount(12), prev: amount(10) }, false),
    own('rent', { curr: amount(0), prev: amount(100) }, true),
  ];
  const [shop] = childUnits(ubill('2026-10', 'shop', 12, { billByAccount: accounts }));
  expect(shop!.payment).toMatchObject({ curr: { total: 12 }, prev: { total: 10 } });
});
