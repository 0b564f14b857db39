/*
 * Checks which accounts a month lists as new, and with which month.
 */
import { expect, test } from 'vitest';
import { abill, amount, group } from '#common/billFixtures.ts';
import type { ABill } from '#common/billRecords.ts';
import { newAccounts } from './briefAccounts.ts';

test('a month names the accounts of which the one before it has nothing, or only the last days', () => {
  const billOf = (name: string, before: number, more: Partial<ABill> = {}) => {
    const amounts = { curr: amount(5), prev: amount(before), est: amount(5) };
    return abill('2024-03', [group('EC2', 5)], { id: name, name, payment: amounts, invoice: amounts, ...more });
  };
  // All but the first two have a reason of their own: 'Free before' also has 0 for the month
  // before, but being listed then keeps it out. 'Connected in February' is listed too, yet
  // `isPreviousBegun` is asked first.
  const accounts = [
    billOf('Old', 4),
    billOf('New', 0),
    billOf('Free before', 0),
    billOf('Connected in February', 2, { isPreviousBegun: true }),
  ];
  const listed = ['Old', 'Free before', 'Connected in February'];
  expect(newAccounts('2024-03', accounts, listed)).toEqual(['New (2024-03)', 'Connected in February (2024-02)']);
  // There is nothing to compare with.
  expect(newAccounts('2024-03', accounts.slice(1, 2), [])).toEqual([]);
});
