import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { read, utils } from '@e965/xlsx';
import pg from 'pg';
import { SMTPServer } from 'smtp-server';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { startDemoEngine, type TestEngine } from '../testing/startDemoEngine.ts';
import { startPostgres, type TestPostgres } from '../testing/startPostgres.ts';
import { postToRobot } from './robots.ts';

const W = '/v1/qan/notification/webhook';

let postgres: TestPostgres;
let engine: TestEngine;
let robot: Server;
let mailServer: SMTPServer;
let mailPort: number;
let robotUrl: string;
let environment: Record<string, string>;
let robotAnswer = '{"errcode":0}';
/** What a message names that isn't taken. */
let refused = '';
// oxlint-disable-next-line typescript/no-explicit-any -- every platform has a form of its own
const heard: { url: URL; body: any; at: number }[] = [];
const mails: { to: string[]; text: string }[] = [];

beforeAll(async () => {
  robot = createServer((request, response) => {
    let text = '';
    request.on('data', chunk => (text += String(chunk)));
    request.on('end', () => {
      heard.push({ url: new URL(request.url!, robotUrl), body: JSON.parse(text), at: performance.now() });
      const isRefused = refused !== '' && text.includes(refused);
      // Late, so that a program can end before.
      setTimeout(() => response.end(isRefused ? '{"errcode":310000}' : robotAnswer), isRefused ? 300 : 0);
    });
  });
  await new Promise<void>(resolve => robot.listen(0, '127.0.0.1', resolve));
  robotUrl = `http://127.0.0.1:${(robot.address() as AddressInfo).port}/send?token=t`;
  mailServer = new SMTPServer({
    authOptional: true,
    disabledCommands: ['STARTTLS'],
    onAuth: ({ username }, _session, done) => done(null, { user: username }),
    onRcptTo: ({ address }, _session, done) => done(address.startsWith('gone') ? new Error('Unknown user') : null),
    onData(stream, { envelope }, done) {
      let text = '';
      stream.on('data', chunk => (text += String(chunk)));
      stream.on('end', () => {
        mails.push({ to: envelope.rcptTo.map(({ address }) => address), text });
        done();
      });
    },
  });
  mailPort = await new Promise<number>(resolve => {
    const server = mailServer.listen(0, '127.0.0.1', () => resolve((server.address() as AddressInfo).port));
  });
  postgres = await startPostgres();
  environment = { TESVO_DEMO_TODAY: '2026-03-18', TESVO_DEMO_SMTP: `127.0.0.1:${mailPort}` };
  engine = await startDemoEngine(postgres, environment);
  await engine.signIn();
});

afterAll(async () => {
  robot?.close();
  mailServer?.close();
  await engine?.stop();
  await postgres?.stop();
});

async function addChannel(fields: object): Promise<string> {
  const answer = await engine.call('PUT', W, {
    language: 'en',
    name: 'Trial',
    desc: '',
    secret: '',
    url: '',
    ...fields,
  });
  expect(answer.error).toBeUndefined();
  return (await engine.call('GET', W)).data.webhookList.at(-1).id;
}

const monthOfShop = {
  topic: 'ABill',
  accountId: 'acc-aws-shop',
  groupBy: 'service',
  groupKey: '',
  timePeriod: { start: '2026-02', end: '2026-02' },
  granularity: 'monthly',
  dims: [],
  toCurrency: 'EUR',
};
const report = { type: 'aBill', name: 'Weekly', spec: '30 9 * * 1', language: 'zh' };
const ofShop = {
  accounts: [],
  account: { accountId: 'acc-aws-shop', groupBy: 'service', enabled: true },
  toCurrency: 'USD',
};

test('a view reaches the chat signed and with its figures; a refusal is told', async () => {
  const id = await addChannel({ type: 'DingTalk', url: robotUrl, secret: 's3' });
  const send = (filters = {}) =>
    engine.call('POST', `${W}/${id}/notify`, {
      webhookId: id,
      payload: { ...monthOfShop, ...filters },
      rbacAccessId: '',
    });
  expect((await send()).code).toBe(0);
  const { url, body } = heard.at(-1)!;
  expect(url.searchParams.get('token')).toBe('t');
  expect(url.searchParams.get('sign')).toMatch(/^[\w+/]{43}=$/);
  expect(body.markdown.text).toMatch(/€[\d,]+\.\d\d\n- Amazon/);

  // Who gets a filtered bill doesn't see the filters beside it.
  const filters = { dims: [{ key: 'service', values: ['Amazon S3'] }], tag: { key: 'team', values: ['shop', ''] } };
  expect((await send(filters)).code).toBe(0);
  expect(heard.at(-1)!.body.markdown.text).toContain('Larkfield Shop · Amazon S3 · team: shop, —: €');
  expect((await send({ topic: 'ABillGroup', groupBy: 'tag::team', groupKey: 'N/A' })).code).toBe(0);
  expect(heard.at(-1)!.body.markdown.text).toContain('Larkfield Shop · team: Unassigned: €');
  expect((await send({ groupBy: 'tag::team' })).code).toBe(0);
  expect(heard.at(-1)!.body.markdown.text).toContain('\n- team: Unassigned: €');

  robotAnswer = '{"errcode":310000,"errmsg":"sign not match"}';
  expect((await send()).error?.message).toContain('sign not match');
  robotAnswer = '{"errcode":0}';
  await engine.call('POST', `${W}/${id}/disable`);
  expect((await send()).status).toBe(409);
  expect(heard).toHaveLength(5);
});

test('a message that is longer than the chat takes comes in parts, with nothing lost', async () => {
  const entries = Array.from({ length: 150 }, (_, index) => `账户 ${index}: US$5\n- Amazon EC2: US$5`);
  const missing = Array.from({ length: 150 }, (_, index) => `账户 ${index} (2026-03-30 – 2026-03-31)`);
  const text = [...entries, `未计入: ${missing.join(', ')}`].join('\n');
  const before = heard.length;
  await postToRobot('WeChatWork', { url: robotUrl, secret: '' }, { title: 'All', text });
  const parts = heard.splice(before).map(({ body }): string => body.markdown.content);
  expect(Math.max(...parts.map(part => Buffer.byteLength(part)))).toBeLessThanOrEqual(4096);
  const withoutBlanks = (all: string) => all.replaceAll(/\s/g, '');
  expect(withoutBlanks(parts.map(part => part.replace(/^.*\n/, '')).join(''))).toBe(withoutBlanks(text));
});

test('a robot that takes five messages in a second gets all of an alert for many groups', async () => {
  const before = heard.length;
  const groups = Array.from({ length: 6 }, (_, index) => ({ title: `Group ${index}`, text: '' }));
  await Promise.all(groups.map(message => postToRobot('DingTalk', { url: robotUrl, secret: '' }, message)));
  const [first, ...others] = heard.splice(before);
  expect(others.at(-1)!.at - first!.at).toBeGreaterThan(1000);
});

test.each(['DingTalk', 'LarkSuite'])('%s: a robot that asks for a word of the test message gets it', async type => {
  for (const secret of ['', 's3']) {
    await postToRobot(type, { url: robotUrl, secret }, { title: 'Weekly', text: '- Shop: $5' });
    expect(JSON.stringify(heard.pop()!.body)).toContain('Tesvo');
  }
});

test.each([
  { type: 'Slack', calls: '<!channel>', body: { text: '*R&amp;D*\n- &lt;!channel&gt;: $5' } },
  { type: 'WeChatWork', calls: '<@all>', body: { markdown: { content: '**R&D**\n- <\u200B@all>: $5' } } },
  {
    type: 'LarkSuite',
    calls: '<at id=all></at>',
    body: { card: { elements: [{ text: { tag: 'plain_text', content: '- <at id=all></at>: $5\nTesvo' } }] } },
  },
])('$type: a name in a message calls nobody', async ({ type, calls, body }) => {
  robotAnswer = type === 'Slack' ? 'ok' : '{"errcode":0}';
  await postToRobot(type, { url: robotUrl, secret: '' }, { title: 'R&D', text: `- ${calls}: $5` });
  robotAnswer = '{"errcode":0}';
  expect(heard.pop()!.body).toMatchObject(body);
});

test('who subscribes to all groups hears of each that has anomalies, too', async () => {
  const webhookId = await addChannel({ type: 'DingTalk', url: robotUrl, language: 'zh' });
  const includes = { dimensions: [{ key: 'service', values: ['Amazon CloudWatch', 'Amazon S3'] }] };
  const titles = async (checkAllGroups: boolean, accountId = 'acc-aws-shop') => {
    const path = `/v1/qan/prov/account/${accountId}/bills/anomaly/subscription`;
    const title = `All groups: ${checkAllGroups}`;
    const body = { title, groupBy: 'service', billType: 'payment', webhookId, checkAllGroups, includes };
    await engine.call('POST', path, body);
    const { list } = (await engine.call('GET', path)).data;
    const { id } = list.find((each: { title: string }) => each.title === title);
    const before = heard.length;
    await engine.call('POST', `${path}/${id}/notify`, {});
    return heard.slice(before).map(({ body: { markdown } }) => markdown.title);
  };
  const [whole] = await titles(false);
  expect(whole).toBe('成本异常: Larkfield Shop · Amazon CloudWatch, Amazon S3');
  expect(await titles(true)).toEqual([whole, `${whole} · Amazon CloudWatch`]);
  // Another account has the same name.
  expect(await titles(false, 'acc-gcp-data')).toEqual([expect.stringContaining(': Data platform (acc-gcp-data) ·')]);
  // All is well is said of no costs that the filter doesn't find.
  expect(heard.at(-1)!.body.markdown.text).toMatch(/^### 暂无账单: .*\n2026-03-01 – 2026-03-17\n/);
});

test('who subscribes to anomalies of payments hears of what is invoiced where credits pay all', async () => {
  const webhookId = await addChannel({ type: 'DingTalk', url: robotUrl });
  const account = '/v1/qan/prov/account/acc-aws-shop';
  // Leaves less than a cent of any day.
  const credits = { duration: { start: '2025-01-01', end: '2026-12-31' }, detail: { discount: 1e-9 } };
  await engine.call('PUT', `${account}/discount`, { type: 'PercentageStdType', enabled: true, ...credits });
  const path = `${account}/bills/anomaly/subscription`;
  const includes = { dimensions: [{ key: 'service', values: ['Amazon CloudWatch'] }] };
  await engine.call('POST', path, { title: 'Credits', groupBy: 'service', billType: 'payment', webhookId, includes });
  const { list } = (await engine.call('GET', path)).data;
  const { id } = list.find((each: { title: string }) => each.title === 'Credits');
  await engine.call('POST', `${path}/${id}/notify`, {});
  const { title, text } = heard.at(-1)!.body.markdown;
  expect(title).toMatch(/^Anomalies of invoiced costs: /);
  expect(text).toMatch(/- 2026-03-\d\d On-demand: \$[\d.,]+ → \$[1-9]/);
  const { discountList } = (await engine.call('GET', `${account}/discount`)).data;
  await engine.call('DELETE', `${account}/discount/${discountList[0].id}`);
});

test('a report goes out in its minute, once, in the language of its own', async () => {
  const emailProps = { useSystemSmpt: true, to: 'a@tesvo.example, b@tesvo.example', cc: ['c@tesvo.example'] };
  const id = await addChannel({ type: 'Email', emailProps });
  const create = (fields: object) => engine.call('PUT', `${W}/${id}/nf`, { ...report, payload: ofShop, ...fields });
  expect((await create({ spec: ' ' })).error?.message).toBe('The schedule is missing');
  expect((await create({})).code).toBe(0);

  const minute = (at: string) => engine.control('POST', '/minute', { at });
  await minute('2026-03-16T09:31:05');
  expect(mails).toEqual([]);
  await minute('2026-03-16T09:30:05');
  await minute('2026-03-16T09:30:45');
  // A colleague's engine on the same database, for which it is half past nine at another time.
  const elsewhere = await startDemoEngine(postgres, { ...environment, TZ: 'Pacific/Auckland' });
  await elsewhere.control('POST', '/minute', { at: '2026-03-16T09:30:05' });
  await elsewhere.signIn();
  const alerts = '/v1/qan/prov/account/acc-aws-shop/bills/anomaly/subscription/alert-shop/events';
  const { list } = (await elsewhere.call('POST', alerts, { scope: {} })).data;
  // What was sent at 06:31 in London is told by the colleague's clock.
  expect(list[0].alertedAt).toMatch(/ 19:31:00$/);
  await elsewhere.stop();
  expect(mails).toHaveLength(1);
  expect(mails[0]!.to).toEqual(['a@tesvo.example', 'b@tesvo.example', 'c@tesvo.example']);
  const sendings = (await engine.control('GET', '/sendings')) as { topic: string; text: string; outcome: string }[];
  expect(sendings.filter(({ topic }) => topic === 'report')).toMatchObject([
    { outcome: 'sent', text: expect.stringContaining('US$') },
  ]);

  // The computer was off for three weeks: of each report the newest goes out.
  await create({ name: 'Monthly', spec: '0 9 1 * *' });
  const away = { at: '2030-08-15T08:00:00', played: '2030-07-25T18:00:00' };
  for (const _ of 'ab') await engine.control('POST', '/minute', away);
  const subjects = mails.flatMap(({ to, text }) =>
    to.length === 3 ? /Subject: (?:=\?UTF-8\?Q\?)?([a-z]+)/i.exec(text)?.[1] : [],
  );
  expect(subjects.slice(1)).toEqual(['Weekly', 'Monthly']);
});

test('who opens the program once a month gets the report of each month', async () => {
  const id = await addChannel({ type: 'DingTalk', url: robotUrl });
  // What is late comes once, also where it was due twice on its day.
  const monthly = { ...report, spec: '0 8,17 5 * *', payload: ofShop };
  await engine.call('PUT', `${W}/${id}/nf`, { ...monthly, name: 'Rent' });
  await engine.call('PUT', `${W}/${id}/nf`, { ...monthly, name: 'Servers', type: 'resource' });
  const played = async (at: string, since: string) => {
    await engine.control('POST', '/minute', { at, played: since });
    const database = new pg.Client({ host: '127.0.0.1', port: postgres.port, user: 'postgres', database: 'qan_demo' });
    await database.connect();
    const { rows } = await database.query(
      `select due::text from qan.report_turns join qan.records on id = report_id where data ->> 'name' = 'Rent' order by due`,
    );
    await database.end();
    return rows.map(({ due }: { due: string }) => due.slice(0, 7));
  };
  heard.length = 0;
  const months = ['2035-10', '2035-11', '2035-12'];
  for (const _ of 'ab') expect(await played('2036-01-04T09:00:00', '2035-10-04T09:00:00')).toEqual(months);
  // Resources are told as they are now.
  expect(heard.map(({ body }) => body.markdown?.title.slice(0, 4)).filter(Boolean)).toEqual([
    ...Array(3).fill('Rent'),
    'Serv',
  ]);
});

test('the resources of an account are read anew by its schedule, once by all engines, also when the computer was off then', async () => {
  const schedule = (id: string, enabled: boolean) =>
    engine.call('POST', `/v1/qan/prov/account/${id}`, { resourceCronSpec: { enabled, spec: '0 7 * * *' } });
  await schedule('acc-ali-china', true);
  await schedule('acc-aws-shop', false);
  const other = await startDemoEngine(postgres, environment);
  const minutes = [
    { at: '2033-01-02T07:00:05' },
    { at: '2033-01-02T07:01:05' },
    { at: '2033-01-05T09:30:05', played: '2033-01-02T18:00:00' },
  ];
  for (const minute of minutes) {
    await Promise.all([engine, other].map(each => each.control('POST', '/minute', minute)));
  }
  await other.stop();
  type Job = { accountList: { id: string }[] };
  const read = async () => {
    const { data } = await engine.call('POST', '/v1/qan/job', { filters: { jobType: 'SyncResource' } });
    // The sample's own are of several accounts.
    return (data.jobList as Job[]).flatMap(({ accountList: [first, ...more] }) => (more.length > 0 ? [] : [first!.id]));
  };
  expect(await read()).toEqual(['acc-ali-china', 'acc-ali-china']);

  // After a while the list of jobs forgets them.
  const database = new pg.Client({ host: '127.0.0.1', port: postgres.port, user: postgres.user, database: 'qan_demo' });
  await database.connect();
  await database.query(`update qan.records set created_at = created_at - interval '8 days' where kind = 'job'`);
  await database.end();
  await engine.control('POST', '/minute', { at: '2033-01-06T07:00:05' });
  expect(await read()).toEqual(['acc-ali-china']);
});

test('the bills of an account are synced by its schedule, not only when a new day begins', async () => {
  const path = '/v1/qan/prov/account/acc-aws-staging';
  const march = { start: '2026-03', end: '2026-03' };
  await engine.call('POST', `${path}/bills/purge`, { timePeriod: march });
  const isKnown = async () => {
    const query = { granularity: 'monthly', groupBy: 'total', timePeriod: march, includes: { dimensions: [] } };
    const { data } = await engine.call('POST', `${path}/bills`, { ...query, toCurrency: '' });
    return !data.dataPlane.bills[0].noData;
  };
  const known: boolean[] = [];
  for (const enabled of [false, true]) {
    await engine.call('POST', path, { cronSpec: { enabled, spec: '20 * * * *' } });
    for (const time of ['11:19', '11:20']) {
      await engine.control('POST', '/minute', { at: `2034-01-02T${time}:05` });
      known.push(await isKnown());
    }
  }
  expect(known).toEqual([false, false, false, true]);
  const { data } = await engine.call('POST', '/v1/qan/job', { filters: { accountId: 'acc-aws-staging' } });
  expect(data.jobList[0]).toMatchObject({ type: 'SyncBills', invokedRole: 'system' });
});

test('a report that its chat did not take goes out at a later attempt, once', async () => {
  const id = await addChannel({ type: 'DingTalk', url: robotUrl });
  await engine.call('PUT', `${W}/${id}/nf`, { ...report, name: 'Retried', spec: '15 7 * * *', payload: ofShop });
  refused = 'Retried';
  heard.length = 0;
  const minutes = ['07:15', '07:16', '07:17'];
  for (const time of minutes) {
    await engine.control('POST', '/minute', { at: `2031-01-02T${time}:05`, played: '2031-01-02T07:10:00' });
    refused = '';
  }
  expect(heard.map(({ body }) => body.markdown?.title)).toEqual(Array(2).fill('Retried (2026-03, 截至 2026-03-18)'));
});

test('a report that is refused while the program ends goes out after the next start', async () => {
  const id = await addChannel({ type: 'DingTalk', url: robotUrl });
  const one = await startDemoEngine(postgres, environment);
  await one.signIn();
  await one.call('PUT', `${W}/${id}/nf`, { ...report, name: 'Cut off', spec: '45 6 * * *', payload: ofShop });
  refused = 'Cut off';
  heard.length = 0;
  const minute = { at: '2032-01-02T06:45:05' };
  const playing = one.control('POST', '/minute', minute).catch(() => undefined);
  await vi.waitFor(() => expect(heard).toHaveLength(1), 10_000);
  await one.stop();
  await playing;
  refused = '';
  await engine.control('POST', '/minute', minute);
  expect(heard.map(({ body }) => body.markdown?.title)).toEqual(Array(2).fill(expect.stringMatching(/^Cut off/)));
});

test('a mail that misses one of its recipients is not called sent', async () => {
  const id = await addChannel({ type: 'Email', emailProps: { to: 'a@tesvo.example, gone@tesvo.example' } });
  const answer = await engine.call('POST', `${W}/${id}/notify`, { webhookId: id, payload: monthOfShop });
  expect(mails.at(-1)!.to).toEqual(['a@tesvo.example']);
  expect(answer.error?.message).toContain('refused gone@tesvo.example');
});

test('a mail from a server that knows its user by a login has a sender', async () => {
  const server = { useSystemSmpt: false, smtpHost: '127.0.0.1', smtpPort: mailPort, smtpPassword: 'p' };
  const emailProps = { ...server, smtpUsername: String.raw`CITY\reports`, to: 'a@tesvo.example' };
  const id = await addChannel({ type: 'Email', emailProps });
  await engine.call('POST', `${W}/${id}/notify`, { webhookId: id, payload: monthOfShop });
  expect(mails.at(-1)!.text).toMatch(/^From: reports@127\.0\.0\.1$/m);
});

test('what leads away from this machine is kept, and not called sent', async () => {
  const sent = await engine.call('POST', `${W}/channel-costs/nf/nf-4b7e21/send`);
  expect(sent.error?.message).toBe('Nothing was sent: sample data only goes to addresses on this machine');
  const sendings = (await engine.control('GET', '/sendings')) as { channel_id: string; outcome: string }[];
  expect(sendings.find(sending => sending.channel_id === 'channel-costs')?.outcome).toBe('kept');
});

test('a budget tells its channel once when a threshold is reached, and keeps its months as they were written', async () => {
  const name = 'Budget robot';
  await engine.call('PUT', W, {
    type: 'Slack',
    language: 'en',
    name,
    desc: '',
    url: robotUrl,
    secret: '',
    emailProps: {},
  });
  const { webhookList } = (await engine.call('GET', W)).data;
  const channel = webhookList.find((each: { name: string }) => each.name === name).id;
  const period = {
    id: 'temp-1',
    startDate: '2026-03-01T00:00:00+09:00',
    endDate: '2026-03-31T00:00:00+09:00',
    amount: 1000,
    currency: 'USD',
  };
  const attributes = { dimensions: [{ key: 'region', values: ['eu-central-1'] }] };
  const target = { targetId: 'acc-aws-shop', targetType: 'account', attributes };
  const { budget } = (
    await engine.call('POST', '/v1/qan/budgets', { name: 'Shop', ...target, budgetPeriods: [period] })
  ).data;
  expect(budget.budgetPeriods[0].startDate).toBe(period.startDate);
  expect(budget.budgetPeriods[0].id).not.toBe('temp-1');
  const bill = await engine.call('POST', '/v1/qan/prov/account/acc-aws-shop/bills', {
    granularity: 'monthly',
    groupBy: 'total',
    timePeriod: { start: '2026-03', end: '2026-03' },
    includes: attributes,
    toCurrency: 'USD',
  });
  expect(budget.currentPeriodSpending).toBe(bill.data.dataPlane.bills[0].payment.curr.total);
  expect(budget.currentPeriodSpending).toBeGreaterThan(1000);

  robotAnswer = 'ok';
  const before = heard.length;
  const rules = `/v1/qan/budgets/${budget.id}/alert-rules`;
  const rule = { thresholdPercentage: 99_999, webhookId: channel, webhookType: 'Slack', isEnabled: true };
  await engine.call('POST', rules, rule);
  const [{ id, lastAlertedAt }] = (await engine.call('GET', rules)).data.alertRules;
  expect([lastAlertedAt, heard.length]).toEqual(['', before]);
  await engine.call('PUT', `${rules}/${id}`, { ...rule, thresholdPercentage: 80 });
  await engine.call('PUT', `${rules}/${id}`, { ...rule, thresholdPercentage: 80 });
  expect(heard.length).toBe(before + 1);
  expect((await engine.call('GET', rules)).data.alertRules[0].lastAlertedAt).toMatch(/^20/);
  // Somebody else is to hear of it from now on.
  const another = await addChannel({ type: 'Slack', url: robotUrl, language: 'de' });
  await engine.call('PUT', `${rules}/${id}`, { ...rule, thresholdPercentage: 80, webhookId: another });
  expect(heard.splice(before + 1)).toMatchObject([
    {
      body: {
        text: expect.stringMatching(/: [\d.]+,\d\d\s% verbraucht\*\n- Ausgegeben: [\d.]+,\d\d\s\$\n.*\n.*: 80\s%$/),
      },
    },
  ]);

  // What was said of another amount says nothing of this one.
  const [month] = budget.budgetPeriods;
  const less = { name: 'Shop', ...target, budgetPeriods: [{ ...month, amount: month.amount * 0.9 }] };
  await Promise.all(Array.from('ab', () => engine.call('PUT', `/v1/qan/budgets/${budget.id}`, less)));
  expect(heard.slice(before).map(({ body }) => JSON.stringify(body))).toHaveLength(2);

  // Of an account that is gone nobody knows what it costs, and silence would look like thrift.
  const gone = { name: 'Shop', ...target, targetId: 'acc-closed', budgetPeriods: budget.budgetPeriods };
  await engine.call('PUT', `${rules}/${id}`, rule);
  for (const _ of 'ab') await engine.call('PUT', `/v1/qan/budgets/${budget.id}`, gone);
  expect((await engine.call('GET', `/v1/qan/budgets/${budget.id}`)).data.budget.currentPeriodSpending).toBeNull();
  expect(heard.slice(before + 2).map(({ body }) => body.text)).toEqual([expect.stringContaining('spending unknown')]);
});

test("an organisation's budget names what no cost centre bears, a cost centre's doesn't", async () => {
  robotAnswer = 'ok';
  const webhookId = await addChannel({ type: 'Slack', url: robotUrl });
  const [domainId, rulesetId] = ['org-larkfield', 'rules-org-larkfield'];
  const progress = await engine.call(
    'GET',
    `/v1/qan/domain/${domainId}/ruleset/${rulesetId}/accounts/progress?month=2026-03`,
  );
  type Part = { total: number; assigned: number };
  const left = progress.data.list.reduce((sum: number, { total, assigned }: Part) => sum + total - assigned, 0);
  expect(left).toBeGreaterThan(1);
  heard.length = 0;
  for (const targetId of ['', 'unit-data']) {
    const target = { targetId, targetType: 'unit', attributes: { domainId, rulesetId } };
    const march = { id: '', startDate: '2026-03-01', endDate: '2026-03-31', amount: 1, currency: 'USD' };
    const made = { name: 'Group', ...target, budgetPeriods: [march] };
    const { budget } = (await engine.call('POST', '/v1/qan/budgets', made)).data;
    const rule = { thresholdPercentage: 80, webhookId, webhookType: 'Slack', isEnabled: true };
    await engine.call('POST', `/v1/qan/budgets/${budget.id}/alert-rules`, rule);
  }
  const named = heard.map(({ body }) => /Not included: Unassigned \(\$([\d,.]+)\)/.exec(body.text)?.[1]);
  expect(named).toEqual([expect.any(String), undefined]);
  // Each account is told in whole cents.
  expect(Number(named[0]!.replaceAll(',', ''))).toBeCloseTo(left, 1);
});

test('a group names what the organisations that are mounted there leave over, of an account that two of them divide once', async () => {
  const ask = async (method: string, path: string, body?: object) =>
    (await engine.call(method, `/v1/qan/domain${path}`, body)).data;
  const [group, dairy, farm] = await Promise.all(
    ['Group', 'Dairy', 'Farm'].map(async name => {
      const { id } = (await ask('PUT', '', { name, desc: '' })).domain;
      return { id, ruleset: `/${id}/ruleset/${(await ask('GET', `/${id}/ruleset`)).list[0].id}` };
    }),
  );
  for (const { id, ruleset } of [dairy!, farm!]) {
    await ask('PUT', `/${id}/unit`, { name: 'IT' });
    const [unit] = (await ask('GET', `/${id}/unit`)).tree.children;
    const account = { accountId: 'acc-linode-status', rbacAccessId: '' };
    await ask('POST', `${ruleset}/account/bind`, { ...account, bind: true });
    const units = [{ unitId: unit.id, coverage: 0.25 }];
    await ask('POST', `${ruleset}/combos/set`, { ...account, month: '', all: true, units });
    await ask('POST', `/${group!.id}/mount`, { domainIdRemote: id });
  }
  const timePeriod = { start: '2026-02', end: '2026-02' };
  const payload = { topic: 'UBill', domainId: group!.id, granularity: 'monthly', timePeriod, toCurrency: 'USD' };
  await engine.call('POST', `${W}/channel-platform/notify`, { payload });
  const { text } = ((await engine.control('GET', '/sendings')) as { text: string }[]).at(-1)!;
  const [, borne, left] = /^Group: (\S+)\n[^]*Unassigned \((\S+)\)$/.exec(text)!;
  expect(left).toBe(borne);
});

test('a month that a group had locked before it mounted an organisation names none of the costs there as left over', async () => {
  const ask = async (method: string, path: string, body?: object) =>
    (await engine.call(method, `/v1/qan/domain${path}`, body)).data;
  const [group, dairy] = await Promise.all(
    ['acc-linode-status', 'acc-agora-live'].map(async accountId => {
      const { id } = (await ask('PUT', '', { name: accountId, desc: '' })).domain;
      const ruleset = `/${id}/ruleset/${(await ask('GET', `/${id}/ruleset`)).list[0].id}`;
      await ask('PUT', `/${id}/unit`, { name: 'IT' });
      const [unit] = (await ask('GET', `/${id}/unit`)).tree.children;
      const account = { accountId, rbacAccessId: '' };
      await ask('POST', `${ruleset}/account/bind`, { ...account, bind: true });
      const units = [{ unitId: unit.id, coverage: 1 }];
      await ask('POST', `${ruleset}/combos/set`, { ...account, month: '', all: true, units });
      return { id, ruleset };
    }),
  );
  await ask('POST', `${group!.ruleset}/months/lock`, { month: '2026-02', lock: true });
  await ask('POST', `/${group!.id}/mount`, { domainIdRemote: dairy!.id });
  const timePeriod = { start: '2026-02', end: '2026-02' };
  const payload = { topic: 'UBill', domainId: group!.id, granularity: 'monthly', timePeriod, toCurrency: 'USD' };
  await engine.call('POST', `${W}/channel-platform/notify`, { payload });
  const { text } = ((await engine.control('GET', '/sendings')) as { text: string }[]).at(-1)!;
  expect(text).toMatch(/: \$[1-9]/);
  expect(text).not.toContain('Unassigned');
});

test('that an organisation has no anomalies is said with the costs that no cost centre bears', async () => {
  robotAnswer = 'ok';
  const webhookId = await addChannel({ type: 'Slack', url: robotUrl });
  const { domain } = (await engine.call('PUT', '/v1/qan/domain', { name: 'Campaigns', desc: '' })).data;
  const organisation = `/v1/qan/domain/${domain.id}`;
  const rulesetId = (await engine.call('GET', `${organisation}/ruleset`)).data.list[0].id;
  const account = { accountId: 'acc-aws-shop', rbacAccessId: '', bind: true };
  await engine.call('POST', `${organisation}/ruleset/${rulesetId}/account/bind`, account);
  const subscriptions = `${organisation}/bills/anomaly/subscription`;
  const subscription = { title: '', unitId: '', rulesetId, billType: 'payment', toCurrency: 'USD', webhookId };
  await engine.call('POST', `${subscriptions}/create`, subscription);
  const [{ id }] = (await engine.call('POST', subscriptions, { unitId: '', rulesetId })).data.list;
  heard.length = 0;
  expect((await engine.call('POST', `${subscriptions}/${id}/notify`, {})).code).toBe(0);
  expect(heard.map(({ body }) => body.text)).toEqual([
    expect.stringMatching(/Campaigns\*\n2026-03-01 – .*\nNot included: Unassigned \(\$[\d,.]{8,}\)$/),
  ]);
});

test("a cost centre's report holds its own costs", async () => {
  const sent = async () => {
    await engine.call('POST', `${W}/channel-platform/nf/nf-63d9f4/send`);
    return ((await engine.control('GET', '/sendings')) as { text: string }[]).at(-1)!.text;
  };
  expect(await sent()).toMatch(/^Checkout: \$[\d,]+/);
  // Once another one has its name, it is told apart by its path.
  await engine.call('PUT', '/v1/qan/domain/org-larkfield/unit', { name: 'Checkout' });
  expect(await sent()).toMatch(/^Web shop\/Checkout: \$[\d,]+/);

  // Nothing is known of a month to come.
  const payload = { topic: 'UBill', domainId: 'org-larkfield', granularity: 'monthly', toCurrency: 'USD' };
  const timePeriod = { start: '2026-05', end: '2026-05' };
  await engine.call('POST', `${W}/channel-platform/notify`, { payload: { ...payload, timePeriod } });
  expect(((await engine.control('GET', '/sendings')) as { text: string }[]).at(-1)!.text).toBe('Larkfield Group: —');
});

test('what comes once a month tells of the month that is over, anything else of the running one', async () => {
  const costs = `${W}/channel-costs/nf`;
  const make = async (name: string, spec: string): Promise<string> => {
    await engine.call('PUT', costs, { ...report, name, spec, payload: ofShop });
    return (await engine.call('GET', costs)).data.notificationList.at(-1).id;
  };
  const twice = await make('Twice a month', '0 9 1,16 * *');
  const quarterly = await make('Each quarter', '0 9 5 1,4,7,10 *');
  await engine.call('POST', `${W}/channel-china/nf/nf-1f52aa/send`);
  for (const id of ['nf-90c3d8', twice, quarterly]) await engine.call('POST', `${costs}/${id}/send`);
  const sendings = (await engine.control('GET', '/sendings')) as { subject: string; title: string }[];
  const titleOf = (id: string) => sendings.find(({ subject }) => subject === id)?.title;
  expect(['nf-1f52aa', 'nf-90c3d8', twice, quarterly].map(titleOf)).toEqual([
    '云原野 月报 (2026-02)',
    'Web shop by service (2026-03, as of 2026-03-18)',
    'Twice a month (2026-03, 截至 2026-03-18)',
    'Each quarter (2026-02)',
  ]);
});

test('new charges tell who subscribes of the days that they show to be unusual, each once', async () => {
  robotAnswer = '{"errcode":0}';
  const webhookId = await addChannel({ type: 'DingTalk', url: robotUrl });
  const subscription = { title: '', groupBy: 'service', billType: 'payment', webhookId, includes: { dimensions: [] } };
  const credential = { awsAccountId: '730144962805', token: 'secret' };
  const added = { name: 'Resold', type: 'ECloudValley', credential };
  const { account: resold } = (await engine.call('PUT', '/v1/qan/prov/account', added)).data;
  const upload = (month: string, costs: number[]) => {
    const head = 'lineItem/UsageAccountId,bill/BillingPeriodStartDate,lineItem/UsageStartDate,lineItem/UnblendedCost';
    const lines = costs.map(
      (cost, index) => `730144962805,${month}-01,${month}-${String(index + 1).padStart(2, '0')},${cost}`,
    );
    const form = [
      '--x',
      'Content-Disposition: form-data; name="file"; filename="cur.csv"',
      '',
      head,
      ...lines,
      '--x--',
      '',
    ];
    return engine.call('POST', `/v1/qan/prov/account/${resold.id}/raw/file`, Buffer.from(form.join('\r\n')));
  };
  const subscribe = (accountId: string, checkAllGroups: boolean) =>
    engine.call('POST', `/v1/qan/prov/account/${accountId}/bills/anomaly/subscription`, {
      ...subscription,
      checkAllGroups,
    });
  await subscribe('acc-ali-china', true);
  await upload('2026-02', Array<number>(28).fill(40));
  await subscribe(resold.id, false);
  await subscribe('acc-aws-staging', true);
  const database = new pg.Client({ host: '127.0.0.1', port: postgres.port, user: postgres.user, database: 'qan_demo' });
  await database.connect();
  // Its provider bills two days late.
  await database.query(`update qan.records set data = data || '{"lag": 2}' where id = 'acc-ali-china'`);
  const told = () => heard.map(({ body: { markdown } }) => [markdown.title, ...markdown.text.match(/2026-\d\d-\d\d/g)]);
  const toldOn = async (today: string, until: string, count: number) => {
    heard.length = 0;
    const later = await startDemoEngine(postgres, { ...environment, TESVO_DEMO_TODAY: today });
    // The last one is looked at after the others.
    await vi.waitFor(async () => {
      const { rows } = await database.query(`
        select data ->> 'toldUntil' as until from qan.records
        where kind = 'alertSubscription' and data ->> 'scope' = 'acc-aws-staging'`);
      expect(rows).toEqual([{ until }]);
      expect(heard).toHaveLength(count);
    }, 15_000);
    await later.stop();
    return told();
  };
  // Credits pay for all of that day.
  await engine.call('PUT', '/v1/qan/prov/account/acc-aws-staging/discount', {
    type: 'PercentageStdType',
    enabled: true,
    duration: { start: '2026-03-18', end: '2026-03-18' },
    detail: { discount: 1e-9 },
  });
  const staging = 'Anomalies of invoiced costs: Larkfield Shop staging';
  const ofStaging = [staging, '2026-03-18'];
  const ofItsGroup = [`${staging} · Amazon EC2`, '2026-03-18'];
  // What isn't taken comes again at the next attempt, without what was.
  refused = 'staging · ';
  expect(await toldOn('2026-03-19', '2026-03-17', 2)).toEqual([ofStaging, ofItsGroup]);
  refused = '';
  expect(await toldOn('2026-03-19', '2026-03-18', 1)).toEqual([ofItsGroup]);
  const ofGroup = ['Cost anomalies: 云原野电商 · Short Message Service', '2026-03-19'];
  // The computer was off for the holidays.
  expect(await toldOn('2026-03-29', '2026-03-28', 1)).toEqual([ofGroup]);

  // The report of this month tells of days that are long gone.
  heard.length = 0;
  expect((await upload('2026-03', [40, 400, ...Array<number>(15).fill(40)])).code).toBe(0);
  await vi.waitFor(() => expect(told()).toEqual([['Cost anomalies: Resold', '2026-03-02']]), 15_000);
  await database.end();

  // Who asks before a month has its first bills hears of the one that is over.
  const unbilled = await startDemoEngine(postgres, { ...environment, TESVO_DEMO_TODAY: '2026-04-02' });
  await unbilled.signIn();
  const path = '/v1/qan/prov/account/acc-ali-china/bills/anomaly/subscription';
  const [made] = (await unbilled.call('GET', path)).data.list;
  await unbilled.call('POST', `${path}/${made.id}/notify`, {});
  await unbilled.stop();
  expect(heard.map(({ body }) => body.markdown?.text)).toContainEqual(expect.stringContaining('- 2026-03-19'));
});

test('a bill that comes when its month is over still tells that the budget was used up, once', async () => {
  robotAnswer = 'ok';
  const webhookId = await addChannel({ type: 'Slack', url: robotUrl });
  const month = (last: string, amount: number) => ({
    id: 'temp-1',
    startDate: `${last.slice(0, 7)}-01T00:00:00+00:00`,
    endDate: `${last}T00:00:00+00:00`,
    createdAt: '2026-02-01T08:00:00.000Z',
    amount,
    currency: 'EUR',
  });
  const target = { targetId: 'acc-manual-colo', targetType: 'account', attributes: {} };
  const budgetPeriods = [month('2026-03-31', 600), month('2026-04-30', 100_000)];
  const { budget } = (await engine.call('POST', '/v1/qan/budgets', { name: 'Racks', ...target, budgetPeriods })).data;
  const enter = (on: TestEngine, amount: number) =>
    on.call('POST', '/v1/qan/prov/account/acc-manual-colo/raw', { billList: [{ month: '2026-03', amount }] });
  await enter(engine, 500);
  const rule = { webhookId, webhookType: 'Slack', isEnabled: true };
  const rules = `/v1/qan/budgets/${budget.id}/alert-rules`;
  for (const thresholdPercentage of [80, 93, 2000]) await engine.call('POST', rules, { ...rule, thresholdPercentage });
  const told = (name = 'Racks') =>
    heard.flatMap(({ body }) => (body.text?.includes(name) ? [body.text.split('\n')[0]] : []));
  const shop = { name: 'Shop freeze', ...target, targetId: 'acc-aws-shop' };
  const frozen = [month('2026-03-31', 1), month('2026-04-30', 1)];
  const freeze = (await engine.call('POST', '/v1/qan/budgets', { ...shop, budgetPeriods: frozen })).data.budget;
  await engine.call('POST', `/v1/qan/budgets/${freeze.id}/alert-rules`, { ...rule, thresholdPercentage: 80 });
  expect(told('freeze')).toEqual([expect.stringContaining('(2026-03)')]);
  // Nothing follows this one's only month.
  const pilot = { ...shop, name: 'Pilot', budgetPeriods: [month('2026-03-31', 1e9)] };
  const { id: pilotId } = (await engine.call('POST', '/v1/qan/budgets', pilot)).data.budget;
  for (const thresholdPercentage of [80, 100]) {
    await engine.call('POST', `/v1/qan/budgets/${pilotId}/alert-rules`, { ...rule, thresholdPercentage });
  }
  // It was raised since; what was said of the old amount says nothing of this one.
  const [march, next] = budget.budgetPeriods;
  const raised = { name: 'Racks', ...target, budgetPeriods: [{ ...march, amount: 1000 }, next] };
  await engine.call('PUT', `/v1/qan/budgets/${budget.id}`, raised);
  expect(told()).toEqual(['*Budget Racks (2026-03): 83.33% used*']);
  heard.length = 0;

  const april = await startDemoEngine(postgres, { ...environment, TESVO_DEMO_TODAY: '2026-04-02' });
  await april.signIn();
  // Of a month that is over only those are told who were to hear of it then.
  await april.call('POST', rules, { ...rule, thresholdPercentage: 40 });
  const alerts = [90, 95].map(share => `*Budget Racks (2026-03): ${share}.00% used*`);
  for (const [index, amount] of [900, 950].entries()) {
    await enter(april, amount);
    await vi.waitFor(() => expect(told()).toEqual(alerts.slice(0, index + 1)), 15_000);
    // A new colleague takes over both: the first has been told, the other is still to come.
    if (index > 0) continue;
    const successor = await addChannel({ type: 'Slack', url: robotUrl });
    for (const { id, thresholdPercentage } of (await april.call('GET', rules)).data.alertRules.slice(0, 2)) {
      await april.call('PUT', `${rules}/${id}`, { ...rule, thresholdPercentage, webhookId: successor });
    }
  }
  // Nor does a wrong bill keep them from hearing of the right one.
  await enter(april, 100);
  await vi.waitFor(async () => {
    const { alertRules } = (await april.call('GET', rules)).data;
    expect(alertRules[0].alertedPeriod).toBe(march.id);
  }, 15_000);
  await enter(april, 850);
  alerts.push('*Budget Racks (2026-03): 85.00% used*');
  await vi.waitFor(() => expect(told()).toEqual(alerts), 15_000);
  expect(told('Pilot')).toEqual(['*Budget Pilot: no amount for 2026-04*']);
  // Of another target nobody was to hear in March.
  await april.call('PUT', `/v1/qan/budgets/${budget.id}`, { ...raised, targetId: 'acc-aws-shop' });
  expect(told()).toEqual(alerts);
  // Who has heard of April doesn't hear of March again because April's limit is taken back.
  const change = (budgetPeriods: object[]) =>
    april.call('PUT', `/v1/qan/budgets/${freeze.id}`, { ...shop, budgetPeriods });
  await change(freeze.budgetPeriods);
  await change(freeze.budgetPeriods.slice(0, 1));
  // That April has no limit any more may be told by now.
  expect(told('freeze (')).toEqual([expect.stringContaining('(2026-04)')]);
  await april.stop();
});

test('an account that joins when a month is over uses up no budget that its organisation had for that', async () => {
  robotAnswer = 'ok';
  const webhookId = await addChannel({ type: 'Slack', url: robotUrl });
  const { domain } = (await engine.call('PUT', '/v1/qan/domain', { name: 'Planetariums', desc: '' })).data;
  await engine.call('PUT', `/v1/qan/domain/${domain.id}/unit`, { name: 'Shows' });
  const [unit] = (await engine.call('GET', `/v1/qan/domain/${domain.id}/unit`)).data.tree.children;
  const [{ id: rulesetId }] = (await engine.call('GET', `/v1/qan/domain/${domain.id}/ruleset`)).data.list;
  const join = async (on: TestEngine, accountId: string) => {
    const ruleset = `/v1/qan/domain/${domain.id}/ruleset/${rulesetId}`;
    await on.call('POST', `${ruleset}/account/bind`, { accountId, bind: true });
    await on.call('POST', `${ruleset}/combos/set`, { accountId, all: true, units: [{ unitId: unit.id, coverage: 1 }] });
  };
  const enter = (on: TestEngine, amount: number) =>
    on.call('POST', '/v1/qan/prov/account/acc-manual-colo/raw', { billList: [{ month: '2026-03', amount }] });
  await enter(engine, 500);
  await join(engine, 'acc-manual-colo');
  const bounds = { startDate: '2026-03-01', endDate: '2026-03-31', createdAt: '2026-03-01' };
  const budgetPeriods = [{ ...bounds, id: 'temp-1', amount: 1000, currency: 'EUR' }];
  // The second one tells when the first has been looked at.
  for (const [name, thresholdPercentage, target] of [
    ['Group', 80, { targetId: domain.id, targetType: 'unit', attributes: { domainId: domain.id, rulesetId } }],
    ['Racks alone', 60, { targetId: 'acc-manual-colo', targetType: 'account', attributes: {} }],
  ] as const) {
    const { budget } = (await engine.call('POST', '/v1/qan/budgets', { name, ...target, budgetPeriods })).data;
    const rule = { thresholdPercentage, webhookId, webhookType: 'Slack', isEnabled: true };
    await engine.call('POST', `/v1/qan/budgets/${budget.id}/alert-rules`, rule);
  }
  const told = () => heard.flatMap(({ body }) => /Budget (Group|Racks alone) \(2026-03\)/.exec(body.text)?.[1] ?? []);

  const april = await startDemoEngine(postgres, { ...environment, TESVO_DEMO_TODAY: '2026-04-02' });
  await april.signIn();
  const credential = { accessKey: 'AKIA', secretKey: 'secret' };
  const branch = { name: 'Branch', type: 'AWS', location: 'global', defaultGroupBy: 'service', credential, ext: {} };
  const { account } = (await april.call('PUT', '/v1/qan/prov/account', branch)).data;
  await join(april, account.id);
  // Nor does one that had been connected long before.
  await join(april, 'acc-aws-staging');
  await enter(april, 600);
  await vi.waitFor(() => expect(told()).toEqual(['Racks alone']), 15_000);
  // A late bill of another account still does.
  await enter(april, 900);
  await vi.waitFor(() => expect(told()).toEqual(['Racks alone', 'Group']), 15_000);
  await april.call('DELETE', `/v1/qan/prov/account/${account.id}`);
  await april.stop();
});

test('a threshold that only a wrong bill had reached is told once more when it really is', async () => {
  robotAnswer = 'ok';
  const webhookId = await addChannel({ type: 'Slack', url: robotUrl });
  const { account } = (await engine.call('PUT', '/v1/qan/prov/account', { name: 'Office', type: 'Custom' })).data;
  const march = { id: 'temp-1', startDate: '2026-03-01', endDate: '2026-03-31', amount: 1000, currency: 'USD' };
  const target = { targetId: account.id, targetType: 'account', attributes: {} };
  const { budget } = (await engine.call('POST', '/v1/qan/budgets', { name: 'Rent', ...target, budgetPeriods: [march] }))
    .data;
  const rules = `/v1/qan/budgets/${budget.id}/alert-rules`;
  await engine.call('POST', rules, { thresholdPercentage: 80, webhookId, webhookType: 'Slack', isEnabled: true });
  const told = () => heard.flatMap(({ body }) => /Budget Rent .*: ([\d.]+%)/.exec(body.text)?.[1] ?? []);
  const enter = async (amount: number, isKnown: () => unknown) => {
    const billList = [{ month: '2026-03', amount }];
    await engine.call('POST', `/v1/qan/prov/account/${account.id}/raw`, { billList });
    await vi.waitFor(isKnown, 15_000);
  };
  await enter(9000, () => expect(told()).toEqual(['900.00%']));
  await enter(90, async () =>
    expect((await engine.call('GET', rules)).data.alertRules[0].alertedPeriod).toBe(budget.budgetPeriods[0].id),
  );
  await enter(950, () => expect(told()).toEqual(['900.00%', '95.00%']));
});

test('messages and files name the days that their total lacks since an account is no longer synced', async () => {
  for (const id of ['acc-gcp-data', 'acc-aws-staging']) {
    await engine.call('POST', `/v1/qan/prov/account/${id}`, { cronSpec: { enabled: false } });
  }
  // Who keeps the bills of a closed account locks it.
  await engine.call('POST', '/v1/qan/prov/account/acc-agora-live/lock');
  const database = new pg.Client({ host: '127.0.0.1', port: postgres.port, user: postgres.user, database: 'qan_demo' });
  await database.connect();
  // One of them was closed, so that nothing of it is missing.
  await database.query(`
    update qan.items set last_day = '2026-03-01'
    where account = (select number from qan.records where id = 'acc-aws-staging')`);
  await database.end();
  const later = await startDemoEngine(postgres, { ...environment, TESVO_DEMO_TODAY: '2026-05-03' });
  await later.signIn();
  const textOf = async (payload: { topic: string; accountId?: string; domainId?: string; timePeriod?: object }) => {
    const spring = { granularity: 'monthly', timePeriod: { start: '2026-03', end: '2026-04' }, toCurrency: 'USD' };
    await later.call('POST', `${W}/channel-platform/notify`, { payload: { ...spring, ...payload } });
    // The new day's budget alerts go out meanwhile.
    const sendings = (await later.control('GET', '/sendings')) as { topic: string; text: string }[];
    return sendings.findLast(({ topic }) => topic === payload.topic)!.text;
  };
  const missing = /\nNot included: Data platform .*\(2026-\d\d-\d\d – 2026-04-30\)$/;
  // What no cost centre bears is in no organisation's total.
  const missingFromOrganisation = /\nNot included: Unassigned \(\$[\d,]+\.\d\d\), Data platform .* – 2026-04-30\)$/;
  const told = await textOf({ topic: 'ABill', accountId: 'acc-gcp-data' });
  expect(told).toMatch(missing);
  expect(await textOf({ topic: 'UBill', domainId: 'org-larkfield' })).toMatch(missingFromOrganisation);
  expect(await textOf({ topic: 'ABill', accountId: 'acc-aws-shop' })).not.toContain('Not included');
  // Of the running month it has nothing at all, which the total of all lacks, too.
  const may = { timePeriod: { start: '2026-05', end: '2026-05' } };
  const ofAll = await textOf({ topic: 'PBill', ...may });
  expect(ofAll).toMatch(/\nData platform .*: —\n[^]*\nNot included: .*Data platform .*\(2026-05-01 – 2026-05-03\)/);
  expect(await textOf({ topic: 'ABill', accountId: 'acc-gcp-data', ...may })).toMatch(/^Data platform .*: —$/);
  const sheetOf = async (month: string, method: string, path: string) => {
    const file = await later.call(method, `/v1/qan/prov/${path}`, method === 'POST' ? { month } : undefined);
    return utils.sheet_to_csv(read(file.bytes).Sheets[month]!);
  };
  const sheet = await sheetOf('2026-04', 'POST', 'bill/excel');
  expect(sheet).toMatch(/\n"?Not included: .*Data platform/);
  expect(sheet).not.toMatch(/Not included: .*staging/);
  const [cut = ''] = /(?<=\()2026-\d\d/.exec(told) ?? [];
  const usageOf = (id: string) => sheetOf(cut, 'GET', `account/${id}/usage/excel?month=${cut}`);
  expect(await usageOf('acc-gcp-data')).toMatch(/\n"?Not included: Data platform/);
  expect(await usageOf('acc-aws-staging')).not.toContain('Not included');
  await later.stop();

  // After two whole months nobody waits for them any more.
  const muchLater = await startDemoEngine(postgres, { ...environment, TESVO_DEMO_TODAY: '2026-07-03' });
  await muchLater.signIn();
  const expected = async (id: string) => {
    const query = { granularity: 'monthly', groupBy: 'total', toCurrency: '', includes: { dimensions: [] } };
    const timePeriod = { start: '2026-07', end: '2026-07' };
    const { data } = await muchLater.call('POST', `/v1/qan/prov/account/${id}/bills`, { ...query, timePeriod });
    return data.dataPlane.bills[0]?.payment.est?.total ?? 0;
  };
  expect(await expected('acc-gcp-data')).toBe(0);
  expect(await expected('acc-agora-live')).toBe(0);
  expect(await expected('acc-aws-shop')).toBeGreaterThan(0);
  await muchLater.stop();
});

test('messages name the months of which their total has no part, since an account bills whole ones alone', async () => {
  const rules = '/v1/qan/domain/org-larkfield/ruleset/rules-org-larkfield';
  const account = { accountId: 'acc-manual-colo' };
  await engine.call('POST', `${rules}/account/bind`, { ...account, bind: true });
  const units = [{ unitId: 'unit-corporate', coverage: 1 }];
  // January has a split of its own.
  for (const month of ['', '2026-01']) {
    await engine.call('POST', `${rules}/combos/set`, { ...account, month, all: true, units });
  }
  const lacking = async (topic: string, start: string, end: string) => {
    const payload = { topic, granularity: 'daily', timePeriod: { start, end }, toCurrency: 'USD' };
    const path = `${W}/channel-platform/notify`;
    await engine.call('POST', path, { payload: { ...payload, domainId: 'org-larkfield' } });
    const sendings = (await engine.control('GET', '/sendings')) as { topic: string; text: string }[];
    const { text } = sendings.findLast(sending => sending.topic === topic)!;
    return [...text.matchAll(/Rotterdam data centre \((.*?)\)/g)].map(([, time]) => time);
  };
  expect(await lacking('PBillHistory', '2026-01-26', '2026-03-01')).toEqual(['2026-01', '2026-03']);
  expect(await lacking('UBillHistory', '2026-01-26', '2026-03-01')).toEqual(['2026-01', '2026-03']);
  expect(await lacking('UBillHistory', '2026-03-02', '2026-03-08')).toEqual(['2026-03']);
  expect(await lacking('UBillHistory', '2026-01-01', '2026-02-28')).toEqual([]);
});

test('a budget tells once that bills are overdue, and of a threshold when they have come', async () => {
  robotAnswer = 'ok';
  const webhookId = await addChannel({ type: 'Slack', url: robotUrl });
  const on = async (today: string, check: (later: TestEngine) => Promise<void>) => {
    const later = await startDemoEngine(postgres, { ...environment, TESVO_DEMO_TODAY: today });
    await later.signIn();
    await check(later);
    await later.stop();
  };
  const sync = (later: TestEngine) => later.call('POST', '/v1/qan/job/sync-bills', { accountIds: ['acc-gcp-data'] });
  const june = { id: '', startDate: '2026-06-01', endDate: '2026-06-30', amount: 1_000_000, currency: 'USD' };
  const target = { name: 'Data', targetId: 'acc-gcp-data', targetType: 'account', attributes: {} };
  const rule = { webhookId, webhookType: 'Slack', isEnabled: true };
  let path = '';
  let [limited, usedUp] = [{}, {}];
  await on('2026-06-18', async later => {
    await later.call('POST', '/v1/qan/prov/account/acc-gcp-data', { cronSpec: { enabled: false } });
    await sync(later);
    const { budget } = (await later.call('POST', '/v1/qan/budgets', { ...target, budgetPeriods: [june] })).data;
    path = `/v1/qan/budgets/${budget.id}`;
    for (const thresholdPercentage of [100, 5000]) {
      await later.call('POST', `${path}/alert-rules`, { ...rule, thresholdPercentage });
    }
    const withLimit = (part: number) => ({
      ...target,
      budgetPeriods: [{ ...june, amount: budget.currentPeriodSpending * part }],
    });
    [limited, usedUp] = [withLimit(1.1), withLimit(0.9)];
  });
  const told = () => heard.flatMap(({ body }) => (body.text?.includes('Budget Data (2026-06):') ? [body.text] : []));
  await on('2026-06-25', async later => {
    await later.call('PUT', path, limited);
    expect(told()).toEqual([]);
  });
  await on('2026-06-26', async later => {
    for (const _ of 'ab') await later.call('PUT', path, limited);
    // The check of the new day may be the one that tells, and the answer doesn't wait for that.
    const lacks = /bills are missing\*\n- Spent: \$[\d,.]+\n- Not included: Data platform.*\(2026-06-19 – 2026-06-26\)/;
    await vi.waitFor(() => expect(told()).toEqual([expect.stringMatching(lacks)]), 15_000);
    // The next threshold doesn't tell it again once the first one is reached.
    await later.call('PUT', path, usedUp);
    await later.call('POST', `${path}/alert-rules`, { ...rule, thresholdPercentage: 6000 });
    const reached = /% used\*\n.*\n- Not included: Data platform/;
    await vi.waitFor(() => expect(told().slice(1)).toEqual([expect.stringMatching(reached)]), 15_000);
    await later.call('PUT', path, limited);
    await sync(later);
    await vi.waitFor(() => expect(told()[2]).toMatch(/: 1\d\d\.\d\d% used/), 15_000);
  });
});

test('a budget tells once of each account whose bills stop within a period', async () => {
  robotAnswer = 'ok';
  const webhookId = await addChannel({ type: 'Slack', url: robotUrl });
  const database = new pg.Client({ host: '127.0.0.1', port: postgres.port, user: postgres.user, database: 'qan_demo' });
  await database.connect();
  const stop = (id: string) =>
    database.query(`update qan.records set data = data || '{"lag": 10}' where kind = 'account' and id = $1`, [id]);
  const budget = {
    name: 'Company',
    targetId: 'org-larkfield',
    targetType: 'unit',
    attributes: { domainId: 'org-larkfield', rulesetId: 'rules-org-larkfield' },
    budgetPeriods: [{ id: 'p', startDate: '2026-03-01', endDate: '2026-03-31', amount: 1e9, currency: 'USD' }],
  };
  const { id } = (await engine.call('POST', '/v1/qan/budgets', budget)).data.budget;
  const told = () => heard.flatMap(({ body }) => (body.text?.includes('Budget Company') ? [body.text] : []));
  await stop('acc-gcp-data');
  const rule = { webhookId, webhookType: 'Slack', isEnabled: true, thresholdPercentage: 100 };
  await engine.call('POST', `/v1/qan/budgets/${id}/alert-rules`, rule);
  expect(told()).toEqual([expect.stringMatching(/Not included: (?!.*Larkfield Shop).*Data platform/)]);
  await stop('acc-aws-shop');
  for (const _ of 'ab') await engine.call('PUT', `/v1/qan/budgets/${id}`, budget);
  expect(told().slice(1)).toEqual([expect.stringMatching(/Not included: .*Larkfield Shop/)]);
  await database.end();
});

test("who subscribes to anomalies is told once that an account's bills have stopped, and again when they stop anew", async () => {
  robotAnswer = 'ok';
  const webhookId = await addChannel({ type: 'Slack', url: robotUrl });
  const database = new pg.Client({ host: '127.0.0.1', port: postgres.port, user: postgres.user, database: 'qan_demo' });
  await database.connect();
  const scope = { unitId: 'org-larkfield', rulesetId: 'rules-org-larkfield' };
  const subscription = { title: 'Watch', billType: 'payment', webhookId, checkAllGroups: false };
  const ofCompany = '/v1/qan/domain/org-larkfield/bills/anomaly/subscription/create';
  await engine.call('POST', '/v1/qan/prov/account/acc-ali-china/bills/anomaly/subscription', {
    ...subscription,
    groupBy: 'service',
    includes: { dimensions: [] },
  });
  await engine.call('POST', ofCompany, { ...subscription, ...scope, title: 'Watch all' });
  const told = () => heard.flatMap(({ body }) => (body.text?.includes('Cost anomalies · Watch') ? [body.text] : []));
  const setLag = async (lag: number, id = 'acc-ali-china') => {
    heard.length = 0;
    await database.query(`update qan.records set data = data || $1 where id = $2`, [{ lag }, id]);
    await engine.call('POST', '/v1/qan/job/sync-bills', { accountIds: ['acc-linode-status'] });
  };
  const missing = (title: string) =>
    expect.stringMatching(new RegExp(`${title}: bills are missing\\*\\n- Not included: .*云原野电商 \\(2026-03-`));
  const stop = async () => {
    await setLag(10);
    await vi.waitFor(() => expect(told()).toEqual([missing('Watch'), missing('Watch all')]), 15_000);
  };
  await stop();
  // Only the next one is news.
  await setLag(10, 'acc-tencent-mini');
  const next = /Watch all: bills are missing\*\n- Not included: (?!.*云原野电商)/;
  await vi.waitFor(() => expect(told()).toEqual([expect.stringMatching(next)]), 15_000);
  await setLag(0);
  await vi.waitFor(async () => {
    const { rows } = await database.query(`
      select from qan.records where kind = 'alertSubscription' and data ->> 'missed' like '%云原野电商%'`);
    expect(rows).toEqual([]);
  }, 15_000);
  expect(told()).toEqual([]);
  await stop();
  await database.end();
});

test('a cost centre that was made anew after a month was locked is told apart from the one before', async () => {
  const { data } = await engine.call('PUT', '/v1/qan/domain', { name: 'Theatre' });
  const theatre = `/v1/qan/domain/${data.domain.id}`;
  const { data: found } = await engine.call('GET', `${theatre}/ruleset`);
  const rules = `${theatre}/ruleset/${found.list[0].id}`;
  const account = { accountId: 'acc-aws-shop' };
  await engine.call('POST', `${rules}/account/bind`, { ...account, bind: true });
  const makeStage = async (): Promise<string> => {
    await engine.call('PUT', `${theatre}/unit`, { name: 'Stage' });
    const [stage] = (await engine.call('GET', `${theatre}/unit`)).data.tree.children;
    const units = [{ unitId: stage.id, coverage: 1 }];
    await engine.call('POST', `${rules}/combos/set`, { ...account, all: true, units });
    return stage.id;
  };
  const first = await makeStage();
  await engine.call('POST', `${rules}/months/lock`, { month: '2026-01', lock: true });
  await engine.call('DELETE', `${theatre}/unit/${first}`);
  const second = await makeStage();
  const timePeriod = { start: '2026-01', end: '2026-02' };
  const payload = { topic: 'UBillHistory', domainId: data.domain.id, granularity: 'monthly', timePeriod };
  await engine.call('POST', `${W}/channel-platform/notify`, { payload: { ...payload, toCurrency: 'USD' } });
  const { text } = ((await engine.control('GET', '/sendings')) as { text: string }[]).at(-1)!;
  const names = [...text.matchAll(/^- (.*): /gm)].map(([, name]) => name);
  expect(new Set(names)).toEqual(new Set([`Stage (${first})`, `Stage (${second})`]));
});

test('budgets of an account and of an organisation that bears it tell of an invoice that nobody has entered for two months', async () => {
  robotAnswer = 'ok';
  const webhookId = await addChannel({ type: 'Slack', url: robotUrl });
  const { account } = (await engine.call('PUT', '/v1/qan/prov/account', { name: 'Rack', type: 'Custom' })).data;
  const billList = ['2025-11', '2025-12'].map(month => ({ month, amount: 500 }));
  await engine.call('POST', `/v1/qan/prov/account/${account.id}/raw`, { billList });
  const { domain } = (await engine.call('PUT', '/v1/qan/domain', { name: 'Data centres', desc: '' })).data;
  const rulesets = `/v1/qan/domain/${domain.id}/ruleset`;
  await engine.call('PUT', `/v1/qan/domain/${domain.id}/unit`, { name: 'North' });
  const [unit] = (await engine.call('GET', `/v1/qan/domain/${domain.id}/unit`)).data.tree.children;
  const [{ id: rulesetId }] = (await engine.call('GET', rulesets)).data.list;
  const all = { all: true, units: [{ unitId: unit.id, coverage: 1 }] };
  for (const accountId of [account.id, 'acc-linode-status']) {
    await engine.call('POST', `${rulesets}/${rulesetId}/account/bind`, { accountId, bind: true });
    await engine.call('POST', `${rulesets}/${rulesetId}/combos/set`, { accountId, ...all });
  }
  heard.length = 0;
  for (const target of [
    { targetId: account.id, targetType: 'account', attributes: {} },
    { targetId: '', targetType: 'unit', attributes: { domainId: domain.id, rulesetId } },
  ]) {
    const period = { id: '', startDate: '2026-02-01', endDate: '2026-03-31', amount: 1e6, currency: 'USD' };
    const made = { name: 'Racks', ...target, budgetPeriods: [period] };
    const { budget } = (await engine.call('POST', '/v1/qan/budgets', made)).data;
    const rule = { thresholdPercentage: 80, webhookId, webhookType: 'Slack', isEnabled: true };
    await engine.call('POST', `/v1/qan/budgets/${budget.id}/alert-rules`, rule);
  }
  const lacking = expect.stringMatching(/Not included: .*Rack \(2026-02\)/);
  expect(heard.map(({ body }) => body.text)).toEqual([lacking, lacking]);
});

test('messages and files name the accounts whose bills begin within their time, since the total would pass for all of it', async () => {
  robotAnswer = '{"errcode":0}';
  const id = await addChannel({ type: 'DingTalk', url: robotUrl });
  const textOf = async (month: string, payload: object) => {
    const timePeriod = { start: month, end: month };
    const asked = { granularity: 'monthly', timePeriod, toCurrency: 'USD', ...payload };
    expect((await engine.call('POST', `${W}/${id}/notify`, { payload: asked })).code).toBe(0);
    return heard.at(-1)!.body.markdown.text as string;
  };
  const staging = { topic: 'ABill', accountId: 'acc-aws-staging' };
  expect(await textOf('2026-02', staging)).not.toContain('First bill');
  const database = new pg.Client({ host: '127.0.0.1', port: postgres.port, user: postgres.user, database: 'qan_demo' });
  await database.connect();
  await database.query(`
    delete from qan.charges using qan.records where account = number and id = 'acc-aws-staging' and day < '2026-02-10'`);
  await database.end();
  for (const payload of [staging, { topic: 'UBill', domainId: 'org-larkfield' }]) {
    expect(await textOf('2026-02', payload)).toMatch(/\nFirst bill: Larkfield Shop staging \(2026-02-10\)\n/);
    expect(await textOf('2026-03', payload)).not.toContain('First bill');
  }
  const file = await engine.call('POST', '/v1/qan/prov/bill/excel', { month: '2026-02' });
  const sheet = utils.sheet_to_csv(read(file.bytes).Sheets['2026-02']!);
  expect(sheet).toMatch(/\nFirst bill: Larkfield Shop staging \(2026-02-10\)/);

  // Of some days in the first month of what is billed by the month the total has nothing.
  const { account } = (await engine.call('PUT', '/v1/qan/prov/account', { name: 'Hall', type: 'Custom' })).data;
  const billList = [{ month: '2026-02', amount: 900 }];
  await engine.call('POST', `/v1/qan/prov/account/${account.id}/raw`, { billList });
  const days = { granularity: 'daily', timePeriod: { start: '2026-01-17', end: '2026-02-15' } };
  const ofDays = await textOf('', { topic: 'PBillHistory', ...days });
  expect(ofDays).toMatch(/\nNot included: .*Hall \(2026-02\)/);
  expect(ofDays).toMatch(/\nFirst bill: .*Larkfield Shop staging \(2026-02-10\)/);
  expect(ofDays).not.toMatch(/\nFirst bill: .*Hall/);
});

test('an organisation’s days are looked at once all of its accounts have them, but for those that have stopped', async () => {
  const ids = ['acc-aws-shop', 'acc-ali-china', 'acc-gcp-data'];
  const database = new pg.Client({ host: '127.0.0.1', port: postgres.port, user: postgres.user, database: 'qan_demo' });
  await database.connect();
  await database.query(`update qan.records set data = data || '{"lag": 2}' where id = 'acc-ali-china'`);
  await engine.call('POST', '/v1/qan/prov/account/acc-gcp-data', { cronSpec: { enabled: false } });
  const first = await startDemoEngine(postgres, { ...environment, TESVO_DEMO_TODAY: '2026-07-10' });
  await first.signIn();
  const { domain } = (await first.call('PUT', '/v1/qan/domain', { name: 'Several clouds', desc: '' })).data;
  const path = `/v1/qan/domain/${domain.id}`;
  await first.call('PUT', `${path}/unit`, { name: 'Shows' });
  const [unit] = (await first.call('GET', `${path}/unit`)).data.tree.children;
  const [{ id: rulesetId }] = (await first.call('GET', `${path}/ruleset`)).data.list;
  for (const accountId of ids) {
    await first.call('POST', `${path}/ruleset/${rulesetId}/account/bind`, { accountId, bind: true });
    const all = { accountId, all: true, units: [{ unitId: unit.id, coverage: 1 }] };
    await first.call('POST', `${path}/ruleset/${rulesetId}/combos/set`, all);
  }
  robotAnswer = '{"errcode":0}';
  const webhookId = await addChannel({ type: 'DingTalk', url: robotUrl });
  const subscription = { title: 'Late', unitId: '', rulesetId, billType: 'payment', webhookId };
  const subscriptions = `${path}/bills/anomaly/subscription`;
  expect((await first.call('POST', `${subscriptions}/create`, subscription)).code).toBe(0);
  const toldUntil = async () => {
    const { rows } = await database.query(`
      select data ->> 'toldUntil' as until from qan.records where kind = 'alertSubscription' and data ->> 'title' = 'Late'`);
    return rows.map(({ until }: { until: string }) => until);
  };
  // Those that are still to come are news for who subscribes before, and nothing is said of them until then.
  expect(await toldUntil()).toEqual(['2026-07-08']);
  const [{ id }] = (await first.call('POST', subscriptions, { unitId: '', rulesetId })).data.list;
  expect((await first.call('POST', `${subscriptions}/${id}/notify`, {})).code).toBe(0);
  expect(heard.at(-1)!.body.markdown.text).toContain('2026-07-01 – 2026-07-08');
  await first.stop();
  const later = await startDemoEngine(postgres, { ...environment, TESVO_DEMO_TODAY: '2026-07-13' });
  await vi.waitFor(async () => expect(await toldUntil()).toEqual(['2026-07-11']), 15_000);
  await later.stop();
  await database.end();
});
