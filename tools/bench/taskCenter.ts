// A page that is only looked at may cost next to nothing, though it goes on asking the engine for its jobs.
import { setTimeout as sleep } from 'node:timers/promises';
import { startProduct } from '../../tests/support/product.ts';
import { enterLocalWorkspace, openRoute, settled } from '../../tests/support/steer.ts';
import type { BenchRow } from '../bench.ts';
import { ensurePage } from '../page.ts';

/** Three questions, as long as nothing runs. */
const IDLE_SECONDS = 30;
/** The jobs take longer. */
const SYNC_SECONDS = 20;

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
    `window.qan.api.request({ method: '${method}', path: '/v1/qan/${path}', auth: true })`;
  const running = `${ask('GET', 'job/recent')}.then(({ data }) => data.data.active[0]?.id)`;
  const sync = await control.waitFor<string>(running);
  await control.evaluate(ask('POST', `job/${sync}/cancel`));
  await control.waitFor(`${running}.then(id => !id)`);
  await openRoute(control, '/', { language: 'en' });
  await settled(control);
  await control.cdp('Performance.enable');
  /** Of one core, in percent. */
  const shareDuring = async (seconds: number) => {
    const before = await worked();
    await sleep(seconds * 1000);
    return ((await worked()) - before) / (seconds / 100);
  };
  const idle = await shareDuring(IDLE_SECONDS);

  await openRoute(control, '/sync', { language: 'en' });
  await control.evaluate(`${ask('GET', 'prov/account')}.then(({ data }) => {
    const body = { accountIds: data.data.accountList.map(({ id }) => id) };
    const start = () => window.qan.api.request({ method: 'POST', path: '/v1/qan/job/sync-all', auth: true, body });
    return Promise.all(Array.from({ length: 10 }, start)).then(() => true);
  })`);
  await settled(control);
  const syncing = await shareDuring(SYNC_SECONDS);
  return [
    { name: 'the idle page with its task center, of one core', measured: idle, bar: 1, unit: '%' },
    { name: 'the sync page while ten jobs run, of one core', measured: syncing, bar: 2, unit: '%' },
  ];
}
