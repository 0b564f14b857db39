/*
 * Reads the text of many views twice, from an engine that sends everything and from one that
 * leaves out what is empty, and expects the same words. `asOwner` and `asMember` each start their
 * own product or team and hand its control to `readViews`, which returns the texts by route.
 */
import { expect, test } from 'vitest';
import type { ControlClient } from '#shell/chromium/controlClient.ts';
import { startProduct } from './support/product.ts';
import { enterLocalWorkspace, openRoute, settled } from './support/steer.ts';
import { startTeam } from './support/team.ts';

const shop = '/bills/account/acc-aws-shop';
const views = [
  '/',
  `${shop}?tab=brief`,
  `${shop}?tab=explorer`,
  `${shop}?tab=explorer&period=2026-Q4`,
  `${shop}?tab=explorer&groupBy=vtag::Product`,
  `${shop}?tab=dashboard`,
  '/bills/account/acc-cloudflare-edge?tab=explorer&period=2026-11',
  '/bills/account/acc-manual-colo?tab=explorer',
  '/bills/account/acc-openai-assist?tab=aiUsage',
  '/bills/accounts?tab=brief',
  '/bills/accounts?tab=explorer',
  '/bills/domain/org-larkfield?tab=brief',
  '/bills/domain/org-larkfield?tab=explorer',
  '/anomaly/account/acc-aws-shop',
  '/anomaly/domain/org-larkfield',
  '/allocation/domain/org-larkfield',
  '/allocation/domain/org-larkfield?account=acc-aws-shop%3A%3A',
  '/budgets',
  '/budgets/budget-1',
  '/vtags',
  '/k8s',
  '/resources',
  '/accounts',
  '/accounts/acc-aws-shop',
  '/sync',
  '/exchange',
  '/sharing',
  '/cost-reports',
  '/dashboard/dash-review',
  '/notifications',
];

const sharedViews = [
  '/',
  '/bills/account/acc-azure-robotics?grant=rta-robotics&tab=explorer',
  '/bills/domain/org-operations?grant=rta-operations',
  '/bills/domain/org-operations/unit/unit-robotics?grant=ra-robotics-unit&tab=explorer',
  '/anomaly/account/acc-azure-robotics?grant=rta-robotics',
  '/sharing',
  '/cost-reports',
];

/** Ids of tasks, times of day, and how many tasks run. */
const FLEETING = /\bj[0-9a-f]{16,}|\d+:\d\d(:\d\d)?|\b\d+m?s\b|Running: \d+/g;

/** What each view says, without what differs from one start to the next. */
async function readViews(control: ControlClient, routes: readonly string[]): Promise<Map<string, string>> {
  const said = new Map<string, string>();
  for (const view of routes) {
    await openRoute(control, view, { language: 'en' });
    // The text is read once the view has settled, or a half-loaded page would count as a
    // difference.
    await settled(control, 800);
    const text = await control.evaluate<string>("document.querySelector('main').innerText");
    // A time such as 14:05 becomes the same sign in both runs, while the text around it is still
    // compared.
    said.set(view, text.replace(FLEETING, '…'));
  }
  return said;
}

/**
 * Both runs share the day and the zeroed setting, so the sparse one differs in a single variable.
 */
const today = { TESVO_DEMO_TODAY: '2026-12-24', TESVO_DEMO_ZEROED: '1' };
const sparseToday = { ...today, TESVO_DEMO_SPARSE: '1' };

async function asOwner(env: Record<string, string>) {
  await using product = await startProduct({ env });
  await enterLocalWorkspace(product.control);
  // Awaited here because the product is disposed on leaving the function, and the views must be
  // read by then.
  return await readViews(product.control, views);
}

/** With whom colleagues share. */
async function asMember(env: Record<string, string>) {
  await using team = await startTeam(env);
  const { control } = await team.connect();
  return await readViews(control, sharedViews);
}

test.each([
  { whose: 'every view', read: asOwner },
  { whose: 'what colleagues share', read: asMember },
])('$whose says the same when the engine leaves out what is empty', async ({ read }) => {
  // The two runs go side by side, each with its own product or team.
  const [whole, sparse] = await Promise.all([read(today), read(sparseToday)]);
  // A soft check goes on to the next view after a failure, and split lines show which of them
  // differ.
  for (const [view, text] of whole) expect.soft(sparse.get(view)!.split('\n'), view).toEqual(text.split('\n'));
});
