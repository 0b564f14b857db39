/*
 * Checks the computed brief from made-up bills. The helpers build day keys, points of equal cost
 * and a complete raw record whose fields a test overrides; each test that computes a brief then
 * compares a few of its parts. June 2026 is the current side and May the previous one throughout.
 */
import { expect, test } from 'vitest';
import { computeOverview } from './computeOverview.ts';
import { hash, r2 } from './overviewNumbers.ts';
import type { OverviewPoint, OverviewRaw, OverviewResourceRow } from './overviewRecords.ts';

/**
 * Both ends count: 1 to 10 gives ten keys, padded to two digits so that they sort as text.
 */
const days = (month: string, from: number, to: number) =>
  Array.from({ length: to - from + 1 }, (_, index) => `${month}-${String(from + index).padStart(2, '0')}`);
const point = (ts: string, service: string, pay: number): OverviewPoint => ({
  ts,
  service,
  name: service,
  pay,
  inv: pay,
});
const spend = (keys: string[], service: string, pay: number) => keys.map(ts => point(ts, service, pay));

/**
 * The buckets name whole months even where a test has points for a few days, so which days are
 * compared depends on the points.
 */
const raw = (fields: Partial<OverviewRaw>): OverviewRaw => ({
  accountId: 'a1',
  period: '2026-06',
  kind: 'month',
  granularity: 'daily',
  start: '2026-06-01',
  end: '2026-06-30',
  currency: 'USD',
  groupBy: 'service',
  currBuckets: days('2026-06', 1, 30),
  prevBuckets: days('2026-05', 1, 31),
  points: [],
  split: null,
  resources: [],
  anomalies: null,
  yoy: null,
  fetchedAt: 0,
  ...fields,
});

// Fixed stamps catch a change of the hash, which host and page must compute alike. Halves round
// upwards below zero too, so -0.125 becomes -0.12, and a missing number counts as 0.
test('the stamp of a text is the same everywhere', () => {
  expect([hash('abc'), hash('')]).toEqual(['7aigaz', 'ztntfp']);
  expect([r2(0.125), r2(-0.125), r2(undefined)]).toEqual([0.13, -0.12, 0]);
});

// Current days cost 20 and previous ones 10. Ten days against ten give 200 - 100 = 100; with one
// day missing it is 180 - 100 = 80. Where averages are compared there is no delta, hence null.
test.each([
  {
    case: 'ten days against the same ten',
    curr: days('2026-06', 1, 10),
    prev: days('2026-05', 1, 31),
    is: { mode: 'same-period', partial: true, currBuckets: 10, prevBuckets: 10 },
    delta: 100,
  },
  {
    case: 'a gap within the ten days counts as a day without cost',
    curr: [...days('2026-06', 1, 5), ...days('2026-06', 7, 10)],
    prev: days('2026-05', 1, 31),
    is: { mode: 'same-period', partial: true, currBuckets: 9, prevBuckets: 10 },
    delta: 80,
  },
  {
    case: 'a missing day of the month before: averages',
    curr: days('2026-06', 1, 10),
    prev: days('2026-05', 2, 31),
    is: { mode: 'per-bucket', partial: true, currBuckets: 10, prevBuckets: 30 },
    delta: null,
  },
  {
    case: 'months of 30 and 31 days: averages',
    curr: days('2026-06', 1, 30),
    prev: days('2026-05', 1, 31),
    is: { mode: 'per-bucket', partial: false, currBuckets: 30, prevBuckets: 31 },
    delta: null,
  },
  {
    case: 'nothing yet',
    curr: [],
    prev: days('2026-05', 1, 31),
    is: { mode: 'per-bucket', partial: false, currBuckets: 0, currSpan: null },
    delta: null,
  },
])('$case', ({ curr, prev, is, delta }) => {
  // The average divides by the days that have points, so it stays 20 with a gap, and is null
  // without a day to divide by.
  const { meta, totals } = computeOverview(raw({ points: [...spend(curr, 'ec2', 20), ...spend(prev, 'ec2', 10)] }));
  expect(meta).toMatchObject(is);
  expect(totals.delta).toBe(delta);
  expect(totals.currPer).toBe(curr.length ? 20 : null);
});

test('the groups that explain most of a change are its drivers, and the largest changes ask for attention', () => {
  const [before, now] = [days('2026-05', 1, 1), days('2026-06', 1, 1)];
  // Added to 50 a day before. The sizes sum up to 110 after rounding, so rds alone explains 91 %
  // and no further driver is taken.
  const changes: Record<string, number> = { rds: 100, s3: 4, ec2: -6, tiny: 0.001 };
  const overview = computeOverview(
    raw({
      points: Object.entries(changes).flatMap(([service, by]) => [
        ...spend(before, service, 50),
        ...spend(now, service, 50 + by),
      ]),
    }),
  );
  expect(overview.drivers.map(({ service }) => service)).toEqual(['rds']);
  // The threshold is 1 % of 298, about 2.98: s3 and ec2 pass, tiny doesn't. Rises come before
  // falls, although ec2 changed by more than s3.
  expect(overview.attention.map(({ service, delta }) => [service, delta])).toEqual([
    ['rds', 100],
    ['s3', 4],
    ['ec2', -6],
  ]);
  // The table goes by current cost, not by change: 150, 54, 50, 44.
  expect(overview.services.items.map(({ service }) => service)).toEqual(['rds', 's3', 'tiny', 'ec2']);
  expect(overview.totals).toMatchObject({ curr: 298, prev: 200, delta: 98 });
});

test('the bill of the whole month, where there is one, is the current side', () => {
  // The bill has a group that no point has, and its sum of 25 differs from the 20 that the points
  // add up to.
  const bill = { pay: 25, inv: 25, groups: [point('2026-06', 'ec2', 20), point('2026-06', 'support', 5)], split: null };
  const [before, now] = [days('2026-05', 1, 10), days('2026-06', 1, 10)];
  const points = [...spend(before, 'ec2', 1), ...spend(now, 'ec2', 2)];
  const { services, totals } = computeOverview(raw({ points, bill }));
  // The current side comes from the bill's groups, so ec2 isn't counted twice, and shares are
  // parts of 25: 20 / 25 is 80 %.
  expect(services.items.map(({ service, curr, prev, share }) => [service, curr, prev, share])).toEqual([
    ['ec2', 20, 10, 80],
    ['support', 5, 0, 20],
  ]);
  // The delta still compares points with points, 20 - 10, while the current total is the bill's.
  expect(totals).toMatchObject({ curr: 25, delta: 10 });
});

test('resources: what appeared, what went, what costs most; and what a virtual tag names', () => {
  const row = (side: 'curr' | 'prev', resourceId: string, pay: number): OverviewResourceRow => ({
    side,
    resourceId,
    service: 'ec2',
    serviceName: 'Amazon EC2',
    region: 'eu',
    chargeItem: 'hours',
    pay,
    inv: pay,
    usage: [{ unit: 'h', qty: 2 }],
  });
  const [before, now] = [days('2026-05', 1, 1), days('2026-06', 1, 1)];
  const points = [...spend(before, 'ec2', 30), ...spend(now, 'ec2', 40)];
  // Two of the three values stand for costs without a tag, so 25 of the 40 are assigned.
  const split = [...spend(now, 'prod', 25), ...spend(now, 'N/A', 10), ...spend(now, '__unassigned__', 5)];
  const resources = [row('prev', 'old', 10), row('prev', 'web', 20), row('curr', 'web', 30), row('curr', 'new', 10)];
  const input = raw({ points, split, resources, groupBy: 'vtag::env' });
  const overview = computeOverview(input);
  expect(overview.services.items).toHaveLength(3);
  expect(overview.vtagAssignedTotal).toBe(25);
  // The points call the service "ec2"; the readable name comes from the resource rows. Drivers
  // list changes in both directions, so the vanished resource is among the three items.
  expect(overview.drivers[0]).toMatchObject({ name: 'Amazon EC2', items: [{}, {}, {}] });
  // Both web and new rose by 10; sorting keeps the order of equals, so the one that comes first
  // wins.
  expect(overview.attention[0]!.topResource).toMatchObject({ resourceId: 'web', delta: 10 });
  expect(overview.newItems.map(({ resource }) => resource)).toEqual(['new']);
  expect(overview.goneItems.map(({ resource }) => resource)).toEqual(['old']);
  expect(overview.topResources.map(({ resource, amount }) => [resource, amount])).toEqual([
    ['web', 30],
    ['new', 10],
  ]);
  expect(overview.counts).toEqual({ currResources: 2, prevResources: 2 });
  // Dust below half a cent isn't listed but is still counted.
  const few = computeOverview({ ...input, briefResources: [row('curr', 'web', 30), row('curr', 'dust', 0.004)] });
  expect([few.topResources.length, few.briefResourceCount]).toEqual([1, 2]);
  // One more resource row is enough for a new version, even with the same points.
  const more = computeOverview({ ...input, resources: [...resources, row('curr', 'more', 1)] });
  expect(more.meta.version).not.toBe(overview.meta.version);
});
