/*
 * Drives a whole engine on a real Postgres through its HTTP calls, with a chat robot and a mail
 * server listening on this machine. What these two receive gathers in shared lists, and the
 * engine's own record of sendings is read back through its control calls. The tests share the
 * engine, the lists and the robot's answer, so they rely on running in order and on setting that
 * answer back after a refusal.
 */
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { SMTPServer } from 'smtp-server';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startDemoEngine, type TestEngine } from '../testing/startDemoEngine.ts';
import { startPostgres, type TestPostgres } from '../testing/startPostgres.ts';

const W = '/v1/qan/notification/webhook';

let postgres: TestPostgres;
let engine: TestEngine;
let robot: Server;
let mailServer: SMTPServer;
let robotUrl: string;
/**
 * What the robot replies to the next posts; tests change it to play a refusal or another
 * platform's answer.
 */
let robotAnswer = '{"errcode":0}';
// oxlint-disable-next-line typescript/no-explicit-any -- every platform has a form of its own
const heard: { url: URL; body: any }[] = [];
const mails: { to: string[]; text: string }[] = [];

// Robot and mail server must listen before the engine starts, since the mail port is part of its
// environment. Port 0 lets the system pick a free one.
beforeAll(async () => {
  robot = createServer((request, response) => {
    let text = '';
    request.on('data', chunk => (text += String(chunk)));
    request.on('end', () => {
      heard.push({ url: new URL(request.url!, robotUrl), body: JSON.parse(text) });
      response.end(robotAnswer);
    });
  });
  await new Promise<void>(resolve => robot.listen(0, '127.0.0.1', resolve));
  robotUrl = `http://127.0.0.1:${(robot.address() as AddressInfo).port}/send?token=t`;
  // The engine is given a host and a port but no login, and with STARTTLS withheld the mail
  // arrives in plain text.
  mailServer = new SMTPServer({
    authOptional: true,
    disabledCommands: ['STARTTLS'],
    // The mail is only accepted once done is called, so it is in the list before the engine hears
    // of success.
    onData(stream, { envelope }, done) {
      let text = '';
      stream.on('data', chunk => (text += String(chunk)));
      stream.on('end', () => {
        mails.push({ to: envelope.rcptTo.map(({ address }) => address), text });
        done();
      });
    },
  });
  const mailPort = await new Promise<number>(resolve => {
    const server = mailServer.listen(0, '127.0.0.1', () => resolve((server.address() as AddressInfo).port));
  });
  postgres = await startPostgres();
  const environment = { TESVO_DEMO_TODAY: '2026-03-18', TESVO_DEMO_SMTP: `127.0.0.1:${mailPort}` };
  engine = await startDemoEngine(postgres, environment);
  await engine.signIn();
});

// The optional calls let this run even when the setup failed halfway.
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
  // Takes the last channel of the list for the new one.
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
/**
 * The account stands in its own field while the list is empty, the form that reportCosts looks at
 * first.
 */
const ofShop = {
  accounts: [],
  account: { accountId: 'acc-aws-shop', groupBy: 'service', enabled: true },
  toCurrency: 'USD',
};

test('a view reaches the chat signed and with its figures; a refusal is told', async () => {
  const id = await addChannel({ type: 'DingTalk', url: robotUrl, secret: 's3' });
  const send = () =>
    engine.call('POST', `${W}/${id}/notify`, { webhookId: id, payload: monthOfShop, rbacAccessId: '' });
  expect((await send()).code).toBe(0);
  const { url, body } = heard.at(-1)!;
  expect(url.searchParams.get('token')).toBe('t');
  // An HMAC of SHA-256 has 32 bytes, which base64 writes as 43 characters and one "=".
  expect(url.searchParams.get('sign')).toMatch(/^[\w+/]{43}=$/);
  // The euro sign shows that the view's currency was used, and the line after the total begins the
  // groups.
  expect(body.markdown.text).toMatch(/€[\d,]+\.\d\d\n- Amazon/);

  robotAnswer = '{"errcode":310000,"errmsg":"sign not match"}';
  expect((await send()).error?.message).toContain('sign not match');
  robotAnswer = '{"errcode":0}';
  await engine.call('POST', `${W}/${id}/disable`);
  expect((await send()).status).toBe(409);
  // The accepted and the refused message reached the robot; the one to the disabled channel did
  // not. This counts from the start of the run.
  expect(heard).toHaveLength(2);
});

test('a report goes out in its minute, once, in the language of its own', async () => {
  const emailProps = { useSystemSmpt: true, to: 'a@tesvo.example, b@tesvo.example', cc: ['c@tesvo.example'] };
  // The channel speaks English and the report Chinese, so the text shows which of the two
  // languages won.
  const id = await addChannel({ type: 'Email', emailProps });
  const create = (fields: object) => engine.call('PUT', `${W}/${id}/nf`, { ...report, payload: ofShop, ...fields });
  // The blank text overrides the valid one of the report above, as the given fields are spread
  // last.
  expect((await create({ spec: ' ' })).error?.message).toBe('The schedule is missing');
  expect((await create({})).code).toBe(0);

  const minute = (at: string) => engine.control('POST', '/minute', { at });
  // A Monday, but one minute past the schedule's 09:30, so nothing goes out.
  await minute('2026-03-16T09:31:05');
  expect(mails).toEqual([]);
  await minute('2026-03-16T09:30:05');
  // Both moments round down to 09:30:00, so the second finds the turn already taken and sends
  // nothing.
  await minute('2026-03-16T09:30:45');
  expect(mails).toHaveLength(1);
  // The envelope names the copy's receiver beside the two that were split from one comma-separated
  // text.
  expect(mails[0]!.to).toEqual(['a@tesvo.example', 'b@tesvo.example', 'c@tesvo.example']);
  const sendings = (await engine.control('GET', '/sendings')) as { topic: string; text: string; outcome: string }[];
  // Chinese formatting writes dollars as "US$", where English has a bare "$". The filter leaves
  // out what the view sent earlier.
  expect(sendings.filter(({ topic }) => topic === 'report')).toMatchObject([
    { outcome: 'sent', text: expect.stringContaining('US$') },
  ]);
});

test('what leads away from this machine is kept, and not called sent', async () => {
  const sent = await engine.call('POST', `${W}/channel-costs/nf/nf-4b7e21/send`);
  expect(sent.error?.message).toBe('Nothing was sent: sample data only goes to addresses on this machine');
  const sendings = (await engine.control('GET', '/sendings')) as { channel_id: string; outcome: string }[];
  // The refusal above reaches the user, yet the message has its row: sendToChannel writes it
  // before sendAsAsked throws.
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
  // The offset of +09:00 is there to see that dates come back exactly as written; the id is a
  // placeholder that the engine must replace.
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
  // The same account, region, month and currency as the budget, so both ways of reckoning must
  // agree to the digit.
  const bill = await engine.call('POST', '/v1/qan/prov/account/acc-aws-shop/bills', {
    granularity: 'monthly',
    groupBy: 'total',
    timePeriod: { start: '2026-03', end: '2026-03' },
    includes: attributes,
    toCurrency: 'USD',
  });
  expect(budget.currentPeriodSpending).toBe(bill.data.dataPlane.bills[0].payment.curr.total);
  // Spending above the amount of 1000 makes sure that a threshold of 80 percent, or 800, has been
  // reached.
  expect(budget.currentPeriodSpending).toBeGreaterThan(1000);

  robotAnswer = 'ok';
  const before = heard.length;
  const rules = `/v1/qan/budgets/${budget.id}/alert-rules`;
  // 99,999 percent of 1000 would be 999,990, which the spending doesn't reach, so the new rule
  // stays silent.
  const rule = { thresholdPercentage: 99_999, webhookId: channel, webhookType: 'Slack', isEnabled: true };
  await engine.call('POST', rules, rule);
  const [{ id, lastAlertedAt }] = (await engine.call('GET', rules)).data.alertRules;
  expect([lastAlertedAt, heard.length]).toEqual(['', before]);
  await engine.call('PUT', `${rules}/${id}`, { ...rule, thresholdPercentage: 80 });
  // Saving the same rule again must not tell the channel a second time.
  await engine.call('PUT', `${rules}/${id}`, { ...rule, thresholdPercentage: 80 });
  expect(heard.length).toBe(before + 1);
  expect((await engine.call('GET', rules)).data.alertRules[0].lastAlertedAt).toMatch(/^20/);

  // Of an account that is gone nobody knows what it costs, and silence would look like thrift.
  const gone = { name: 'Shop', ...target, targetId: 'acc-closed', budgetPeriods: budget.budgetPeriods };
  // The high threshold returns, so that what follows can't come from spending that was reached.
  await engine.call('PUT', `${rules}/${id}`, rule);
  // Two rounds, one for each letter: the budget is saved twice, but only one message may come of
  // it.
  for (const _ of 'ab') await engine.call('PUT', `/v1/qan/budgets/${budget.id}`, gone);
  // Null, not 0, which would read as nothing spent.
  expect((await engine.call('GET', `/v1/qan/budgets/${budget.id}`)).data.budget.currentPeriodSpending).toBeNull();
  // Skips the threshold's message, which stands at the index "before".
  expect(heard.slice(before + 1).map(({ body }) => body.text)).toEqual([expect.stringContaining('spending unknown')]);
});

test("a cost centre's report holds its own costs", async () => {
  // The answer isn't looked at, because the text is recorded whether or not the message leaves.
  await engine.call('POST', `${W}/channel-platform/nf/nf-63d9f4/send`);
  const sendings = (await engine.control('GET', '/sendings')) as { subject: string; text: string }[];
  expect(sendings.find(({ subject }) => subject === 'nf-63d9f4')?.text).toMatch(/^Checkout: \$[\d,]+/);
});
