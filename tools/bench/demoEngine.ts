// Bills must come as fast as the database can add them up.
import pg from 'pg';
import { askEach } from '#common/askEach.ts';
import { startDemoEngine } from '#demo-engine/testing/startDemoEngine.ts';
import { startPostgres } from '#demo-engine/testing/startPostgres.ts';
import type { BenchRow } from '../bench.ts';
import { median } from './support/median.ts';

const account = 'acc-aws-shop';
/**
 * Each is timed by itself, and only the slowest is held against the bare query.
 */
const groupings = ['total', 'service', 'region', 'account', 'tag::team', 'vtag::Product'];

export async function rows(): Promise<BenchRow[]> {
  const postgres = await startPostgres();
  const engine = await startDemoEngine(postgres, { TESVO_DEMO_TODAY: '2026-03-18' });
  // This connection is for the bare query alone. Its options switch off JIT compilation and raise
  // work_mem for this session, so they shape the floor and not the engine's own connections.
  const client = new pg.Client({
    host: '127.0.0.1',
    port: postgres.port,
    user: postgres.user,
    database: 'qan_demo',
    options: '-c search_path=qan -c jit=off -c work_mem=64MB',
  });
  try {
    await engine.signIn();
    const bills = (groupBy: string, granularity: string, start: string, end: string) =>
      engine.call('POST', `/v1/qan/prov/account/${account}/bills`, {
        granularity,
        groupBy,
        timePeriod: { start, end },
        includes: { dimensions: [] },
        toCurrency: '',
        skipRows: true,
      });
    await client.connect();
    // The floor: the sums read straight from the tables, without the engine. It covers January and
    // February, although the bill timed against it names only February.
    const bare = () =>
      client.query(`
        select date_trunc('month', day::timestamp), service_code, subscription, sum(price), sum(invoice), sum(charges.coupon)
        from charges join items on items.id = item
        where charges.account = (select number from records where id = '${account}') and day between '2026-01-01' and '2026-02-28' group by 1, 2, 3`);
    // The first answer waits for the sample data.
    await bills('total', 'monthly', '2026-02', '2026-02');
    // Has to come after the first bill, since before that the tables may not yet hold the sample
    // data and the floor would be too low.
    const floor = await timeOf(bare);
    // One grouping at a time, because concurrent bills would slow each other. The result is the
    // largest of six medians, so a single slow grouping is enough to miss the bar.
    const slowest = Math.max(
      ...(await askEach(groupings, groupBy => timeOf(() => bills(groupBy, 'monthly', '2026-02', '2026-02')), {
        atOnce: 1,
      })),
    );
    // 365 days, ending on the day that the engine is given as today.
    const year = await timeOf(() => bills('service', 'daily', '2025-03-19', '2026-03-18'));
    // Some sixty groups.
    const judged = await timeOf(() =>
      engine.call('POST', '/v1/qan/prov/account/acc-aws-staging/bills/anomaly', {
        granularity: 'daily',
        groupBy: 'resource',
        timePeriod: { start: '2026-02-01', end: '2026-02-28' },
        includes: { dimensions: [] },
        toCurrency: '',
      }),
    );
    // The first row is a difference, not a ratio: with a floor of 12 ms, a slowest bill of 20 ms
    // measures 8. The other two are plain times.
    return [
      { name: "Demo engine: a month's bill, above the bare query", measured: slowest - floor, bar: 10, unit: 'ms' },
      { name: 'Demo engine: a year of daily bills by service', measured: year, bar: 300, unit: 'ms' },
      { name: 'Demo engine: a month of days judged, with 60 groups', measured: judged, bar: 200, unit: 'ms' },
    ];
  } finally {
    await client.end();
    await engine.stop();
    await postgres.stop();
  }
}

/** The median of nine. */
async function timeOf(work: () => Promise<unknown>): Promise<number> {
  // An untimed run first, so that cold caches do not count among the nine. With nine times the
  // median is the fifth smallest. A rejected run is not caught and ends the benchmark.
  await work();
  const times: number[] = [];
  while (times.length < 9) {
    const start = performance.now();
    await work();
    times.push(performance.now() - start);
  }
  return median(times);
}
