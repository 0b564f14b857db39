/*
 * Checks isAvailable against differing case, prefixed and negated spellings, and a missing status.
 */
import { expect, test } from 'vitest';
import { isAvailable } from './isAvailable.ts';

test.each([
  ['Available', true],
  ['NAT_AVAILABLE', true],
  ['Unavailable', false],
  ['not available', false],
  [undefined, false],
])('%s', (status, is) => expect(isAvailable(status)).toBe(is));
