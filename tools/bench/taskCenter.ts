// A page that is only looked at may cost next to nothing, though it goes on asking the engine for its jobs.
import { setTimeout as sleep } from 'node:timers/promises';
import { startProduct } from '../../tests/support/product.ts';
import { enterLocalWorkspace, openRoute, settled } from '../../tests/support/steer.ts';
import type { BenchRow } from '../bench.ts';
import { ensurePage } from '../page.ts';

/** Three questions, as long as nothing runs. */
const WATCHED_MS = 30_000;

export async function rows(): Promise<BenchRow[]> {
  await ensurePage();
  await using product = await startProduct();
  const { control } = product;
  /** Seconds that the page's thread has worked. */
  const worked = async () => {
    const { metrics } = await control.cdp<{ metrics: { name: string; value: number }[] }>('Performance.getMetrics');
    return metrics.find(({ name }) => name === 'TaskDuration')!.value;
  };
  await enterLocalWorkspace(control);
  // The engine begins with a sync. A page that watches it isn't idle.
  const ask = (method: string, path: string) =>
    `window.qan.api.request({ method: '${method}', path: '/v1/qan/job/${path}', auth: true })`;
  const running = `${ask('GET', 'recent')}.then(({ data }) => data.data.active[0]?.id)`;
  const sync = await control.waitFor<string>(running);
  await control.evaluate(ask('POST', `${sync}/cancel`));
  await control.waitFor(`${running}.then(id => !id)`);
  await openRoute(control, '/', { language: 'en' });
  await settled(control);
  await control.cdp('Performance.enable');
  const before = await worked();
  await sleep(WATCHED_MS);
  const share = ((await worked()) - before) / (WATCHED_MS / 1000);
  return [{ name: 'the idle page with its task center, of one core', measured: share * 100, bar: 1, unit: '%' }];
}
