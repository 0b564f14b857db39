/*
 * Checks the text shown in place of costs for each sign of the invoiced amount: the caller's own
 * text at zero, the invoiced sum above it, the refunds below it.
 */
import { expect, test } from 'vitest';
import { i18n } from '#page/config/i18n.ts';
import { emptyCosts } from './emptyCosts.ts';

test.each([
  { invoiced: 0, says: 'No data' },
  { invoiced: 15, says: 'Nothing to pay. Invoiced: $15.00' },
  { invoiced: -500, says: 'Refunds exceed the costs: -$500.00' },
])('without costs to show, $invoiced invoiced says "$says"', async ({ invoiced, says }) => {
  await i18n.changeLanguage('en');
  expect(emptyCosts(i18n.getFixedT('en', 'bills'), invoiced, 'USD', 'No data')).toBe(says);
});
