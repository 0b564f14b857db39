/*
 * Drives the tab strip and the side menu of a started product through its control connection. The
 * first test reads the strip as one string, so order, titles and the active tab are compared
 * together, and its steps build on one another: what the drag, the zoom and the change of language
 * leave behind is what the next step expects. The second gathers labels that overflow in eight
 * languages and compares the list with an empty one at the end, so that a failure names them
 * together.
 */
import { expect, test } from 'vitest';
import type { ControlClient } from '#shell/chromium/controlClient.ts';
import { startProduct } from './support/product.ts';
import { enterLocalWorkspace, openRoute, settled } from './support/steer.ts';

/** The titles of all tabs, the active one in brackets. */
const tabsOf = (control: ControlClient) =>
  control.evaluate<string>(`[...document.querySelectorAll('[data-tab-id]')]
    .map(tab => tab.dataset.active === 'true' ? '[' + tab.textContent + ']' : tab.textContent).join(' ')`);

/**
 * Counts tabs from zero in document order. Both places are measured before the button goes down,
 * so tabs that shift during the drag don't change the target.
 */
async function drag(control: ControlClient, from: number, to: number): Promise<void> {
  // Seven tenths across a tab: one that starts at 100 and is 200 wide gives 240, which is past its
  // middle.
  const places = await control.evaluate<number[]>(`[...document.querySelectorAll('[data-tab-id]')]
    .map(tab => tab.getBoundingClientRect()).map(({ left, width }) => left + width * 0.7)`);
  // Spread last, `more` can override the held button: the release passes `buttons: 0`, as nothing
  // is pressed any longer.
  const mouse = (type: string, x: number, more = {}) =>
    control.cdp('Input.dispatchMouseEvent', { type, x, y: 20, button: 'left', buttons: 1, clickCount: 1, ...more });
  await mouse('mousePressed', places[from]!);
  await mouse('mouseMoved', places[from]! + 20);
  await mouse('mouseMoved', places[to]!);
  await mouse('mouseReleased', places[to]!, { buttons: 0 });
}

test('tabs are moved, speak the chosen language and outlive a reload; another workspace begins with one', async () => {
  await using product = await startProduct();
  const { control } = product;
  await enterLocalWorkspace(control);
  await openRoute(control, ['/', '/accounts', '/sync'], { language: 'en' });
  await settled(control);
  // The screen that shows the way into the workspace covers the tabs until it has faded.
  await control.waitFor("!!document.elementFromPoint(100, 20)?.closest('[data-tab-id]')");
  // Home goes from the first place to the last, and the other two move up by one.
  await drag(control, 0, 2);
  await expect.poll(() => tabsOf(control)).toBe('Cloud Accounts Data Sync [Home]');

  // Here `nth-child` counts from one, so this is Data Sync. The zoom set on it must not show on
  // Cloud Accounts, which the later click leaves active for the checks that follow.
  await control.click('[data-tab-id]:nth-child(2) button');
  await control.press('Control+=');
  await control.waitFor(`document.querySelector('header').textContent.includes('110.00%')`);
  await control.click('[data-tab-id]:nth-child(1) button');
  await expect.poll(() => control.evaluate(`document.querySelector('header').textContent.includes('%')`)).toBe(false);

  await control.click('header [aria-label="Switch language"]');
  await control.click('[role="menuitemradio"]', '简体中文Simplified Chinese');
  await control.waitFor(`document.documentElement.lang === 'zh'`);
  await expect.poll(() => tabsOf(control)).toBe('[云账号] 数据同步 首页');

  // The mark lives in the old document, so the wait below can't be met before the reload. The
  // timeout lets this call return before its page goes away.
  await control.evaluate(`window.before = true; setTimeout(() => location.reload()); true`);
  await control.waitFor(`!window.before && !!document.querySelector('[data-tab-id]')`);
  await expect.poll(() => tabsOf(control)).toBe('[云账号] 数据同步 首页');

  // No server is started for this address, since the strip alone is looked at.
  await control.evaluate(`qan.workspace.add({ name: 'Team', baseUrl: 'http://127.0.0.1:9' })`);
  await control.click('aside [aria-haspopup="menu"]');
  await control.click('[role="menuitemradio"] [title="Team"]');
  await control.waitFor(`document.querySelectorAll('[data-tab-id]').length === 1`);
  // The title is still Chinese: the language carries over to the new workspace, while the tabs
  // don't.
  await expect.poll(() => tabsOf(control)).toBe('[首页]');
});

test('no entry of the menu and the settings is cut', async () => {
  await using product = await startProduct();
  const { control } = product;
  await enterLocalWorkspace(control);
  const cut: string[] = [];
  // Those that the program's own font writes; others are as wide as the machine's.
  for (const language of ['de', 'en', 'es', 'fr', 'id', 'it', 'pt-BR', 'vi']) {
    await openRoute(control, '/exchange', { language });
    // An unfilled menu has no labels to measure and would pass as uncut.
    await control.waitFor(`document.querySelectorAll('aside li li').length > 12`);
    // Widths are taken once the fonts are ready. A text of 130 pixels in a box of 120 counts as
    // cut.
    const texts = await control.evaluate<string[]>(`document.fonts.ready.then(() => {
      const labels = [...document.querySelectorAll('aside li .truncate')];
      // As the entry of the open page, which is bolder.
      for (const label of labels) label.style.fontWeight = 500;
      return labels.filter(label => label.scrollWidth > label.clientWidth).map(label => label.textContent);
    })`);
    cut.push(...texts);
    await control.click('aside[data-state] button:last-of-type:has(svg.lucide-settings)');
    const sections = `[...document.querySelectorAll('[role="dialog"] nav button')]`;
    await control.waitFor(`${sections}.length > 0`);
    cut.push(
      ...(await control.evaluate<string[]>(
        `${sections}.filter(each => each.scrollWidth > each.clientWidth).map(each => each.textContent)`,
      )),
    );
  }
  expect(cut).toEqual([]);
});
