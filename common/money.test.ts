/*
 * Checks the texts and numbers that the money helpers give: exact and short amounts, quantities,
 * the discount rate and the choice of a currency.
 */
import { expect, test } from 'vitest';
import { currencyOf, discountRate, formatCompactCurrency, formatCompactNumber, formatCurrency } from './money.ts';

// 999,999 would round to 1,000K and so moves up to 1M, while 1.234e12 stays in B because no larger
// unit follows. XYZ1 isn't three letters, which Intl would refuse with an error, so its code is
// appended as text. -0.001 loses its sign.
test.each([
  { amount: 1234.567, currency: 'CNY', exact: '¥1,234.57', short: '¥1.23K' },
  { amount: -1500, currency: 'CNY', exact: '-¥1,500.00', short: '-¥1.5K' },
  { amount: 999_999, currency: 'CNY', exact: '¥999,999.00', short: '¥1M' },
  { amount: 1.234e12, currency: 'CNY', exact: '¥1,234,000,000,000.00', short: '¥1,234B' },
  { amount: 999.99, currency: 'EUR', exact: '€999.99', short: '€999.99' },
  { amount: 1_200_000, currency: 'VND', exact: '₫1,200,000.00', short: '₫1.2M' },
  { amount: 1_200_000, currency: 'CHF', exact: 'CHF\u00a01,200,000.00', short: 'CHF\u00a01.2M' },
  { amount: 1500, currency: 'usd', exact: '$1,500.00', short: '$1.5K' },
  { amount: 1500, currency: 'XYZ1', exact: '1500.00 XYZ1', short: '1.5K XYZ1' },
  { amount: -0.001, currency: '', exact: '$0.00', short: '$0.00' },
  { amount: Number.NaN, currency: 'CNY', exact: '—', short: '—' },
])('$amount $currency: $exact, $short', ({ amount, currency, exact, short }) => {
  expect(formatCurrency(amount, currency)).toBe(exact);
  expect(formatCompactCurrency(amount, currency)).toBe(short);
});

test('quantities', () => {
  expect([999, 12.345, 99_999, 1.234e12, Number.POSITIVE_INFINITY].map(formatCompactNumber)).toEqual([
    '999',
    '12.35',
    '100K',
    '1.23T',
    '—',
  ]);
});

// A price of 0 gives 0 before anything is divided by it. A negative invoice counts by its size:
// -20 of 100 is 0.2.
test.each([
  { price: 100, invoiced: 80, is: 0.8 },
  { price: 100, invoiced: 120, is: 0 },
  { price: 0, invoiced: -5, is: 0 },
  { price: 100, invoiced: -20, is: 0.2 },
])('$invoiced invoiced of $price: $is', ({ price, invoiced, is }) => expect(discountRate(price, invoiced)).toBe(is));

// An empty currency names none, so the search goes on to CNY and stops there.
test('the first record that names a currency says it; without one money is in dollars, as the bills are', () => {
  expect(currencyOf(undefined, { currency: '' }, { currency: 'CNY' }, { currency: 'EUR' })).toBe('CNY');
  expect(currencyOf({}, null)).toBe('USD');
});
