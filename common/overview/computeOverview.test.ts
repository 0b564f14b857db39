import { expect, test } from 'vitest';
import { computeOverview } from './computeOverview.ts';
import { hash, r2 } from './overviewNumbers.ts';
import type { OverviewPoint, OverviewRaw, OverviewResourceRow } from './overviewRecords.ts';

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

test('the stamp of a text is the same everywhere', () => {
  expect([hash('abc'), hash('')]).toEqual(['7aigaz', 'ztntfp']);
  expect([r2(0.125), r2(-0.125), r2(undefined)]).toEqual([0.13, -0.12, 0]);
});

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
    case: 'a day of the month before that cost nothing, as a weekend: the same ten',
    curr: days('2026-06', 1, 10),
    prev: days('2026-05', 2, 31),
    free: ['2026-05-01'],
    is: { mode: 'same-period', partial: true, currBuckets: 10, prevBuckets: 10 },
    delta: 110,
  },
  {
    case: 'months of 30 and 31 days: averages',
    curr: days('2026-06', 1, 30),
    prev: days('2026-05', 1, 31),
    is: { mode: 'per-bucket', partial: false, currBuckets: 30, prevBuckets: 31 },
    delta: null,
  },
  {
    case: 'a month whose last days cost nothing is no part of one',
    curr: days('2026-06', 1, 10),
    prev: days('2026-05', 1, 31),
    billed: '2026-06-30',
    is: { mode: 'per-bucket', partial: false, currBuckets: 10, prevBuckets: 31 },
    delta: null,
  },
  {
    case: 'nothing yet',
    curr: [],
    prev: days('2026-05', 1, 31),
    is: { mode: 'per-bucket', partial: false, currBuckets: 0, currSpan: null },
    delta: null,
  },
])('$case', ({ curr, prev, free, billed, is, delta }) => {
  const points = [...spend(curr, 'ec2', 20), ...spend(prev, 'ec2', 10)];
  const { meta, totals } = computeOverview(raw({ points, free, billed }));
  expect(meta).toMatchObject(is);
  expect(totals.delta).toBe(delta);
  expect(totals.currPer).toBe(curr.length ? 20 : null);
});

test('where most days cost nothing, an average is still one of all days: two charges are no less than one', () => {
  const all = [...days('2026-05', 1, 31), ...days('2026-06', 1, 30)];
  const points = [...spend(['2026-05-01', '2026-05-20'], 'ec2', 155), ...spend(['2026-06-01'], 'ec2', 300)];
  const free = all.filter(day => points.every(({ ts }) => ts !== day));
  const { meta, totals, services } = computeOverview(raw({ points, free, billed: '2026-06-30' }));
  expect(meta).toMatchObject({ mode: 'per-bucket', currBuckets: 30, prevBuckets: 31 });
  expect(totals).toMatchObject({ currPer: 10, prevPer: 10, perDeltaPct: 0, peak: { v: 300 }, low: { v: 0 } });
  expect(services.items).toMatchObject([{ curr: 10, prev: 10, delta: 0 }]);
});

test.each([
  {
    case: 'five days against the same five',
    prevBuckets: ['2026-03', '2026-04', '2026-05-05', '2026-05'],
    is: { mode: 'same-period', partial: true, prevSpan: ['2026-03-01', '2026-05-05'] },
    drivers: 1,
  },
  {
    case: 'an account without days: nothing',
    prevBuckets: ['2026-03', '2026-04', '2026-05'],
    is: { mode: 'whole-previous', partial: true },
    drivers: 0,
  },
])("a quarter's last month has only begun. $case", ({ prevBuckets, is, drivers }) => {
  const currBuckets = ['2026-06', '2026-07', '2026-08'];
  const { meta, totals, ...overview } = computeOverview(
    raw({
      period: '2026-06-01~2026-08-31',
      kind: 'quarter',
      granularity: 'monthly',
      end: '2026-08-31',
      currBuckets,
      prevBuckets,
      points: [...currBuckets, ...prevBuckets].map((ts, index) => point(ts, 'ec2', 100 - index)),
      fetchedAt: new Date(2026, 7, 6).getTime(),
    }),
  );
  expect(meta).toMatchObject(is);
  expect(overview.drivers).toHaveLength(drivers);
  // A month of five days is no month's low.
  expect([totals.low?.ts, totals.currPer]).toEqual(['2026-07', null]);
});

test('today has only begun, other than yesterday', () => {
  const [before, now] = ['2026-06-04', '2026-06-05'];
  const period = { period: now, kind: 'day', start: now, end: now } as const;
  const points = [...spend([before], 'ec2', 10), ...spend([now], 'ec2', 4)];
  const read = (day: number) => {
    const { meta, totals, drivers } = computeOverview(
      raw({
        ...period,
        currBuckets: [now],
        prevBuckets: [before],
        points,
        fetchedAt: new Date(2026, 5, day, 9).getTime(),
      }),
    );
    return [meta.mode, meta.partial, totals.delta, totals.prevWhole, drivers.length];
  };
  expect(read(5)).toEqual(['whole-previous', true, null, 10, 0]);
  expect(read(6)).toEqual(['same-period', false, -6, 10, 1]);
});

test('the groups that explain most of a change are its drivers, and the largest changes ask for attention', () => {
  const [before, now] = [days('2026-05', 1, 1), days('2026-06', 1, 1)];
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
  expect(overview.attention.map(({ service, delta }) => [service, delta])).toEqual([
    ['rds', 100],
    ['s3', 4],
    ['ec2', -6],
  ]);
  expect(overview.services.items.map(({ service }) => service)).toEqual(['rds', 's3', 'tiny', 'ec2']);
  expect(overview.totals).toMatchObject({ curr: 298, prev: 200, delta: 98 });
});

test('the bill of the whole month, where there is one, is the current side', () => {
  const bill = { pay: 25, inv: 25, groups: [point('2026-06', 'ec2', 20), point('2026-06', 'support', 5)], split: null };
  const [before, now] = [days('2026-05', 1, 10), days('2026-06', 1, 10)];
  const points = [...spend(before, 'ec2', 1), ...spend(now, 'ec2', 2)];
  const { services, totals } = computeOverview(raw({ points, bill }));
  expect(services.items.map(({ service, curr, prev, share }) => [service, curr, prev, share])).toEqual([
    ['ec2', 20, 10, 80],
    ['support', 5, 0, 20],
  ]);
  expect(totals).toMatchObject({ curr: 25, delta: 10 });
});

test('what was billed is told where credits have paid a part of it, on either side', () => {
  const before = { ...point('2026-05-01', 'ec2', 0), inv: 9 };
  const invoiced = (...points: OverviewPoint[]) => computeOverview(raw({ points })).totals.invoiced;
  expect(invoiced(before, point('2026-06-01', 'ec2', 10))).toEqual({ curr: 10, prev: 9 });
  expect(invoiced(point('2026-06-01', 'ec2', 10))).toBeUndefined();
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
  const split = [...spend(now, 'prod', 25), ...spend(now, 'N/A', 10), ...spend(now, '__unassigned__', 5)];
  const resources = [row('prev', 'old', 10), row('prev', 'web', 20), row('curr', 'web', 30), row('curr', 'new', 10)];
  const input = raw({ points, split, resources, groupBy: 'vtag::env' });
  const overview = computeOverview(input);
  expect(overview.services.items).toHaveLength(3);
  expect(overview.vtagAssignedTotal).toBe(25);
  expect(overview.drivers[0]).toMatchObject({ name: 'Amazon EC2', items: [{}, {}, {}] });
  expect(overview.attention[0]!.topResource).toMatchObject({ resourceId: 'web', delta: 10 });
  expect(overview.newItems.map(({ resource }) => resource)).toEqual(['new']);
  expect(overview.goneItems.map(({ resource }) => resource)).toEqual(['old']);
  expect(overview.topResources.map(({ resource, amount }) => [resource, amount])).toEqual([
    ['web', 30],
    ['new', 10],
  ]);
  expect(overview.counts).toEqual({ currResources: 2, prevResources: 2 });
  const few = computeOverview({ ...input, briefResources: [row('curr', 'web', 30), row('curr', 'dust', 0.004)] });
  expect([few.topResources.length, few.briefResourceCount]).toEqual([1, 2]);
  const more = computeOverview({ ...input, resources: [...resources, row('curr', 'more', 1)] });
  expect(more.meta.version).not.toBe(overview.meta.version);
});
