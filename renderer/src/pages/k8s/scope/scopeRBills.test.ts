/*
 * Checks the two steps that turn whole resource bills into those of a scope: allocating a month's
 * charges, then merging months. The builders use the payment as the usage figure too, so one
 * number tells what to expect of both. Money and quantities can then be followed through nested
 * items with simple sums.
 */
import { expect, test } from 'vitest';
import { money } from '#common/billFixtures.ts';
import type { ChargeItem, UnitValue } from '#common/billRecords.ts';
import type { K8sResourceBill } from '#page/api/K8sService.ts';
import { allocateRBillCharges } from './allocateRBillCharges.ts';
import { mergeRBillsByResource } from './mergeRBillsByResource.ts';

const units = (curr: number): UnitValue[] => [{ unit: 'GB', curr, prev: 0, est: 0 }];

/** One element that costs as much as its item. */
const item = (code: string, payment: number, { price = 1, spec = 'large', name = code } = {}): ChargeItem => {
  // The price made by money is twice the payment, which is why the first test expects falls * 2
  // for it.
  const bill = { ...money(payment), currency: 'USD' };
  const quantities = { usageByUnit: units(payment), priceByUnit: units(price), runningPeriodByUnit: units(1) };
  const element = {
    key: 'k',
    chargeType: 'PayAsYouGo',
    regionCode: 'eu',
    regionName: 'Europe',
    spec,
    ...quantities,
    bill,
  };
  // The item's usage equals that of its single element, and the first test compares the two.
  return { code, name, bill, usageSum: units(payment), elements: [element] };
};

/**
 * The bill's payment is set apart from its items, so the two may differ, as the case with nothing
 * to divide by needs.
 */
const rbill = (resourceId: string, payment: number, chargeItems = [item('cpu', payment)]): K8sResourceBill => ({
  ...money(payment),
  resourceId,
  granularity: 'monthly',
  timestamp: '2026-05',
  currency: 'USD',
  chargeItems,
});

// The factor is part / whole, held between 0 and 1: 25 / 100 gives 0.25, 130 / 100 is cut to 1,
// and -25 / -100 is 0.25 again, so a refund of 100 leaves -25. With a whole of 0 the factor is 1
// and the items keep their 8.
test.each([
  { case: 'its share', whole: 100, part: 25, falls: 25 },
  { case: 'never more than the whole', whole: 100, part: 130, falls: 100 },
  { case: 'nothing of what it pays nothing for', whole: 100, part: 0, falls: 0 },
  { case: 'its share of a refund', whole: -100, part: -25, falls: -25 },
  { case: 'the whole where there is nothing to divide by', whole: 0, part: 0, items: 8, falls: 8 },
])('a scope bears $case', ({ whole, part, items = whole, falls }) => {
  const [allocated] = allocateRBillCharges([rbill('i-1', whole, [item('cpu', items)])], new Map([['i-1', part]]));
  const [{ bill, elements, usageSum }] = allocated!.chargeItems as [ChargeItem];
  expect(allocated!.payment.curr.total).toBe(whole);
  expect(bill.payment.curr.total).toBeCloseTo(falls);
  expect(elements![0]!.bill.price.total).toBeCloseTo(falls * 2);
  expect(elements![0]!.usageByUnit).toEqual(usageSum);
});

// Being absent from the map differs from paying 0: i-1 is absent and drops out, while a resource
// listed with 0 stays, with charges of 0.
test('a resource counts only in the months in which the scope had a part of it', () => {
  const bills = [rbill('i-1', 100), rbill('i-2', 40)];
  expect(allocateRBillCharges(bills, new Map([['i-2', 10]])).map(({ resourceId }) => resourceId)).toEqual(['i-2']);
});

test('months become one bill for each resource: quantities add up, prices are averaged', () => {
  const merged = mergeRBillsByResource([
    rbill('i-1', 10, [item('cpu', 10, { price: 2 }), item('disk', 1, { name: 'Storage' })]),
    rbill('i-2', 5, [item('cpu', 2), item('cpu', 3)]),
    rbill('i-1', 30, [
      item('cpu', 30, { price: 4 }),
      item('cpu', 7, { spec: 'small' }),
      item('ssd', 1, { name: 'Storage' }),
    ]),
  ]);
  expect(merged.map(({ resourceId, payment }) => [resourceId, payment.curr.total])).toEqual([
    ['i-1', 40],
    ['i-2', 5],
  ]);
  // The cpu items come to 10 + 30 + 7 = 47 across both months and both specs.
  expect(merged[0]!.chargeItems!.map(({ code, bill }) => [code, bill.payment.curr.total])).toEqual([
    ['cpu', 47],
    ['disk', 1],
    ['ssd', 1],
  ]);
  // Elements are split by spec: large has a usage of 10 + 30 = 40 at a mean price of (2 + 4) / 2 =
  // 3, small keeps its 7 at 1.
  expect(
    merged[0]!.chargeItems![0]!.elements!.map(({ spec, usageByUnit, priceByUnit }) => [
      spec,
      usageByUnit![0]!.curr,
      priceByUnit![0]!.curr,
    ]),
  ).toEqual([
    ['large', 40, 3],
    ['small', 7, 1],
  ]);
  // There is a single bill for i-2, so its two cpu items aren't merged.
  expect(merged[1]!.chargeItems).toHaveLength(2);
});
