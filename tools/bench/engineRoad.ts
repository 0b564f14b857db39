// A page's request for a large bill may cost little more than asking the engine directly.
import { readFileSync } from 'node:fs';
import { stripTypeScriptTypes } from 'node:module';
import { join } from 'node:path';
import { startHttpServer } from '#main/testing/startHttpServer.ts';
import { startProduct } from '../../tests/support/product.ts';
import type { BenchRow } from '../bench.ts';

/** An account's bills, as the engine sends them: about 100 KB for each month. */
function largeBill(months: number): string {
  const amount = (total: number) => ({
    total,
    onDemand: total / 3,
    subscription: total - total / 3,
    overridden: false,
  });
  const groups = Array.from({ length: 100 }, (_, index) => ({
    groupKey: { key: `service-${index}`, desc: `Service number ${index}` },
    resourceCount: index,
    price: amount(index * 12.345678),
    coupon: amount(index / 7),
    arrears: amount(0),
    invoice: { curr: amount(index * 3.7), prev: amount(index * 3.1), est: amount(index * 4.2) },
    payment: { curr: amount(index * 3.6), prev: amount(index * 3.05), est: amount(index * 4.1) },
  }));
  const bills = Array.from({ length: months }, (_, month) => ({ timestamp: `2026-${month}`, currency: 'CNY', groups }));
  return JSON.stringify({ code: 0, data: { dataPlane: { bills } } });
}

/** The page's own way to read what comes as text. */
const READER = stripTypeScriptTypes(
  readFileSync(join(import.meta.dirname, '../../renderer/src/api/parseInSteps.ts'), 'utf8').replace('export ', ''),
);

async function median(rounds: number, work: () => Promise<unknown>): Promise<number> {
  const times: number[] = [];
  for (let round = 0; round < rounds; round++) {
    const started = performance.now();
    await work();
    times.push(performance.now() - started);
  }
  // The first rounds warm up.
  const counted = times.slice(rounds / 4).sort((one, other) => one - other);
  return counted[counted.length >> 1]!;
}

export async function rows(): Promise<BenchRow[]> {
  const sizes = [
    { path: '/v1/qan/month', name: '1 MB', body: largeBill(10), rounds: 40, bar: 1.5 },
    { path: '/v1/qan/years', name: '100 MB', body: largeBill(1000), rounds: 8, bar: 2 },
  ];
  const engine = await startHttpServer(({ path: asked }) => ({
    body: sizes.find(({ path }) => path === asked)?.body ?? '{}',
  }));
  await using product = await startProduct();
  try {
    const { control } = product;
    const workspace = JSON.stringify({ name: 'Bench', baseUrl: engine.url });
    await control.evaluate(`qan.workspace.add(${workspace}).then(({ id }) => qan.workspace.setActive(id))`);
    const found: BenchRow[] = [];
    for (const { path, name, rounds, bar } of sizes) {
      const direct = await median(rounds, async () => JSON.parse(await (await fetch(engine.url + path)).text()));
      const { time, longest } = await control.evaluate<{ time: number; longest: number }>(`(async () => {
        ${READER}
        let longest = 0;
        const watch = new PerformanceObserver(list => {
          for (const { duration } of list.getEntries()) longest = Math.max(longest, duration);
        });
        watch.observe({ type: 'longtask' });
        const time = await (${median.toString()})(${rounds}, async () => {
          const answer = await qan.api.request({ method: 'GET', path: '${path}' });
          return typeof answer === 'string' ? parseInSteps(answer) : answer;
        });
        watch.disconnect();
        return { time, longest };
      })()`);
      found.push(
        {
          name: `${name} of bills through bridge and host, to a direct request`,
          measured: time / direct,
          bar,
          unit: 'x',
        },
        { name: `the longest task of the page meanwhile`, measured: longest, bar: 50, unit: 'ms' },
      );
    }
    return found;
  } finally {
    await engine.stop();
  }
}
