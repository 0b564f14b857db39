import { expect, test } from 'vitest';
import type { AnomalyDay } from '#common/billRecords.ts';
import { computeOverview } from '#common/overview/computeOverview.ts';
import type { OverviewRaw } from '#common/overview/overviewRecords.ts';
import type { ViewContext } from '#page/app/context/agent/ViewContext.ts';
import { buildOverviewAnalysisPrompt } from './buildOverviewAnalysisPrompt.ts';

const promptOn = (billed: string[], fields: Partial<OverviewRaw> = {}, days?: AnomalyDay[]) => {
  const overview = computeOverview({
    accountId: 'a1',
    period: '2026-06',
    kind: 'month',
    granularity: 'monthly',
    start: '2026-06-01',
    end: '2026-06-30',
    currency: 'USD',
    groupBy: 'service',
    currBuckets: ['2026-06'],
    prevBuckets: ['2026-05'],
    points: billed.map(ts => ({ ts, service: 'ec2', name: 'EC2', pay: ts === '2026-06' ? 90 : 60, inv: 0 })),
    split: null,
    resources: [],
    anomalies: null,
    yoy: null,
    fetchedAt: Date.UTC(2026, 7, 1),
    ...fields,
  });
  const view = { browser: 'ABILL', period: '2026-06' } as ViewContext;
  return buildOverviewAnalysisPrompt(view, overview, 'USD', undefined, false, days);
};
const evidence = (...given: Parameters<typeof promptOn>) =>
  JSON.parse(
    promptOn(...given)
      .split('\n')
      .find(line => line.startsWith('{'))!,
  );

test('today, beside the whole day before, has no change by any name', () => {
  const today = evidence(['2026-06-09', '2026-06-10'], {
    kind: 'day',
    granularity: 'daily',
    start: '2026-06-10',
    end: '2026-06-10',
    currBuckets: ['2026-06-10'],
    prevBuckets: ['2026-06-09'],
    fetchedAt: new Date(2026, 5, 10, 9).getTime(),
  });
  expect(today).toMatchObject({
    basis: { comparison: 'whole-previous' },
    totals: { deltaPct: null, perDeltaPct: null },
    topGroups: [{ change: null }],
  });
});

test('a day within a rise isn’t told as usual, though nothing is flagged on it', () => {
  const day = (timestamp: string, curr: number, upper: number, skipped = true) =>
    ({ timestamp, anomaly: { payment: { onDemand: { range: { skipped, curr, upper } } } } }) as unknown as AnomalyDay;
  const days = [
    day('2026-06-01', 90, 50, false),
    day('2026-06-02', 90, 50),
    day('2026-06-03', 40, 50),
    // In an account's first weeks nobody knows what is usual.
    day('2026-06-04', 90, 0),
  ];
  const aboveUsual = [{ ts: '2026-06-02', chargeType: 'onDemand', curr: 90, usualUpTo: 50 }];
  expect(evidence(['2026-06'], { anomalies: [] }, days)).toMatchObject({ anomalies: [], aboveUsual });
  expect(promptOn(['2026-06'], {}, days.slice(2))).not.toContain('aboveUsual');
  // Nor are the first days of an account, which have too few before them.
  const first = [day('2026-05-30', 900, 0), day('2026-05-31', 40, 0)];
  expect(evidence(['2026-06'], {}, [...first, ...days]).basis.notJudged).toContain('Up to 2026-05-31 too few');
  expect(evidence(['2026-06'], {}, days).basis).not.toHaveProperty('notJudged');
});

test('a month within which an account begins isn’t told as all that it costs in one', () => {
  const days = ['2026-06-01', '2026-06-02', '2026-06-03'].map(timestamp => ({
    timestamp,
    noData: timestamp < '2026-06-03',
  }));
  const basisOf = (of: object[]) => evidence(['2026-06'], {}, of as AnomalyDay[]).basis;
  expect(basisOf(days).billsBegin).toContain('before 2026-06-03');
  // Those before these weren't read.
  expect(basisOf(days.slice(2))).not.toHaveProperty('billsBegin');
});

test('resources that nobody has read aren’t told as none that are new', () => {
  const limits = (fields: Partial<OverviewRaw>) => evidence(['2026-05', '2026-06'], fields).basis.limits;
  const row = { resourceId: 'i-1', service: 'ec2', serviceName: 'EC2', region: '', chargeItem: 'Hours' };
  const resources = [{ ...row, side: 'curr' as const, pay: 5, inv: 5, usage: [] }];
  expect(limits({ anomalies: null })).toContain('nothing is known of charge items, resources and anomalies');
  expect(limits({ anomalies: [] })).toContain('because nothing is known');
  expect(limits({ anomalies: [], resources })).not.toContain('nothing is known');
});

test('the evidence on an account’s first month tells of no change: there was no bill that it could have risen from', () => {
  expect(evidence(['2026-05', '2026-06'])).toMatchObject({
    totals: { prev: 60 },
    topGroups: [{ previous: 60, change: 30 }],
    costChanges: [{ name: 'EC2', change: 30 }],
  });
  expect(evidence(['2026-06'])).toMatchObject({
    basis: { comparison: 'none' },
    totals: { curr: 90, prev: null },
    topGroups: [{ previous: null, change: null, currentPeriodAmount: 90 }],
    costChanges: [],
  });
});

test.each([
  { rule: 'paid by the month', matters: ['2026-05', '2026-06'], doesNot: ['2026-06'] },
  { rule: 'nothing comparable is known', matters: ['2026-06'], doesNot: ['2026-05', '2026-06'] },
])('the agent hears “$rule” only where it matters', ({ rule, matters, doesNot }) => {
  expect(promptOn(matters)).toContain(rule);
  expect(promptOn(doesNot)).not.toContain(rule);
});

test.each([
  { case: 'a running month', kind: 'month', start: '2026-06-01', before: '2026-05-01', shows: true },
  { case: 'a week', kind: 'week', start: '2026-06-01', before: '2026-05-25', shows: false },
  { case: 'the last days', kind: 'last', start: '2026-05-27', before: '2026-04-28', shows: false },
])(
  'a support plan that only one of two spans holds has begun or ended: $case, $shows',
  ({ kind, start, before, shows }) => {
    const prompt = promptOn([before, start], {
      kind,
      start,
      granularity: 'daily',
      currBuckets: [start],
      prevBuckets: [before],
    });
    expect(prompt.includes('has begun or ended where only one holds it')).toBe(shows);
    expect(prompt.includes('nor that it has begun or ended')).toBe(!shows);
  },
);

test('in another currency than the account’s own, a change may come from the exchange rate alone', () => {
  const months = ['2026-05', '2026-06'];
  expect(promptOn(months, { currency: 'CNY' })).toContain('billed in USD is converted');
  expect(promptOn(months)).not.toContain('converted');
  // Within a month it is one rate.
  const days = { start: '2026-06-10', end: '2026-06-10', currBuckets: ['2026-06-10'], prevBuckets: ['2026-06-09'] };
  expect(promptOn(['2026-06-09', '2026-06-10'], { currency: 'CNY', ...days })).not.toContain('converted');
});

test('of a running quarter the agent hears that only its finished months stand beside those of a year before', () => {
  const yoy = { curr: 40, prev: 20 };
  const quarter = { kind: 'quarter', start: '2026-04-01', yoy, fetchedAt: new Date(2026, 5, 10).getTime() };
  const buckets = { currBuckets: ['2026-04', '2026-05', '2026-06'], prevBuckets: ['2026-01', '2026-02', '2026-03-10'] };
  const running = evidence([...buckets.prevBuckets, ...buckets.currBuckets], { ...quarter, ...buckets });
  expect(running.basis.yoy).toContain('finished months');
  expect(evidence(['2026-05', '2026-06'], { yoy }).basis).not.toHaveProperty('yoy');
});

test('a time before in which the first bills lie isn’t told as what all of it cost', () => {
  const wholeBefore = (isPreviousCut: boolean) => evidence(['2026-05', '2026-06'], { isPreviousCut }).totals.prevWhole;
  expect([wholeBefore(false), wholeBefore(true)]).toEqual([60, null]);
});

test('averages, by which spans of different lengths are compared, are told as such, no longer as what a service cost', () => {
  const longer = evidence(['2026-04', '2026-05', '2026-06'], { prevBuckets: ['2026-04', '2026-05'] });
  expect(longer).toMatchObject({
    basis: { averages: expect.stringContaining('average of one month') },
    topGroups: [{ previous: 60, previousPeriodAmount: 120 }],
  });
  for (const billed of [['2026-05', '2026-06'], ['2026-06']]) {
    expect(evidence(billed).basis).not.toHaveProperty('averages');
  }
});

test('a running quarter is compared with no average of one in which the first bills lie', () => {
  const quarter = evidence(['2026-03-10', '2026-03', '2026-04', '2026-05', '2026-06'], {
    start: '2026-04-01',
    currBuckets: ['2026-04', '2026-05', '2026-06'],
    // Up to the day to which the quarter has come, and the rest.
    prevBuckets: ['2026-01', '2026-02', '2026-03-10', '2026-03'],
    fetchedAt: Date.UTC(2026, 5, 10),
  });
  expect(quarter).toMatchObject({
    basis: { comparison: 'none' },
    totals: { curr: 210, prev: null },
    topGroups: [{ current: 210, previous: null, change: null }],
    costChanges: [],
  });
  expect(quarter.basis).not.toHaveProperty('averages');
});

test('a quarter that has just begun names all days that it is compared with, and what may be older than it', () => {
  const begun = evidence(['2026-01-04', '2026-01', '2026-04'], {
    kind: 'quarter',
    start: '2026-04-01',
    end: '2026-06-30',
    currBuckets: ['2026-04', '2026-05', '2026-06'],
    prevBuckets: ['2026-01-04', '2026-01', '2026-02', '2026-03'],
    billed: '2026-04-04',
    fetchedAt: new Date(2026, 3, 4, 9).getTime(),
  });
  expect(begun.basis).toMatchObject({
    comparison: 'same-period',
    currentSpan: ['2026-04-01', '2026-04-04'],
    previousSpan: ['2026-01-01', '2026-01-04'],
    between: expect.stringContaining('newItems may have begun'),
  });
});

test('a fall by the part of today that isn’t billed yet is told as such', () => {
  const days = (isOver: boolean) =>
    evidence(['2026-06-08', '2026-06-09', '2026-06-10', '2026-06-11'], {
      kind: 'last',
      granularity: 'daily',
      start: '2026-06-10',
      end: '2026-06-11',
      currBuckets: ['2026-06-10', '2026-06-11'],
      prevBuckets: ['2026-06-08', '2026-06-09'],
      fetchedAt: new Date(2026, 5, isOver ? 12 : 11, 9).getTime(),
    });
  expect(days(false).basis).toMatchObject({ partial: true, today: expect.stringContaining('not over') });
  expect(days(true).basis).not.toHaveProperty('today');
});

test('on its last day a quarter isn’t over, either', () => {
  const buckets = { currBuckets: ['2026-04', '2026-05', '2026-06'], prevBuckets: ['2026-01', '2026-02', '2026-03'] };
  const on = (month: number, day: number) =>
    evidence([...buckets.prevBuckets, ...buckets.currBuckets], {
      ...buckets,
      kind: 'quarter',
      start: '2026-04-01',
      fetchedAt: new Date(2026, month - 1, day, 9).getTime(),
    }).basis;
  expect(on(6, 30)).toHaveProperty('today');
  expect(on(7, 1)).not.toHaveProperty('today');
});

test('a period without bills costs nobody knows what, not 0', () => {
  expect(evidence(['2026-05'], { noData: true })).toMatchObject({
    basis: { noBills: expect.stringContaining('unknown') },
    totals: { curr: null },
    topGroups: [],
  });
});

test('a year whose first bills lie in the one before isn’t compared with the average of these months', () => {
  const year = evidence(['2025-12', '2026-01', '2026-02'], {
    kind: 'year',
    start: '2026-01-01',
    end: '2026-02-28',
    currBuckets: ['2026-01', '2026-02'],
    prevBuckets: ['2025-11', '2025-12'],
    isPreviousCut: true,
  });
  expect(year).toMatchObject({
    basis: { comparison: 'none' },
    totals: { prev: null, prevPer: null, perDeltaPct: null, prevWhole: null },
  });
});

test('a quarter that lacks a month between others isn’t told as cheaper than the one before', () => {
  const before = ['2026-01', '2026-02', '2026-03'];
  const quarter = (billed: string[], free: string[] = [], fetchedAt = new Date(2026, 8, 1)) =>
    evidence([...before, ...billed], {
      period: '2026-Q2',
      kind: 'quarter',
      start: '2026-04-01',
      end: '2026-06-30',
      currBuckets: ['2026-04', '2026-05', '2026-06'],
      prevBuckets: before,
      free,
      fetchedAt: fetchedAt.getTime(),
    });
  expect(quarter(['2026-04', '2026-06'])).toMatchObject({
    basis: { comparison: 'per-bucket', withoutBills: expect.stringMatching(/^2026-05:/) },
    totals: { curr: 150, currPer: 75, prevPer: 60, deltaPct: null },
  });
  // Nor one that lacks its last month, once its bill is more than late.
  const lacksJune = (now: Date) => quarter(['2026-04', '2026-05'], [], now).basis;
  expect(lacksJune(new Date(2026, 8, 1))).toMatchObject({
    partial: true,
    withoutBills: expect.stringMatching(/^2026-06:/),
  });
  expect(lacksJune(new Date(2026, 6, 3))).not.toHaveProperty('withoutBills');
  // A month that cost nothing is a real fall.
  const isFree = quarter(['2026-04', '2026-06'], ['2026-05']);
  expect(isFree).toMatchObject({ basis: { comparison: 'same-period' }, totals: { delta: -30 } });
  expect(isFree.basis).not.toHaveProperty('withoutBills');
});

test('where credits pay for everything, empty lists don’t pass for a quiet month', () => {
  const yoy = { curr: 0, prev: 70 };
  const month = (inv: number, pay: number) =>
    evidence([], { anomalies: [], yoy, points: [{ ts: '2026-06', service: 'ec2', name: 'EC2', pay, inv }] });
  const [onCredits, paid] = [month(90, 0), month(90, 90)];
  expect(onCredits).toMatchObject({ basis: { credits: expect.any(String) }, totals: { invoiced: { curr: 90 } } });
  expect([onCredits.anomalies, onCredits.totals.yoy]).toEqual([null, null]);
  expect([paid.anomalies, paid.basis.credits]).toEqual([[], undefined]);
});
