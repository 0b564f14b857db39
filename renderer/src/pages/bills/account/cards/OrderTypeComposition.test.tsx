/*
 * Checks the composition card by the titles of its list rows and the label of its bar. A helper
 * builds the buckets, renders the card and returns the titles in their order, so one comparison
 * covers sums, names and sorting.
 */
import { render, screen } from '@testing-library/react';
import { beforeEach, expect, test } from 'vitest';
import { i18n } from '#page/config/i18n.ts';
import { OrderTypeComposition } from './OrderTypeComposition.tsx';

beforeEach(async () => {
  await i18n.changeLanguage('en');
});

/** Each type's amount, spread over two groups. */
function show(amounts: Record<string, number>, accountType?: string) {
  const orders = Object.entries(amounts).map(([type, amount]) => ({ type, payment: amount / 2, invoice: 0 }));
  // The halves add up again over the two groups, 60 + 60 for 120; the order without a finite
  // payment must not become a row.
  const buckets = [
    { byGroup: [{ orderList: orders }, { orderList: [...orders, { type: 'x', payment: NaN, invoice: 1 }] }] },
  ];
  render(<OrderTypeComposition buckets={buckets} currency="USD" accountType={accountType} />);
  return screen.getAllByRole('listitem').map(row => row.title);
}

test('refunds are listed, but have no part in the bar', () => {
  // 0.0000004 is below the limit of 0.000001 and drops out; the share is 120 / 120, as the refund
  // doesn't count.
  const rows = show({ WipeZero: 0.0000004, Refund: -30, PayAsYouGoBill: 120 }, 'AlibabaCloud');
  const usage = 'Pay-as-you-go bill · PayAsYouGoBill · $120.00 · 100.0%';
  expect(rows).toEqual([usage, 'Refund · -$30.00']);
  expect(screen.getByRole('img').getAttribute('aria-label')).toBe(usage);
});

test('types unknown here keep their names; equal amounts come by name', () => {
  // -5 and 5 are equal in size, so the name decides; `constructor` must not find the property that
  // plain objects inherit.
  const rows = show({ 'b:1.2': -5, a: 5, constructor: -1, '': -3 }, 'AWS');
  expect(rows).toEqual(['a · $5.00 · 100.0%', 'b:1.2 · -$5.00', 'Unknown · -$3.00', 'constructor · -$1.00']);
});

test('without a positive part there is no bar', () => {
  show({ Refund: -5 });
  expect(screen.queryByRole('img')).toBeNull();
});
