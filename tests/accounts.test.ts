/*
 * Drives the accounts page of a started product through the life of one account. The steps build
 * on each other: the form that was refused is corrected and sent again, and the account it creates
 * is renamed and then deleted. Results are read from the page, and at the end from the API too.
 */
import { expect, test } from 'vitest';
import { startProduct } from './support/product.ts';
import { enterLocalWorkspace, openRoute } from './support/steer.ts';

test('an account whose credentials are refused says why; it is then connected, renamed and deleted', async () => {
  await using product = await startProduct();
  const { control } = product;
  // Adds to what the field already holds, because End puts the cursor behind the existing text.
  const fill = async (label: string, text: string) => {
    await control.click('label', label);
    await control.press('End');
    await control.type(text);
  };
  const text = (selector: string) => control.evaluate<string>(`document.querySelector('${selector}')?.textContent`);
  await enterLocalWorkspace(control);
  await openRoute(control, '/accounts', { language: 'en' });
  await control.click('main button', 'Linode');

  await fill('Account name *', 'Edge');
  await fill('Token *', 'wrong');
  await control.click('button', 'Create');
  await control.click('[role="alert"] summary', 'Details');
  expect(await text('[role="alert"]')).toContain('"providerCode": "InvalidClientTokenId"');

  // Typing nothing still focuses the field with the cursor at its end, so five Backspaces, one for
  // each letter of `wrong`, empty it.
  await fill('Token *', '');
  for (const _ of 'wrong') await control.press('Backspace');
  await control.type('right');
  await control.click('button', 'Create');
  await expect.poll(() => text('main h2'), { timeout: 60_000 }).toBe('Edge');

  // The field holds `Edge`, so this makes `Edge servers`.
  await fill('Account name', ' servers');
  await control.click('button', 'Update');
  await expect.poll(() => text('main h2')).toBe('Edge servers');

  await control.click('[role="tab"]', 'Delete account');
  await control.click('button', 'Delete this account');
  await control.click('[role="dialog"] button', 'Confirm delete');
  await control.waitFor(`!!document.querySelector('main table')`);
  const list = `window.qan.api.request({ method: 'GET', path: '/v1/qan/prov/account', auth: true })`;
  expect(JSON.stringify(await control.evaluate(list))).not.toContain('Edge servers');
});
