/*
 * Checks the short money labels of an axis, including small amounts, negative ones and currencies
 * that `Intl` rejects.
 */
import { expect, test } from 'vitest';
import { formatAxisCurrency } from './formatAxisCurrency.ts';

// The unit is chosen before rounding: 999,999 is below a million, so it becomes 999.999 thousand
// and reads "$1,000K".
test.each([
  { amount: 1234, currency: 'USD', label: '$1.2K' },
  { amount: 0, currency: '', label: '$0' },
  { amount: 0.5, currency: 'USD', label: '$0.5' },
  { amount: 0.00123, currency: 'USD', label: '$0.0012' },
  { amount: 150, currency: 'USD', label: '$150' },
  { amount: -2_500_000, currency: 'USD', label: '-$2.5M' },
  { amount: 999_999, currency: 'USD', label: '$1,000K' },
  { amount: 1500, currency: 'no code', label: '1.5K' },
  { amount: 12.5, currency: 'no code', label: '12.5' },
])('$amount $currency reads $label on an axis', ({ amount, currency, label }) => {
  expect(formatAxisCurrency(amount, currency)).toBe(label);
});
