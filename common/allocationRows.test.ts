/*
 * Checks how records of several periods are merged into one row each, for accounts, cost centres,
 * group rows and usage. Fixtures build one bill or row per month, the merge functions group them
 * by key, and money is summed while coverage is worked out anew by `effectiveCoverage`. That
 * function is tested first, since the merged coverages further down rest on it. Resource counts
 * and unit prices don't add up over the months, which the expected values show.
 */
import { expect, test } from 'vitest';
import { effectiveCoverage, mergeAccountsAcrossBills, mergeChildrenAcrossBills } from './allocationRows.ts';
import { mergeGroupRows, mergeGroups, mergeUsage, resolveDetailUnitId } from './allocationRows.ts';
import { amount, group, money, uaccount, ubill, usage } from './billFixtures.ts';
import { acctKey } from './mergeBills.ts';

// Each payment is divided by its coverage to get the cost it came from: 50 / 0.5 + 50 / 0.25 =
// 300, and 100 / 300 is a third. Amounts count without their sign: 30 / 0.3 + 45 / 0.9 = 150 and
// 75 / 150 = 0.5, where signed sums would give -0.3. Parts with coverage up to 0.0001 are skipped;
// if no cost is left, the first part's coverage stands, or 0 without parts.
test.each([
  {
    case: 'a half and a quarter of equal payments',
    parts: [
      [0.5, 50],
      [0.25, 50],
    ],
    is: 1 / 3,
  },
  {
    case: 'nothing allocated',
    parts: [
      [0.00005, 0],
      [0, 0],
    ],
    is: 0.00005,
  },
  {
    case: 'only credits',
    parts: [
      [0.4, -5],
      [0.8, -5],
    ],
    is: 10 / 18.75,
  },
  {
    case: 'a credit among costs',
    parts: [
      [0.3, 30],
      [0.9, -45],
    ],
    is: 0.5,
  },
  { case: 'no period', parts: [], is: 0 },
])('coverage of $case', ({ parts, is }) => {
  expect(effectiveCoverage(parts.map(([coverage = 0, payment = 0]) => ({ coverage, payment })))).toBeCloseTo(is, 9);
});

test('an account is known by the way it arrives', () => {
  // The empty `unitIdRemote` must count as missing, so that `domainIdRemote` takes its place in
  // the detail id.
  const mountPoint = { id: 'm1', unitIdRemote: '', domainIdRemote: 'd2' };
  expect([acctKey(uaccount('a', 1)), acctKey(uaccount('a', 1, { mountPoint }))]).toEqual(['a|', 'a|m1']);
  expect(resolveDetailUnitId({ mountPoint }, 'u1', 'd1')).toBe('m1-d2');
  expect([resolveDetailUnitId({}, 'u1', 'd1'), resolveDetailUnitId({}, '', 'd1')]).toEqual(['u1', 'd1']);
});

test('accounts and cost centres of several months become one list each', () => {
  const shared = (payment: number, coverage: number) => [
    group('ecs', payment, { unitId: 'u1', coverage, resourceCount: payment }),
  ];
  const month = (timestamp: string, payment: number, coverage: number) => {
    const billByAccount = [uaccount('a', payment, { groups: shared(payment, coverage) })];
    return ubill(timestamp, 'root', payment, {
      billByAccount,
      children: [ubill(timestamp, 'web', payment, { billByAccount })],
    });
  };
  // The costs before are 40 / 0.5 = 80 and 20 / 0.25 = 80, so the merged coverage is 60 / 160 =
  // 0.375. The resource count is the larger of 40 and 20, as the same resources may occur in both
  // months.
  const months = [month('2024-01', 40, 0.5), month('2024-02', 20, 0.25)];
  const [account] = mergeAccountsAcrossBills(months);
  expect(account).toMatchObject({ payment: { curr: amount(60) } });
  expect(account!.groups).toMatchObject([{ resourceCount: 40, coverage: 0.375, payment: { curr: amount(60) } }]);
  const [web] = mergeChildrenAcrossBills(months);
  expect(web).toMatchObject({ id: 'web', billByCurrency: [], payment: { curr: amount(60) }, billByAccount: [account] });
  expect(web).not.toHaveProperty('children');
  // The cost centre is part of the key, so the same group borne by `u1` and `u2` stays two
  // entries.
  expect(mergeGroups([...shared(1, 1), group('ecs', 1, { unitId: 'u2' })])).toHaveLength(2);
});

test('rows keep a part for every month, newest first', () => {
  const dims = [{ groupBy: 'region', groupKey: { key: 'A', desc: '' } }];
  const entry = (month: string, payment: number, coverage: number) => ({
    month,
    row: { ...money(payment), coverage, dims },
  });
  // The months go in oldest first, so the order of the parts comes from sorting. Equal credits of
  // -1 still weigh by size: 2 / (5 + 1.11) is about 0.327.
  const [row] = mergeGroupRows([entry('2024-01', -1, 0.2), entry('2024-02', -1, 0.9)]);
  expect(row!.coverageParts.map(part => part.month)).toEqual(['2024-02', '2024-01']);
  expect(row!.coverage).toBeCloseTo(2 / (1 / 0.2 + 1 / 0.9), 9);
});

test("three months of usage don't cost three times the unit price", () => {
  const months = ['2024-01', '2024-02', '2024-03'].map((month, index) => ({
    month,
    row: usage('item', 10, { coverage: 1, resourceCount: { curr: 10 + index, prev: 1 } }),
  }));
  // Usage adds up to 30, while the price is carried over from the first row and the count is the
  // largest of 10, 11 and 12.
  const [row] = mergeUsage(months);
  expect(row).toMatchObject({
    bill: { payment: { curr: amount(30) } },
    usageByUnit: [{ curr: 30 }],
    priceByUnit: [{ curr: 0.5 }],
    resourceCount: { curr: 12, prev: 1 },
    coverage: 1,
  });
  // Every part also keeps the unit price of its own month, apart from the one on the merged row.
  expect(row!.coverageParts.every(part => part.priceByUnit?.[0]?.curr === 0.5)).toBe(true);
});
