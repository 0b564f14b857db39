/*
 * Checks that percentages are rounded down, except where only a floating-point error keeps them
 * below a whole number.
 */
import { expect, test } from 'vitest';
import { cellText } from './coverageCells.ts';

test.each([
  [57.99999999999999, '58%'],
  [58.999, '58%'],
  [99.999, '99%'],
  [100, '✓'],
  [0.3, '<1%'],
  [0, '0%'],
])('%s percent reads %s', (percent, text) => expect(cellText(percent)).toBe(text));
