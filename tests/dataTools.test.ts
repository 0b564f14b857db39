import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { createServer } from 'node:http';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { text } from 'node:stream/consumers';
import { Client } from '@modelcontextprotocol/sdk/client/index.js';
import { StdioClientTransport } from '@modelcontextprotocol/sdk/client/stdio.js';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startDemoEngine, type TestEngine } from '#demo-engine/testing/startDemoEngine.ts';
import { startPostgres, type TestPostgres } from '#demo-engine/testing/startPostgres.ts';
import { listen } from '#main/testing/listen.ts';
import { clockOf } from './support/clockOf.ts';

let postgres: TestPostgres;
let engine: TestEngine;
const client = new Client({ name: 'model', version: '1' });
const asked: string[] = [];
const folder = mkdtempSync(join(tmpdir(), 'tesvo-exports-'));

// Stands where the host's bridge is: it adds the user's session.
const bridge = createServer((request, response) => {
  void (async () => {
    const grant = request.headers['x-rbac-access-id'];
    const headers: Record<string, string> = grant ? { 'x-rbac-access-id': String(grant) } : {};
    const body = await text(request);
    asked.push(body);
    const answer = await engine.call(request.method!, request.url!, body || undefined, headers);
    response.writeHead(answer.status).end(answer.text);
  })();
});

beforeAll(async () => {
  postgres = await startPostgres();
  engine = await startDemoEngine(postgres, { TESVO_DEMO_TODAY: '2026-12-23', TESVO_DEMO_TEAM: 'a long password' });
  await engine.signIn('nora.halvorsen@larkfield.example');
  // Whenever this runs: which bills are complete depends on the day.
  const clock = `--import=data:text/javascript,${encodeURIComponent(clockOf('2026-12-26'))}`;
  const args = [clock, join(import.meta.dirname, '..', 'mcp', 'qanServer.ts')];
  const env = {
    QAN_API_URL: `http://127.0.0.1:${await listen(bridge)}`,
    QAN_ACCESS_TOKEN: 'secret',
    QAN_CURRENCY: 'CNY',
    QAN_EXPORT_FOLDER: folder,
  };
  await client.connect(new StdioClientTransport({ command: process.execPath, args, env }));
});
afterAll(async () => {
  await client.close();
  bridge.close();
  await engine.stop();
  await postgres.stop();
  rmSync(folder, { recursive: true });
});

async function read<Data>(name: string, input: object = {}): Promise<Data> {
  const call = { name, arguments: input as Record<string, unknown> };
  // A busy machine answers the same, only later.
  const { content, isError } = await client.callTool(call, undefined, { timeout: 300_000 });
  const said = (content as { text: string }[])[0]!.text;
  if (isError) throw new Error(said);
  return JSON.parse(said) as Data;
}

interface Bills {
  total: Bill;
  monthlyOnly: string[];
  bills: Bill[];
}
interface Bill {
  period: string;
  payment: number;
  previousPayment: number;
  groups: { key?: string; payment: number }[];
  accounts: { id: string; payment: number; noData?: true }[];
  units: { path: string; payment: number }[];
}
const sum = (entries: { payment: number }[]) => entries.reduce((total, { payment }) => total + payment, 0);
const month = { start: '2026-11', end: '2026-11' };

test('a bill adds up, whoever it belongs to and however few groups are listed', async () => {
  const { bills, sharedAccountsLeftOut } = await read<{ bills: Bill[]; sharedAccountsLeftOut: number }>('qan_bills', {
    type: 'all',
    start: '2026-10',
    end: '2026-11',
    top: 3,
  });
  expect(sharedAccountsLeftOut).toBe(2);
  const [october, november] = bills;
  expect(november!.previousPayment).toBeCloseTo(october!.payment, 1);
  expect(november!.groups).toHaveLength(4);
  expect(sum(november!.groups)).toBeCloseTo(november!.payment, 0);
  expect(sum(november!.accounts)).toBeCloseTo(november!.payment, 0);

  const [largest] = november!.accounts;
  const account = { type: 'account', id: largest!.id, currency: 'CNY', ...month };
  const { bills: own } = await read<{ bills: Bill[] }>('qan_bills', { ...account, groupBy: 'region' });
  expect(own[0]!.payment).toBeCloseTo(largest!.payment, 1);
  const service = november!.groups[0]!.key!;
  const { bills: narrowed } = await read<{ bills: Bill[] }>('qan_bills', {
    ...account,
    filters: [{ key: 'service', values: [service] }],
  });
  expect(narrowed[0]!.groups.map(({ key }) => key)).toEqual([service]);
  const details = { accountId: largest!.id, currency: 'CNY', ...month };
  for (const [tool, whose] of Object.entries({ qan_bills: account, qan_usage: details, qan_resources: details })) {
    const written = (...values: string[]) => ({ ...whose, filters: [{ key: 'service', values }] });
    expect(await read(tool, written(`${service}s`))).toHaveProperty('nothingMatches');
    // Without a word the sum would pass for that of both.
    expect(await read(tool, written(service, `${service}s`))).toHaveProperty('notFound');
    // All costs lack a tag that there isn't.
    const lacking = (key: string) => ({ ...whose, filters: [{ key, values: ['N/A'] }] });
    expect(await read(tool, lacking('tag::owner'))).toHaveProperty('notFound');
    expect(await read(tool, lacking('tag::team'))).not.toHaveProperty('notFound');
  }
});

test('a filter by names that only stand beside the keys says so, and one of a month to come isn’t said to match nothing', async () => {
  const account = { type: 'account', id: 'acc-aws-shop' };
  const regions = [{ key: 'region', values: ['global', 'Europe (Frankfurt)'] }];
  expect(await read('qan_bills', { ...account, ...month, filters: regions })).toHaveProperty('notFound');
  const service = [{ key: 'service', values: ['Amazon EC2'] }];
  const toCome = await read('qan_bills', { ...account, start: '2027-01', end: '2027-01', filters: service });
  expect(toCome).toMatchObject({ bills: [{ noData: true, expectedPayment: expect.any(Number) }] });
  expect(toCome).not.toHaveProperty('nothingMatches');
});

test('services of all accounts go by the names on the pages, and one isn’t added to another that has its name as a code', async () => {
  const { bills } = await read<Bills>('qan_bills', { type: 'all', top: 200, ...month });
  const edge = { type: 'account', id: 'acc-cloudflare-edge', currency: 'CNY', ...month };
  const ofEdge = await read<Bills>('qan_bills', edge);
  const costOf = (key: string, { groups }: Bill) => groups.find(group => group.key === key)?.payment;
  expect(costOf('CDN', bills[0]!)).toBe(costOf('CDN', ofEdge.bills[0]!));
  expect(costOf('Alibaba Cloud CDN', bills[0]!)).toBeGreaterThan(0);
});

test('costs by a virtual tag are those of its values, and a misspelt key leads to the right one', async () => {
  const { bills, notInBillsYet } = await read<Bills & { notInBillsYet: string[] }>('qan_bills', {
    type: 'all',
    groupBy: 'vtag::Product',
    ...month,
  });
  // It would seem to cost nothing.
  expect(notInBillsYet).toContain('Mobile app: its costs in Larkfield Mini Program (acc-tencent-mini)');
  expect(bills[0]!.groups.map(({ key }) => key)).toContain('Online shop');
  expect(sum(bills[0]!.groups)).toBeCloseTo(bills[0]!.payment, 0);
  for (const whose of [{ type: 'all' }, { type: 'account', id: 'acc-aws-shop' }]) {
    const answer = await read<{ virtualTags: string[] }>('qan_bills', { ...whose, groupBy: 'vtag::product', ...month });
    expect(answer.virtualTags).toContain('Product');
    // A user says "tag" of both kinds.
    const asCloudTag = await read('qan_bills', { ...whose, groupBy: 'tag::product', ...month });
    expect(asCloudTag).toMatchObject({ nothingTagged: expect.stringContaining('"vtag::Product"') });
    const withoutBills = await read('qan_bills', { ...whose, groupBy: 'tag::team', start: '2019-01', end: '2019-01' });
    expect(withoutBills).not.toHaveProperty('nothingTagged');
  }
  const accountId = 'acc-aws-shop';
  const { dimensions } = await read<{ dimensions: object[] }>('qan_bill_dims', { accountId, dimension: 'vtag' });
  expect(dimensions).toMatchObject([{ tags: expect.arrayContaining([expect.objectContaining({ key: 'Product' })]) }]);
  await expect(read('qan_bill_dims', { accountId, dimension: 'services' })).rejects.toThrow('service, region');
});

const days = { start: '2026-11-10', end: '2026-11-12' };
test.each([
  { case: 'a filter over all accounts', input: { type: 'all', filters: [{ key: 'service', values: ['a'] }] } },
  { case: 'a tag in an organisation', input: { type: 'domain', id: 'd', tag: { key: 'team', values: ['a'] } } },
  { case: 'services of an organisation', input: { type: 'domain', id: 'd', groupBy: 'service' } },
  { case: 'one account of all', input: { type: 'all', id: 'acc-aws-shop' } },
  { case: 'one provider of all', input: { type: 'all', provider: 'AWS' } },
  { case: 'months of three days', input: { type: 'all', granularity: 'monthly', ...days } },
  { case: 'days of an account that has none', input: { type: 'account', id: 'acc-manual-colo', ...days } },
  { case: 'a period turned round', input: { type: 'all', start: '2026-11', end: '2026-10' } },
  { case: 'an account that is a path', input: { type: 'account', id: '..' } },
  { case: 'an account that is an encoded path', input: { type: 'account', id: '%2e%2e' } },
])('what can’t be answered is refused: $case', async ({ input }) => {
  await expect(read('qan_bills', { ...month, ...input })).rejects.toThrow(
    /leave out|can't be filtered|Unrecognized key|no id|Not an id|whole months|before it begins/,
  );
});

test('a spreadsheet lies where the user finds it, also with an engine that saves no files', async () => {
  const { text: about, savedAs } = await read<{ text: string; savedAs: string }>('qan_bill_file', { month: '2026-11' });
  expect(about).toBe(
    "The bill of all own accounts in 2026-11, in CNY. Accounts that others share aren't in it: 2. Shared organisations aren't in it: Larkfield Operations.",
  );
  expect(dirname(savedAs)).toBe(folder);
  expect(readFileSync(savedAs, 'latin1')).toMatch(/^PK/);
});

test('a spreadsheet that will get more bills says so, and an empty one isn’t made', async () => {
  const about = async (of: string) => JSON.stringify(await read('qan_bill_file', { month: of }));
  expect(await about('2026-12')).toContain('more bills of this month will come');
  expect(await about('2020-01')).toMatch(/^{"nothingMade"/);
});

test('an argument that a model leaves empty counts as left out', async () => {
  const account = { type: 'account', id: 'acc-aws-shop', ...month };
  const blank = { ...account, domainId: null, groupBy: '', granularity: '', filters: null, accessId: null };
  expect(await read('qan_bills', blank)).toEqual(await read('qan_bills', account));
});

test('a period of days is answered by days, and all accounts in the currency of the user’s pages', async () => {
  const { bills } = await read<{ bills: (Bill & { currency: string })[] }>('qan_bills', { type: 'all', ...days });
  expect(bills.map(({ period }) => period)).toEqual(['2026-11-10', '2026-11-11', '2026-11-12']);
  expect(bills[0]!.currency).toBe('CNY');
});

test('an account that is invoiced in another currency than the answer’s says in which', async () => {
  const billedIn = async (input: object) => {
    const { bills } = await read<{ bills: { accounts: { id: string; billedIn?: string }[] }[] }>('qan_bills', input);
    return Object.fromEntries(bills[0]!.accounts.map(({ id, billedIn: own }) => [id, own]));
  };
  const all = { 'acc-azure-office': 'EUR', 'acc-aws-shop': 'USD', 'acc-ali-china': undefined };
  expect(await billedIn({ type: 'all', ...month })).toMatchObject(all);
  const organisation = { type: 'domain', id: 'org-larkfield', ...month, currency: 'EUR' };
  expect(await billedIn(organisation)).toMatchObject({ 'acc-azure-office': undefined, 'acc-ali-china': 'CNY' });
  const account = { type: 'account', id: 'acc-azure-office', ...month };
  expect(await read('qan_bills', { ...account, currency: 'USD' })).toHaveProperty('billedIn', 'EUR');
  expect(await read('qan_bills', account)).not.toHaveProperty('billedIn');
});

test('whole months are those of the bill, also when asked for by their days, and the rest of a period is days', async () => {
  const [november] = (await read<Bills>('qan_bills', { type: 'all', ...month })).bills;
  const byDays = { type: 'all', start: '2026-11-01', end: '2026-11-30' };
  expect((await read<Bills>('qan_bills', byDays)).bills).toEqual([november]);
  const toNoDay = { ...byDays, end: '2026-11-31', granularity: 'daily' };
  expect((await read<Bills>('qan_bills', toNoDay)).bills).toHaveLength(30);

  const { bills, total, monthlyOnly } = await read<Bills>('qan_bills', { ...byDays, end: '2026-12-02', top: 200 });
  expect(bills.map(({ period }) => period)).toEqual(['2026-11', '2026-12-01', '2026-12-02']);
  expect(total.payment).toBeCloseTo(sum(bills), 1);
  expect(sum(total.groups)).toBeCloseTo(total.payment, 0);
  expect(monthlyOnly).toEqual(['Status pages', 'Rotterdam data centre']);
  const [first] = (await read<Bills>('qan_bills', { type: 'all', ...days })).bills;
  const unbilled = first!.accounts.filter(({ noData }) => noData).map(({ id }) => id);
  expect(unbilled.sort()).toEqual(['acc-linode-status', 'acc-manual-colo']);
});

test.each([
  // One of them is billed two days late.
  { type: 'all', billedUpTo: '2026-12-21' },
  { type: 'domain', id: 'org-larkfield', billedUpTo: '2026-12-23' },
])(
  'the days so far tell where the bills end: more days of the month before would cost more ($type)',
  async ({ billedUpTo, ...whose }) => {
    const soFar = { ...whose, start: '2026-12-20', end: '2026-12-31' };
    expect(await read('qan_bills', soFar)).toMatchObject({ billedUpTo });
    expect(await read('qan_bills', { ...whose, ...days })).not.toHaveProperty('billedUpTo');
    // Only their beginning is read by days.
    const sinceOctober = { ...whose, start: '2026-10-15', end: '2026-12-31' };
    expect(await read('qan_bills', sinceOctober)).toMatchObject({ billedUpTo });
    expect(await read('qan_bills', { ...sinceOctober, end: '2026-11-30' })).not.toHaveProperty('billedUpTo');
  },
);

test('a year of days is short enough for a model to read', async () => {
  const year = { type: 'all', start: '2026-01', end: '2026-12', granularity: 'daily' };
  const { bills } = await read<{ bills: Bill[] }>('qan_bills', year);
  expect(bills).toHaveLength(365);
  expect(JSON.stringify(bills).length).toBeLessThan(80_000);
});

test('organisations are read by their cost centres, and what others share by its grant', async () => {
  const { domains, shared } = await read<{
    domains: { id: string }[];
    shared: { domainId: string; unitId?: string; accessId: string }[];
  }>('qan_domains');
  const domainId = domains[0]!.id;
  const { units, allocation } = await read<{
    units: { id: string; path: string; mounted?: true }[];
    allocation: object;
  }>('qan_units', { domainId });
  expect(units.length).toBeGreaterThan(3);
  // Nothing can be made below what belongs to another organisation.
  expect(units.flatMap(({ path, mounted }) => (mounted ? path : []))).toEqual([
    '/Corporate/Platform (shared)',
    '/Laboratory',
  ]);
  expect(allocation).toMatchObject({
    boundAccounts: expect.arrayContaining([
      expect.objectContaining({ accountId: 'acc-aws-shop' }),
      // Its other services are allocated, though they cost more than the last of these.
      expect.objectContaining({
        accountId: 'acc-aws-staging',
        mostlyUnallocated: {
          groupBy: 'service',
          groups: ['Amazon EC2', 'Amazon EBS', 'Amazon EKS'].map(key => ({
            key,
            payment: expect.any(Number) as number,
          })),
        },
      }),
    ]),
    unboundAccounts: expect.arrayContaining(['Larkfield Assistants (acc-openai-assist)']),
  });
  const { bills } = await read<{ bills: Bill[] }>('qan_bills', { type: 'domain', id: domainId, ...month });
  expect(bills[0]!.payment).toBeGreaterThan(0);
  const unit = units.find(({ path }) => path === bills[0]!.units[0]!.path)!;
  const { bills: ofUnit } = await read<{ bills: Bill[] }>('qan_bills', {
    type: 'unit',
    id: unit.id,
    domainId,
    ...month,
  });
  expect(ofUnit[0]!.payment).toBeCloseTo(bills[0]!.units[0]!.payment, 1);
  // The services of its accounts would be told as its own, also those that others bear.
  const corporate = { type: 'unit', id: 'unit-corporate', domainId, ...month };
  const { groups, payment } = (await read<{ bills: Bill[] }>('qan_bills', corporate)).bills[0]!;
  const services = groups.map(({ key }) => key);
  expect(services).toEqual(expect.arrayContaining(['allocated by resource', 'Amazon CloudWatch']));
  expect(services).not.toContain('Amazon EC2');
  expect(sum(groups)).toBeCloseTo(payment, 0);
  // What it bears itself mustn't pass for all that it cost.
  const shop = await read<{ bills: Bill[] }>('qan_bills', { type: 'unit', id: 'unit-web', domainId, ...month });
  expect(shop.bills[0]!.units.map(({ path, ...each }) => [path, 'withoutUnitsBelow' in each])).toEqual([
    ['/Commerce/Web shop', true],
    ['/Commerce/Web shop/Checkout', false],
    ['/Commerce/Web shop/Content and images', false],
  ]);

  const { domainId: foreign, accessId } = shared[0]!;
  const named = await read<{ units: object[] }>('qan_units', { domainId: foreign, accessId });
  expect(named.units).not.toEqual([]);
  // Without the grant, the one that covers most is taken.
  const { units: covered } = await read<{ units: object[] }>('qan_units', { domainId: foreign });
  expect(covered).toEqual(expect.arrayContaining(named.units));
  const account = { type: 'account', id: 'acc-aws-research', ...month };
  expect((await read<Bills>('qan_bills', account)).bills[0]!.payment).toBeGreaterThan(0);
});

test('details of an account: what it is made of, its resources, its unusual days', async () => {
  const accountId = 'acc-aws-shop';
  const { periods } = await read<{ periods: { items: object[] }[] }>('qan_usage', { accountId, ...month, top: 2 });
  expect(periods[0]!.items[0]).toMatchObject({ service: expect.any(String), usage: expect.stringMatching(/\d \w/) });
  const requests = { accountId, ...month, filters: [{ key: 'service', values: ['Amazon CloudFront'] }] };
  expect(JSON.stringify(await read('qan_usage', requests))).toMatch(/"usage":"[\d.]+ × 10,000 requests"/);
  asked.length = 0;
  const { resources, ...dearest } = await read<{ resources: object[] }>('qan_resources', { accountId, ...month });
  // The 20 dearest, and the others among those that have changed most.
  expect(resources).toHaveLength(23);
  // The month before is named to the engine: some know no costs before otherwise.
  expect(asked.join()).toContain('"comparisonPeriod":{"start":"2026-10-01","end":"2026-10-31"}');
  expect(resources[0]).toMatchObject({ currency: 'USD', previousPayment: expect.any(Number) });
  // Twenty of many mustn't pass for all.
  const filters = [{ key: 'service', values: ['Amazon CloudFront'] }];
  const all = await read('qan_resources', { accountId, ...month, filters });
  expect([dearest, all].map(answer => 'moreExist' in (answer as object))).toEqual([true, false]);
  // Of a period that isn't over, a whole one before would make every resource seem cheaper.
  const running = await read<{ resources: object[] }>('qan_resources', { accountId, start: '2026-11', end: '2099-12' });
  expect(running.resources[0]).not.toHaveProperty('previousPayment');
  const { accounts } = await read<{ accounts: { accountId: string; count: number }[] }>('qan_anomalies', {
    month: '2026-12',
  });
  const unusual = accounts.find(({ count }) => count > 0)!;
  const { days } = await read<{ days: object[] }>('qan_anomalies', { month: '2026-12', accountId: unusual.accountId });
  expect(days.length).toBeGreaterThan(0);
  // A rise of several days is alerted on its first.
  const high = await read<{ days: { notAlerted?: true }[] }>('qan_anomalies', { month: '2026-12', accountId });
  expect(high.days.some(({ notAlerted }) => notAlerted)).toBe(true);
  const dims = await read<{ dimensions: { dimension: string }[] }>('qan_bill_dims', { accountId, dimension: 'tag' });
  expect(dims.dimensions).toMatchObject([{ dimension: 'tag', tags: expect.any(Array) }]);
  expect(await read('qan_bill_tag_keys', { accountId })).toMatchObject({ keys: expect.arrayContaining(['team']) });

  // Nor does its bill name resources.
  expect(await read('qan_resources', { accountId: 'acc-manual-colo', ...month })).toHaveProperty('nothingListed');
  // An account that is billed by the month has no days: nobody can say that none was unusual.
  expect(await read('qan_anomalies', { month: '2026-11', accountId: 'acc-manual-colo' })).toEqual({
    neverJudged: expect.any(String),
  });
});

test('the unusual days of a cost centre are those of its page, not of the accounts of which it bears a part', async () => {
  const asked = { month: '2026-10', domainId: 'org-larkfield' };
  type Unusual = { days: { day: string; notAlerted?: true }[] };
  const alerted = ({ days }: Unusual) => days.flatMap(({ day, notAlerted }) => (notAlerted ? [] : day));
  const commerce = await read<Unusual>('qan_anomalies', { ...asked, unitId: 'unit-commerce' });
  const { units } = await read<{ units: (Unusual & { path: string })[] }>('qan_anomalies', asked);
  expect(units.map(({ path }) => path)).not.toContain('/');
  expect(alerted(units.find(({ path }) => path === '/Commerce')!)).toEqual(alerted(commerce));
  await expect(read('qan_anomalies', { month: '2026-12', unitId: 'unit-corporate' })).rejects.toThrow('domainId');
});

test('an account whose bills could not be collected, or are being collected, is told apart', async () => {
  type Sync = { id: string; billSyncFailed?: string; billSyncRunning?: true };
  const withMark = async (mark: 'billSyncFailed' | 'billSyncRunning') => {
    const { accounts } = await read<{ accounts: Sync[] }>('qan_accounts');
    return accounts.flatMap(account => (account[mark] ? account.id : []));
  };
  expect(await withMark('billSyncFailed')).toEqual(['acc-azure-office']);
  await engine.call('POST', '/v1/qan/prov/account/acc-azure-office', { credential: { password: 'renewed' } });
  await engine.call('POST', '/v1/qan/job/sync-all', { accountIds: ['acc-azure-office'] });
  expect(await withMark('billSyncFailed')).toEqual([]);
  expect(await withMark('billSyncRunning')).toContain('acc-azure-office');
});

test('accounts whose synced bills have another total than the provider’s invoices say why', async () => {
  const { accounts } = await read<{ accounts: { id: string; billsDiffer?: string }[] }>('qan_accounts');
  const told = accounts.flatMap(({ id, billsDiffer }) => (billsDiffer ? [[id, billsDiffer]] : []));
  expect(told).toEqual([
    ['acc-cloudflare-edge', expect.stringContaining('plan fees')],
    ['acc-baishan-films', expect.stringContaining('prices that the user has set')],
  ]);
});

test('a provider that is named otherwise than its accounts name it doesn’t pass for one without accounts', async () => {
  await expect(read('qan_accounts', { provider: 'Google Cloud' })).rejects.toThrow(/There are: .*GCP/);
});

test('no input leads to another path, and the engine’s refusals are told', async () => {
  await expect(read('qan_bill_tag_keys', { accountId: '../../user?' })).rejects.toThrow('Not an id');
  await expect(read('qan_bill_tag_keys', { accountId: 'unknown' })).rejects.toThrow(/not found/i);
});

test('of several shares of one organisation the one that covers the question is read', async () => {
  // One cost centre is shared with him, and through a team all of them.
  await engine.signIn('tomas.rehn@larkfield.example');
  const paid = async (input: object) => (await read<Bills>('qan_bills', { ...input, ...month })).bills[0]!.payment;
  const domainId = 'org-larkfield';
  const [whole, unit, other] = [
    await paid({ type: 'domain', id: domainId }),
    await paid({ type: 'unit', id: 'unit-data', domainId }),
    await paid({ type: 'unit', id: 'unit-commerce', domainId }),
  ];
  expect(Math.min(unit, other)).toBeGreaterThan(0);
  expect(whole).toBeGreaterThan(unit + other);
  const { accounts } = await read<{ accounts: { id: string }[] }>('qan_accounts');
  expect(accounts.filter(({ id }) => id === 'acc-aws-shop')).toHaveLength(1);
});

const ask = async (method: string, path: string, body?: object) =>
  (await engine.call(method, `/v1/qan/${path}`, body)).data;

/** An organisation whose one cost centre bears a share of each of these accounts. */
async function organisationOf(name: string, accountIds: string[], coverage: number) {
  const { domain } = await ask('PUT', 'domain', { name });
  await ask('PUT', `domain/${domain.id}/unit`, { name: 'North' });
  const [unit] = (await ask('GET', `domain/${domain.id}/unit//tree`)).tree.children;
  const ruleset = `domain/${domain.id}/ruleset/${(await ask('GET', `domain/${domain.id}/ruleset`)).list[0].id}`;
  for (const accountId of accountIds) {
    const account = { accountId, rbacAccessId: '' };
    await ask('POST', `${ruleset}/account/bind`, { ...account, bind: true });
    const units = [{ unitId: unit.id, coverage }];
    await ask('POST', `${ruleset}/combos/set`, { ...account, month: '', all: true, units });
  }
  return { domainId: domain.id as string, ruleset };
}

test('what a bill was corrected by after its month was locked doesn’t pass for a cost that nobody bears', async () => {
  const { account } = await ask('PUT', 'prov/account', { name: 'Rent', type: 'Custom' });
  const enter = (amount: number) =>
    ask('POST', `prov/account/${account.id}/raw`, { billList: [{ month: '2026-11', amount }] });
  await enter(3000);
  const { domainId, ruleset } = await organisationOf('Depots', [account.id], 0.9);
  const allocated = async () => {
    const input = { domainId, month: '2026-11' };
    return (await read<{ allocation: { boundAccounts: object[] } }>('qan_units', input)).allocation.boundAccounts[0];
  };
  const amounts = { total: 3000, assigned: 2700 };
  const left = { groupBy: 'service', groups: [{ key: 'Invoices', payment: 300 }] };
  expect(await allocated()).toMatchObject({ ...amounts, mostlyUnallocated: left });
  await ask('POST', `${ruleset}/months/lock`, { month: '2026-11', lock: true });
  await enter(5000);
  expect(await allocated()).toMatchObject(amounts);
  expect(await allocated()).not.toHaveProperty('mostlyUnallocated');
});
