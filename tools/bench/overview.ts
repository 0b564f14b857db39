// An account's cost brief: computed as fast as its data is read, kept without holding up the host, painted at once.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { monitorEventLoopDelay } from 'node:perf_hooks';
import { computeOverview } from '#common/overview/computeOverview.ts';
import type { OverviewPoint, OverviewRaw, OverviewResourceRow } from '#common/overview/overviewRecords.ts';
import { writeReportFile } from '#main/reports/reportFiles.ts';
import type { BenchRow } from '../bench.ts';
import { median } from './support/median.ts';
import { openPage } from './support/openPage.ts';

const RESOURCES = 40_000;
const SERVICES = 40;
const ROUNDS = 9;

const days = (month: string, count: number) =>
  Array.from({ length: count }, (_, index) => `${month}-${String(index + 1).padStart(2, '0')}`);

function sample(): OverviewRaw {
  const [currBuckets, prevBuckets] = [days('2026-06', 30), days('2026-05', 31)];
  const service = (index: number) => `service-${index % SERVICES}`;
  const points = [...prevBuckets, ...currBuckets].flatMap(ts =>
    Array.from({ length: SERVICES }, (_, index): OverviewPoint => {
      const pay = 100 + ((index * 37 + ts.length) % 53);
      return { ts, service: service(index), name: service(index), pay, inv: pay };
    }),
  );
  const resources = Array.from({ length: RESOURCES }, (_, index): OverviewResourceRow => {
    const pay = ((index * 7919) % 1000) / 100;
    // Two charge items of each resource, in both months.
    const resource = Math.floor(index / 4);
    return {
      side: index % 2 ? 'curr' : 'prev',
      resourceId: `i-${resource}`,
      alias: `server ${resource}`,
      service: service(resource),
      serviceName: service(resource),
      region: 'eu-central-1',
      chargeItem: index % 4 < 2 ? 'Compute' : 'Storage',
      pay,
      inv: pay,
      usage: [{ unit: 'Hours', qty: index % 24 }],
    };
  });
  return {
    accountId: 'a1',
    period: '2026-06',
    kind: 'month',
    granularity: 'daily',
    start: currBuckets[0]!,
    end: currBuckets.at(-1)!,
    currency: 'USD',
    groupBy: 'service',
    currBuckets,
    prevBuckets,
    points,
    split: null,
    resources,
    anomalies: null,
    yoy: null,
    fetchedAt: 0,
  };
}

function timed<Result>(work: () => Result): { taken: number; result: Result } {
  const started = performance.now();
  const result = work();
  return { taken: performance.now() - started, result };
}

/** The longest time for which the host answers nobody while it keeps a brief. */
async function blockedByWriting(overview: unknown): Promise<number> {
  const folder = mkdtempSync(join(tmpdir(), 'tesvo-bench-reports-'));
  const delay = monitorEventLoopDelay({ resolution: 1 });
  delay.enable();
  await writeReportFile(folder, 'overview.json', overview);
  delay.disable();
  rmSync(folder, { recursive: true });
  return delay.max / 1e6;
}

export async function rows(): Promise<BenchRow[]> {
  const text = JSON.stringify(sample());
  const ratios: number[] = [];
  const blocked: number[] = [];
  for (let round = 0; round <= ROUNDS; round++) {
    const { taken: parsing, result: raw } = timed(() => JSON.parse(text) as OverviewRaw);
    const { taken: computing, result: overview } = timed(() => computeOverview(raw));
    ratios.push(computing / parsing);
    blocked.push(await blockedByWriting(overview));
  }
  const opened = await openPage('overviewBenchmarks.tsx');
  try {
    const { painted, repeated } = await opened.page.evaluate<{ painted: number; repeated: string[] }>(
      'benchmarks.overview()',
    );
    if (repeated.length > 0) console.log(repeated.join('\n'));
    return [
      { name: 'brief of 40,000 resource rows, against parsing them', measured: median(ratios), bar: 1, unit: 'x' },
      { name: 'keeping a brief holds the host up', measured: median(blocked), bar: 20, unit: 'ms' },
      { name: 'brief: figures painted after their last answer', measured: painted, bar: 150, unit: 'ms' },
      { name: "an account's first page: asked more than once", measured: repeated.length, bar: 0, unit: '' },
    ];
  } finally {
    await opened.close();
  }
}
