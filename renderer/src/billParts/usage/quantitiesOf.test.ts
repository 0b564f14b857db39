/*
 * Checks that the usage of several price lines is added up by unit, while equal prices are listed
 * once.
 */
import { expect, test } from 'vitest';
import type { ChargeItem } from '#common/billRecords.ts';
import { quantitiesOf } from './quantitiesOf.ts';

test('an item used all that its price lines did', () => {
  const line = (used: number, price: number) => ({
    usageByUnit: [{ unit: 'GB', curr: used, prev: 0, est: 0 }],
    priceByUnit: [{ unit: 'USD/GB', curr: price, prev: 0, est: 0 }],
  });
  // 315 + 10,000 + 755 = 11,070 GB; the second 0.1 USD/GB falls under the first one's key.
  const lines = { elements: [line(315, 0.1), line(10_000, 0.05), line(755, 0.1)] } as unknown as ChargeItem;
  const { usageByUnit, priceByUnit } = quantitiesOf(lines);
  expect([usageByUnit, priceByUnit].map(units => units.map(({ curr }) => curr))).toEqual([[11_070], [0.1, 0.05]]);
});
