/*
 * Tests the data tools as a model would use them: an MCP client starts the server as a child
 * process and calls its tools over stdio. The server's requests go to a small HTTP bridge here,
 * which passes them to a demo engine that runs on a Postgres database with sample data. Everything
 * is started once and shared, including the signed-in user and the list of request bodies. Clocks
 * are fixed, so that months and days in the expectations can be written out.
 */
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { createServer } from 'node:http';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { text } from 'node:stream/consumers';
import { Client } from '@modelcontextprotocol/sdk/client/index.js';
import { StdioClientTransport } from '@modelcontextprotocol/sdk/client/stdio.js';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { sampleCluster } from '#demo-engine/testing/sampleCluster.ts';
import { startDemoEngine, type TestEngine } from '#demo-engine/testing/startDemoEngine.ts';
import { startPostgres, type TestPostgres } from '#demo-engine/testing/startPostgres.ts';
import { listen } from '#main/testing/listen.ts';
import { clockOf } from './support/clockOf.ts';

let postgres: TestPostgres;
let engine: TestEngine;
const client = new Client({ name: 'model', version: '1' });
/**
 * The body of each request that passed the bridge, empty ones included; its length tells how many
 * requests a tool call cost.
 */
const asked: string[] = [];
const folder = mkdtempSync(join(tmpdir(), 'tesvo-exports-'));

// Stands where the host's bridge is: it adds the user's session.
const bridge = createServer((request, response) => {
  void (async () => {
    // Of the incoming headers only the grant is passed on. The token given to the server ends
    // here, and the engine is asked in the session signed in below.
    const grant = request.headers['x-rbac-access-id'];
    const headers: Record<string, string> = grant ? { 'x-rbac-access-id': String(grant) } : {};
    const body = await text(request);
    asked.push(body);
    // A request without a body gives an empty string, which is passed on as undefined.
    const answer = await engine.call(request.method!, request.url!, body || undefined, headers);
    response.writeHead(answer.status).end(answer.text);
  })();
});

// The order matters: the engine needs the database, and the server needs the bridge's port, which
// is known only once it listens.
beforeAll(async () => {
  // The sample data and the engine get the same day, so that what is stored and what the engine
  // takes for today fit together.
  const environment = { TESVO_DEMO_TODAY: '2026-12-23', TESVO_DEMO_TEAM: 'a long password' };
  postgres = await startPostgres(await sampleCluster(environment));
  engine = await startDemoEngine(postgres, environment);
  await engine.signIn('nora.halvorsen@larkfield.example');
  // Whenever this runs: which bills are complete depends on the day.
  const clock = `--import=data:text/javascript,${encodeURIComponent(clockOf('2026-12-26'))}`;
  // The clock comes first because Node takes options only before the script. As a preloaded module
  // it is in place before the server's own code runs.
  const args = [clock, join(import.meta.dirname, '..', 'mcp', 'qanServer.ts')];
  const env = {
    QAN_API_URL: `http://127.0.0.1:${await listen(bridge)}`,
    QAN_ACCESS_TOKEN: 'secret',
    QAN_CURRENCY: 'CNY',
    QAN_EXPORT_FOLDER: folder,
  };
  await client.connect(new StdioClientTransport({ command: process.execPath, args, env }));
});
// Taken down from the outside in: first the client that asks, last the database that the engine
// uses.
afterAll(async () => {
  await client.close();
  bridge.close();
  await engine.stop();
  await postgres.stop();
  rmSync(folder, { recursive: true });
});

/**
 * Calls a tool and parses its first text as JSON. A tool reports failure in its result instead of
 * rejecting, so this turns it into an exception that tests can expect by its message.
 */
async function read<Data>(name: string, input: object = {}): Promise<Data> {
  const call = { name, arguments: input as Record<string, unknown> };
  // A busy machine answers the same, only later.
  const { content, isError } = await client.callTool(call, undefined, { timeout: 300_000 });
  const said = (content as { text: string }[])[0]!.text;
  if (isError) throw new Error(said);
  return JSON.parse(said) as Data;
}

/**
 * From a row's name to its amounts, one for each column; null where there is no figure.
 */
type Rows = Record<string, (number | null)[]>;
interface Bills {
  currency: string;
  columns: string[];
  /**
   * The totals, in the order of the columns: for a single month, index 0 is the month before and
   * index 1 the month asked for.
   */
  payment: (number | null)[];
  accounts: Rows;
  /** Of an organisation or a cost centre. */
  units?: Rows;
  groups: Rows;
}
/** What all rows come to in the last column. */
const sum = (rows: Rows) => Object.values(rows).reduce((total, row) => total + (row.at(-1) ?? 0), 0);
/**
 * Both ends are included, so an equal start and end mean one whole month.
 */
const month = { start: '2026-11', end: '2026-11' };
const days = { start: '2026-11-10', end: '2026-11-12' };
const shop = { type: 'account', id: 'acc-aws-shop', ...month };

test.each([
  { whose: 'all accounts', input: { type: 'all' }, requests: 1 },
  { whose: 'an organisation', input: { type: 'domain', id: 'org-larkfield' }, requests: 2 },
  { whose: 'a cost centre', input: { type: 'unit', id: 'unit-web', domainId: 'org-larkfield' }, requests: 2 },
  { whose: 'an account', input: shop, requests: 1 },
])('a month of $whose adds up, beside the month before, at the cost of few requests', async ({ input, requests }) => {
  // Emptied in place, since the bridge goes on adding to this same array.
  asked.length = 0;
  const bills = await read<Bills>('qan_bills', { ...input, ...month, top: 3 });
  // What isn't taken out by name is treated as a list of rows that must add up to the payment.
  // Units are kept apart, because a cost centre's own costs are in none of them.
  const { columns, payment, currency, units = {}, ...lists } = bills;
  expect(asked).toHaveLength(requests);
  expect(columns).toEqual(['2026-10', '2026-11']);
  for (const rows of Object.values(lists)) {
    // Three rows were asked for, and a fourth may hold the rest. The sum below fails if the
    // remainder were simply cut off.
    expect(Object.keys(rows).length).toBeLessThanOrEqual(4);
    // With 0 digits the two may differ by less than 0.5, which leaves room for rounded rows.
    expect(sum(rows)).toBeCloseTo(payment[1]!, 0);
  }
  // Some of it a cost centre bears itself.
  expect(sum(units)).toBeLessThan(payment[1]! + 1);
  // Asked for October, the tool puts September first, so October is now at index 1. It must equal
  // what November's answer gave at index 0.
  const before = await read<Bills>('qan_bills', { ...input, start: '2026-10', end: '2026-10' });
  expect([before.payment[1], before.currency]).toEqual([payment[0], currency]);
});

test('what is billed, what credits take off it and what is left to pay belong together', async () => {
  // The answer carries its totals under the name of the amount asked for, so the same word is both
  // the input and the key.
  const told = async (amount: string) => {
    const answer = await read<Record<string, number[]>>('qan_bills', { ...shop, id: 'acc-ali-china', amount });
    return answer[amount]![1]!;
  };
  const [payment, invoice, coupon, price] = [
    await told('payment'),
    await told('invoice'),
    await told('coupon'),
    await told('price'),
  ];
  expect(coupon).toBeGreaterThan(0);
  expect(payment).toBeCloseTo(invoice - coupon, 0);
  expect(price).toBeGreaterThanOrEqual(invoice);
});

test('teams and other tags are told with their costs, and a misspelt one leads to those that there are', async () => {
  const groupedBy = (groupBy: string, whose: object = { type: 'all' }) =>
    read<Bills>('qan_bills', { ...whose, ...month, groupBy });
  expect(Object.keys((await groupedBy('tag::team')).groups)).toContain('web-shop');
  const { groups, payment } = await groupedBy('vtag::Product');
  expect(groups).toHaveProperty('Online shop');
  expect(sum(groups)).toBeCloseTo(payment[1]!, 0);
  // Matched as a part of the answer: a name that finds nothing is no error, but its hint must
  // mention the tool that lists the valid ones.
  const misspelt = { nothingFound: expect.stringContaining('qan_bill_dims') };
  expect(await groupedBy('tag::tem')).toMatchObject(misspelt);
  // Differs from the tag found above only in its first letter, so upper and lower case count.
  expect(await groupedBy('vtag::product', shop)).toMatchObject(misspelt);

  const narrowed = (service: string) => ({ filters: [{ key: 'service', values: [service] }] });
  // The other two tools take the account as accountId and know no type, so the same question is
  // rebuilt without these two fields.
  const { type: _type, id: accountId, ...details } = shop;
  for (const [tool, input] of Object.entries({
    qan_bills: shop,
    qan_usage: { accountId, ...details },
    qan_resources: { accountId, ...details },
  })) {
    // Only the full name of a service matches: "EC2" finds nothing, "Amazon EC2" does.
    expect(await read(tool, { ...input, ...narrowed('EC2') })).toMatchObject(misspelt);
    expect(await read(tool, { ...input, ...narrowed('Amazon EC2') })).not.toHaveProperty('nothingFound');
  }
  const { dimensions } = await read<{ dimensions: object[] }>('qan_bill_dims', { accountId, dimension: 'vtag' });
  expect(dimensions).toMatchObject([{ tags: expect.arrayContaining([expect.objectContaining({ key: 'Product' })]) }]);
  await expect(read('qan_bill_dims', { accountId, dimension: 'services' })).rejects.toThrow('service, region');
  expect(await read('qan_bill_tag_keys', { accountId })).toMatchObject({ keys: expect.arrayContaining(['team']) });
});

test('whole months are read as such, the rest of a period by days, of which some accounts have none', async () => {
  const { columns, accounts } = await read<Bills>('qan_bills', { type: 'all', start: '2026-11-01', end: '2026-12-02' });
  expect(columns).toEqual(['2026-10', '2026-11', '2026-12-01', '2026-12-02', '2026-11 to 2026-12-02']);
  // Drops the month before. What is left is November, two days of December and the whole period;
  // without daily figures the days are null, and the period equals November alone.
  const [, whole, ...byDay] = accounts['Status pages (acc-linode-status)']!;
  expect(whole).toBeGreaterThan(0);
  expect(byDay).toEqual([null, null, whole]);
});

test.each([
  { case: 'a filter over all accounts', input: { type: 'all', filters: [{ key: 'service', values: ['a'] }] } },
  { case: 'a tag in an organisation', input: { type: 'domain', id: 'd', tag: { key: 'team', values: ['a'] } } },
  { case: 'services of an organisation', input: { type: 'domain', id: 'd', groupBy: 'service' } },
  { case: 'one account of all', input: { type: 'all', id: 'acc-aws-shop' } },
  { case: 'an account without its id', input: { type: 'account' } },
  { case: 'one provider of all', input: { type: 'all', provider: 'AWS' } },
  { case: 'months of three days', input: { type: 'all', granularity: 'monthly', ...days } },
  { case: 'a year of days', input: { type: 'all', granularity: 'daily', start: '2026-01' } },
  { case: 'a period turned round', input: { type: 'all', start: '2026-11', end: '2026-10' } },
  { case: 'an account that is a path', input: { type: 'account', id: '..' } },
  { case: 'an account that is an encoded path', input: { type: 'account', id: '%2e%2e' } },
])('what can’t be answered is refused: $case', async ({ input }) => {
  // The case is spread last and so overrides the usual month where it names a start or an end. "A
  // year of days" sets only the start and therefore runs from January to November.
  await expect(read('qan_bills', { ...month, ...input })).rejects.toThrow(
    /leave out|can't be filtered|Unrecognized key|no id|needs an id|Not an id|whole months|for months|before it begins/,
  );
});

// Null and the empty string are both tried, and the whole answer must equal the one to the
// question without these fields.
test('an argument that a model leaves empty counts as left out', async () => {
  const blank = { ...shop, domainId: null, groupBy: '', granularity: '', filters: null, accessId: null };
  expect(await read('qan_bills', blank)).toEqual(await read('qan_bills', shop));
});

test('a spreadsheet lies where the user finds it, also with an engine that saves no files', async () => {
  const { text: about, savedAs } = await read<{ text: string; savedAs: string }>('qan_bill_file', { month: '2026-11' });
  expect(about).toBe('The bill of all own accounts in 2026-11, in CNY.');
  expect(dirname(savedAs)).toBe(folder);
  // An xlsx file is a zip archive, which begins with the letters PK. Latin-1 maps each byte to one
  // character, so binary content can be searched as text.
  expect(readFileSync(savedAs, 'latin1')).toMatch(/^PK/);
});

test('accounts tell how their bills were collected', async () => {
  const { accounts } = await read<{ accounts: { id: string }[] }>('qan_accounts');
  const told = (id: string) => accounts.find(account => account.id === id);
  expect(told('acc-azure-office')).toMatchObject({ currency: 'EUR', lastBillSync: expect.stringContaining('failed') });
  // Of a shared one the user may see only a part.
  expect(told('acc-azure-robotics')).toMatchObject({ accessId: expect.any(String), onlyPart: expect.any(Object) });
});

test('an organisation tells what explains its allocation, and what others share is read by its grant, or without', async () => {
  const { domains, shared } = await read<{
    domains: { id: string }[];
    shared: { domainId: string; unitId?: string; accessId: string }[];
  }>('qan_domains');
  const { units, allocation } = await read<{ units: object[]; allocation: object }>('qan_units', {
    domainId: domains[0]!.id,
  });
  expect(units).toContainEqual({ id: 'unit-web', path: '/Commerce/Web shop' });
  // The bound accounts may include others than the one named, while the special months must be
  // exactly these two in this order.
  expect(allocation).toMatchObject({
    boundAccounts: expect.arrayContaining([
      { accountId: 'acc-aws-shop', mode: 'dim', key: '', total: expect.any(Number), assigned: expect.any(Number) },
    ]),
    specialMonths: [
      { month: '2026-09', locked: true },
      { month: '2026-10', ownRules: true },
    ],
  });
  // Asked once with the grant and once without: the second answer must contain at least the units
  // of the first, so leaving out the grant loses nothing.
  const { domainId, accessId } = shared[0]!;
  const named = await read<{ units: object[] }>('qan_units', { domainId, accessId });
  expect(named.units).not.toEqual([]);
  expect((await read<{ units: object[] }>('qan_units', { domainId })).units).toEqual(
    expect.arrayContaining(named.units),
  );
  // No grant is given here either, and the account still has to show costs.
  const research = await read<Bills>('qan_bills', { ...shop, id: 'acc-aws-research' });
  expect(research.payment[1]).toBeGreaterThan(0);
});

test('details of an account: what it used, its dearest resources, its unusual days, what is left on it', async () => {
  const details = { accountId: 'acc-aws-shop', ...month, top: 2 };
  const { items } = await read<{ items: object }>('qan_usage', details);
  expect(items).toMatchObject({
    'Amazon CloudFront: Data transfer to the internet': {
      payment: [expect.any(Number), expect.any(Number)],
      GB: [expect.any(Number), expect.any(Number)],
    },
  });
  const { columns, resources } = await read<{ columns: string[]; resources: Rows }>('qan_resources', details);
  expect(columns).toEqual(['2026-10-01 to 2026-10-31', '2026-11-01 to 2026-11-30']);
  // Exactly two rows, as many as "top" asks for, each with a number for both periods.
  expect(Object.values(resources)).toEqual(Array(2).fill([expect.any(Number), expect.any(Number)]));

  // Without an account the tool gives a number for each account, with one it lists the days. The
  // two answers have to agree.
  const { accounts } = await read<{ accounts: Record<string, number> }>('qan_anomalies', { month: '2026-12' });
  const { days: unusual } = await read<{ days: object[] }>('qan_anomalies', {
    month: '2026-12',
    accountId: details.accountId,
  });
  expect(unusual).toHaveLength(accounts[details.accountId]!);
  expect(unusual[0]).toMatchObject({ day: '2026-12-15', kind: 'onDemand', currency: 'USD' });
  expect(await read('qan_balance', { accountId: 'acc-ali-china' })).toMatchObject({ balance: { currency: 'CNY' } });
});

test('no input leads to another path, and the engine’s refusals are told', async () => {
  // Refused for its form, while the id in the next line is well formed and gets as far as the
  // engine, whose own message must come through.
  await expect(read('qan_bill_tag_keys', { accountId: '../../user?' })).rejects.toThrow('Not an id');
  await expect(read('qan_bill_tag_keys', { accountId: 'unknown' })).rejects.toThrow(/not found/i);
});

// Signs another user in on the engine that all tests here share. It stands last for that reason: a
// test after it would no longer see the first user's accounts.
test('of several shares of one organisation the one that covers the question is read', async () => {
  // One cost centre is shared with him, and through a team all of them.
  await engine.signIn('tomas.rehn@larkfield.example');
  const paid = async (input: object) => (await read<Bills>('qan_bills', { ...input, ...month })).payment[1]!;
  const domainId = 'org-larkfield';
  const [whole, unit, other] = [
    await paid({ type: 'domain', id: domainId }),
    await paid({ type: 'unit', id: 'unit-data', domainId }),
    await paid({ type: 'unit', id: 'unit-commerce', domainId }),
  ];
  expect(Math.min(unit, other)).toBeGreaterThan(0);
  // Two cost centres with costs of their own must come to less than the whole, so an answer read
  // through the share of a single one would fail.
  expect(whole).toBeGreaterThan(unit + other);
  const { accounts } = await read<{ accounts: { id: string }[] }>('qan_accounts');
  expect(accounts.filter(({ id }) => id === 'acc-aws-shop')).toHaveLength(1);
});
