/*
 * Does ten tasks with key presses in a product connected to a demo engine, its database and a fake
 * model vendor. `tabTo` finds a control by the name a screen reader would give it, `use` presses
 * it, and `has` checks where the focus went. The focus left by one step is where the next begins,
 * so the keys of a task can't be reordered, and some tasks go on from the page of the one before.
 */
import { expect, test } from 'vitest';
import { shiftMonth, today } from '#common/period.ts';
import { sampleCluster } from '#demo-engine/testing/sampleCluster.ts';
import { startDemoEngine } from '#demo-engine/testing/startDemoEngine.ts';
import { startPostgres } from '#demo-engine/testing/startPostgres.ts';
import { startFakeVendor } from '#main/agent/testing/fakeVendor.ts';
import type { ControlClient } from '#shell/chromium/controlClient.ts';
import { startProduct } from './support/product.ts';
import { openRoute, settled } from './support/steer.ts';

/** What a screen reader calls the control that has the focus. */
const FOCUSED = `(({ activeElement: focused }) => focused === document.body ? '' :
  (focused.ariaLabel || focused.labels?.[0]?.textContent || focused.textContent || focused.title).trim())(document)`;

function keyboardOf(control: ControlClient) {
  const focused = () => control.evaluate<string>(FOCUSED);
  const press = async (...keys: string[]) => {
    for (const key of keys) await control.press(key);
  };
  /** Goes on with the Tab key until a control whose name begins so has the focus. */
  const tabTo = async (name: string | RegExp) => {
    const passed: string[] = [];
    // The focus is looked at before Tab is pressed, so a control that already has it is found
    // without a key. The limit ends the search where the focus runs in circles.
    while (passed.length < 150) {
      const here = await focused();
      // A string needs to match the beginning, an expression can ask for the whole name: `Share`
      // would also stop at `Share with`, `/^Share$/` does not.
      if (typeof name === 'string' ? here.startsWith(name) : name.test(here)) return;
      passed.push(here);
      await press('Tab');
    }
    throw new Error(`The Tab key never came to ${name}, but to ${passed.join(' | ')}`);
  };
  /** Goes to a control and presses it. */
  const use = async (name: string | RegExp) => {
    await tabTo(name);
    await press('Enter');
  };
  // Polled, as the focus may move after a redraw. A string may stand anywhere in the name here,
  // which is looser than in `tabTo`.
  const has = (name: string | RegExp) => expect.poll(focused).toMatch(name);
  return { press, tabTo, use, has };
}

test('ten everyday tasks are done by keyboard alone', async () => {
  const postgres = await startPostgres(await sampleCluster());
  const engine = await startDemoEngine(postgres);
  const vendor = await startFakeVendor();
  await using product = await startProduct({ env: { TESVO_DEMO_MODEL: `${vendor.url}/v1` } });
  const { control } = product;
  const { press, tabTo, use, has } = keyboardOf(control);
  // `JSON.stringify` turns the text into a literal that the page can read, quotes included.
  const shows = (text: string) => control.waitFor(`document.body.innerText.includes(${JSON.stringify(text)})`);
  const open = async (...routes: string[]) => {
    await openRoute(control, routes, { language: 'en' });
    await settled(control);
  };
  try {
    const baseUrl = `http://127.0.0.1:${engine.port}`;
    const signUp = (email: string) => engine.call('PUT', '/v1/qan/signup', { email, password: 'a long password' });
    // Jonas has to exist for the share further down; the page is signed in with the answer to
    // Mara's sign-up.
    await signUp('jonas@fernhill.test');
    const { data } = await signUp('mara@fernhill.test');
    // The workspace is made active before the token is saved.
    await control.evaluate(`qan.workspace.add(${JSON.stringify({ name: 'Team', baseUrl, readOnly: false })})
      .then(({ id }) => qan.workspace.setActive(id)).then(() => qan.auth.saveToken(${JSON.stringify(data)}))`);
    // The 15th is far from both ends of a month, so no time zone shifts it into another: one step
    // back from March 2026 gives `February 2026`.
    const monthName = (steps: number) =>
      new Date(`${shiftMonth(today(), steps).slice(0, 7)}-15`).toLocaleDateString('en', {
        month: 'long',
        year: 'numeric',
      });

    // Another period: at the last one the button keeps the focus, though it leads no further.
    await open(`/bills/account/acc-aws-shop?tab=explorer&period=${today().slice(0, 7)}`);
    await use(monthName(0));
    await press('ArrowDown');
    await use('Last month');
    await has(monthName(-1));
    // One step on from last month is the current one, the end of the range.
    await use('Next period');
    await shows(monthName(0));
    await has('Next period');

    // Last month's dearest service.
    await press('Shift+Tab', 'Shift+Tab', 'Enter');
    await shows(monthName(-1));
    await has('Previous period');
    await use('Expand');
    await has('Collapse');

    // A share.
    await open('/bills/account/acc-aws-shop');
    await use(/^Share$/);
    await use('Share with');
    await has('Search users');
    await control.type('jonas@fernhill.test');
    await press('ArrowDown', 'Enter');
    await use(/^Share$/);
    await shows('Shared with jonas@fernhill.test');
    await has('Close');
    await press('Escape');
    await has('Share');

    // A budget.
    await open('/budgets');
    await use('Create Budget');
    await has('Name');
    await control.type('By keys');
    await tabTo("This month's budget");
    await control.type('500');
    // Not the choice of what the budget is for, which begins with the same words.
    await use(/^Cloud account$/);
    await control.type('staging');
    await press('Enter');
    await has('Cloud account');
    await use('Create');
    await shows('acc-aws-staging');

    // An account's costs for two cost centres.
    await open(`/allocation/domain/org-larkfield?account=${encodeURIComponent('acc-aws-shop::')}`);
    await use('Commerce/Web shop');
    await use('Split across');
    await use('60/40');
    await use('Done');
    // The focus is back on the control that opened the choice, now that the split is done.
    await has('Commerce/Web shop');

    // A virtual tag.
    await open('/vtags');
    await use('Assign');
    await use('Unassigned');
    await press('ArrowDown', 'Enter');
    // The control that was called `Unassigned` now bears the chosen value.
    await has('Mobile app');

    // A dashboard's panel.
    await open('/dashboard/dash-review');
    await use('Add panel');
    await use('Account');
    await control.type('staging');
    await press('Enter');
    await use('Done');
    await has('Add panel');

    // A report, sent.
    await open('/cost-reports');
    await use('Actions');
    await press('Enter');
    // The page itself says that the sending was a sample.
    await shows('Nothing was sent: these are sample data');
    await has('Actions');

    // A question.
    await use('Ombrel');
    await has('Message the agent');
    await control.type('answer Forty-two');
    await press('Enter');
    // The question contains the same word, so the search is confined to the last article.
    await control.waitFor(`document.querySelector('article:last-of-type')?.textContent.includes('Forty-two')`);
    await has('Message the agent');

    // A tab, closed.
    await open('/', '/sync');
    await tabTo('Data Sync');
    // The next stop after the tab's title is the button that closes it.
    await press('Tab', 'Enter');
    await has('Home');
    expect(await control.evaluate("document.querySelectorAll('[data-tab-id]').length")).toBe(1);
  } finally {
    await vendor.stop();
    // The engine goes before the database it works on.
    await engine.stop();
    await postgres.stop();
  }
});
