// The home page: how soon this month's figures stand once the engine has answered.
import { freePort } from '#demo-engine/testing/startPostgres.ts';
import { startProduct } from '../../tests/support/product.ts';
import { enterLocalWorkspace, openRoute, settled } from '../../tests/support/steer.ts';
import type { BenchRow } from '../bench.ts';
import { ensurePage } from '../page.ts';
import { median } from './support/median.ts';

const ROUNDS = 9;

/** Notes, by the clock, when the frame with the headline figure begins to be drawn. */
const WATCH = `if (window === top) new MutationObserver((_, observer) => {
  if (!document.querySelector('a[href^="/bills/accounts?"][title]')) return;
  observer.disconnect();
  requestAnimationFrame(() => { window.figuresAt = Date.now(); });
}).observe(document, { subtree: true, childList: true });`;

export async function rows(): Promise<BenchRow[]> {
  await ensurePage();
  const port = await freePort();
  await using product = await startProduct({ env: { TESVO_DEMO_CONTROL_PORT: String(port) } });
  const { control } = product;
  const requests = `http://127.0.0.1:${port}/requests`;
  await enterLocalWorkspace(control);
  await control.cdp('Page.addScriptToEvaluateOnNewDocument', { source: WATCH });
  const waits: number[] = [];
  // The first round fills caches that every later one finds.
  for (let round = 0; round <= ROUNDS; round++) {
    await fetch(requests, { method: 'DELETE' });
    await openRoute(control, '/');
    await control.waitFor('window.figuresAt > 0');
    const shown = await control.evaluate<number>('window.figuresAt');
    await settled(control);
    const answers = (await (await fetch(requests)).json()) as { path: string; at: string }[];
    const bill = answers.find(({ path }) => path === '/v1/qan/prov/bill');
    if (!bill) throw new Error('The home page asked for no bill');
    if (round > 0) waits.push(shown - Date.parse(bill.at));
  }
  return [{ name: "home page: figures after the month bill's answer", measured: median(waits), bar: 200, unit: 'ms' }];
}
