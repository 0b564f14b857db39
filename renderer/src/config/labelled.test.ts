/*
 * Pins both forms of a translated label with its value, switching the shared i18n instance's
 * language before each case.
 */
import { expect, test } from 'vitest';
import { i18n } from './i18n.ts';
import { labelled } from './labelled.ts';

test.each([
  { language: 'fr', is: 'Dernière alerte\u00a0: 9 h' },
  { language: 'en', is: 'Last alert: 9 h' },
])('a label and its value in $language', async ({ language, is }) => {
  await i18n.changeLanguage(language);
  expect(labelled(i18n.t('budget:budget.alertRule.lastAlert'), '9 h')).toBe(is);
});
