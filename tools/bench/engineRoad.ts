// A page's request for a large bill may cost little more than asking the engine directly.
import { startHttpServer } from '#main/testing/startHttpServer.ts';
import { startProduct } from '../../tests/support/product.ts';
import type { BenchRow } from '../bench.ts';

/** About 1 MB of an account's bills, as the engine sends them. */
function largeBill(): string {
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
  const bills = Array.from({ length: 10 }, (_, month) => ({ timestamp: `2026-${month}`, currency: 'CNY', groups }));
  return JSON.stringify({ code: 0, data: { dataPlane: { bills } } });
}

async function median(work: () => Promise<unknown>): Promise<number> {
  const times: number[] = [];
  for (let round = 0; round < 12; round++) {
    const started = performance.now();
    await work();
    times.push(performance.now() - started);
  }
  // The first rounds warm up.
  return times.slice(3).sort((one, other) => one - other)[4]!;
}

export async function rows(): Promise<BenchRow[]> {
  const body = largeBill();
  const engine = await startHttpServer(() => ({ body }));
  await using product = await startProduct();
  try {
    const { control } = product;
    const workspace = JSON.stringify({ name: 'Bench', baseUrl: engine.url });
    await control.evaluate(`qan.workspace.add(${workspace}).then(({ id }) => qan.workspace.setActive(id))`);
    const direct = await median(async () => JSON.parse(await (await fetch(`${engine.url}/v1/qan/bills`)).text()));
    const request = JSON.stringify({ method: 'GET', path: '/v1/qan/bills' });
    const throughHost = await control.evaluate<number>(`(async () => {
      const median = ${median.toString()};
      return median(() => qan.api.request(${request}));
    })()`);
    return [
      {
        name: 'a 1 MB bill through bridge and host, to a direct request',
        measured: throughHost / direct,
        bar: 2,
        unit: 'x',
      },
    ];
  } finally {
    await engine.stop();
  }
}
