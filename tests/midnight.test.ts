/*
 * Opens twelve pages in tabs under a replaced clock, visits them in one month, moves the clock
 * into the next and visits them again. The page is not reloaded in between, so the new month has
 * to come from its own look at the time.
 */
import { test } from 'vitest';
import { startProduct } from './support/product.ts';
import { enterLocalWorkspace, openRoute, settled } from './support/steer.ts';

const account = '/bills/account/acc-aws-shop';
const routes = [
  account,
  `${account}?tab=explorer`,
  `${account}?tab=dashboard`,
  `${account}?tab=dataManagement`,
  `${account}?tab=dataManagement&manage=clear`,
  '/bills/account/acc-openai-assist?tab=aiUsage',
  '/bills/accounts',
  '/bills/domain/org-larkfield',
  '/anomaly/account/acc-aws-shop',
  '/anomaly/domain/org-larkfield',
  '/budgets/budget-1',
  '/k8s',
];

test('a month ends while the machine sleeps: every open tab shows the next one, without a reload', async () => {
  await using product = await startProduct();
  const { control } = product;
  // Both months are past, so that the engine knows them.
  const now = new Date();
  // Day 0 is the last day of the month before. In March 2026 this gives 31 January, 18:00, and 4
  // February, 08:00.
  const [eve, after] = [
    new Date(now.getFullYear(), now.getMonth() - 1, 0, 18),
    new Date(now.getFullYear(), now.getMonth() - 1, 4, 8),
  ];
  // Runs ahead of the page's own scripts in documents loaded from here on, so it comes before the
  // workspace is entered. The clock goes on running from the given time, and a look once a minute
  // happens every 100 ms.
  await control.cdp('Page.addScriptToEvaluateOnNewDocument', {
    source: `if (window === top) {
      const [Clock, repeat, started] = [Date, setInterval, Date.now()];
      const now = () => Clock.now() - started + (window.moved ?? ${eve.getTime()});
      window.Date = class extends Clock {
        constructor(...args) { super(...(args.length ? args : [now()])); }
        static now = now;
      };
      window.setInterval = (look, ms, ...args) => repeat(look, ms === 60_000 ? 100 : ms, ...args);
    }`,
  });
  await enterLocalWorkspace(control);
  await openRoute(control, routes, { language: 'en' });

  const shows = (time: Date) => {
    // The short name with any ending matches both `Jan 2026` and `January 2026`.
    const month = new RegExp(`\\b${time.toLocaleString('en', { month: 'short' })}\\w* ${time.getFullYear()}`);
    return control.waitFor(
      `[...document.querySelectorAll('main button')].some(each => each.checkVisibility() && ${month}.test(each.textContent))`,
    );
  };
  const visitAll = async (time: Date) => {
    for (const index of routes.keys()) {
      await control.click(`[data-tab-id]:nth-child(${index + 1}) button`);
      // The last tab's page stays until this one's is there.
      await settled(control, 200);
      await shows(time);
    }
  };
  await visitAll(eve);
  await control.evaluate(`window.moved = ${after.getTime()}`);
  // The open tab has to change by itself, before another is clicked.
  await shows(after);
  await visitAll(after);
});
