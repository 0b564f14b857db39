/*
 * Pins down the wording expected of costsMessage: when an amount is followed by what was invoiced,
 * which parts are listed and in what order, and how the title names the period. The current day is
 * handed in as a fixed date, so the results don't depend on the clock.
 */
import { expect, test } from 'vitest';
import { costsMessage } from './billMessage.ts';

test.each([
  { case: 'credits pay for everything', total: 0, language: 'en', says: 'Shop: $0.00 (invoiced: $7.50)' },
  { case: 'the same in Chinese', total: 0, language: 'zh', says: 'Shop: US$0.00 (出账账单: US$7.50)' },
  { case: 'the same in French', total: 0, language: 'fr', says: 'Shop: 0,00\u00a0$US (facturé: 7,50\u00a0$US)' },
  { case: 'there is something to pay', total: 2, language: 'en', says: 'Shop: $2.00' },
])('$case: $says', ({ total, language, says }) => {
  const costs = { name: 'Shop', currency: 'USD', total, invoiced: 7.5, parts: [], missing: [] };
  const period = { start: '2026-11', end: '2026-11' };
  const textOf = (...all: (typeof costs)[]) =>
    costsMessage('Costs', all, { period, today: '2026-12-01', language }).text;
  expect(textOf(costs)).toBe(says);
  // The total of several comes first, and may be all that is read.
  const none = { ...costs, total: 0, invoiced: 0 };
  // Adding a cost of zero keeps the figures equal, so only the label before the first colon may
  // differ from the single cost's line.
  expect(textOf(costs, none).split('\n')[0]!.split(': ').slice(1)).toEqual(says.split(': ').slice(1));
});

test('of what credits pay, the parts say what they would cost, the dearest first', () => {
  const parts = [1, 5, 2, 3, 4, 6, 7].map(invoiced => ({ name: `S${invoiced}`, total: 0, invoiced }));
  const costs = { name: 'Shop', currency: 'USD', total: 9, invoiced: 28, missing: [] };
  const period = { start: '2026-11', end: '2026-11' };
  const all = [...parts, { name: 'Support', total: 9, invoiced: 9 }];
  const { text } = costsMessage('Costs', [{ ...costs, parts: all }], { period, today: '2026-12-01', language: 'en' });
  // Support leads with 9; among the parts with a total of 0 the invoiced amount decides. S3, S2
  // and S1 no longer fit and make up the last line: 3 + 2 + 1 = 6.
  expect(text.split('\n').slice(1)).toEqual([
    '- Support: $9.00',
    ...[7, 6, 5, 4].map(invoiced => `- S${invoiced}: $0.00 (invoiced: $${invoiced}.00)`),
    '- Other: $0.00 (invoiced: $6.00)',
  ]);
});

test('a cost centre whose only bill has not come yet is not said to cost nothing', () => {
  // Of seven parts five are listed, which leaves D and E for the last line. Both lack data, so
  // that ends in a dash as well.
  const parts = [
    { name: 'IT', total: 9, invoiced: 9 },
    ...['Plant', 'A', 'B', 'C', 'D', 'E'].map(name => ({ name, total: 0, invoiced: 0, noData: true })),
  ];
  const costs = { name: 'Group', currency: 'USD', total: 9, invoiced: 9, parts, missing: [] };
  const period = { start: '2026-11', end: '2026-11' };
  const { text } = costsMessage('Costs', [costs], { period, today: '2026-12-01', language: 'en' });
  expect(text.split('\n').slice(1, 3)).toEqual(['- IT: $9.00', '- Plant: —']);
  expect(text).toMatch(/- Other: —$/);
});

test('a cost centre called like the rest of a list is told apart from it', () => {
  // The totals run from 9 down to 3, so the part called Other has 7, and E and F together have 4 +
  // 3 = 7 too. Only the name can tell the two lines apart.
  const parts = ['A', 'B', 'Other', 'C', 'D', 'E', 'F'].map((name, index) => ({
    name,
    total: 9 - index,
    invoiced: 9 - index,
  }));
  const costs = { name: 'Group', currency: 'USD', total: 42, invoiced: 42, parts, missing: [] };
  const period = { start: '2026-11', end: '2026-11' };
  const { text } = costsMessage('Costs', [costs], { period, today: '2026-12-01', language: 'en' });
  expect(text.match(/Other.*/g)).toEqual(['Other: $7.00', 'Other (2): $7.00']);
});

// Seen from 2026-12-07, a span that ends on 2026-12-06 is over, while the month 2026-12 and one
// that ends on 2026-12-31 still run.
test.each([
  { start: '2026-11', end: '2026-11', span: '2026-11' },
  { start: '2026-12', end: '2026-12', span: '2026-12, Stand 2026-12-07' },
  { start: '2026-10-15', end: '2026-12-31', span: '2026-10-15 – 2026-12-31, Stand 2026-12-07' },
  { start: '2026-12-01', end: '2026-12-06', span: '2026-12-01 – 2026-12-06' },
])('what isn’t over says as of which day it is: $span', ({ span, ...period }) => {
  expect(costsMessage('Costs', [], { period, today: '2026-12-07', language: 'de' }).title).toBe(`Costs (${span})`);
});
