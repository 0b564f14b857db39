/*
 * Feeds `silentAccounts` bills of two days for six accounts and checks which of its groups each
 * lands in, or that it lands in none.
 */
import { expect, test } from 'vitest';
import { abill, amount, pbill } from './billFixtures.ts';
import { silentAccounts } from './lateAccounts.ts';

test('an account counts as stopped while costs are expected of it that nobody bills, and as behind where only its last days lack them', async () => {
  // Asked on the 25th, both days are over. "late" has a bill of the 18th and lacks that of the
  // 24th though 9 is expected, so it is behind since the 18th.
  const days = ['2026-12-18', '2026-12-24'];
  const account = (id: string, day: string, est: number, noData: boolean) =>
    abill(day, [], { id, noData, payment: { curr: amount(0), prev: amount(0), est: amount(est) } });
  const bills = days.map(day =>
    pbill(day, [
      account('stopped', day, 9, true),
      account('closed', day, 0, true),
      account('late', day, 9, day > '2026-12-18'),
      account('free at the end', day, 0, day > '2026-12-18'),
      { ...account('by the month', day, 9, true), type: 'CustomCloud' },
      // Nothing is to pay, but its costs are expected to be invoiced.
      { ...account('stopped on credits', day, 0, true), invoice: { curr: amount(0), prev: amount(0), est: amount(9) } },
    ]),
  );
  // With nothing shared, `listBills` is called once, so no day of an account comes in twice.
  const { stopped, closed, behind } = await silentAccounts('2026-12-25', {
    listShared: () => Promise.resolve(null),
    listBills: () => Promise.resolve(bills),
  });
  expect([[...stopped], [...closed], [...behind]]).toEqual([
    ['stopped', 'stopped on credits'],
    ['closed'],
    [['late', '2026-12-18']],
  ]);
});
