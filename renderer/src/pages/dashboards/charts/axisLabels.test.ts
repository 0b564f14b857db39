import { expect, test } from 'vitest';
import { currencySymbol, fmtNum, niceCeil } from './axisLabels.ts';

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

test('an axis reaches the next round value, and names currencies without a sign', () => {
  expect([0, 1234, 0.042, -95].map(niceCeil)).toEqual([0, 2000, 0.05, 100]);
  expect(['HKD', 'CHF'].map(currencySymbol)).toEqual(['$', 'CHF ']);
});
