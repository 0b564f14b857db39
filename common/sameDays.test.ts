/*
 * Pins which previous amounts a month's bill is compared with, given day bills of that month in
 * `days`, of the month before in `before`, and the current date. The helpers build these bills
 * with small round costs, and the tests read the result as current total minus previous total.
 * With `ALL_BILLED` the previous amounts already in the bill count; the fixtures make them half of
 * the current ones unless a test sets them. Where a comparison would mislead, as for an account
 * that has just begun, the expected change is 0.
 */
import { expect, test } from 'vitest';
import type { ABill, BillMoney, PBill, UBill, UBillAccount } from './billRecords.ts';
import { abill, amount, group, money, pbill, uaccount, ubill } from './billFixtures.ts';
import {
  ALL_BILLED,
  compareAccountDays,
  compareAllAccountsDays,
  compareAllocatedDays,
  type SameDays,
} from './sameDays.ts';

const NOW = '2026-12-05';
/**
 * The same day in November and in December, in this order. The zero is fixed, so it takes single
 * digits.
 */
const month = (day: string) => [`2026-11-0${day}`, `2026-12-0${day}`] as const;
const changeOf = ({ payment }: { payment: { curr: { total: number }; prev: { total: number } } }) =>
  payment.curr.total - payment.prev.total;

test('each account is compared with as many days as it has posted; one without days shows no change', () => {
  const account = (stamp: string, id: string, amount: number, noData = false) =>
    abill(stamp, [group('ec2', amount), group('s3', 1)], { id, noData });
  // "slow" is two days late.
  const days = ['1', '2', '3', '4'].map(day => {
    const [, now] = month(day);
    return pbill(now, [account(now, 'aws', 10), account(now, 'slow', 10, day > '2'), account(now, 'monthly', 0, true)]);
  });
  // One day more than December has posted: the fifth must not count, or "aws" would be compared
  // with 5 * 8 instead of 4 * 8.
  const before = ['1', '2', '3', '4', '5'].map(day => {
    const [then] = month(day);
    return pbill(then, [account(then, 'aws', 8), account(then, 'slow', 8)]);
  });
  const bill = pbill('2026-12', [
    account('2026-12', 'aws', 40),
    account('2026-12', 'slow', 20),
    account('2026-12', 'monthly', 30),
  ]);
  const compared = compareAllAccountsDays(bill, { days, before, now: NOW });
  // "slow" has no data on the 3rd and 4th, so two days of November count: 20 - 16. Its groups
  // follow the same two days, which makes "s3" 1 - 2. "monthly" has no day with data, and its 30
  // is set against 30 rather than 0.
  expect(compared.vIzoze!.map(({ id, groups }) => [id, ...groups!.map(changeOf)])).toEqual([
    ['aws', 40 - 4 * 8, 1 - 4],
    ['slow', 20 - 2 * 8, 1 - 2],
    ['monthly', 0, 0],
  ]);
  // The accounts are compared anew, but the total of the whole bill keeps its own previous amount.
  expect(compared.payment).toEqual(bill.payment);
  const unread = compareAllAccountsDays(bill, { days: [], before: null, now: NOW });
  expect(unread.vIzoze!.map(changeOf)).toEqual([0, 0, 0]);
});

test('of a month that is over, only accounts that still lack bills are compared with the same days', () => {
  const bills = (stamp: string, amount: number) =>
    pbill(
      stamp,
      ['late', 'billed'].map(id => abill(stamp, [group('ec2', amount)], { id })),
    );
  const before = ['2026-11-01', '2026-11-30'].map(day => bills(day, 10));
  const late = new Map([['late', '2026-12-29']]);
  const bill = bills('2026-12', 12);
  const compared = compareAllAccountsDays(bill, { days: [], before, now: '2027-01-01', late });
  // "late" is billed up to the 29th, so of the two November days the 1st counts and the 30th
  // doesn't: 10. "billed" is complete and keeps the previous amount of its month, half of 12.
  expect(compared.vIzoze!.map(({ payment }) => payment.prev.total)).toEqual([10, 6]);

  // Of what others share only its days tell how far it is billed.
  const last = (day: string, ids: string[]) =>
    pbill(
      day,
      ids.map(id => abill(day, [], { id })),
    );
  const days = [last('2026-12-29', ['late', 'billed']), last('2026-12-31', ['billed'])];
  expect(compareAllAccountsDays(bill, { days, before, now: '2027-01-01' })).toEqual(compared);

  // Weeks later the engine still expects what is missing since a sync has stopped.
  const stopped = structuredClone(bill);
  // An expected total of 20 above the 12 billed marks the account as unfinished, though the month
  // ended long ago and `isOver` is set.
  const { payment } = stopped.vIzoze![0]!;
  payment.est = { ...payment.curr, total: 20 };
  const weeksLater = compareAllAccountsDays(stopped, { days, before, now: '2027-01-20', isOver: true });
  expect(weeksLater.vIzoze!.map(account => account.payment.prev.total)).toEqual([10, 6]);
});

test('an account without a bill of the month before shows no change, while a service that is new in another does', () => {
  const none = amount(0);
  // Takes the month before away from an account or a group, in payment and invoice alike, as if no
  // bill had been there.
  const unbilled = <Part extends BillMoney>(part: Part): Part => ({
    ...part,
    payment: { ...part.payment, prev: none },
    invoice: { ...part.invoice, prev: none },
  });
  const begun = unbilled(abill('2026-12', [unbilled(group('ec2', 300))], { id: 'begun' }));
  const billed = abill('2026-12', [group('ec2', 10), unbilled(group('s3', 4))], { id: 'billed' });
  const isRunning = { days: [pbill('2026-12-04', [begun])], before: [], now: NOW };
  const changes = (bill: ABill) => [changeOf(bill), ...bill.groups!.map(changeOf)];

  // A value takes its amounts from the first part and lists all parts as its accounts, so "moved"
  // has the amounts of `begun` with the ended account beside it.
  const valueOf = (value: string, ...parts: ABill[]) => ({
    ...parts[0]!,
    value,
    byAccount: parts.map(part => ({ ...part, accountId: part.id, accountName: part.id, accountType: part.type })),
  });
  const ended = { ...billed, ...money(0), payment: { ...money(0).payment, prev: amount(9) } };
  const bill = pbill('2026-12', [begun, billed], {
    byVTag: [valueOf('new', begun), valueOf('old', billed), valueOf('moved', begun, ended), valueOf('gone', ended)],
  });
  const compared = compareAllAccountsDays(bill, ALL_BILLED);
  // "new" would rise by 300 and shows 0. "moved" does so too, as its ended account may have become
  // the new one. "gone" has no account that begins, so its fall of 9 stands.
  expect(compared.byVTag!.map(changeOf)).toEqual([0, 7, 0, -9]);
  // In "billed" the group "s3" is new as well, but its account had a bill before, so its 4 count
  // as a rise.
  expect(compared.vIzoze!.map(changes)).toEqual([
    [0, 0],
    [7, 5, 4],
  ]);
  expect(compared.payment).toEqual(bill.payment);
  expect(compareAllAccountsDays(bill, isRunning).vIzoze!.map(changes)[0]).toEqual([0, 0]);
  expect(changes(compareAccountDays(begun, ALL_BILLED))).toEqual([0, 0]);
  // What a filter leaves may be new in an account that had a bill.
  expect(changes(compareAccountDays(begun, ALL_BILLED, billed))).toEqual([300, 300]);

  const accounts = [unbilled(uaccount('begun', 300)), uaccount('billed', 10)];
  const unit = (id: string, part: UBillAccount[], total: number) =>
    ubill('2026-12', id, total, { billByAccount: part });
  const children = [unit('new', accounts.slice(0, 1), 300), unit('old', accounts.slice(1), 12)];
  const allocated = compareAllocatedDays(
    ubill('2026-12', 'root', 312, { billByAccount: accounts, children }),
    ALL_BILLED,
  );
  expect(allocated.billByAccount!.map(changeOf)).toEqual([0, 5]);
  expect(allocated.children!.map(changeOf)).toEqual([0, 6]);
  // The root keeps its own previous amount, 312 / 2, even though the account that begins shows no
  // change below it.
  expect(changeOf(allocated)).toBe(156);
});

// December has seven days over and costs 70. Days 6 and 7 alone look like an account that began on
// the 6th, so 70 - 20 would mislead. A bill on the 1st, or a gap after the first billed day as
// between 3 and 7, shows that the account was there already.
test.each([
  { case: 'none of the days before it began', days: [], is: 0 },
  { case: 'only some of them', days: [6, 7], is: 0 },
  { case: 'the first, but not all', days: [1, 7], is: 70 - 20 },
  { case: 'a later one that others without costs follow', days: [3, 7], is: 70 - 20 },
  { case: 'a single one, as of a monthly fee', days: [3], is: 70 - 10 },
])('an account that has a bill of $case changes by $is', ({ days, is }) => {
  const account = (amount: number) => uaccount('aws', amount, { groups: [group('ec2', amount)] });
  const bill = (stamp: string, amount: number) =>
    ubill(stamp, 'root', amount, { billByAccount: [account(amount)], children: [] });
  const before = days.map(day => bill(`2026-11-0${day}`, 10));
  const compared = compareAllocatedDays(bill('2026-12', 70), {
    days: [bill('2026-12-07', 10)],
    before,
    now: '2026-12-08',
  });
  const [aws] = compared.billByAccount!;
  expect([aws!, ...aws!.groups!].map(changeOf)).toEqual([is, is]);
});

// "old" costs 10 on 1 November and nothing in December. If "new" first has costs on 14 November,
// they may be the same costs under another account, so the fall is hidden. If "new" was there from
// the 1st, its 40 match 4 * 10 and the fall of 10 is real.
test.each([
  { case: 'another has begun since, to which it may have moved', begins: '14', is: 0 },
  { case: 'none has begun', begins: '01', is: -10 },
])('what an account cost that has ended is a fall of $is where $case', ({ begins, is }) => {
  const account = (id: string, amount: number) => uaccount(id, amount, { groups: [group('ec2', amount)] });
  const bill = (stamp: string, ...billByAccount: UBillAccount[]) =>
    ubill(stamp, 'root', 0, { billByAccount, children: [ubill(stamp, 'digital', 40, { billByAccount })] });
  const days = ['01', '13', '14', '15'];
  const compared = compareAllocatedDays(bill('2026-12', account('old', 0), account('new', 40)), {
    days: days.map(day => bill(`2026-12-${day}`, account('old', 0), account('new', 10))),
    before: days.map(day =>
      bill(
        `2026-11-${day}`,
        ...(day === '01' ? [account('old', 10)] : []),
        ...(day >= begins ? [account('new', 10)] : []),
      ),
    ),
    now: '2026-12-16',
  });
  const [old, other] = compared.billByAccount!;
  // The cost centre must agree with its accounts: it changes by -10 or 0, just as "old" does.
  expect([old!, old!.groups![0]!, other!, ...compared.children!].map(changeOf)).toEqual([is, is, 0, is]);
});

test('what a cost centre has handed to another one is a fall there, also beside an account that begins', () => {
  const account = (id: string, now: number, before: number) => {
    const { payment, invoice } = uaccount(id, now);
    const prev = amount(before);
    return uaccount(id, now, { payment: { ...payment, prev }, invoice: { ...invoice, prev } });
  };
  const unit = (id: string, total: number, ...billByAccount: UBillAccount[]) =>
    ubill('2026-12', id, total, { billByAccount });
  // "rent" goes from the factory to the office at an unchanged 50, while "moved" ends in the month
  // in which "new" begins.
  const children = [
    unit('factory', 40, account('rent', 0, 50), account('moved', 0, 20), account('new', 40, 0)),
    unit('office', 50, account('rent', 50, 0)),
  ];
  const accounts = [account('rent', 50, 50), account('moved', 0, 20), account('new', 40, 0)];
  const organisation = ubill('2026-12', 'root', 90, { billByAccount: accounts, children });
  const compared = compareAllocatedDays(organisation, ALL_BILLED);
  expect(compared.billByAccount!.map(changeOf)).toEqual([0, 0, 0]);
  // "rent" is judged by the whole organisation, where it had a bill in both months. So it is a
  // fall of 50 here and a rise of 50 there, not an account that ended and one that began. "moved"
  // and "new" cancel out to no change, which leaves the factory at -50.
  expect(compared.children!.map(({ billByAccount }) => billByAccount!.map(changeOf))).toEqual([[-50, 0, 0], [50]]);
  expect(changeOf(compared.children![0]!)).toBe(-50);
});

test('what an account cost that ended within a month is no fall beside one that begins within it', () => {
  const account = (id: string, now: number, before: number) => {
    const { payment, invoice, ...rest } = money(now);
    const prev = amount(before);
    const compared = { ...rest, payment: { ...payment, prev }, invoice: { ...invoice, prev } };
    return abill('2026-12', [{ ...group('ec2', now), ...compared }], { ...compared, id });
  };
  const days = Array.from({ length: 31 }, (_, index) => `2026-12-${String(index + 1).padStart(2, '0')}`).map(day =>
    pbill(
      day,
      ['old', 'new', 'rent', 'other'].map(id => {
        // "old" stops on the 14th and "new" starts on the 15th. "rent" is billed on the 1st alone,
        // as a monthly fee is, and must not pass for an account that ended.
        const isBilled = { old: day <= '2026-12-14', new: day > '2026-12-14', rent: day.endsWith('-01'), other: true }[
          id
        ];
        return abill(day, [], { ...money(isBilled ? 10 : 0), id });
      }),
    ),
  );
  const accounts = [account('old', 140, 300), account('rent', 10, 9), account('other', 310, 300)];
  const changes = (same: SameDays<PBill>, ...begun: ABill[]) =>
    compareAllAccountsDays(pbill('2026-12', [...accounts, ...begun]), same).vIzoze!.map(changeOf);
  const isOver = { ...ALL_BILLED, days };
  // Beside "new", the fall of "old" from 300 to 140 is taken for a move and shows 0. Without it,
  // the same fall of 160 is shown. "rent" keeps its rise from 9 to 10 in both.
  expect(changes(isOver, account('new', 170, 0))).toEqual([0, 1, 10, 0]);
  expect(changes(isOver)).toEqual([-160, 1, 10]);
  // While it runs, the same days tell.
  const before = days.slice(0, 27).map(({ timestamp }) =>
    pbill(
      timestamp.replace('-12-', '-11-'),
      Object.entries({ old: 10, rent: timestamp.endsWith('-01') ? 9 : 0, other: 11 }).map(([id, cost]) =>
        abill(timestamp, [], { ...money(cost), id }),
      ),
    ),
  );
  // With 27 days over, the previous amounts come from 27 days of November: 140 - 270 is -130 for
  // "old", and 310 - 297 is 13 for "other".
  const runs = { days: days.slice(0, 27), before, now: '2026-12-28' };
  expect(changes(runs, account('new', 130, 0))).toEqual([0, 1, 13, 0]);
  expect(changes(runs)).toEqual([-130, 1, 13]);
});

test('a payment that is entered for the whole month shows no change against some days, while others do', () => {
  const account = (stamp: string, amount: number, entered = amount) => {
    const ec2 = group('ec2', entered);
    // Only a payment that differs from the day-based amount is flagged as entered; by default both
    // are the same.
    ec2.payment.curr.overridden = entered !== amount;
    return pbill(stamp, [abill(stamp, [ec2, group('s3', amount)])]);
  };
  const [then, now] = month('1');
  const days = { days: [account(now, 12)], before: [account(then, 10)], now: NOW };
  const [compared] = compareAllAccountsDays(account('2026-12', 12, 300), days).vIzoze!;
  // 300 for a whole month against 10 for one day would read as a rise of 290. The entered group is
  // left at 0, and the account changes by the 2 of "s3" alone.
  expect([changeOf(compared!), ...compared!.groups!.map(changeOf)]).toEqual([2, 0, 2]);
});

test('a cost centre changes by what its accounts do', () => {
  const node = (stamp: string, amount: number) => {
    // Day stamps are longer than the seven characters of a month, so "monthly" has data in the
    // month's bill but in none of the days.
    const accounts = { billByAccount: [uaccount('aws', amount), uaccount('monthly', 5, { noData: stamp.length > 7 })] };
    return ubill(stamp, 'root', amount + 5, { ...accounts, children: [ubill(stamp, 'shop', amount + 5, accounts)] });
  };
  const [then, now] = month('1');
  const compared = compareAllocatedDays(node('2026-12', 12), {
    days: [node(now, 12)],
    before: [node(then, 10)],
    now: NOW,
  });
  expect(compared.billByAccount!.map(changeOf)).toEqual([2, 0]);
  // 17 against the 15 of the day in November, where the 5 of "monthly" must be matched by 5, not
  // by the 0 its days have.
  expect(compared.children!.map(changeOf)).toEqual([2]);
});

test('a cost centre doesn’t seem to cost less while the bill of one of its accounts is missing', () => {
  const rent = uaccount('rent', 0, { noData: true, payment: { ...money(0).payment, prev: amount(100) } });
  const accounts = { billByAccount: [uaccount('aws', 12), rent] };
  const whole = { ...accounts, payment: { curr: amount(12), prev: amount(106) } };
  const shop = ubill('2026-10', 'shop', 12, whole);
  const compared = compareAllocatedDays(ubill('2026-10', 'root', 12, { ...whole, children: [shop] }), ALL_BILLED);
  // Taken as they stand, 12 against 106 would be a fall of 94. The 100 of "rent" must not count
  // while its bill is missing, which leaves 12 - 6.
  expect(compared.children!.map(changeOf)).toEqual([6]);
});

test('an account of an organisation that was closed is compared with all days since, one that is late only with those it has', () => {
  const bill = (stamp: string, ...accounts: [id: string, amount: number, noData?: boolean][]) =>
    ubill(stamp, 'root', 0, {
      billByAccount: accounts.map(([id, amount, noData = false]) => uaccount(id, amount, { noData })),
    });
  const compared = compareAllocatedDays(bill('2026-12', ['closed', 10], ['late', 10], ['gone', 0]), {
    days: [
      bill('2026-12-01', ['closed', 10], ['late', 10]),
      bill('2026-12-02', ['late', 0, true]),
      bill('2026-12-25', ['closed', 0, true]),
    ],
    before: ['01', '02', '19', '20'].map(day => bill(`2026-11-${day}`, ['closed', 10], ['late', 10], ['gone', 10])),
    now: '2026-12-20',
  });
  // On 20 December, 19 days are over, so 1, 2 and 19 November count and the 20th doesn't. "closed"
  // and "gone" are set against all three. "late" lacks data from the 2nd on and is set against the
  // 1st alone: 10 - 10.
  expect(compared.billByAccount!.map(changeOf)).toEqual([10 - 3 * 10, 0, -3 * 10]);
});

test('groups that were others in the month before show no change, while their account does', () => {
  const bill = (stamp: string, amount: number, groupBy: string, isResourceMapping = false) =>
    ubill(stamp, 'root', amount, {
      billByAccount: [uaccount('aws', amount, { groupBy, isResourceMapping, groups: [group('ec2', amount)] })],
    });
  const [then, now] = month('1');
  const changes = (before: UBill) => {
    const days = { days: [bill(now, 12, 'service')], before: [before], now: NOW };
    const [account] = compareAllocatedDays(bill('2026-12', 12, 'service'), days).billByAccount!;
    // The account comes first, then its group "ec2". The account can be compared however it was
    // grouped; a group can't.
    return [changeOf(account!), changeOf(account!.groups![0]!)];
  };
  expect(changes(bill(then, 10, 'service'))).toEqual([2, 2]);
  expect(changes(bill(then, 10, 'tag::team'))).toEqual([2, 0]);
  // Grouping by a tag or by a resource mapping gives other groups, even if a name like "ec2"
  // occurs in both months, so 12 is not set against that 10.
  expect(changes(bill(then, 10, 'total', true))).toEqual([2, 0]);
});
