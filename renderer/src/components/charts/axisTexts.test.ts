/*
 * Checks that axis labels are short and still differ from one step to the next, for money and for
 * plain numbers.
 */
import { expect, test } from 'vitest';
import { formatAxisCurrency, formatAxisNumber } from './axisTexts.ts';

test.each([
  { step: 500, currency: 'USD', labels: ['$0', '$500', '$1K', '$1.5K'] },
  { step: 250, currency: 'USD', labels: ['$0', '$250', '$500', '$750'] },
  { step: 12_500, currency: 'USD', labels: ['$0', '$12.5K', '$25K', '$37.5K'] },
  { step: 0.0025, currency: 'USD', labels: ['$0', '$0.0025', '$0.005', '$0.0075'] },
  { step: 250e9, currency: 'EUR', labels: ['€0', '€250B', '€500B', '€750B'] },
  { step: -2_500_000, currency: 'USD', labels: ['$0', '-$2.5M', '-$5M', '-$7.5M'] },
  { step: 1500, currency: 'no code', labels: ['0', '1.5K', '3K', '4.5K'] },
])('steps of $step $currency read $labels', ({ step, currency, labels }) => {
  // Formats the ticks at 0 to 3 steps. With 12,500 the second is 12.5 thousands and needs one
  // decimal: "$12.5K". The distance is passed without its sign, also where the ticks go down.
  expect([0, 1, 2, 3].map(tick => formatAxisCurrency(tick * step, currency, Math.abs(step)))).toEqual(labels);
});

test('what is no money is as short', () => {
  expect([0, 0.0002, 0.0004].map(value => formatAxisNumber(value, 0.0002))).toEqual(['0', '0.0002', '0.0004']);
  expect([1250, 2500].map(value => formatAxisNumber(value, 1250))).toEqual(['1.25K', '2.5K']);
  // Without a step there is one decimal at most.
  expect([999, 12_345].map(value => formatAxisNumber(value))).toEqual(['999', '12.3K']);
});
