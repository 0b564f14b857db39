// A page's request for a large bill may cost little more than asking the engine directly.
import { readFileSync } from 'node:fs';
import { stripTypeScriptTypes } from 'node:module';
import { join } from 'node:path';
import { startHttpServer } from '#main/testing/startHttpServer.ts';
import { startProduct } from '../../tests/support/product.ts';
import type { BenchRow } from '../bench.ts';

/** An account's bills, as the engine sends them: about 100 KB for each month. */
function largeBill(months: number): string {
  // A total of 12 gives 4 on demand and 8 by subscription. Subtracting the third, rather than
  // computing two thirds, keeps the parts adding up to the total.
  const amount = (total: number) => ({
    total,
    onDemand: total / 3,
    subscription: total - total / 3,
    overridden: false,
  });
  // Built once and shared by all months. JSON.stringify writes it out again for each month, so the
  // text grows in step with the months: 10 give about 1 MB, 1000 about 100 MB.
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
  readFileSync(join(import.meta.dirname, '../../renderer/src/api/parseInSteps.ts'), 'utf8').replaceAll(
    /^export /gm,
    '',
  ),
);

/**
 * Also runs inside the page, where rows() sends it as source text through toString(). It may
 * therefore use only its parameters and what both Node and the page offer; a reference to an
 * import or a constant of this module would fail there.
 */
async function median(rounds: number, work: () => Promise<unknown>): Promise<number> {
  const times: number[] = [];
  for (let round = 0; round < rounds; round++) {
    const started = performance.now();
    await work();
    times.push(performance.now() - started);
  }
  // The first rounds warm up.
  const counted = times.slice(rounds / 4).sort((one, other) => one - other);
  // Of 40 rounds the first 10 are dropped and the sixteenth of the other 30 is taken; of 8, two
  // are dropped and the fourth of six is taken. With an even count this is the upper of the middle
  // two.
  return counted[counted.length >> 1]!;
}

export async function rows(): Promise<BenchRow[]> {
  // The larger answer gets fewer rounds, as each moves a hundred times as much, and a wider bar.
  const sizes = [
    { path: '/v1/qan/month', name: '1 MB', body: largeBill(10), rounds: 40, bar: 1.5 },
    { path: '/v1/qan/years', name: '100 MB', body: largeBill(1000), rounds: 8, bar: 2 },
  ];
  // Stands in for the engine with prepared texts, so no time goes into computing a bill. Whatever
  // else the product asks for gets an empty object.
  const engine = await startHttpServer(({ path: asked }) => ({
    body: sizes.find(({ path }) => path === asked)?.body ?? '{}',
  }));
  // Disposed of when the function ends, which is after the finally block has stopped the server.
  await using product = await startProduct();
  try {
    const { control } = product;
    const workspace = JSON.stringify({ name: 'Bench', baseUrl: engine.url });
    // Makes the server the active workspace before anything is timed; the page's requests give
    // only a path, without a host.
    await control.evaluate(`qan.workspace.add(${workspace}).then(({ id }) => qan.workspace.setActive(id))`);
    const found: BenchRow[] = [];
    let longestTask = 0;
    for (const { path, name, rounds, bar } of sizes) {
      // The base of the ratio: the same text fetched and parsed in this process, without the
      // bridge and the host.
      const direct = await median(rounds, async () => JSON.parse(await (await fetch(engine.url + path)).text()));
      // Times the reads first, then makes one more with an interval running, so the probe does not
      // disturb the timing. A task that blocks the page delays the next turn, and the widest gap
      // between turns is returned. The 50 ms pause lets a turn come after the read and record its
      // last task.
      const [throughHost, longest] = await control.evaluate<[number, number]>(`(async () => {
        ${READER}
        const read = async () => {
          const answer = await qan.api.request({ method: 'GET', path: '${path}' });
          return 'json' in answer ? parseInSteps(answer.json) : answer;
        };
        const time = await (${median.toString()})(${rounds}, read);
        // The page's next turn comes when the task before it has ended.
        let longest = 0;
        let last = performance.now();
        const turns = setInterval(() => {
          const now = performance.now();
          longest = Math.max(longest, now - last);
          last = now;
        });
        await read();
        await new Promise(resolve => setTimeout(resolve, 50));
        clearInterval(turns);
        return [time, longest];
      })()`);
      // Kept across both sizes, so the one row at the end reports the worse of them.
      longestTask = Math.max(longestTask, longest);
      // Above 1 is the cost of the road: 14 ms through the host against 10 ms directly gives 1.4.
      const measured = throughHost / direct;
      found.push({ name: `${name} of bills through bridge and host, to a direct request`, measured, bar, unit: 'x' });
    }
    return [...found, { name: 'the longest task of the page meanwhile', measured: longestTask, bar: 50, unit: 'ms' }];
  } finally {
    await engine.stop();
  }
}
