/*
 * Checks the two decimals and that a rounded zero loses its minus.
 */
import { expect, test } from 'vitest';
import { percentText } from './percentText.ts';

test.each([
  [12.3, '12.30%'],
  [-0.5, '-0.50%'],
  [-0.003, '0.00%'],
])('%d per cent reads %s', (percent, text) => expect(percentText(percent)).toBe(text));
