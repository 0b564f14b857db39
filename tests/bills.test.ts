import { expect, test } from 'vitest';
import { addDays, currentMonth, monthBefore, today } from '#common/period.ts';
import { startProduct } from './support/product.ts';
import { askEngine, enterLocalWorkspace, openRoute, settled } from './support/steer.ts';
import { startTeam } from './support/team.ts';

interface EngineRequest {
  path: string;
  accessId?: string;
}

test('the scope tree finds what lies deep, and a shared account is read through its grant whatever is chosen', async () => {
  await using team = await startTeam();
  const { control } = await team.connect();
  const tree = '[data-pane-group] aside';
  const rows = () => control.evaluate<string[]>(`[...document.querySelectorAll('${tree} a')].map(row => row.title)`);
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
  for (const _ of 'fraud') await control.press('Backspace');

  await team.engine.control('DELETE', '/requests');
  await control.click(`${tree} a`, 'Materials research');
  await settled(control);
  await control.click('button', 'Previous period');
  await expect.poll(address).toMatch(/^\/bills\/account\/acc-aws-research\?grant=ra-research&month=\d{4}-\d{2}$/);
  await settled(control);
  const requests = (await team.engine.control('GET', '/requests')) as EngineRequest[];
  const ofAccount = requests.filter(({ path }) => path.includes('acc-aws-research'));
  expect(ofAccount.length).toBeGreaterThan(2);
  expect(ofAccount.filter(({ accessId }) => accessId !== 'ra-research')).toEqual([]);
});

test('rows copied from a bill have one cell a column, with names and exact amounts alone', async () => {
  await using product = await startProduct();
  const { control } = product;
  await enterLocalWorkspace(control);
  await openRoute(control, '/bills/account/acc-aws-shop?tab=explorer', { language: 'en' });
  await control.waitFor("document.querySelectorAll('tbody tr').length > 3");
  const copy = (table = 'table') =>
    control.evaluate<{ text: string; cells: string[][] }>(`(() => {
    const [first, second] = document.querySelector('${table} tbody').rows;
    getSelection().setBaseAndExtent(first.cells[1], 0, second, second.cells.length);
    const clipboardData = new DataTransfer();
    document.body.dispatchEvent(new ClipboardEvent('copy', { clipboardData, bubbles: true }));
    const page = new DOMParser().parseFromString(clipboardData.getData('text/html'), 'text/html');
    return {
      text: clipboardData.getData('text/plain'),
      cells: [...page.querySelectorAll('tr')].map(row => [...row.cells].map(cell => cell.textContent)),
    };
  })()`);
  const { text, cells } = await copy();
  const row = [
    expect.stringMatching(/^\D+\d?$/),
    expect.stringMatching(/^[\d.]+%$/),
    expect.stringMatching(/^[\d.]+%$/),
    expect.stringMatching(/^\$[\d,]+\.\d\d$/),
    '—',
    expect.stringMatching(/^\$[\d,]+\.\d\d$/),
  ];
  expect(cells).toEqual([row, row]);
  expect(text).toBe(cells.map(each => each.join('\t')).join('\n'));

  // What a row opens into.
  await control.click('tbody button');
  await control.click('[role=tab]', 'Resource bills');
  await control.waitFor("document.querySelectorAll('td table tbody tr').length > 1");
  const resources = await copy('td table');
  expect(resources.cells.map(cells => cells.at(-1))).toEqual([row.at(-1), row.at(-1)]);
  // Only from above the table a selection takes its headings along.
  const fromAbove = await control.evaluate<string>(`(() => {
    const table = document.querySelector('table');
    getSelection().setBaseAndExtent(table.parentElement, 0, table.tBodies[0].rows[3], 0);
    const clipboardData = new DataTransfer();
    document.body.dispatchEvent(new ClipboardEvent('copy', { clipboardData, bubbles: true }));
    return clipboardData.getData('text/plain');
  })()`);
  expect(fromAbove.split('\n').map(line => line.split('\t').length)).toEqual([row.length, row.length, row.length]);

  // A currency that only its flag shows.
  await openRoute(control, '/accounts', { language: 'en' });
  await control.waitFor("document.querySelectorAll('tbody tr').length > 3");
  expect((await copy()).cells[1]).toContain('CNY');

  // Rates stand there as their fields take them: "7,125".
  await openRoute(control, '/exchange', { language: 'de' });
  await control.waitFor("document.querySelectorAll('tbody tr').length > 3");
  expect((await copy()).cells[1]![1]).toMatch(/^\d\.\d+$/);

  // Days with the number of their accounts.
  await openRoute(control, '/bills/accounts?tab=explorer&period=last-7d', { language: 'en' });
  await control.waitFor("document.querySelectorAll('tbody tr').length > 3");
  expect((await copy()).cells[1]![0]).toMatch(/^\d{4}-\d\d-\d\d$/);
  await control.click(`main button[title^="${addDays(today(), -1)}"]`);
  const [largest] = (await copy('[role=dialog] table')).cells;
  expect(largest![1]).toMatch(/^\$[\d,]+\.\d\d$/);

  // Namespaces with the number of what is in them.
  await openRoute(control, '/k8s?account=acc-ali-china&cluster=cb81f20c4a', { language: 'en' });
  await control.waitFor("document.querySelectorAll('tbody tr').length > 3");
  expect((await copy()).cells[0]![0]).toMatch(/^[a-z-]+$/);

  // An amount that somebody has entered says so, but is still one that a spreadsheet adds up.
  const month = monthBefore(currentMonth());
  const entered = { groupKey: 'Amazon EC2', payment: 5000.5, includes: { dimensions: [] }, disabled: false };
  await askEngine(control, {
    method: 'POST',
    path: '/v1/qan/prov/account/acc-aws-shop/bill/override',
    auth: true,
    body: { timestamp: month, groupBy: 'service', overrides: [entered] },
  });
  await openRoute(control, `/bills/domain/org-larkfield?tab=explorer&month=${month}`, { language: 'en' });
  await control.click('main button', 'By Account');
  await control.waitFor("/Overridden/.test(document.querySelector('main tbody').innerText)");
  // After the switch the search has the focus, whose own text would be copied.
  await control.evaluate('document.activeElement.blur()');
  expect((await copy()).cells[0]!.at(-1)).toMatch(/^\$[\d,]+\.\d\d$/);
});
