/*
 * Checks how bills of several days or months are merged into one, for single accounts, all
 * accounts and cost centres. Most tests build small bills from fixtures, merge them and compare
 * the sums with figures that can be added up by hand. Inputs that must stay untouched are frozen
 * first. The last tests cover the helpers that add up plain amounts.
 */
import { expect, test } from 'vitest';
import { abill, amount, group, money, pbill, uaccount, ubill } from './billFixtures.ts';
import type { ABill, PBillVTagGroup } from './billRecords.ts';
import { addInto, mergeBills, mergePBills, mergeUBills, mergeABills, sumBillAmounts } from './mergeBills.ts';

/** Merges leave what they are given as it was. */
function frozen<T>(value: T): T {
  // Modules run in strict mode, so a merge that writes to a frozen input throws and fails its
  // test. The recursion ends at primitives and at null, which `typeof` also calls an object.
  if (typeof value === 'object' && value !== null)
    for (const field of Object.values(Object.freeze(value))) frozen(field);
  return value;
}

const row = (payment: number) => ({ ...money(payment), dims: [] });
/**
 * The total is twice the tagged payment and the resource total stays 50, so a merged result shows
 * which fields were added up and which were not.
 */
const coverage = (payment: number, covered: number) => ({
  paymentForTag: payment,
  paymentTotal: 2 * payment,
  resourceCountCovered: covered,
  resourceCountTotal: 50,
});

test("days become one month: money adds up, resources don't", () => {
  // The second day lists "rds" before "ecs", and the third has null for rows. The merge must
  // therefore match groups by key, not by position, and must cope with missing rows.
  const days = frozen([
    abill('2024-05-01', [group('ecs', 10, { resourceCount: 40, coverage: 0.5, rows: [row(10)] }), group('oss', 1)], {
      userDiscount: 0.9,
      tagCoverage: coverage(4, 7),
    }),
    abill('2024-05-02', [group('rds', 5), group('ecs', 20, { resourceCount: 42, coverage: 1, rows: [row(20)] })], {
      userDiscount: 0.8,
      tagCoverage: coverage(6, 9),
    }),
    abill('2024-05-03', [group('ecs', 30, { resourceCount: 41, rows: null })], { tagCoverage: coverage(1, 8) }),
  ]);
  // Payments for tags add up to 4 + 6 + 1 = 11, but the covered resources are 9, the highest of 7,
  // 9 and 8: the same resource is there on several days and would be counted again.
  const month = mergeABills(days, '2024-05', 'monthly');
  expect(month).toMatchObject({
    ...money(66),
    timestamp: '2024-05',
    granularity: 'monthly',
    span: { start: '2024-05-01', end: '2024-05-03' },
    userDiscount: 0.9,
    tagCoverage: { paymentForTag: 11, paymentTotal: 22, resourceCountCovered: 9, resourceCountTotal: 50 },
  });
  // Groups come in the order in which their keys first appear. For "ecs" 10 + 20 + 30 makes 60,
  // while the resource count is the highest day's 42. Rows are put one after another, even where
  // their dimensions are the same.
  expect(month.groups).toEqual([
    { ...money(60), groupKey: { key: 'ecs', desc: '' }, resourceCount: 42, coverage: 0.5, rows: [row(10), row(20)] },
    group('oss', 1),
    group('rds', 5),
  ]);
  // The merged rows must be copies: this one came from the second day, and writing to a shared
  // object would throw, as the days are frozen.
  month.groups![0]!.rows![1]!.payment.curr.total = 0;
  expect(days[1]!.groups![1]!.rows![0]!.payment.curr.total).toBe(20);
});

test.each([
  { case: 'a first day without data', days: [true, false], is: false },
  { case: 'a last day without data', days: [false, true], is: false },
  { case: 'no day with data', days: [true, true], is: true },
])('$case: noData $is', ({ days, is }) => {
  const bills = days.map((noData, day) => abill(`2024-05-0${day + 1}`, [], { noData }));
  expect(mergeABills(bills, '2024-05', 'monthly').noData).toBe(is);
  expect(
    mergePBills(
      [pbill('2024-05-01', [], { noData: days[0] }), pbill('2024-05-02', [], { noData: days[1] })],
      '',
      'daily',
    ).noData,
  ).toBe(is);
});

test('two groups of one bill under one key lose no money', () => {
  const nameless = { groupKey: { key: '', desc: '' } };
  // A merge that only looked up groups of earlier bills would let the second replace the first and
  // keep 4 of the 7.
  const bill = abill('2024-05', [group('', 3, nameless), group('', 4, nameless)]);
  expect(mergeABills([bill], '2024-05', 'monthly').groups).toMatchObject([{ payment: { curr: amount(7) } }]);
});

test('all-accounts bills merge by account, currency and virtual tag value', () => {
  const account = (id: string, payment: number): Partial<ABill> => ({ id, ...money(payment) });
  const vtag = (value: string, accountId: string, payment: number): PBillVTagGroup => ({
    value,
    ...money(payment),
    byAccount: [
      {
        accountId,
        accountName: accountId,
        accountType: 'AWS',
        ...money(payment),
      },
    ],
  });
  // The months differ in what they have: "b2" appears in the second, and the third has neither
  // currencies nor tag values. The payments are 1, 2 + 8 and 4, thus 15 in all.
  const months = frozen([
    pbill('2024-01', [abill('2024-01', [group('ecs', 1)])], {
      byCurrency: [{ currency: 'CNY', ...money(1) }],
      byVTag: [vtag('prod', 'a1', 1)],
    }),
    pbill('2024-02', [abill('2024-02', [group('ecs', 2)]), abill('2024-02', [], account('b2', 8))], {
      byCurrency: [
        { currency: 'USD', ...money(8) },
        { currency: 'CNY', ...money(2) },
      ],
      byVTag: [vtag('prod', 'b2', 8), vtag('N/A', 'a1', 2)],
    }),
    pbill('2024-03', [abill('2024-03', [group('ecs', 4)])]),
  ]);
  const range = mergePBills(months, '2024-01-01', 'monthly');
  // The timestamp is the one passed in, while the span comes from the first and last bill.
  expect(range).toMatchObject({ ...money(15), span: { start: '2024-01', end: '2024-03' }, timestamp: '2024-01-01' });
  expect(range.vIzoze!.map(bill => [bill.id, bill.payment.curr.total, bill.groups!.length])).toEqual([
    ['a1', 7, 1],
    ['b2', 8, 0],
  ]);
  // The third month has no entries by currency, so CNY is 1 + 2 = 3 although "a1" paid 7.
  expect(range.byCurrency!.map(entry => [entry.currency, entry.payment.curr.total])).toEqual([
    ['CNY', 3],
    ['USD', 8],
  ]);
  // "prod" is 1 from "a1" and 8 from "b2", so its accounts have to be merged within the value as
  // well.
  expect(range.byVTag!.map(entry => [entry.value, entry.payment.curr.total, entry.byAccount!.length])).toEqual([
    ['prod', 9, 2],
    ['N/A', 2, 1],
  ]);
  // A breakdown that no bill has stays absent instead of becoming an empty list.
  expect(mergePBills([months[2]!], '2024-03', 'monthly')).not.toHaveProperty('byVTag');
});

test('cost centres merge with their subtree; an account that arrives by two ways stays two', () => {
  // The same account comes both directly and through this mount point, so its id alone can't be
  // the key.
  const mounted = { mountPoint: { id: 'm1' } };
  const months = frozen([
    ubill('2024-01', 'root', 3, {
      billByAccount: [uaccount('a1', 1, { groups: [group('ecs', 1, { unitId: 'u1' })] }), uaccount('a1', 2, mounted)],
      children: [ubill('2024-01', 'web', 1, { children: [ubill('2024-01', 'shop', 1)] })],
    }),
    ubill('2024-02', 'root', 5, {
      billByAccount: [
        uaccount('a1', 5, { groups: [group('ecs', 2, { unitId: 'u1' }), group('ecs', 3, { unitId: 'u2' })] }),
      ],
      children: [ubill('2024-02', 'web', 4, { children: [ubill('2024-02', 'shop', 4)] })],
    }),
  ]);
  const merged = mergeUBills(months, '2024-01', 'monthly');
  expect(merged).toMatchObject({ ...money(8), span: { start: '2024-01', end: '2024-02' } });
  // The direct entries give 1 + 5 = 6; the mounted one keeps its 2.
  expect(merged.billByAccount!.map(entry => entry.payment.curr.total)).toEqual([6, 2]);
  // Groups are told apart by unit too: "ecs" of "u1" is 1 + 2, that of "u2" is 3 from the second
  // month alone.
  expect(merged.billByAccount![0]!.groups!.map(entry => [entry.unitId, entry.payment.curr.total])).toEqual([
    ['u1', 3],
    ['u2', 3],
  ]);
  // Two levels down, "shop" is 1 + 4, which shows that children are merged recursively.
  expect(merged.children![0]!.children![0]!.payment.curr.total).toBe(5);
});

test('an odd key reaches no other object', () => {
  // `JSON.parse` makes "__proto__" an own key, where an object literal would set the prototype.
  // Followed blindly, it would lead to the prototype that plain objects share.
  addInto({}, JSON.parse('{"__proto__": {"total": 1}}'));
  expect(({} as { total?: number }).total).toBeUndefined();
});

test('a payment without an estimate counts as its own estimate', () => {
  const open = { ...money(10), payment: { curr: amount(10), prev: amount(0), est: amount(25) } };
  // The first payment has no estimate and counts with its 1, the second with its 25 rather than
  // the 10 paid so far.
  expect(mergeBills([money(1), open]).payment.est).toEqual(amount(26));
  expect(sumBillAmounts(money(1), open).payment.est).toEqual(amount(26));
  expect(sumBillAmounts(money(1)).payment.est).toEqual(amount(1));
  const byHand = { ...money(1), price: { ...amount(2), overridden: true } };
  // `sumBillAmounts` keeps the mark of a price set by hand, while `mergeBills` drops it, even for
  // a single bill.
  expect(sumBillAmounts(byHand, money(1)).price).toEqual({ ...amount(4), overridden: true });
  expect(mergeBills([byHand]).price).toEqual(amount(2));
});
