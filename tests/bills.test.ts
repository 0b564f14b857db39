/*
 * Checks the bills pages in two ways: how the scope tree leads to accounts, and what reaches the
 * clipboard. The first test works with a team engine that keeps a list of the requests it got, so
 * it can prove which grant went along with each read of a shared account. The second selects parts
 * of the page, copies them with the keyboard and compares the clipboard's plain text and HTML with
 * what is shown.
 */
import { expect, test } from 'vitest';
import { startProduct } from './support/product.ts';
import { enterLocalWorkspace, openRoute, settled } from './support/steer.ts';
import { startTeam } from './support/team.ts';

/**
 * An entry without an access id fails the grant check below, as undefined differs from the
 * expected grant.
 */
interface EngineRequest {
  path: string;
  accessId?: string;
}

test('the scope tree finds what lies deep, and a shared account is read through its grant whatever is chosen', async () => {
  await using team = await startTeam();
  const { control } = await team.connect();
  const tree = '[data-pane-group] aside';
  const rows = () => control.evaluate<string[]>(`[...document.querySelectorAll('${tree} a')].map(row => row.title)`);
  // Reads the route of the first tab in the first pane group from the stored settings, so a change
  // counts only once it has been stored there.
  const address = () =>
    control.evaluate<string>(`JSON.parse(localStorage.getItem('qan.settings')).paneGroups[0].tabs[0]`);
  await openRoute(control, '/bills', { language: 'en' });
  await control.waitFor(`!!document.querySelector('${tree} a[aria-current]')`);
  await expect.poll(address).toBe('/bills/account/acc-aws-shop');

  await control.click(`${tree} input`);
  await control.type('fraud');
  await expect
    .poll(rows)
    .toEqual([
      'org-larkfield',
      '/Commerce',
      '/Commerce/Web shop',
      '/Commerce/Web shop/Checkout',
      '/Commerce/Web shop/Checkout/Fraud checks',
    ]);
  // One Backspace for each of the five letters empties the filter, which would otherwise still
  // narrow the tree for the next click.
  for (const _ of 'fraud') await control.press('Backspace');

  // Drops the requests made so far; the list read below then begins with the choice of the shared
  // account.
  await team.engine.control('DELETE', '/requests');
  await control.click(`${tree} a`, 'Materials research');
  await settled(control);
  await control.click('button', 'Previous period');
  await expect.poll(address).toMatch(/^\/bills\/account\/acc-aws-research\?grant=ra-research&month=\d{4}-\d{2}$/);
  await settled(control);
  const requests = (await team.engine.control('GET', '/requests')) as EngineRequest[];
  const ofAccount = requests.filter(({ path }) => path.includes('acc-aws-research'));
  // Without this count, the next check would also pass on an empty list.
  expect(ofAccount.length).toBeGreaterThan(2);
  expect(ofAccount.filter(({ accessId }) => accessId !== 'ra-research')).toEqual([]);
});

test('short amounts are copied as exact ones, and nothing in the colours of the dark theme', async () => {
  await using product = await startProduct();
  const { control } = product;
  await enterLocalWorkspace(control);
  await openRoute(control, '/bills/account/acc-aws-shop?tab=explorer', { language: 'en', theme: 'dark' });
  await control.waitFor("document.querySelectorAll('tbody tr').length > 3");
  const copy = async (selector: string) => {
    await control.evaluate(`getSelection().selectAllChildren(document.querySelector('${selector}'))`);
    await control.press('Control+c');
    return control.evaluate<{ text: string; html: string }>(`navigator.clipboard.read().then(async ([item]) => ({
      text: await (await item.getType('text/plain')).text(),
      html: await (await item.getType('text/html')).text(),
    }))`);
  };
  const total = await copy('main [title^="$"]');
  expect(total.text).toMatch(/^\$[\d,]+\.\d\d$/);
  // The selection outlives the copy, so the same element is compared twice: the page may show
  // "$12.3K" while the clipboard got "$12,345.67".
  expect(await control.evaluate('String(getSelection())')).toMatch(/^\$[\d.]+K$/);
  // Its headings and some of its cells are buttons, whose text isn't selected elsewhere.
  const table = await copy('main table');
  // [^] also matches line breaks, so the pattern can run from the heading row to a later row that
  // starts with percentages.
  expect(table.text).toMatch(/^Group\tShare\t% of list\t[^]*\n[\d.]+%\s[\d.]+%\t/);
  // A spreadsheet adds up amounts alone, without their changes.
  expect(table.text).not.toMatch(/[▲▼]/);
  // Nearly white text is lost on a mail's white.
  expect(total.html + table.html).not.toContain('rgb(244, 244, 245)');

  await control.click('tbody button');
  await control.click('[role=tab]', 'Resource bills');
  await control.waitFor(`!!document.querySelector('td [title^="i-0"]')`);
  expect((await copy('td [title^="i-0"]')).text).toMatch(/^i-0\w+$/);
});
