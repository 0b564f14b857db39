/*
 * Pins down what an answer tells of bills: totals, entries by name, sums of weeks, quarters and
 * years, and notes on what is lacking. The first two tests ask `lackingIn` directly. The others
 * build bills from fixtures, pass them to `answerOf` with the period asked for and a set of
 * functions that merge and list them, and look at a few properties of the result. Bills of one
 * account are merged by `mergeABills`, those of several side by side by `mergePBills`. Where
 * today's date matters, a test freezes the clock first.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { abill, amount, group, money, pbill } from '#common/billFixtures.ts';
import type { ABill, PBill } from '#common/billRecords.ts';
import { mergeABills, mergePBills } from '#common/mergeBills.ts';
import { addDays, shiftMonth } from '#common/period.ts';
import { answerOf, type BillLists } from './billAnswer.ts';
import { lackingIn } from './lacking.ts';

// Without this a frozen date would stay for the tests that follow, and decide there which months
// are over.
afterEach(() => vi.useRealTimers());

/**
 * The period starts and ends with the bill itself, so that no other month or day can be lacking. A
 * mark that doesn't apply has no key, hence `in`.
 */
const isPartial = (bill: PBill) =>
  'partial' in lackingIn({ start: bill.timestamp, end: bill.timestamp }, [bill], () => false).marksOf(bill);

test('a month that is over is marked as long as the engine expects more bills of it', () => {
  const month = (expected: number) =>
    pbill('2024-02', [], { payment: { ...money(100).payment, est: amount(expected) } });
  // 107 expected against 100 paid leaves 7 to come. An estimate equal to the payment leaves
  // nothing, and one of 0 doesn't count as an open amount either.
  expect([month(107), month(100), month(0)].map(isPartial)).toEqual([true, false, false]);
});

test('a day is marked while an account has no bill of it but should have one', () => {
  const day = (expected: number) => {
    const payment = { ...money(0).payment, est: amount(expected) };
    // The first account has no `noData`, so the day isn't empty as a whole. Only the estimate of
    // the second one can make it partial.
    return pbill('2024-02-03', [abill('2024-02-03', []), abill('2024-02-03', [], { noData: true, payment })]);
  };
  expect([day(7), day(0)].map(isPartial)).toEqual([true, false]);
});

/**
 * For bills of one account, whose groups are the only list. A group carries the same kinds of
 * amounts as a bill, so it serves as `money` itself. What `name` returns is spread into the listed
 * entry, which is why the tests find a `key` there.
 */
const ofAccount: BillLists<ABill> = {
  merge: mergeABills,
  // One fixed month is late, whatever the clock says. The test of comparisons with a month that
  // still lacks bills relies on it.
  isLate: month => month === '2026-11',
  lists: ({ groups }) => ({
    groups: (groups ?? []).map(each => ({ key: each.groupKey.key, money: each, name: () => each.groupKey })),
  }),
};

test('what a provider has as unpaid is told of each month and of all, as the account’s page says that it is in arrears', () => {
  // January keeps the arrears that the fixture gives it and February sets them to 0, so the total
  // equals January's 2.5.
  const months = [abill('2024-01', [group('a', 10)]), abill('2024-02', [group('a', 6)], { arrears: amount(0) })];
  const answer = answerOf(months, { start: '2024-01', end: '2024-02', top: 1 }, ofAccount);
  expect(answer).toMatchObject({ total: { arrears: 2.5 }, bills: [{ arrears: 2.5 }, {}] });
  // The `{}` in the match above accepts an object with further properties, so that arrears of 0
  // are left out needs a check of its own.
  expect(answer.bills[1]).not.toHaveProperty('arrears');
});

test('what a month lists, all list: otherwise it would seem to have cost nothing in the others', () => {
  // Paid in both months together: a 20, c 7 and b 6. With two names allowed, a and c are listed in
  // each month, although b was larger than c in January. A quarter of 2 rounds down to 0, so no
  // name is added for having moved most.
  const months = [
    abill('2024-01', [group('a', 10), group('b', 5), group('c', 1)]),
    abill('2024-02', [group('a', 10), group('b', 1), group('c', 6)]),
  ];
  const { bills } = answerOf(months, { start: '2024-01', end: '2024-02', top: 2 }, ofAccount) as {
    bills: { groups?: { key?: string; payment: number }[] }[];
  };
  const listed = bills.map(({ groups }) => groups?.map(({ key, payment }) => [key, payment]));
  // The entry that joins the rest has a count instead of a key.
  const others = undefined;
  expect(listed).toEqual([
    [
      ['a', 10],
      ['c', 1],
      [others, 5],
    ],
    [
      ['a', 10],
      ['c', 6],
      [others, 1],
    ],
  ]);
});

test('two sums of days, as of this month and the last, name the same services: what one adds up would be new in the other', () => {
  const days = (month: string, rising: number) =>
    ['01', '02'].map(day => {
      // Thirty services cost 100 to 129 a day, so `runaway` with 5 is the smallest of 31 and far
      // from the ten that are asked for.
      const steady = Array.from({ length: 30 }, (_, index) => group(`s${index}`, 100 + index));
      return abill(`${month}-${day}`, [...steady, group('runaway', rising)]);
    });
  const before = answerOf(days('2024-01', 5), { start: '2024-01-01', end: '2024-01-02', top: 10 }, ofAccount);
  // A sum names at least `LEAST_COMPARED` entries, 40, so all 31 fit in spite of `top`. Two days
  // of 5 make the 10. `arrayContaining` leaves the place in the list open.
  expect(before).toMatchObject({
    total: { groups: expect.arrayContaining([expect.objectContaining({ key: 'runaway', payment: 10 })]) },
  });
});

test('what has moved most is listed, however small: asked what rose, a model names the first of those that it sees', () => {
  // From 99 down to 94: each of them is larger than `runaway` ever gets.
  const others = [1, 2, 3, 4, 5, 6].map(index => group(`s${index}`, 100 - index));
  const month = (time: string, rising: number, before = 0) => {
    const { payment, invoice } = money(rising);
    const prev = amount(before);
    // Only this entry differs from its previous amounts. The steady ones below get their current
    // amounts as previous ones, so that their change is 0.
    const runaway = { ...group('runaway', rising), payment: { ...payment, prev }, invoice: { ...invoice, prev } };
    const steady = others.map(each => ({
      ...each,
      payment: { ...each.payment, prev: each.payment.curr },
      invoice: { ...each.invoice, prev: each.invoice.curr },
    }));
    return abill(time, [...steady, runaway]);
  };
  const keysOf = (...bills: ABill[]) => {
    const period = { start: bills[0]!.timestamp, end: bills.at(-1)!.timestamp };
    const answer = answerOf(bills, { ...period, top: 4 }, ofAccount) as { bills: { groups?: { key?: string }[] }[] };
    return answer.bills.map(({ groups }) => groups?.map(({ key }) => key));
  };
  // The four largest are s1 to s4. A quarter of `top`, 4 / 4 = 1, adds the one that has moved
  // most, which is `runaway`. Then s5 and s6 are joined in the entry without a key.
  const listed = ['s1', 's2', 's3', 's4', 'runaway', undefined];
  // A single month is measured against its own previous amounts: 80 against 1.
  expect(keysOf(month('2024-02', 80, 1))).toEqual([listed]);
  // Two months are measured against each other, and both list the same names, so `runaway` also
  // appears in January, where it cost just 1.
  expect(keysOf(month('2024-01', 1), month('2024-02', 80))).toEqual([listed, listed]);
  // Before the first bills nothing has cost 0.
  const none = abill('2023-12', [], { noData: true });
  // The empty month lists nothing and is left out of the comparison. If it counted as 0, s1 would
  // have moved by 99 and taken the place of `runaway` with its 80.
  expect(keysOf(none, month('2024-01', 1), month('2024-02', 80))).toEqual([[], listed, listed]);
});

test('days beside whole months are added up, since a model that does so makes mistakes', () => {
  // The month costs 1 and the days 2 and 3.
  const [month, ...days] = ['2024-01', '2024-02-01', '2024-02-02'].map((time, index) =>
    abill(time, [group('a', index + 1)]),
  );
  const answer = (bills: ABill[]) => answerOf(bills, { start: '2024-01', end: '2024-02-02', top: 2 }, ofAccount);
  // The total is 1 + 2 + 3 = 6, of which the two days make 5.
  expect(answer([month!, ...days])).toMatchObject({
    total: { payment: 6 },
    daysTogether: [{ start: '2024-02-01', end: '2024-02-02', payment: 5 }],
  });
  // Without a whole month beside them, the sum of the days is already the total.
  expect(answer(days)).not.toHaveProperty('daysTogether');
});

test('weeks, quarters and years are added up, too, and one that lacks its first or last month doesn’t pass for a whole one', () => {
  // Each period with a bill costs 1, so the payment of a sum is the number of billed periods in
  // it. `noData` names the one period that has none.
  const answer = (from: string, count: number, noData?: string) => {
    // Seven characters are a month such as 2024-01, anything longer is a day. The result is cut to
    // the same form, since timestamps are compared as text.
    const period = (index: number) => (from.length === 7 ? shiftMonth(from, index).slice(0, 7) : addDays(from, index));
    const bills = Array.from({ length: count }, (_, index) => period(index)).map(time =>
      time === noData ? abill(time, [], { noData: true }) : abill(time, [group('a', 1)]),
    );
    return answerOf(bills, { start: from, end: period(count - 1), top: 2 }, ofAccount);
  };
  // The 1st was a Thursday.
  expect(answer('2024-02-01', 12)).toMatchObject({
    weeks: [
      { start: '2024-02-01', end: '2024-02-04', payment: 4 },
      { start: '2024-02-05', end: '2024-02-11', payment: 7 },
      { start: '2024-02-12', end: '2024-02-12', payment: 1 },
    ],
  });
  // January has no bill, so the first quarter starts in February and holds 2 months instead of 3.
  expect(answer('2024-01', 6, '2024-01')).toMatchObject({
    quarters: [
      { start: '2024-02', end: '2024-03', payment: 2 },
      { start: '2024-04', end: '2024-06', payment: 3 },
    ],
  });
  // The same at the other end: without June the second quarter ends in May.
  expect(answer('2024-01', 6, '2024-06')).toMatchObject({
    quarters: [
      { start: '2024-01', end: '2024-03', payment: 3 },
      { start: '2024-04', end: '2024-05', payment: 2 },
    ],
  });
  // Five months from February get no quarters, while the six above do, even with one of them
  // empty.
  expect(answer('2024-02', 5)).not.toHaveProperty('quarters');
  // Fourteen months reach into a second year: 12 belong to 2023 and 2 to 2024.
  expect(answer('2023-01', 14)).toMatchObject({ years: [{ payment: 12 }, { payment: 2 }] });
});

test('a running quarter tells what it will have cost: beside whole ones its payment so far would pass for a fall', () => {
  // `Date` counts months from 0, so this is the 10th of June, in the middle of the second quarter.
  vi.useFakeTimers({ now: new Date(2024, 5, 10) });
  const running = abill('2024-06', [], { payment: { ...money(1).payment, est: amount(3) } });
  const bills = [
    ...['2024-01', '2024-02', '2024-03', '2024-04', '2024-05'].map(time => abill(time, [group('a', 3)])),
    running,
  ];
  // The first quarter is 3 × 3 = 9. The second has paid 3 + 3 + 1 = 7 and will have cost 3 + 3 + 3
  // = 9, so June adds its estimate instead of its payment.
  expect(answerOf(bills, { start: '2024-01', end: '2024-06', top: 2 }, ofAccount)).toMatchObject({
    quarters: [{ payment: 9 }, { partial: true, payment: 7, expectedPayment: 9 }],
  });
});

test('what credits have paid for is listed by what was billed', () => {
  // Nothing is paid, but the full amount is invoiced.
  const covered = (key: string, billed: number) => ({ ...group(key, 0), invoice: money(billed).invoice });
  const month = abill('2024-01', [covered('a', 1), covered('b', 50), group('c', 5)]);
  const { bills } = answerOf([month], { start: '2024-01', end: '2024-01', top: 2 }, ofAccount);
  // By payment alone c would come first and b would vanish among the others. An entry counts with
  // the larger of its payment and its invoice, which puts b with 50 at the top and leaves a with 1
  // to be joined.
  expect(bills[0]).toMatchObject({ groups: [{ key: 'b', payment: 0 }, { key: 'c' }, { others: 1 }] });
});

test('after a month that credits have paid, what was billed then stands beside it: costs would seem to have begun', () => {
  // Only the previous amounts matter here. What was paid and what was invoiced are set apart, as
  // they differ where credits have paid.
  const before = (paid: number, invoiced: number) => ({
    payment: { ...money(50).payment, prev: amount(paid) },
    invoice: { ...money(50).invoice, prev: amount(invoiced) },
  });
  // In the month before, a was invoiced 40 and paid 0, while b was invoiced 6 and paid 6. That
  // makes 6 paid and 46 invoiced for the whole month.
  const month = abill('2024-02', [group('a', 45, before(0, 40)), group('b', 5, before(6, 6))], before(6, 46));
  const { bills } = answerOf([month], { start: '2024-02', end: '2024-02', top: 2 }, ofAccount);
  expect(bills[0]).toMatchObject({
    previousPayment: 6,
    previousInvoice: 46,
    groups: [{ key: 'a', previousPayment: 0, previousInvoice: 40 }, { key: 'b' }],
  });
  // For b both previous amounts are 6, so the invoice would only repeat the payment.
  expect((bills[0] as { groups?: object[] }).groups![1]).not.toHaveProperty('previousInvoice');
});

test('what has ended is listed by its name: among the others nobody would find why a month was cheaper', () => {
  const payment = { ...money(1).payment, prev: amount(90) };
  const month = abill('2024-02', [group('a', 9), group('b', 5), group('c', 4), group('plan', 1, { payment })], {
    payment,
  });
  const { bills } = answerOf([month], { start: '2024-02', end: '2024-02', top: 2 }, ofAccount);
  // The two largest now are a and b. The largest of the month before are added to them, led by
  // `plan` with 90, so `top` of 2 gives three names here. Only c is left to be joined.
  expect(bills[0]).toMatchObject({
    groups: [{ key: 'a' }, { key: 'b' }, { key: 'plan', previousPayment: 90 }, { others: 1 }],
  });
});

test('of a month to come those are listed that will cost most', () => {
  const awaited = (key: string, cost: number) => group(key, 0, { payment: { ...money(0).payment, est: amount(cost) } });
  const month = abill('2999-01', [awaited('a', 1), awaited('b', 50), awaited('c', 5)]);
  const { bills } = answerOf([month], { start: '2999-01', end: '2999-01', top: 2 }, ofAccount);
  // As long as no entry has been billed, all are ranked by their expected payment: 50, 5, then 1.
  expect(bills[0]).toMatchObject({ groups: [{ key: 'b', expectedPayment: 50 }, { key: 'c' }, { others: 1 }] });
});

test('a payment that the user has entered passes for no credit, also in a sum', () => {
  const payment = { ...money(1).payment, curr: { ...amount(1), overridden: true } };
  // January has no groups, so the mark of b can come from February alone.
  const months = [abill('2024-01', []), abill('2024-02', [group('a', 5), group('b', 1, { payment })], { payment })];
  const answer = answerOf(months, { start: '2024-01', end: '2024-02', top: 1 }, ofAccount);
  // The total names b although `top` is 1, since a sum lists more than it is asked for. February
  // joins b with the others, and one entered part is enough to mark the joined entry.
  expect(answer).toMatchObject({
    total: { enteredByUser: true, groups: [{ key: 'a' }, { key: 'b', enteredByUser: true }] },
    bills: [{}, { enteredByUser: true, groups: [{ key: 'a' }, { others: 1, enteredByUser: true }] }],
  });
  // An entered payment marks its own month and the total, but no other month.
  expect(answer.bills[0]).not.toHaveProperty('enteredByUser');
});

test('a month isn’t compared with one before it that still lacks bills', () => {
  vi.useFakeTimers({ now: new Date(2026, 11, 2, 9) });
  const isCompared = (month: string) =>
    'previousPayment' in
    answerOf([abill(month, [group('a', 5)])], { start: month, end: month, top: 5 }, ofAccount).bills[0]!;
  // November is compared with October, which is over. December isn't, as `ofAccount` calls
  // November late, and neither is January, as December is still running.
  expect(['2026-11', '2026-12', '2027-01'].map(isCompared)).toEqual([true, false, false]);
});

test('the first month of all has none before it to compare with, which isn’t one of nothing', () => {
  const isCompared = (before: { paid: number; invoiced: number }, filters: object[] = []) => {
    const { payment, invoice } = money(5);
    const month = abill('2024-03', [group('a', 5)], {
      payment: { ...payment, prev: amount(before.paid) },
      invoice: { ...invoice, prev: amount(before.invoiced) },
    });
    const asked = { start: '2024-03', end: '2024-03', top: 5, filters };
    // `in` also finds a key whose value is undefined, so the property has to be absent altogether.
    return 'previousPayment' in answerOf([month], asked, ofAccount).bills[0]!;
  };
  // Only zeros without a filter make a first month. An invoice of 7 proves that there was a bill
  // before, even with nothing paid. For the filter an empty object is enough.
  const nothing = { paid: 0, invoiced: 0 };
  // Credits paid all of it; and what passes a filter may be new.
  expect([isCompared(nothing), isCompared({ paid: 0, invoiced: 7 }), isCompared(nothing, [{}])]).toEqual([
    false,
    true,
    true,
  ]);
});

test('a month is compared with one before it that did cost nothing', () => {
  const { payment, invoice } = money(5);
  const before = { payment: { ...payment, prev: amount(0) }, invoice: { ...invoice, prev: amount(0) } };
  // These are the same zeros as those of a first month. But February is among the bills, and
  // without `noData`, so its 0 is a real amount.
  const months = [abill('2024-02', []), abill('2024-03', [group('a', 5)], before)];
  const { bills } = answerOf(months, { start: '2024-02', end: '2024-03', top: 5 }, ofAccount);
  expect(bills[1]).toHaveProperty('previousPayment', 0);
});

test('a month names the accounts that the one before it lacks: all that they cost would pass for a rise', () => {
  const accountsOf = (prev: number, more: Partial<ABill> = {}) => {
    const { payment, invoice } = money(5);
    const before = { payment: { ...payment, prev: amount(prev) }, invoice: { ...invoice, prev: amount(prev) } };
    return abill('2024-03', [group('a', 5)], { ...before, ...more });
  };
  // Only the accounts matter here, so nothing is listed.
  const lists = { merge: mergePBills, isLate: () => false, lists: () => ({}) };
  // The previous amount stays at 3, which alone would count as a month to compare with. What the
  // flags below say has to outweigh it.
  const costing = (curr: number, est: number) => {
    const amounts = { curr: amount(curr), prev: amount(3), est: amount(est) };
    return { payment: amounts, invoice: amounts };
  };
  const lackedBefore = (...accounts: ABill[]) => {
    const bill = { ...pbill('2024-03', accounts), payment: { ...money(10).payment, prev: amount(4) } };
    return answerOf([bill], { start: '2024-03', end: '2024-03', top: 5 }, lists).bills[0]!.previousPaymentLacks;
  };
  const office = { id: 'a2', name: 'Office' };
  // Office had nothing in the month before, so the 4 are those of the other account alone. The id
  // is told as well, since names may be the same.
  expect(lackedBefore(accountsOf(4), accountsOf(0, office))).toEqual(['Office (a2)']);
  expect(lackedBefore(accountsOf(4), accountsOf(3, office))).toBeUndefined();
  // Its sync has stopped within that month, of which the first days are known.
  const stopped = { ...office, isPreviousCut: true, noData: true };
  // The 3 of the month before are only a part of it, and 9 are expected now. So the account is
  // named in spite of its earlier amount, and although it has no bill yet.
  expect(lackedBefore(accountsOf(4), accountsOf(3, { ...stopped, ...costing(0, 9) }))).toEqual(['Office (a2)']);
  // It began within that month, and on the first of this one has no bill yet.
  const begun = { ...office, isPreviousBegun: true, noData: true };
  expect(lackedBefore(accountsOf(4), accountsOf(3, { ...begun, ...costing(0, 9) }))).toEqual(['Office (a2)']);
  // It has ended before.
  expect(lackedBefore(accountsOf(4), accountsOf(0, { ...office, ...money(0), noData: true }))).toBeUndefined();
});

test('a day isn’t compared with one before it that has no bill', () => {
  const payment = { ...money(0).payment, prev: amount(4) };
  const days = [abill('2024-03-04', [], { noData: true, payment }), abill('2024-03-05', [group('a', 5)])];
  const { bills } = answerOf(days, { start: '2024-03-04', end: '2024-03-05', top: 5 }, ofAccount);
  // The first day has no bill, yet a known amount of 4 before it, and keeps its comparison. The
  // second would stand beside that empty day.
  expect(bills.map(bill => 'previousPayment' in bill)).toEqual([true, false]);
});

test('where bills are still to come nothing is told as 0', () => {
  vi.useFakeTimers({ now: new Date(2026, 11, 10, 9) });
  const [ninth, tenth] = ['2026-12-09', '2026-12-10'].map(day => abill(day, [], { noData: true }));
  const answer = (...bills: ABill[]) => answerOf(bills, { start: '2026-12-09', end: '2026-12-10', top: 5 }, ofAccount);
  // With no bills there is no total to tell, and `toEqual` lets no further property with a value
  // pass.
  expect(answer()).toEqual({ noData: true, bills: [] });
  // Two days without data still give a total, but a marked one.
  expect(answer(ninth!, tenth!)).toMatchObject({ total: { noData: true } });
  // Nor has the day before a bill, as likely as not.
  expect(answer(tenth!).bills[0]).not.toHaveProperty('previousPayment');
});

test('lists don’t repeat the payment as invoice and list price; those of many periods tell what was paid alone', () => {
  const { invoice } = money(5);
  // Paid, invoiced and listed at the same 5, so that the last two would repeat the first.
  const paidInFull = group('a', 5, { invoice: { ...invoice, curr: amount(5) }, price: amount(5) });
  const toldIn = (...months: string[]) => {
    const bills = months.map(month => abill(month, [paidInFull, group('b', 1)]));
    const answer = answerOf(bills, { start: months[0]!, end: months.at(-1)!, top: 5 }, ofAccount);
    const { groups } = answer.bills.at(-1) as { groups?: Record<string, unknown>[] };
    const amounts = ['invoice', 'listPrice', 'previousPayment'];
    // A key that is present but undefined counts as not told.
    return groups?.map(entry => amounts.filter(name => entry[name] !== undefined));
  };
  // A single month keeps the previous payment of both entries. Invoice and list price remain only
  // for b, where they differ from the payment.
  expect(toldIn('2024-01')).toEqual([['previousPayment'], ['invoice', 'listPrice', 'previousPayment']]);
  // Three months are more than `MOST_PERIODS_IN_DETAIL`, which is 2, so list price and previous
  // payment go. The invoice of b stays, as it still differs.
  expect(toldIn('2024-01', '2024-02', '2024-03')).toEqual([[], ['invoice']]);
});

test('a sum that lacks some of the months says so, however an engine leaves them out', () => {
  const [january, march, april] = ['2024-01', '2024-03', '2024-04'].map(month => abill(month, [group('a', 5)]));
  const empty = abill('2024-02', [], { noData: true });
  const lacks = (start: string, ...bills: ABill[]) =>
    answerOf(bills, { start, end: '2024-04', top: 5 }, ofAccount).withoutBills;
  // A month is lacking if it has no entry, as January and February in the first case, or one
  // marked `noData`, as February in the second.
  expect([
    lacks('2024-01', march!, april!),
    lacks('2024-01-01', january!, empty, march!, april!),
    // A single day may come late.
    lacks('2024-02-29', march!, april!),
  ]).toEqual([['2024-01', '2024-02'], ['2024-02'], undefined]);
});

test('months to come without an estimate are named: that of the others would pass for that of all', () => {
  vi.useFakeTimers({ now: new Date(2026, 11, 25, 9) });
  // Nothing is billed yet, but 5 are expected: the estimate keeps January from being named below.
  const january = abill('2027-01', [], { noData: true, payment: { curr: amount(0), prev: amount(0), est: amount(5) } });
  const asked = (end: string, bill = january) =>
    answerOf([bill], { start: '2026-12', end, top: 5 }, ofAccount).withoutEstimate;
  // February and March have no entry and so no estimate. December has none either, but it is
  // already running on the 25th and isn't a month to come.
  expect([asked('2027-03'), asked('2027-01')]).toEqual([['2027-02', '2027-03'], undefined]);
  // Credits will pay for all of it.
  const { est: _none, ...payment } = january.payment;
  // The payment has lost its estimate and the invoice has one of 5: one of the two is enough.
  const paid = { ...january, payment, invoice: { ...january.invoice, est: amount(5) } };
  expect(asked('2027-01', paid)).toBeUndefined();
});

test('a month for which nobody has entered the bill of an account says whose is missing', () => {
  const entered = { noData: true, id: 'a2', name: 'Data centre', type: 'CustomCloud' };
  const lists = { merge: mergePBills, isLate: () => false, lists: () => ({}) };
  const lacks = (timestamp: string) => {
    // The first account has its bill, so the month as a whole isn't empty and the missing one has
    // to be named.
    const bill = pbill(timestamp, [abill(timestamp, [group('a', 5)]), abill(timestamp, [], entered)]);
    return answerOf([bill], { start: timestamp, end: timestamp, top: 5 }, lists).bills[0]!.lacksBillsOf;
  };
  // No day has it.
  expect([lacks('2024-03'), lacks('2024-03-05')]).toEqual([['Data centre (a2)'], undefined]);
  // The sum lacks it, too, unless the account has only begun later.
  const sumLacks = (before: number) => {
    const payment = { ...money(0).payment, prev: amount(before) };
    const [april, may] = ['2024-04', '2024-05'].map(month => abill(month, [group('a', 5)]));
    // May has only the other account, so the entry of April is all that the total can learn of the
    // data centre from.
    const bills = [pbill('2024-04', [april!, abill('2024-04', [], { ...entered, payment })]), pbill('2024-05', [may!])];
    return answerOf(bills, { start: '2024-04', end: '2024-05', top: 5 }, lists);
  };
  // A previous amount of 80 shows that the account had bills before April, so that one is missing.
  // With 0 before, it may not have begun yet.
  expect(sumLacks(80)).toMatchObject({ total: { lacksBillsOf: ['Data centre (a2)'] } });
  expect(sumLacks(0)).not.toHaveProperty('total.lacksBillsOf');
});

test('the sum of a year names accounts that have bills of its end alone: the next one would pass for a rise', () => {
  const lists = { merge: mergePBills, isLate: () => false, lists: () => ({}) };
  const sinceWhen = (...months: string[][]) => {
    const bills = months.map((ids, index) => {
      // The index gives October to December, so this works for up to three months.
      const month = `2025-1${index}`;
      return pbill(
        month,
        ids.map(id => abill(month, [group('a', 5)], { id, name: 'Shop' })),
      );
    });
    return answerOf(bills, { start: '2025-10', end: '2025-12', top: 5 }, lists);
  };
  // The second account has a bill of December alone, while the first has three. The key is the
  // first month with a bill.
  expect(sinceWhen(['a1'], ['a1'], ['a1', 'a2'])).toMatchObject({ billedOnlySince: { '2025-12': ['Shop (a2)'] } });
  // Without any bills the first months are named themselves.
  expect(sinceWhen([], ['a1', 'a2'], ['a1'])).not.toHaveProperty('billedOnlySince');
});

test('a sum, and a single month, name the account that was connected within it: a part would pass for all, also in an average', () => {
  const billOf = (month: string, id: string) =>
    abill(month, [group('a', 5)], {
      id,
      name: 'Shop',
      billedSince: id === 'a2' && month === '2025-10' ? '2025-10-16' : undefined,
    });
  const months = ['2025-10', '2025-11', '2025-12'];
  const asked = { start: '2025-10', end: '2025-12', top: 5 };
  const lists = { isLate: () => false, lists: () => ({}) };
  // The key is a day, not the month: `billedSince` is more exact than the first month with a bill.
  const since = { billedOnlySince: { '2025-10-16': ['Shop (a2)'] } };
  const all = months.map(month => pbill(month, [billOf(month, 'a1'), billOf(month, 'a2')]));
  expect(answerOf(all, asked, { ...lists, merge: mergePBills })).toMatchObject(since);
  const own = months.map(month => billOf(month, 'a2'));
  expect(answerOf(own, asked, { ...lists, merge: mergeABills })).toMatchObject(since);
  const alone = { start: '2025-10', end: '2025-10', top: 5 };
  // A single month has no other beside it, so only `billedSince` can tell that it is a part.
  expect(answerOf(own.slice(0, 1), alone, { ...lists, merge: mergeABills })).toMatchObject(since);
});

test('the sum of days names an account that was connected within them, also where they are its own', () => {
  const span = { start: '2026-11-01', end: '2026-11-08', top: 5 };
  const lists = { isLate: () => false, lists: () => ({}) };
  const days = Array.from({ length: 8 }, (_, index) => `2026-11-0${index + 1}`);
  const billOf = (id: string, day: string, noData = false) => abill(day, [group('a', 5)], { id, name: 'Shop', noData });
  // Dates written year first sort as text in the order of time.
  const isBegun = (day: string) => day >= '2026-11-06';
  const all = days.map(day => {
    // The first account has no data on the 1st, so the days begin with a gap that has nothing to
    // do with the second account.
    const older = billOf('a1', day, day === days[0]);
    return pbill(day, isBegun(day) ? [older, billOf('a2', day)] : [older]);
  });
  const since = { billedOnlySince: { '2026-11-06': ['Shop (a2)'] } };
  const october = pbill('2026-10', [billOf('a1', '2026-10')]);
  // Once the days stand alone, once a whole month comes before them, and the start moves with the
  // first bill.
  for (const bills of [all, [october, ...all]]) {
    const start = bills[0]!.timestamp;
    expect(answerOf(bills, { ...span, start }, { ...lists, merge: mergePBills })).toMatchObject(since);
  }
  const ofOne = { ...lists, merge: mergeABills };
  // No other account shows here that there were days before the 6th. Only the start that was asked
  // for does.
  const own = days.filter(isBegun).map(day => billOf('a2', day));
  expect(answerOf(own, span, ofOne)).toMatchObject(since);
  const whole = days.map(day => billOf('a1', day));
  // Bills from the first day on give no note, whether the period starts with a day or with a
  // month.
  for (const start of [span.start, '2026-11'])
    expect(answerOf(whole, { ...span, start }, ofOne)).not.toHaveProperty('billedOnlySince');
});

test('a month and its sum name the account whose bills stopped coming: a few days would pass for all that it cost', () => {
  vi.useFakeTimers({ now: new Date(2026, 11, 25, 9) });
  // Of 90 expected only 5 have come.
  const payment = { ...money(5).payment, est: amount(90) };
  const billOf = (month: string) =>
    pbill(month, [abill(month, [], { id: 'a1', name: 'Shop', payment }), abill(month, [], { id: 'a2' })]);
  const answerFor = (months: string[], stopped?: ReadonlySet<string>) => {
    const lists = { merge: mergePBills, isLate: () => false, stopped, lists: () => ({}) };
    return answerOf(months.map(billOf), { start: months[0]!, end: months.at(-1)!, top: 5 }, lists);
  };
  const lackedIn = (month: string, stopped?: ReadonlySet<string>) => answerFor([month], stopped).bills[0]!.lacksBillsOf;
  const shop = ['Shop (a1)'];
  // Of a month that is long over, nothing but a bill that never came is still expected.
  expect([lackedIn('2026-12', new Set(['a1'])), lackedIn('2026-12'), lackedIn('2026-10')]).toEqual([
    shop,
    undefined,
    shop,
  ]);
  // January is still to come, so a bill that isn't there yet is not a missing one.
  expect(lackedIn('2027-01', new Set(['a1']))).toBeUndefined();
  // The total lacks the account because of December alone.
  expect(answerFor(['2026-12', '2027-01'], new Set(['a1']))).toMatchObject({ total: { lacksBillsOf: shop } });
});

test('a quarter that isn’t over is told with what it will have cost, and so is what it is made of', () => {
  vi.useFakeTimers({ now: new Date(2026, 11, 10, 9) });
  const payment = { ...money(80).payment, est: amount(120) };
  const december = abill('2026-12', [group('a', 80, { payment })], { payment });
  const months = [
    abill('2026-10', [group('a', 70), group('ended', 30)]),
    abill('2026-11', [group('a', 100)]),
    december,
  ];
  const answer = answerOf(months, { start: '2026-10', end: '2026-12', top: 5 }, ofAccount);
  // For a, 70 + 100 + 80 = 250 is paid, and the 40 that December still lacks make 290. With the 30
  // of `ended` that is 280 and 320.
  expect(answer).toMatchObject({
    total: {
      payment: 280,
      expectedPayment: 320,
      groups: [{ key: 'a', payment: 250, expectedPayment: 290 }, { key: 'ended' }],
    },
  });
  // Nothing more is to come for it, so its estimate would equal its payment of 30.
  expect((answer as { total: { groups?: object[] } }).total.groups?.[1]).not.toHaveProperty('expectedPayment');
});

test('where credits pay for everything, a month to come and a running one tell what will be invoiced', () => {
  vi.useFakeTimers({ now: new Date(2026, 11, 10, 9) });
  const onCredits = (billed: number, expected: number) => ({
    ...money(0),
    invoice: { curr: amount(billed), prev: amount(0), est: amount(expected) },
  });
  const months = [
    abill('2026-12', [group('a', 0, onCredits(80, 120)), group('rent', 0, onCredits(7, 7))], onCredits(87, 127)),
    abill('2027-01', [], { ...onCredits(0, 110), noData: true }),
  ];
  const answer = answerOf(months, { start: '2026-12', end: '2027-01', top: 5 }, ofAccount);
  // The invoices expected are 127 and 110, together 237. The second group tells its 7 although
  // that much is already billed, since its month is still running.
  expect(answer).toMatchObject({
    total: { payment: 0, invoice: 87, expectedInvoice: 237 },
    bills: [
      { payment: 0, invoice: 87, expectedInvoice: 127, groups: [{ expectedInvoice: 120 }, { expectedInvoice: 7 }] },
      { noData: true, expectedInvoice: 110 },
    ],
  });
  // Searching the text finds the property at any depth, in the total, the months and their groups.
  expect(JSON.stringify(answer)).not.toContain('expectedPayment');
});

test('what a running month has cost already, and won’t exceed, is told as all that is expected', () => {
  vi.useFakeTimers({ now: new Date(2026, 11, 10, 9) });
  const paid = { payment: { ...money(80).payment, est: amount(80) } };
  const months = ['2026-11', '2026-12'].map(month => abill(month, [group('Rent', 80, paid)], paid));
  const answer = answerOf(months, { start: '2026-11', end: '2026-12', top: 5 }, ofAccount);
  expect(answer).toMatchObject({
    total: { payment: 160, expectedPayment: 160 },
    bills: [{}, { expectedPayment: 80, groups: [{ expectedPayment: 80 }] }],
  });
  // November has the same estimate as December, but it is over, so its payment says it all.
  expect(answer.bills[0]).not.toHaveProperty('expectedPayment');
  // Without an estimate nobody knows.
  const unknown = abill('2026-12', [group('Rent', 80), group('Power', 9)]);
  const { bills } = answerOf([unknown], { start: '2026-12', end: '2026-12', top: 1 }, ofAccount);
  expect(JSON.stringify(bills)).not.toContain('expectedPayment');
});

test('what a month will have cost says whose bill it leaves out, since nobody has entered that yet', () => {
  vi.useFakeTimers({ now: new Date(2026, 11, 10, 9) });
  const nothing = money(0);
  const known = (est: number) => ({ payment: { ...nothing.payment, est: amount(est) } });
  // The first account has no bill yet, but its 9 are part of the estimate. The second has an
  // estimate of 0, so the expected amount says nothing about it.
  const accounts = [
    abill('', [], { id: 'a1', name: 'Late', noData: true, ...known(9) }),
    abill('', [], { id: 'a2', name: 'Data centre', noData: true, type: 'CustomCloud', ...known(0) }),
  ];
  const lists = { merge: mergePBills, isLate: () => false, lists: () => ({}) };
  const lackedIn = (month: string, more: Partial<PBill> = {}) =>
    answerOf([{ ...pbill(month, accounts), ...known(9), ...more }], { start: month, end: month, top: 5 }, lists)
      .bills[0]!.expectedPaymentLacks;
  expect([lackedIn('2026-12'), lackedIn('2027-01', { noData: true }), lackedIn('2026-10')]).toEqual([
    ['Data centre (a2)'],
    ['Data centre (a2)'],
    undefined,
  ]);
  const year = ['2026-11', '2026-12'].map(month => ({ ...pbill(month, accounts), ...known(9) }));
  // Both months have an estimate of 9, but only the running December adds to what is expected: the
  // total is 9, not 18.
  expect(answerOf(year, { start: '2026-11', end: '2026-12', top: 5 }, lists)).toMatchObject({
    total: { expectedPayment: 9, expectedPaymentLacks: ['Data centre (a2)'] },
  });
});
