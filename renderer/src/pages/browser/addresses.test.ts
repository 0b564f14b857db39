/*
 * Pins the order of the rules in normalizeInput: a scheme wins even with a space in the text, and
 * a dot makes an address only with non-space characters on both sides.
 */
import { expect, test } from 'vitest';
import { DEFAULT_URL, SEARCH_SITE } from '#page/config/settings.ts';
import { normalizeInput } from './addresses.ts';

test.each([
  ['  ', DEFAULT_URL],
  ['http://intranet/a b', 'http://intranet/a b'],
  ['example.com/bills?x=1', 'https://example.com/bills?x=1'],
  ['localhost', `${SEARCH_SITE}/search?q=localhost`],
  ['what is v1.2', `${SEARCH_SITE}/search?q=what%20is%20v1.2`],
  ['.env', `${SEARCH_SITE}/search?q=.env`],
])('"%s" leads to %s', (typed, address) => expect(normalizeInput(typed)).toBe(address));
