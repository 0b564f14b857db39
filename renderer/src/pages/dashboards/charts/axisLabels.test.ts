import { expect, test } from 'vitest';
import { currencySymbol, fmtNum, tickText } from './axisLabels.ts';

test.each([
  [0, '0'],
  [2_500_000, '2.5M'],
  [999_999.99, '1000k'],
  [1050, '1.1k'],
  [-1234, '-1.2k'],
  [2.504, '2.5'],
  [0.123456, '0.1235'],
  [0.000123456, '0.0001235'],
  [0.0000012, '1.20e-6'],
])('%d reads %s', (value, text) => expect(fmtNum(value)).toBe(text));

test('an axis says no more than its steps need, and names currencies without a sign', () => {
  const labels = (step: number, symbol: string) => [0, 1, 3, -3].map(count => tickText(count * step, step, symbol));
  expect(labels(1500, '€')).toEqual(['€0', '€1.5k', '€4.5k', '€-4.5k']);
  expect(labels(0.00025, '$')).toEqual(['$0', '$0.00025', '$0.00075', '$-0.00075']);
  expect(labels(1250, '')).toEqual(['0', '1.25k', '3.75k', '-3.75k']);
  expect(['HKD', 'CHF'].map(currencySymbol)).toEqual(['$', 'CHF ']);
});
