import { expect, test } from 'vitest';
import { startProduct } from './support/product.ts';
import { enterLocalWorkspace, openRoute, settled } from './support/steer.ts';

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

/** Ids of tasks, times of day, and how many tasks run. */
const FLEETING = /\bj[0-9a-f]{16,}|\d+:\d\d(:\d\d)?|\b\d+m?s\b|Running: \d+/g;

/** What each view says, without what differs from one start to the next. */
async function readViews(env: Record<string, string>): Promise<Map<string, string>> {
  await using product = await startProduct({ env: { TESVO_DEMO_TODAY: '2026-12-24', ...env } });
  const { control } = product;
  await enterLocalWorkspace(control);
  const said = new Map<string, string>();
  for (const view of views) {
    await openRoute(control, view, { language: 'en' });
    await settled(control, 800);
    const text = await control.evaluate<string>("document.querySelector('main').innerText");
    said.set(view, text.replace(FLEETING, '…'));
  }
  return said;
}

test('every view says the same when the engine leaves out what is empty', async () => {
  const [whole, sparse] = await Promise.all([readViews({}), readViews({ TESVO_DEMO_SPARSE: '1' })]);
  for (const view of views) expect.soft(sparse.get(view)!.split('\n'), view).toEqual(whole.get(view)!.split('\n'));
});
