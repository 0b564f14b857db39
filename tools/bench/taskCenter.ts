// A page that is only looked at may cost next to nothing, though it goes on asking the engine for its jobs.
import { setTimeout as sleep } from 'node:timers/promises';
import { startProduct } from '../../tests/support/product.ts';
import { askEngine, enterLocalWorkspace, openRoute, settled } from '../../tests/support/steer.ts';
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
  const { accountList } = await askEngine<{ accountList: { id: string }[] }>(control, {
    method: 'GET',
    path: '/v1/qan/prov/account',
    auth: true,
  });
  const body = { accountIds: accountList.map(({ id }) => id) };
  const start = () => askEngine(control, { method: 'POST', path: '/v1/qan/job/sync-all', auth: true, body });
  await Promise.all(Array.from({ length: 10 }, start));
  await settled(control);
  const syncing = await shareDuring(SYNC_SECONDS);
  return [
    { name: 'the idle page with its task center, of one core', measured: idle, bar: 1, unit: '%' },
    { name: 'the sync page while ten jobs run, of one core', measured: syncing, bar: 2, unit: '%' },
  ];
}
