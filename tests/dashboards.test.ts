/*
 * Checks that edits of a dashboard survive bad timing. The first test drags a panel with raw mouse
 * events while the new dashboard is being saved for the first time, then leaves the page at once.
 * The second removes a panel while the engine refuses to store anything, quits, and starts the
 * product again on the same folder. Both compare with what the engine has stored, not with what
 * the page shows.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import type { ControlClient } from '#shell/chromium/controlClient.ts';
import { startProduct } from './support/product.ts';
import { askEngine, enterLocalWorkspace, openRoute } from './support/steer.ts';

test('a panel that is dragged while its new dashboard is first stored, and just before leaving, stays where it was put', async () => {
  await using product = await startProduct();
  const { control } = product;
  const get = <Data>(path: string) =>
    control.evaluate<Data>(
      `window.qan.api.request({ method: 'GET', path: '/v1/qan/dashboards${path}', auth: true }).then(answer => answer.data.data)`,
    );
  // Found by the name typed below, as the id isn't known to the test; undefined as long as nothing
  // of that name is stored.
  const find = async () =>
    (await get<{ dashboards: { id: string; name: string }[] }>('')).dashboards.find(
      ({ name }) => name === 'Everything',
    );
  type Panel = { title: string; gridPos: { x: number; y: number } };
  // The panels are stored as a JSON string inside the answer, hence the second parse. A panel
  // reads like "Share by account 0,6": title, column, row.
  const places = async (id: string) => {
    const { panels } = (await get<{ dashboard: { panels: string } }>(`/${id}`)).dashboard;
    return (JSON.parse(panels) as Panel[]).map(({ title, gridPos: { x, y } }) => `${title} ${x},${y}`);
  };
  await enterLocalWorkspace(control);
  await openRoute(control, '/dashboard', { language: 'en' });

  await control.click('button', 'All cloud accounts');
  await control.click('label', 'Dashboard name');
  await control.type('Everything');
  await control.click('[role="dialog"] button', 'Create dashboard');
  await control.waitFor(`!!document.querySelector('section[aria-label="Share by account"]')`);
  const { x, y, width } = await control.evaluate<{ x: number; y: number; width: number }>(
    `document.querySelector('section[aria-label="Share by account"] header').getBoundingClientRect().toJSON()`,
  );
  // Distances count from a fixed point inside the panel's header, 150 pixels from its left edge
  // and 18 below its top. The last argument is 1 while the left button is held and 0 on release.
  const mouse = (type: string, across: number, buttons: number) =>
    control.cdp('Input.dispatchMouseEvent', {
      type,
      x: x + 150 + across,
      y: y + 18,
      button: 'left',
      buttons,
      clickCount: 1,
    });
  await mouse('mousePressed', 0, 1);
  // Half a panel's width, with the button still held: the panel is in motion while the first save
  // takes place.
  await mouse('mouseMoved', width / 2, 1);
  // The dashboard gets its own address with the first save: not from under the user's hand.
  await control.waitFor(`document.querySelector('main output')?.textContent === 'Saved'`);
  const { id } = (await find())!;
  expect(await places(id)).toContain('Share by account 0,6');
  // A full width and 10 pixels more carry the panel from column 0 to column 12, as the last check
  // expects.
  await mouse('mouseMoved', width + 10, 1);
  await mouse('mouseReleased', width + 10, 0);
  // Follows the release without any wait, so the new place has to be stored although its page is
  // being left.
  await control.click('aside a, nav a, aside button, nav button', 'Home');
  await expect.poll(() => places(id)).toContain('Share by account 12,6');
});

test('an edit made just before quitting is stored then or after the next start', async () => {
  const kept = mkdtempSync(join(tmpdir(), 'tesvo-dashboards-'));
  // The second product writes there until it has ended.
  onTestFinished(() => rmSync(kept, { recursive: true, force: true }));
  const panels = async (control: ControlClient) => {
    const request = { method: 'GET', path: '/v1/qan/dashboards/dash-vendors', auth: true } as const;
    const { dashboard } = await askEngine<{ dashboard: { panels: string } }>(control, request);
    return (JSON.parse(dashboard.panels) as unknown[]).length;
  };
  let before: number;
  // The end of this block quits the first product, so the second one starts on a folder that no
  // other program is using.
  {
    // The engine takes nothing as long as the program runs.
    const faults = [{ method: 'PUT', path: '/v1/qan/dashboards/', status: 503 }];
    await using product = await startProduct({ kept, env: { TESVO_DEMO_FAULTS: JSON.stringify(faults) } });
    const { control } = product;
    await enterLocalWorkspace(control);
    await openRoute(control, '/dashboard/dash-vendors', { language: 'en' });
    await control.waitFor(`!!document.querySelector('main section [aria-label="Remove"]')`);
    // Counted before the removal. Reading works despite the fault, which names only PUT requests.
    before = await panels(control);
    await control.evaluate(`document.querySelector('main section [aria-label="Remove"]').click()`);
  }
  await using product = await startProduct({ kept });
  await enterLocalWorkspace(product.control);
  await openRoute(product.control, '/');
  // Exactly one fewer: a lost edit would leave the old number. Polled, since the edit may be
  // stored only after this start.
  await expect.poll(() => panels(product.control)).toBe(before - 1);
});
