// An account's cost brief: made and kept without holding up the host, painted at once.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { monitorEventLoopDelay } from 'node:perf_hooks';
import { setTimeout as sleep } from 'node:timers/promises';
import { computeOverview } from '#common/overview/computeOverview.ts';
import type { OverviewPoint, OverviewRaw, OverviewResourceRow } from '#common/overview/overviewRecords.ts';
import { writeReportFile } from '#main/reports/reportFiles.ts';
import type { BenchRow } from '../bench.ts';
import { median } from './support/median.ts';
import { openPage } from './support/openPage.ts';

/** The dearest 1,000 resources of a month and of the one before, with two charge items each. */
const ROWS = 4000;
/**
 * The 4,000 rows make 1,000 resources, so each service gets 25 of them.
 */
const SERVICES = 40;
const ROUNDS = 9;

/**
 * Padding the day to two digits keeps the names in order as text: days('2026-06', 30) runs from
 * 2026-06-01 to 2026-06-30.
 */
const days = (month: string, count: number) =>
  Array.from({ length: count }, (_, index) => `${month}-${String(index + 1).padStart(2, '0')}`);

function sample(): OverviewRaw {
  const [currBuckets, prevBuckets] = [days('2026-06', 30), days('2026-05', 31)];
  const service = (index: number) => `service-${index % SERVICES}`;
  // The earlier month comes first, so the points are in order of time: 61 days of 40 services make
  // 2,440 points.
  const points = [...prevBuckets, ...currBuckets].flatMap(ts =>
    Array.from({ length: SERVICES }, (_, index): OverviewPoint => {
      // A day's name has ten characters, so the amount depends on the service alone: service-1
      // costs 100 + (37 + 10) % 53 = 147 on each day.
      const pay = 100 + ((index * 37 + ts.length) % 53);
      return { ts, service: service(index), name: service(index), pay, inv: pay };
    }),
  );
  const resources = Array.from({ length: ROWS }, (_, index): OverviewResourceRow => {
    // 7919 shares no factor with 1000, so any thousand rows in a row get a thousand different
    // amounts between 0.00 and 9.99, in no sorted order. Row 1 costs 9.19.
    const pay = ((index * 7919) % 1000) / 100;
    // Two charge items of each resource, in both months.
    const resource = Math.floor(index / 4);
    // Rows 0 to 3 are resource i-0: Compute before and now, then Storage before and now.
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

/** The longest time for which the host answers nobody while it makes and keeps a brief. */
async function blockedByBrief(raw: OverviewRaw): Promise<number> {
  // Each round writes into a new folder, so no round finds the report of an earlier one.
  const folder = mkdtempSync(join(tmpdir(), 'tesvo-bench-reports-'));
  // A timer is due each millisecond, and the histogram records how late it fires. Work that keeps
  // the event loop busy for 15 ms shows up as one delay of about that length.
  const delay = monitorEventLoopDelay({ resolution: 1 });
  delay.enable();
  // What comes before its first turn isn't counted.
  await sleep(10);
  // The brief is computed as an argument, before the writing begins, so both fall into the watched
  // span.
  await writeReportFile(folder, 'overview.json', computeOverview(raw));
  // Watching ends before the folder is removed, since the synchronous removal would block the loop
  // too.
  delay.disable();
  rmSync(folder, { recursive: true });
  // The histogram counts in nanoseconds: 12,000,000 become 12 ms.
  return delay.max / 1e6;
}

export async function rows(): Promise<BenchRow[]> {
  const blocked: number[] = [];
  // All rounds are over before the page is opened, so that its start can't disturb them.
  for (let round = 0; round < ROUNDS; round++) blocked.push(await blockedByBrief(sample()));
  const opened = await openPage('overviewBenchmarks.tsx');
  try {
    const { painted, repeated } = await opened.page.evaluate<{ painted: number; repeated: string[] }>(
      'benchmarks.overview()',
    );
    // The row below shows only how many were repeated, so the entries themselves are printed here.
    // Its bar of 0 is met by an empty list alone.
    if (repeated.length > 0) console.log(repeated.join('\n'));
    return [
      { name: 'making and keeping a brief holds the host up', measured: median(blocked), bar: 20, unit: 'ms' },
      { name: 'brief: figures painted after their last answer', measured: painted, bar: 150, unit: 'ms' },
      { name: "an account's first page: asked more than once", measured: repeated.length, bar: 0, unit: '' },
    ];
  } finally {
    await opened.close();
  }
}
