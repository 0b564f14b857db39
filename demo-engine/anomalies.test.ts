/*
 * Runs a demo engine on a real Postgres and checks over its API how days are judged as anomalies,
 * for single accounts and for an organisation. All tests share one engine and one database,
 * started once, so what one saves the later ones see. The helpers post a request, read March of
 * the staging account and reduce a list of days to the flagged ones. The expected days are those
 * of the demo data as seen on 23 March 2026.
 */
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import type { AnomalyAnswer, AnomalyDay, Metric } from '#common/billRecords.ts';
import { startDemoEngine, type TestEngine } from './testing/startDemoEngine.ts';
import { startPostgres, type TestPostgres } from './testing/startPostgres.ts';

let postgres: TestPostgres;
let engine: TestEngine;

// The database must be up before the engine, which is given it, and signing in comes before any
// other call. The fixed day keeps the verdicts stable: 23 March counts as today, and the 24th to
// the 31st lie ahead.
beforeAll(async () => {
  postgres = await startPostgres();
  engine = await startDemoEngine(postgres, { TESVO_DEMO_TODAY: '2026-03-23' });
  await engine.signIn();
});

// The engine stops before the database that it uses. If the setup fails halfway, either variable
// may still be undefined, hence the optional calls.
afterAll(async () => {
  await engine?.stop();
  await postgres?.stop();
});

const staging = '/v1/qan/prov/account/acc-aws-staging';

/**
 * Asks for no narrowing by dimension unless the body brings its own includes. A non-zero code
 * becomes a thrown error with the answer's message, which is what the tests for refusals match
 * against.
 */
const post = async (path: string, body: object) => {
  const answer = await engine.call('POST', path, { includes: { dimensions: [] }, ...body });
  if (answer.code !== 0) throw new Error(answer.error!.message);
  return answer.data;
};

async function march(groupBy = 'service'): Promise<AnomalyAnswer> {
  const timePeriod = { start: '2026-03', end: '2026-03' };
  return (await post(`${staging}/bills/anomaly`, { granularity: 'daily', groupBy, timePeriod })).dataPlane;
}

/**
 * Gives two-digit days, such as "14" from "2026-03-14", so that expectations stay short. A missing
 * list counts as one without flagged days.
 */
const flagged = (
  days: AnomalyDay[] | null | undefined,
  part: 'onDemand' | 'subscription',
  metric: Metric = 'payment',
) =>
  (days ?? [])
    .filter(({ anomaly }) => anomaly[metric][part].range.isAnomaly)
    .map(({ timestamp }) => timestamp.slice(8));

describe('a month that holds everything that can be said of a day', () => {
  test('each day has its verdict', async () => {
    const { anomalies: whole, groups } = await march();
    const inGroup = (key: string) => groups!.find(({ groupKey }) => groupKey.key === key)!.anomalies!;
    // Takes the day of the month, counted from 1: day 15 reads index 14. This holds only for lists
    // that start on the 1st and leave out no day.
    const range = (days: AnomalyDay[] | null | undefined, day: number) =>
      days![day - 1]!.anomaly.payment.onDemand.range;
    expect(whole).toHaveLength(31);
    expect(flagged(whole, 'onDemand')).toEqual(['14']);
    expect(flagged(whole, 'subscription')).toEqual(['12']);
    // A fall is told of where somebody asked for it.
    expect(flagged(inGroup('Amazon EC2'), 'onDemand')).toContain('09');
    expect(inGroup('Amazon OpenSearch')).toEqual([]);

    // Above the band without an alert: less than the day before, a rise too small, today.
    for (const day of [15, 19, 23]) expect(range(whole, day)).toMatchObject({ isAnomaly: false, skipped: true });
    expect(range(whole, 15).curr).toBeLessThan(range(whole, 15).prev);
    expect(range(whole, 19).curr - range(whole, 19).prev).toBeLessThan(30);
    expect(range(inGroup('Amazon SQS'), 18)).toMatchObject({ isAnomaly: false, skipped: true });
    // A gap, and the day after it.
    expect(whole![6]!.noData).toBe(true);
    // The 7th, at index 6, has no data. The 8th therefore gets no band, both limits being 0, and
    // is skipped rather than flagged.
    expect(range(whole, 8)).toMatchObject({ skipped: true, upper: 0, lower: 0 });
    // Index 23 is the 24th, the first day after today.
    expect(whole!.slice(23).every(({ noData }) => noData)).toBe(true);
  });

  test('another currency changes the amounts of a verdict to those of the bill, and nothing else', async () => {
    const request = { granularity: 'daily', groupBy: 'total', timePeriod: { start: '2026-03', end: '2026-03' } };
    const inYuan = (await post(`${staging}/bills/anomaly`, { ...request, toCurrency: 'CNY' })).dataPlane;
    const whole = (await march('total')).anomalies;
    for (const part of ['onDemand', 'subscription'] as const)
      expect(flagged(inYuan.anomalies, part)).toEqual(flagged(whole, part));
    // Index 13 is the 14th, the day flagged for on-demand costs. The verdict's amounts have to
    // agree with the bill amounts of the same answer, which are in yuan too.
    const { payment, anomaly } = (inYuan.anomalies as AnomalyDay[])[13]!;
    expect(anomaly.payment.onDemand.range.curr).toBeCloseTo(payment.curr.onDemand, 5);
    expect(anomaly.payment.onDemand.range.prev).toBeCloseTo(payment.prev.onDemand, 5);
  });

  test('changed parameters change the verdicts, of one group or of all, and the saved summary', async () => {
    const { summary, groups } = await march();
    // Keeps the parameters in force and changes just one, so a different count can only come from
    // that threshold.
    const params = { ...summary!.onDemand!.algoParams, minIncreaseThreshold: 500 };
    const count = async () => {
      const now = await march();
      const ec2 = now.groups!.find(({ groupKey }) => groupKey.key === 'Amazon EC2')!;
      // The first number is that of the whole account, the second that of Amazon EC2, read anew at
      // each call.
      return [now.summary!.onDemand!.anomalyCountPayment, ec2.summary!.onDemand!.anomalyCountPayment];
    };
    const before = groups!.find(({ groupKey }) => groupKey.key === 'Amazon EC2')!.summary!.onDemand!
      .anomalyCountPayment;
    // With no anomalies to begin with, the drop to 0 at the end would prove nothing.
    expect(before).toBeGreaterThan(0);
    const saved = async () => {
      const { list } = (await engine.call('GET', '/v1/qan/anomaly/summary?month=2026-03')).data;
      return (list as { accountId: string; count: number }[]).find(({ accountId }) => staging.endsWith(accountId))!
        .count;
    };
    const savedBefore = await saved();
    // Reading the summary again must not change its count; otherwise the later drop could come
    // from the reading instead of the saved parameters.
    expect(await saved()).toBe(savedBefore);
    const save = (body: object) =>
      post(`${staging}/bill/anomaly/params/ondemand`, { groupBy: 'service', params, ...body });
    await save({ groupKey: 'All Groups(service)' });
    // Parameters saved for the whole judge only the total: its count falls to 0 while Amazon EC2
    // keeps its own.
    expect(await count()).toEqual([0, before]);
    expect(await saved()).toBeLessThan(savedBefore);
    // Home and overview read the same days grouped otherwise.
    expect(flagged((await march('region')).anomalies, 'onDemand')).toEqual([]);
    // Saved from one group but applied to all, the threshold now reaches Amazon EC2 as well. These
    // parameters stay in the shared database for the tests that follow.
    await save({ groupKey: 'Amazon EC2', applyToAll: true });
    expect(await count()).toEqual([0, 0]);
  });
});

test('a flagged day is explained by what drove it', async () => {
  const timePeriod = { start: '2026-03-15', end: '2026-03-15' };
  const { report } = await post('/v1/qan/prov/account/acc-aws-shop/bills/anomaly/cause', {
    groupBy: 'service',
    groupKey: '',
    billType: 'payment',
    timePeriod,
  });
  expect(report).toMatchObject({ timestamp: '2026-03-15', subscription: { isAnomaly: false } });
  const [first] = report.onDemand.contributors;
  // The amount arrives as finished text: the sign for a rise, a dollar sign, then digits.
  expect(first).toMatchObject({ name: 'Amazon CloudWatch', anomalyAmount: expect.stringMatching(/^🔺 \$\d/) });
  expect(first.chargeItemList[0]).toMatchObject({ chargeItem: 'Logs ingested', usageUnit: 'GB' });
});

test('every sending of a subscription stands in its history, the newest first', async () => {
  const path = '/v1/qan/prov/account/acc-aws-shop/bills/anomaly/subscription';
  const body = { title: 'Trial', groupBy: 'service', billType: 'payment', webhookId: 'channel-costs' };
  await post(path, body);
  const listed = async () => (await engine.call('GET', path)).data.list as { id: string; title: string }[];
  const { id } = (await listed()).find(({ title }) => title === 'Trial')!;
  // Both attempts to send fail, each for its own reason, because the subscription is moved to
  // another channel in between. Failed sendings are recorded too, which gives the history its two
  // events.
  await expect(post(`${path}/${id}/notify`, {})).rejects.toThrow('Nothing was sent');
  await post(`${path}/${id}`, { ...body, webhookId: 'channel-audit' });
  await expect(post(`${path}/${id}/notify`, {})).rejects.toThrow('switched off');
  const events = await post(`${path}/${id}/events`, { scope: { paginator: { page: 1, pageSize: 1 } } });
  // The total counts every event, while the list holds just the one that the page size allows.
  expect(events).toMatchObject({ total: 2, list: [{ success: false, month: '2026-03' }] });

  // Another account's subscriptions are out of reach.
  const other = `${staging}/bills/anomaly/subscription/${id}`;
  // Called directly because post would neither send a DELETE nor show the HTTP status. The
  // deletion below by the right account then succeeds, so this attempt has removed nothing.
  expect((await engine.call('DELETE', other)).status).toBe(404);
  expect((await engine.call('DELETE', `${path}/${id}`)).code).toBe(0);
  expect((await listed()).some(entry => entry.id === id)).toBe(false);
});

describe('organisations', () => {
  const organisation = '/v1/qan/domain/org-larkfield';
  const scope = { rulesetId: 'rules-org-larkfield', toCurrency: 'USD' };
  const days = { start: '2026-03-15', end: '2026-03-15' };

  test('are judged by what they bear, each cost centre for itself', async () => {
    const timePeriod = { start: '2026-03-01', end: '2026-03-31' };
    const { dataPlane } = await post(`${organisation}/bills/anomaly`, { ...scope, timePeriod });
    expect(dataPlane.anomalies).toHaveLength(31);
    // The 31st lies after the fixed today, so it is listed but has no data.
    expect(dataPlane.anomalies[30].noData).toBe(true);
    const names = dataPlane.children.map(({ shortName }: { shortName: string }) => shortName);
    expect(names).toEqual(expect.arrayContaining(['/', 'Commerce', 'Data and insight', 'Corporate']));
    expect(flagged(dataPlane.anomalies, 'onDemand')).toContain('15');

    // The same day costs the same in the organisation's own bill.
    const bills = await post(`${organisation}/bills`, { ...scope, granularity: 'daily', timePeriod: days });
    const [bill] = bills.dataPlane.bills;
    // Index 14 is the 15th, the one day that the bill was asked for. Two digits of precision allow
    // a difference of less than half a cent.
    expect(dataPlane.anomalies[14].payment.curr.total).toBeCloseTo(bill.payment.curr.total, 2);
  });

  test('have their days explained by cost centre and account', async () => {
    const { report } = await post(`${organisation}/bills/anomaly/cause`, {
      ...scope,
      groupId: 'org-larkfield',
      billType: 'payment',
      timePeriod: days,
    });
    expect(report.onDemand.isAnomaly).toBe(true);
    const [first] = report.onDemand.contributors;
    // Arrays have to match in length here, so acc-aws-shop must be the only account listed under
    // this cost centre.
    expect(first).toMatchObject({ name: 'Corporate', accountList: [{ account: { id: 'acc-aws-shop' } }] });
    expect(first.accountList[0].chargeItemList[0]).toMatchObject({ service: 'Amazon CloudWatch', usageUnit: 'GB' });
  });

  test('take no subscription without a ruleset', async () => {
    const body = { title: '', billType: 'payment', webhookId: 'channel-costs', rulesetId: '' };
    await expect(post(`${organisation}/bills/anomaly/subscription/create`, body)).rejects.toThrow('no ruleset');
  });
});
