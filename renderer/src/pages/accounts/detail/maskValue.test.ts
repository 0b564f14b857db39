import { expect, test } from 'vitest';
import { maskValue } from './maskValue.ts';

test.each([
  [undefined, '—'],
  ['', '—'],
  ['abcd', '••••'],
  ['abcde', 'ab•••'],
  ['a token of thirty characters !', 'a ••••••••'],
  ['******', '******'],
])('of %j shows %s', (stored, shown) => {
  expect(maskValue(stored)).toBe(shown);
});
