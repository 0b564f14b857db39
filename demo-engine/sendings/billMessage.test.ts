import { expect, test } from 'vitest';
import { costsMessage } from './billMessage.ts';

test.each([
  { case: 'credits pay for everything', total: 0, language: 'en', says: 'Shop: $0.00 (invoiced: $7.50)' },
  { case: 'the same in Chinese', total: 0, language: 'zh', says: 'Shop: US$0.00 (出账账单: US$7.50)' },
  { case: 'the same in French', total: 0, language: 'fr', says: 'Shop: 0,00\u00a0$US (facturé: 7,50\u00a0$US)' },
  { case: 'there is something to pay', total: 2, language: 'en', says: 'Shop: $2.00' },
])('$case: $says', ({ total, language, says }) => {
  const costs = { name: 'Shop', currency: 'USD', total, invoiced: 7.5, parts: [], missing: [] };
  expect(costsMessage('Costs', { start: '2026-11', end: '2026-11' }, [costs], language).text).toBe(says);
});
