/*
 * Halves go towards positive infinity: -12.5 hundredths become -12, not -13.
 */
import { expect, test } from 'vitest';
import { round } from './round.ts';

test.each([
  [1.005, 1.01],
  [0.125, 0.13],
  [-0.125, -0.12],
])('%d is rounded to %d', (value, rounded) => expect(round(value)).toBe(rounded));
