import pg from 'pg';
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import type { AnomalyAnswer, AnomalyDay, BillIncludes, Metric, UBillAccount } from '#common/billRecords.ts';
import { anomalyMessage } from './sendings/anomalyMessage.ts';
import { startDemoEngine, type TestEngine } from './testing/startDemoEngine.ts';
import { startPostgres, type TestPostgres } from './testing/startPostgres.ts';

let postgres: TestPostgres;
let engine: TestEngine;

beforeAll(async () => {
  postgres = await startPostgres();
  engine = await startDemoEngine(postgres, { TESVO_DEMO_TODAY: '2026-03-23' });
  await engine.signIn();
});

afterAll(async () => {
  await engine?.stop();
  await postgres?.stop();
});

const staging = '/v1/qan/prov/account/acc-aws-staging';

const post = async (path: string, body: object) => {
  const answer = await engine.call('POST', path, { includes: { dimensions: [] }, ...body });
  if (answer.code !== 0) throw new Error(answer.error!.message);
  return answer.data;
};

async function march(groupBy = 'service', includes: BillIncludes = { dimensions: [] }): Promise<AnomalyAnswer> {
  const timePeriod = { start: '2026-03', end: '2026-03' };
  return (await post(`${staging}/bills/anomaly`, { granularity: 'daily', groupBy, timePeriod, includes })).dataPlane;
}

const flagged = (
  days: AnomalyDay[] | null | undefined,
  part: 'onDemand' | 'subscription',
  metric: Metric = 'payment',
) =>
  (days ?? [])
    .filter(({ anomaly }) => anomaly[metric][part].range.isAnomaly)
    .map(({ timestamp }) => timestamp.slice(8));

test('days that credits have paid stay anomalies once others are payable, in counts and messages alike', async () => {
  const path = `${staging}/discount`;
  const duration = { start: '2025-01-01', end: '2026-03-18' };
  // Leaves less than a cent of any day.
  await engine.call('PUT', path, { type: 'PercentageStdType', enabled: true, duration, detail: { discount: 1e-9 } });
  const { anomalies } = await march('total');
  const { list } = (await engine.call('GET', '/v1/qan/anomaly/summary?month=2026-03')).data;
  const { dailyCounts } = list.find(({ accountId }: { accountId: string }) => staging.endsWith(accountId));
  const dates = ['2026-03-12', '2026-03-14', '2026-03-19'];
  expect(dailyCounts).toEqual(dates.map(date => ({ date, count: 1 })));
  const { title, text } = anomalyMessage('Staging', anomalies!, 'payment', 'en');
  expect([title, ...text.split('\n')]).toEqual([
    'Cost anomalies: Staging',
    expect.stringMatching(/^- 2026-03-12 Subscription: .* \(invoiced\)$/),
    expect.stringMatching(/^- 2026-03-14 On-demand: .* \(invoiced\)$/),
    expect.stringMatching(/^- 2026-03-19 On-demand: \$0.00 → \$[\d.]+$/),
  ]);
  const { discountList } = (await engine.call('GET', path)).data;
  await engine.call('DELETE', `${path}/${discountList[0].id}`);
});

describe('a month that holds everything that can be said of a day', () => {
  test('each day has its verdict', async () => {
    const { anomalies: whole, groups } = await march();
    const inGroup = (key: string) => groups!.find(({ groupKey }) => groupKey.key === key)!.anomalies!;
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
    expect(range(whole, 8)).toMatchObject({ skipped: true, upper: 0, lower: 0 });
    expect(whole!.slice(23).every(({ noData }) => noData)).toBe(true);
  });

  test('another currency changes the amounts of a verdict to those of the bill, and nothing else', async () => {
    const request = { granularity: 'daily', groupBy: 'total', timePeriod: { start: '2026-03', end: '2026-03' } };
    const inYuan = (await post(`${staging}/bills/anomaly`, { ...request, toCurrency: 'CNY' })).dataPlane;
    const whole = (await march('total')).anomalies;
    for (const part of ['onDemand', 'subscription'] as const)
      expect(flagged(inYuan.anomalies, part)).toEqual(flagged(whole, part));
    const { payment, anomaly } = (inYuan.anomalies as AnomalyDay[])[13]!;
    expect(anomaly.payment.onDemand.range.curr).toBeCloseTo(payment.curr.onDemand, 5);
    expect(anomaly.payment.onDemand.range.prev).toBeCloseTo(payment.prev.onDemand, 5);
  });

  test('changed parameters change the verdicts, of one group or of all, and the saved summary', async () => {
    const { summary, groups } = await march();
    const params = { ...summary!.onDemand!.algoParams, minIncreaseThreshold: 500 };
    const count = async () => {
      const now = await march();
      const ec2 = now.groups!.find(({ groupKey }) => groupKey.key === 'Amazon EC2')!;
      return [now.summary!.onDemand!.anomalyCountPayment, ec2.summary!.onDemand!.anomalyCountPayment];
    };
    const before = groups!.find(({ groupKey }) => groupKey.key === 'Amazon EC2')!.summary!.onDemand!
      .anomalyCountPayment;
    expect(before).toBeGreaterThan(0);
    const saved = async () => {
      const { list } = (await engine.call('GET', '/v1/qan/anomaly/summary?month=2026-03')).data;
      return (list as { accountId: string; count: number }[]).find(({ accountId }) => staging.endsWith(accountId))!
        .count;
    };
    const savedBefore = await saved();
    expect(await saved()).toBe(savedBefore);
    const save = (body: object) =>
      post(`${staging}/bill/anomaly/params/ondemand`, { groupBy: 'service', params, ...body });
    // What belongs to no service is a group like the others.
    await save({ groupKey: '' });
    expect(await count()).toEqual([summary!.onDemand!.anomalyCountPayment, before]);
    await save({ groupKey: 'All Groups(service)' });
    expect(await count()).toEqual([0, before]);
    expect(await saved()).toBeLessThan(savedBefore);
    // Home and overview read the same days grouped otherwise.
    expect(flagged((await march('region')).anomalies, 'onDemand')).toEqual([]);
    const ec2 = { dimensions: [{ key: 'service', values: ['Amazon EC2'] }] };
    const ofEc2 = async () => flagged((await march('service', ec2)).anomalies, 'onDemand').length;
    expect(await ofEc2()).toBe(before);
    await save({ groupKey: 'Amazon EC2', applyToAll: true });
    expect(await count()).toEqual([0, 0]);
    // Filtered costs are judged like the group that they are, until they have parameters of their own.
    expect(await ofEc2()).toBe(0);
    await save({ groupKey: 'All Groups(service)', includes: ec2, params: summary!.onDemand!.algoParams });
    expect(await ofEc2()).toBeGreaterThan(0);
    expect(await count()).toEqual([0, 0]);
  });
});

test('the end of a group is told and explained on its day alone, too, where somebody asked for falls', async () => {
  const group = { groupBy: 'service', groupKey: 'Amazon OpenSearch' };
  const params = { allowDecrease: true, minIncreaseThreshold: 1 };
  await post(`${staging}/bill/anomaly/params/ondemand`, { ...group, params });
  const endIn = async (start: string, end = start) => {
    const request = { granularity: 'daily', groupBy: 'service', timePeriod: { start, end } };
    const { groups } = (await post(`${staging}/bills/anomaly`, request)).dataPlane as AnomalyAnswer;
    const days = groups!.find(({ groupKey }) => groupKey.key === group.groupKey)!.anomalies!;
    return days.findLast(({ anomaly }) => anomaly.payment.onDemand.range.isAnomaly)?.timestamp;
  };
  const end = (await endIn('2026-02'))!;
  expect(await endIn(end)).toBe(end);
  const asked = { ...group, billType: 'payment', timePeriod: { start: end, end } };
  const { report } = await post(`${staging}/bills/anomaly/cause`, asked);
  expect(report.onDemand).toMatchObject({ payment: '$0.00', contributors: [{ name: group.groupKey }] });
});

test('an amount that is entered for a month makes no day of the next one unusual, nor a usual one of what is', async () => {
  const payments = async () => {
    const { anomalies } = await march();
    const february = { granularity: 'daily', groupBy: 'total', timePeriod: { start: '2026-02-28', end: '2026-02-28' } };
    const { anomalies: last } = (await post(`${staging}/bills/anomaly`, february)).dataPlane as AnomalyAnswer;
    return { march: anomalies!.map(({ anomaly }) => anomaly.payment.onDemand.range), last: last![0]! };
  };
  const enter = (disabled: boolean) =>
    post(`${staging}/bill/override`, {
      timestamp: '2026-02',
      groupBy: 'total',
      overrides: [{ groupKey: 'total', payment: 3000, includes: { dimensions: [] }, disabled }],
    });
  const before = await payments();
  await enter(false);
  const after = await payments();
  expect(after.march.slice(1)).toEqual(before.march.slice(1));
  expect(after.march[0]!.isAnomaly).toBe(before.march[0]!.isAnomaly);
  // The day itself reads as in its bill.
  const { payment, anomaly } = after.last;
  expect(payment.curr.total).toBeLessThan(before.last.payment.curr.total * 0.8);
  expect(anomaly.payment.onDemand.range.curr).toBe(payment.curr.onDemand);
  expect(anomaly.payment.onDemand.range.isAnomaly).toBe(before.last.anomaly.payment.onDemand.range.isAnomaly);
  await enter(true);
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
  expect(first).toMatchObject({ name: 'Amazon CloudWatch', anomalyAmount: expect.stringMatching(/^🔺 \$\d/) });
  expect(first.chargeItemList[0]).toMatchObject({ chargeItem: 'Logs ingested', usageUnit: 'GB' });
});

test('every sending of a subscription stands in its history, the newest first', async () => {
  const path = '/v1/qan/prov/account/acc-aws-shop/bills/anomaly/subscription';
  const body = { title: 'Trial', groupBy: 'service', billType: 'payment', webhookId: 'channel-costs' };
  await post(path, body);
  const listed = async () => (await engine.call('GET', path)).data.list as { id: string; title: string }[];
  const { id } = (await listed()).find(({ title }) => title === 'Trial')!;
  await expect(post(`${path}/${id}/notify`, {})).rejects.toThrow('Nothing was sent');
  await post(`${path}/${id}`, { ...body, webhookId: 'channel-audit' });
  await expect(post(`${path}/${id}/notify`, {})).rejects.toThrow('switched off');
  const events = await post(`${path}/${id}/events`, { scope: { paginator: { page: 1, pageSize: 1 } } });
  expect(events).toMatchObject({ total: 2, list: [{ success: false, month: '2026-03' }] });

  // Another account's subscriptions are out of reach.
  const other = `${staging}/bills/anomaly/subscription/${id}`;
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
    expect(dataPlane.anomalies[30].noData).toBe(true);
    const names = dataPlane.children.map(({ shortName }: { shortName: string }) => shortName);
    expect(names).toEqual(expect.arrayContaining(['/', 'Commerce', 'Data and insight', 'Corporate']));
    expect(flagged(dataPlane.anomalies, 'onDemand')).toContain('15');

    // The same day costs the same in the organisation's own bill.
    const bills = await post(`${organisation}/bills`, { ...scope, granularity: 'daily', timePeriod: days });
    const [bill] = bills.dataPlane.bills;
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
    expect(first).toMatchObject({ name: 'Corporate', accountList: [{ account: { id: 'acc-aws-shop' } }] });
    expect(first.accountList[0].chargeItemList[0]).toMatchObject({ service: 'Amazon CloudWatch', usageUnit: 'GB' });
  });

  test('know nothing of days whose bills nobody has uploaded', async () => {
    const asia = { accountId: 'acc-ecv-asia', rbacAccessId: '' };
    const { domain } = (await engine.call('PUT', '/v1/qan/domain', { name: 'Asia', desc: '' })).data;
    const { list } = (await engine.call('GET', `/v1/qan/domain/${domain.id}/ruleset`)).data;
    const rulesetId = list[0].id;
    await post(`/v1/qan/domain/${domain.id}/ruleset/${rulesetId}/account/bind`, { ...asia, bind: true });
    const february = { start: '2026-02', end: '2026-02' };
    await post('/v1/qan/prov/account/acc-ecv-asia/bills/purge', { timePeriod: february });
    const timePeriod = { start: '2026-02-28', end: '2026-03-01' };
    const { dataPlane } = await post(`/v1/qan/domain/${domain.id}/bills/anomaly`, { ...scope, rulesetId, timePeriod });
    expect(dataPlane.anomalies.map(({ noData }: AnomalyDay) => noData)).toEqual([true, false]);
  });

  test('take no subscription without a ruleset', async () => {
    const body = { title: '', billType: 'payment', webhookId: 'channel-costs', rulesetId: '' };
    await expect(post(`${organisation}/bills/anomaly/subscription/create`, body)).rejects.toThrow('no ruleset');
  });

  test('take what comes every month for usual also after other accounts were connected', async () => {
    const database = new pg.Client({ host: '127.0.0.1', port: postgres.port, user: 'postgres', database: 'qan_demo' });
    await database.connect();
    const addFee = (cents: number) =>
      database.query(`
        update qan.charges set price = price + ${cents}, invoice = invoice + ${cents} where extract(day from day) = 12
          and item = (select max(item) from qan.charges join qan.items on items.id = item join qan.records on charges.account = number
            where records.id = 'acc-aws-shop' and day = '2026-03-12' and cadence = 'day' and not subscription)`);
    const timePeriod = { start: '2026-03-12', end: '2026-03-12' };
    const judged = async () =>
      (await post(`${organisation}/bills/anomaly`, { ...scope, timePeriod })).dataPlane.anomalies;
    expect(flagged(await judged(), 'onDemand')).toEqual([]);
    await addFee(60_000);
    expect(flagged(await judged(), 'onDemand')).toEqual([]);
    await database.query(`
      delete from qan.charges using qan.records
      where account = number and id in ('acc-ali-china', 'acc-azure-office', 'acc-gcp-data') and day < '2026-02-02'`);
    expect(flagged(await judged(), 'onDemand')).toEqual([]);
    await addFee(-60_000);
    await database.end();
  });

  test('tell a rise also where another account’s bills have stopped, which cost more', async () => {
    const database = new pg.Client({ host: '127.0.0.1', port: postgres.port, user: 'postgres', database: 'qan_demo' });
    await database.connect();
    const timePeriod = { start: '2026-03-19', end: '2026-03-19' };
    const judged = async (): Promise<AnomalyDay & { byAccount: UBillAccount[] }> =>
      (await post(`${organisation}/bills/anomaly`, { ...scope, timePeriod })).dataPlane.anomalies[0];
    const usual = await judged();
    expect(flagged([usual], 'onDemand')).toEqual([]);
    const costOf = (id: string) => usual.byAccount.find(({ accountId }) => accountId === id)!.payment.curr.onDemand;
    const factor = 1 + (costOf('acc-aws-shop') * 0.9) / costOf('acc-gcp-data');
    const scale = (by: number) =>
      database.query(`
        update qan.charges set price = price * ${by}, invoice = invoice * ${by}
        from qan.records where account = number and id = 'acc-gcp-data' and day = '2026-03-19'`);
    await scale(factor);
    await database.query(`
      update qan.charges set account = -account from qan.records
      where account = number and id = 'acc-aws-shop' and day > '2026-03-16'`);
    const postUntil = (day: string) =>
      database.query(`
        update qan.postings set until = '${day}' from qan.records where account = number and id = 'acc-aws-shop'`);
    await postUntil('2026-03-16');
    expect(flagged([await judged()], 'onDemand')).toEqual(['19']);
    await postUntil('2026-03-23');
    await database.query('update qan.charges set account = -account where account < 0');
    await scale(1 / factor);
    await database.end();
  });

  test('take an account that was connected within the month for no rise, but one that had cost nothing until then', async () => {
    const asked = { ...scope, unitId: 'unit-data' };
    const judged = async (start: string, end: string): Promise<(AnomalyDay & { byAccount: UBillAccount[] })[]> =>
      (await post(`${organisation}/bills/anomaly`, { ...asked, timePeriod: { start, end } })).dataPlane.anomalies;
    const inFirstDays = () => judged('2026-03-04', '2026-03-06');
    await inFirstDays();
    const database = new pg.Client({ host: '127.0.0.1', port: postgres.port, user: 'postgres', database: 'qan_demo' });
    await database.connect();
    await database.query(`
      delete from qan.charges using qan.records where account = number and id = 'acc-gcp-data' and day < '2026-03-05'`);
    const anomalies = await inFirstDays();
    const [before, first] = anomalies.map(({ payment }) => payment.curr.total);
    expect(first).toBeGreaterThan(before! * 2);
    expect(flagged(anomalies, 'onDemand')).toEqual([]);
    // Nor does it pass for one that was only too small to be told.
    const ranges = anomalies.flatMap(({ anomaly: { payment, invoice } }) => [payment, invoice]);
    expect(ranges.filter(({ onDemand: { range } }) => range.curr > range.upper)).toEqual([]);

    // What is unusual in older accounts exceeds the usual by what it does without the new one.
    await database.query(`
      update qan.charges set price = price * 3, invoice = invoice * 3
      from qan.records where account = number and id = 'acc-aws-shop' and day = '2026-03-10'`);
    const [peak] = await judged('2026-03-10', '2026-03-10');
    const { isAnomaly, expected } = peak!.anomaly.payment.onDemand.range;
    const { curr } = peak!.byAccount.find(({ accountId }) => accountId === 'acc-aws-shop')!.payment;
    expect([isAnomaly, peak!.payment.curr.total - expected]).toEqual([true, expect.closeTo((curr.total * 2) / 3, -1)]);

    // Beside the days of a month ago it is new for longer.
    const judgeBy = (params: object) =>
      post(`${organisation}/bill/anomaly/params/ondemand`, { ...asked, groupId: asked.unitId, params });
    await judgeBy({ useSubscriptionAlgo: true });
    expect(flagged(await judged('2026-03-20', '2026-03-22'), 'onDemand')).toEqual([]);
    await judgeBy({ useSubscriptionAlgo: false });

    // After two have begun within a month a rise of some per cent still stands out.
    await database.query(`
      delete from qan.charges using qan.records
      where account = number and id in ('acc-ali-china', 'acc-azure-office') and day < '2026-02-20'`);
    const month = { ...scope, timePeriod: { start: '2026-03-14', end: '2026-03-22' } };
    const { anomalies: all } = (await post(`${organisation}/bills/anomaly`, month)).dataPlane;
    const bands = (all as AnomalyDay[]).map(({ anomaly }) => anomaly.payment.onDemand.range);
    expect(Math.max(...bands.map(({ upper, expected }) => upper / expected))).toBeLessThan(1.25);

    await database.query(`
      update qan.postings set made = '2026-02-20' from qan.records where account = number and id = 'acc-gcp-data'`);
    expect(flagged(await inFirstDays(), 'onDemand')).toEqual(['05']);

    // Where all have begun within a month a doubled cost stands out, too.
    await database.query("delete from qan.charges where day < '2026-02-20'");
    await database.end();
    const onPeak = { ...scope, timePeriod: { start: '2026-03-10', end: '2026-03-10' } };
    const [alone] = (await post(`${organisation}/bills/anomaly`, onPeak)).dataPlane.anomalies as AnomalyDay[];
    const { curr: cost, upper } = alone!.anomaly.payment.onDemand.range;
    expect(upper).toBeLessThan(cost / 2);
  });
});
