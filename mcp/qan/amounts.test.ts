/*
 * Rounds each amount, formats both it and the raw one, and expects the same text, halves and
 * negatives included.
 */
import { expect, test } from 'vitest';
import { formatCurrency } from '#common/money.ts';
import { toCent } from './amounts.ts';

test.each([1.005, 8.575, -0.125, 1234567.895, 0.004])('%d is told to the cent that the pages show', amount => {
  expect(formatCurrency(toCent(amount), 'USD')).toBe(formatCurrency(amount, 'USD'));
});
