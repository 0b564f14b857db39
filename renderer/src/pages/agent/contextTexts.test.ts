/*
 * Checks the English texts for a usage window's length and for the time left until it resets.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { i18n } from '#page/config/i18n.ts';
import { fmtReset, windowLabel } from './contextTexts.ts';

const before = i18n.language;
beforeAll(() => i18n.changeLanguage('en'));
afterAll(() => i18n.changeLanguage(before));
const t = i18n.getFixedT('en', 'agent');

test.each([
  [undefined, 'Usage'],
  [90, '90m window'],
  [300, '5h window'],
  [10_080, '7d window'],
])('a window of %s minutes is called "%s"', (minutes, label) => expect(windowLabel(t, minutes)).toBe(label));

// The clock's 1,000,000,900 ms are floored to 1,000,000 s, so the offsets count exactly: 59 s is
// less than a minute, yet shows 1m.
test.each([
  [-1, 'Resetting soon'],
  [59, '1m left'],
  [3600, '1h left'],
  [2 * 86_400 + 5, '2d left'],
])('a window that ends in %s seconds says "%s"', (seconds, text) =>
  expect(fmtReset(t, 1_000_000 + seconds, 1_000_000_900)).toBe(text),
);
