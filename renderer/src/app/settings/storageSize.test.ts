/*
 * Checks the unit boundaries, the rounding and the smallest size shown.
 */
import { expect, test } from 'vitest';
import { storageSize } from './storageSize.ts';

test.each([
  [0, '0 MB'],
  [1, '0.1 MB'],
  [1536 * 1024 ** 2, '1.5 GB'],
  [1024 ** 3 - 1, '1024.0 MB'],
])('%d bytes read %s', (bytes, text) => expect(storageSize(bytes)).toBe(text));
