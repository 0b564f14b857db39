/*
 * Follows one signal from its filter button to the matching servers, opens the first of them, and
 * then runs a sync to its end. The numbers are read from the page and compared with one another,
 * so the sample data may change.
 */
import { expect, test } from 'vitest';
import { startProduct } from './support/product.ts';
import { enterLocalWorkspace, openRoute } from './support/steer.ts';

test('a signal leads to the servers that have it, and one of them opens into its costs; a sync says when it has ended', async () => {
  await using product = await startProduct();
  const { control } = product;
  await enterLocalWorkspace(control);
  await openRoute(control, '/resources', { language: 'en' });

  await control.click('main nav button', 'Servers');
  // Waits for twenty rows, so that the later count shows the filter's effect.
  await control.waitFor(`document.querySelectorAll('main tbody tr').length === 20`);
  await control.click('main button span', 'Mem high');
  const alert = await control.waitFor<string>(
    `document.querySelector('main button[aria-pressed="true"]')?.textContent`,
  );
  // The button's text joins name and count: `Mem high7` gives 7.
  const flagged = Number(alert.replace('Mem high', ''));
  expect(flagged).toBeGreaterThan(0);
  await control.waitFor(`document.querySelectorAll('main tbody tr').length === ${flagged}`);

  // Read before the row opens, as the detail must repeat the same amount.
  const cost = await control.evaluate<string>(`document.querySelector('main tbody tr td:last-child').textContent`);
  await control.click('main tbody button[aria-label="Expand"]');
  await control.waitFor(`document.querySelector('main tbody').textContent.includes('Payable this month${cost}')`);

  await control.click('main button[aria-label="Sync resources"]');
  await control.click('[role="dialog"] button', 'Select all');
  await control.click('[role="dialog"] button', 'Start');
  await control.waitFor(`document.querySelector('main').textContent.includes('3 account(s) syncing')`);
  await control.waitFor(`document.querySelector('main').textContent.includes('Last synced')`, { timeoutMs: 40_000 });
});
