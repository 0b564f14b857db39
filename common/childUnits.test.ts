/*
 * Gives childUnits a cost centre's bill whose children include one with the bill's own id.
 */
import { expect, test } from 'vitest';
import { group, uaccount, ubill } from './billFixtures.ts';
import { childUnits } from './childUnits.ts';

test('a cost centre stands beside those below it with what it bears itself', () => {
  // The groups add up to the 38 of account "a" by hand, as uaccount doesn't sum them.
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
  // Under the id "org" neither child shares the bill's id, so both remain.
  expect(childUnits({ ...bill, id: 'org' })).toHaveLength(2);
});
