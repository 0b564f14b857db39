/*
 * Enters the product by one click and compares the amount in a link's title with the engine's
 * answer to a direct request, formatted by `formatCurrency`, first for payments and then for
 * invoices.
 */
import { expect, test } from 'vitest';
import { formatCurrency } from '#common/money.ts';
import { startProduct } from './support/product.ts';
import { askEngine, settled } from './support/steer.ts';

test('the home page stands after one click on the launcher, with the engine’s own figures', async () => {
  await using product = await startProduct();
  const { control } = product;
  await control.click('main section[aria-label] footer button, section[aria-label] footer button');
  await control.waitFor(`!!document.querySelector('a[href^="/bills/accounts?"][title]')`, {
    timeoutMs: 60_000,
  });
  await settled(control);
  // A function, so that the poll at the end reads the title anew.
  const shown = () => control.evaluate<string>(`document.querySelector('a[href^="/bills/accounts?"][title]').title`);
  // Swedish dates are written like 2026-03-09, so seven characters give 2026-03, by the page's own
  // clock.
  const month = await control.evaluate<string>(`new Date().toLocaleDateString('sv').slice(0, 7)`);
  const share = { userShareOnly: false, teamShareOnly: { enabled: false, teamId: '' } };
  const body = { month, toCurrency: 'CNY', groupBy: 'service', ...share };
  type Bill = Record<'payment' | 'invoice', { curr: { total: number } }>;
  const request = { method: 'POST', path: '/v1/qan/prov/bill', body, auth: true } as const;
  const { bill } = (await askEngine<{ dataPlane: { bill: Bill } }>(control, request)).dataPlane;
  // Keeps two empty figures from passing as equal.
  expect(bill.payment.curr.total).toBeGreaterThan(1000);
  expect(await shown()).toBe(formatCurrency(bill.payment.curr.total, 'CNY'));
  await control.click('[role="radio"]', '出账账单');
  await expect.poll(shown).toBe(formatCurrency(bill.invoice.curr.total, 'CNY'));
});
