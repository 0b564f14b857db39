import { afterEach, expect, test, vi } from 'vitest';
import { abill, amount, group, money, pbill, uaccount, ubill, usage } from '#common/billFixtures.ts';
import { billTools } from './billTools.ts';
import { detailTools } from './detailTools.ts';
import type { EngineClient } from './engineClient.ts';

afterEach(() => vi.useRealTimers());

test.each([
  { case: 'lacks its last bills', posted: '2026-11-28', month: '2026-11', isWhole: false },
  { case: 'is billed to its end', posted: '2026-11-30', month: '2026-11', isWhole: true },
  { case: 'has been over for long', posted: '2026-11-28', month: '2026-10', isWhole: true },
])('a month that $case tells of the one before only if it can be compared', async ({ posted, month, isWhole }) => {
  vi.useFakeTimers({ now: new Date(2026, 11, 2, 9) });
  const answers: Record<string, object> = {
    bills: { dataPlane: { bills: ['2026-09', '2026-10', posted].map(each => abill(each, [group('EC2', 5)])) } },
    v2: { usageList: [{ timestamp: month, byGroup: [usage('EC2', 90)] }] },
    'list-resource-bill-range-summary': { summaries: [{ ...abill(month, [group('EC2', 90)]), resourceId: 'i-1' }] },
  };
  const engine = { query: async (path: string) => answers[path.split('/').at(-1)!] } as unknown as EngineClient;
  const read = (name: string) =>
    detailTools
      .find(tool => tool.name === name)!
      .read(engine, { accountId: 'a1', start: month, end: month, filters: [], top: 5 });
  const { resources } = (await read('qan_resources')) as { resources: object[] };
  expect('previousPayment' in resources[0]!).toBe(isWhole);
  const { periods, billedUpTo } = (await read('qan_usage')) as { periods: object[]; billedUpTo?: string };
  expect('partial' in periods[0]!).toBe(!isWhole);
  expect(billedUpTo).toBe(isWhole ? undefined : posted);

  const ofAll = {
    read: async () => ({}),
    query: async (_path: string, { granularity }: { granularity: string }) => ({
      dataPlane: { bills: [pbill(granularity === 'daily' ? posted : month, [abill('', [group('EC2', 5)])])] },
    }),
  } as unknown as EngineClient;
  const asked = { type: 'all', start: month, end: month, currency: '', top: 5, filters: [] };
  const { bills } = (await billTools[0]!.read(ofAll, asked)) as { bills: object[] };
  expect('partial' in bills[0]!).toBe(!isWhole);
});

test('the last month of an organisation is late with an account of which it bears something, also with a colleague’s', async () => {
  vi.useFakeTimers({ now: new Date(2026, 11, 2, 9) });
  const isLateWith = async (accountId: string) => {
    const month = ubill('2026-11', 'o1', 5, { billByAccount: [uaccount(accountId, 5)] });
    const days = [pbill('2026-11-28', [abill('', [], { id: 'late' }), abill('', [], { id: 'other' })])];
    days.push(pbill('2026-11-30', [abill('', [], { id: 'other' })]));
    const shared = [pbill('2026-11-28', [abill('', [], { id: 'colleague' })])];
    const engine = {
      read: async (path: string) =>
        path === 'shared/targets' ? { userTargets: { sharedAccounts: [{}] } } : { list: [{ id: 'r1' }] },
      query: async (path: string, { userShareOnly }: { userShareOnly?: boolean }) => ({
        dataPlane: { bills: path !== 'prov/bills' ? [month] : userShareOnly ? shared : days },
      }),
    } as unknown as EngineClient;
    const asked = { type: 'domain', id: 'o1', start: '2026-11', end: '2026-11', currency: '', top: 5, filters: [] };
    const { bills } = (await billTools[0]!.read(engine, asked)) as { bills: object[] };
    return 'partial' in bills[0]!;
  };
  const found = [await isLateWith('late'), await isLateWith('colleague'), await isLateWith('other')];
  expect(found).toEqual([true, true, false]);
});

test('a day whose bills have not come isn’t told as one that cost nothing', async () => {
  vi.useFakeTimers({ now: new Date(2026, 11, 24, 9) });
  const engine = {
    query: async (path: string) =>
      path.endsWith('v2')
        ? { usageList: [{ timestamp: '2026-12-22' }, { timestamp: '2026-12-23', byGroup: [usage('EC2', 0)] }] }
        : { dataPlane: { bills: [abill('2026-12-22', []), abill('2026-12-23', [], { noData: true })] } },
  } as unknown as EngineClient;
  const asked = { accountId: 'a1', start: '2026-12-22', end: '2026-12-23', filters: [], top: 5 };
  const { periods } = (await detailTools[0]!.read(engine, asked)) as { periods: { partial?: true }[] };
  expect(periods.map(({ partial }) => partial)).toEqual([undefined, true]);
});

test('a month without bills is told apart from one in which nothing passes the filter', async () => {
  const usageList = [{ timestamp: '2026-08' }, { timestamp: '2026-09' }, { timestamp: '2026-10' }];
  const bills = [abill('2026-08', [], { noData: true }), abill('2026-09', [group('S3', 5)])];
  const engine = {
    query: async (path: string) =>
      path.endsWith('v2')
        ? { usageList: [...usageList, { timestamp: '2026-11', byGroup: [usage('EC2', 5)] }] }
        : { dataPlane: { bills: [...bills, abill('2026-11', [group('EC2', 5)])] } },
  } as unknown as EngineClient;
  const filters = [{ key: 'service', values: ['EC2'] }];
  const asked = { accountId: 'a1', start: '2026-08', end: '2026-11', filters, top: 5 };
  const answer = (await detailTools[0]!.read(engine, asked)) as { periods: { noData?: true }[] };
  expect(answer).toHaveProperty('withoutBills', ['2026-08', '2026-10']);
  expect(answer.periods.map(({ noData }) => noData)).toEqual([true, undefined, true, undefined]);
});

test('where credits have paid for all, the most expensive resources are those that were billed most', async () => {
  const billed = [1, 2, 50].map(invoice => ({
    resourceId: `i-${invoice}`,
    ...money(0),
    invoice: money(invoice).invoice,
  }));
  const engine = {
    query: async (_path: string, { sortBy, limit }: { sortBy: string; limit: number }) => ({
      summaries: (sortBy === 'invoice' ? billed.toReversed() : billed).slice(0, limit),
    }),
  } as unknown as EngineClient;
  const asked = { accountId: 'a1', start: '2024-10', end: '2024-10', filters: [], top: 1 };
  const answer = await detailTools.find(({ name }) => name === 'qan_resources')!.read(engine, asked);
  expect(answer).toMatchObject({ resources: [{ id: 'i-50' }] });
});

test('what a resource cost in a time of which some months have no bills is no measure for the one after it', async () => {
  const isComparedFrom = async (first: string) => {
    const bills = ['2024-01', '2024-02', '2024-03'].filter(month => month >= first).map(month => abill(month, []));
    const summaries = [{ ...money(90), resourceId: 'i-1' }];
    const engine = { query: async () => ({ dataPlane: { bills }, summaries }) } as unknown as EngineClient;
    const asked = { accountId: 'a1', start: '2024-04', end: '2024-06', filters: [], top: 5 };
    const answer = await detailTools.find(({ name }) => name === 'qan_resources')!.read(engine, asked);
    return 'previousPayment' in (answer as { resources: object[] }).resources[0]!;
  };
  expect([await isComparedFrom('2024-01'), await isComparedFrom('2024-02')]).toEqual([true, false]);
});

test('the smallest quantity is told with its cost', async () => {
  const used = { ...usage('S3', 5), usageByUnit: [{ unit: 'TB', curr: 0.00123456789, prev: 0 }] };
  const engine = { query: async () => ({ usageList: [{ timestamp: '2026-10', byGroup: [used] }] }) };
  const asked = { accountId: 'a1', start: '2026-10', end: '2026-10', filters: [], top: 5 };
  const answer = await detailTools[0]!.read(engine as unknown as EngineClient, asked);
  expect(answer).toMatchObject({ periods: [{ items: [{ usage: '0.00123 TB', payment: 5 }] }] });
});

test('what was used before is told of a whole month: a higher price mustn’t pass for a higher use', async () => {
  vi.useFakeTimers({ now: new Date(2026, 11, 20, 9) });
  const itemIn = async (month: string) => {
    const used = usage('EC2', 90, { usageByUnit: [{ unit: 'Hrs', curr: 30, prev: 31, est: 40 }] });
    const engine = { query: async () => ({ usageList: [{ timestamp: month, byGroup: [used] }] }) };
    const asked = { accountId: 'a1', start: month, end: month, filters: [], top: 5 };
    const answer = await detailTools[0]!.read(engine as unknown as EngineClient, asked);
    return (answer as { periods: { items: { previousUsage?: string }[] }[] }).periods[0]!.items[0]!.previousUsage;
  };
  expect([await itemIn('2026-10'), await itemIn('2026-12')]).toEqual(['31 Hrs', undefined]);
});

test('an item of a running month is told with all that is expected, also where that is paid, and no use of 0', async () => {
  vi.useFakeTimers({ now: new Date(2026, 11, 20, 9) });
  const itemOf = (key: string, paid: number, expected: number) => {
    const payment = { curr: amount(paid), prev: amount(9), est: amount(expected) };
    return usage(key, paid, { bill: { ...usage(key, paid).bill, payment } });
  };
  const byGroup = [itemOf('rent', 30, 30), itemOf('plan', 0, 20)];
  const engine = { query: async () => ({ usageList: [{ timestamp: '2026-12', byGroup }] }) };
  const asked = { accountId: 'a1', start: '2026-12', end: '2026-12', filters: [], top: 5 };
  const answer = await detailTools[0]!.read(engine as unknown as EngineClient, asked);
  expect(answer).toMatchObject({
    periods: [
      {
        items: [
          { usage: '30 GB', payment: 30, expectedPayment: 30 },
          { usage: undefined, expectedPayment: 20 },
        ],
      },
    ],
  });
});

test('what is shared of an account in part isn’t told as all that it cost', async () => {
  const attributes = { dimensions: [{ key: 'service', values: ['EC2'] }] };
  const sharedAccounts = [
    { accountId: 'part', rbacAccessId: 'g', attributes },
    { accountId: 'whole', rbacAccessId: 'g' },
  ];
  const engine = {
    read: async () => ({ userTargets: { sharedAccounts } }),
    query: async () => ({ dataPlane: { bills: [abill('2024-03', [group('EC2', 5)])] } }),
  } as unknown as EngineClient;
  const askedOf = (id: string) => ({ type: 'account', id, start: '2024-03', end: '2024-03', top: 5, filters: [] });
  expect(await billTools[0]!.read(engine, askedOf('part'))).toHaveProperty('onlyPart', attributes);
  expect(await billTools[0]!.read(engine, askedOf('whole'))).not.toHaveProperty('onlyPart');
});

test('what a provider costs counts its accounts that aren’t listed, too', async () => {
  const accounts = [9, 5, 5].map((cost, index) =>
    abill('', [], { ...money(cost), id: `a${index}`, type: index > 0 ? 'AWS' : 'GCP' }),
  );
  const engine = {
    read: async () => ({}),
    query: async () => ({ dataPlane: { bills: [pbill('2024-03', accounts)] } }),
  } as unknown as EngineClient;
  const asked = {
    type: 'all',
    start: '2024-03',
    end: '2024-03',
    groupBy: 'provider',
    currency: '',
    top: 1,
    filters: [],
  };
  expect(await billTools[0]!.read(engine, asked)).toMatchObject({
    bills: [{ accounts: [{ id: 'a0' }, { others: 2 }], groups: [{ key: 'AWS', payment: 10 }, { others: 1 }] }],
  });
});

test('the accounts of a service tell what was billed where credits paid it, and no 0 where they have no bill', async () => {
  const covered = { ...group('EC2', 0), invoice: money(4).invoice };
  const accounts = [
    abill('', [group('EC2', 0)], { id: 'late', name: 'Late', noData: true }),
    abill('', [covered], { id: 'credited', name: 'Credited' }),
  ];
  const engine = {
    read: async () => ({}),
    query: async () => ({ dataPlane: { bills: [pbill('2024-03', accounts)] } }),
  } as unknown as EngineClient;
  const asked = { type: 'all', start: '2024-03', end: '2024-03', currency: '', top: 5, filters: [] };
  const told = [
    { id: 'credited', name: 'Credited', payment: 0, invoice: 6 },
    { id: 'late', name: 'Late', noData: true },
  ];
  expect(await billTools[0]!.read(engine, asked)).toMatchObject({ bills: [{ groups: [{ accounts: told }] }] });
});

test('a cost centre’s month says whether it, or the one before it, was allocated by rules of its own', async () => {
  const special = [
    { month: '2024-03', custom: true },
    { month: '2024-06', locked: true },
  ];
  const engine = {
    read: async (path: string) => ({ list: path.endsWith('/months') ? special : [{ id: 'r1' }] }),
    query: async () => ({ dataPlane: { bills: [] } }),
  } as unknown as EngineClient;
  const isTold = async (month: string) => {
    const asked = {
      type: 'unit',
      id: 'u1',
      domainId: 'o1',
      start: month,
      end: month,
      currency: '',
      top: 5,
      filters: [],
    };
    return 'otherRules' in (await billTools[0]!.read(engine, asked));
  };
  const told = await Promise.all(['2024-02', '2024-03', '2024-04', '2024-05', '2024-06'].map(isTold));
  expect(told).toEqual([false, true, true, false, false]);
});

test('what an engine leaves out of its answer because it is 0 is told as 0', async () => {
  const range = { isAnomaly: true, expected: 90, lower: 80, upper: 100 };
  const day = { timestamp: '2026-11-03', currency: 'EUR', anomaly: { payment: { onDemand: { range } } } };
  const unbilled = { timestamp: '2026-11-04', noData: true };
  const engine = {
    read: async () => ({ balance: { currency: 'EUR' } }),
    query: async () => ({ dataPlane: { anomalies: [day, unbilled] } }),
  } as unknown as EngineClient;
  const read = (name: string, input: object) =>
    detailTools.find(tool => tool.name === name)!.read(engine, { ...input });
  expect(await read('qan_balance', { accountId: 'a1' })).toEqual({ balance: { amount: 0, currency: 'EUR' } });
  expect(await read('qan_anomalies', { accountId: 'a1', month: '2026-11' })).toMatchObject({
    // Nobody knows of the days after it.
    judgedUpTo: '2026-11-03',
    days: [{ payment: 0, expected: 90 }],
  });
});

test('no day counts as usual before it is over', async () => {
  vi.useFakeTimers({ now: new Date(2026, 11, 2, 9) });
  const days = ['2026-12-01', '2026-12-02'].map(timestamp => ({ timestamp, currency: 'EUR' }));
  const read = async (anomalies: object[]) => {
    const engine = { query: async () => ({ dataPlane: { anomalies } }) } as unknown as EngineClient;
    const tool = detailTools.find(({ name }) => name === 'qan_anomalies')!;
    return tool.read(engine, { accountId: 'a1', month: '2026-12', currency: '' });
  };
  expect(await read(days)).toEqual({ judgedUpTo: '2026-12-01', days: [] });
  expect(await read(days.slice(1))).toHaveProperty('neverJudged');
  // Nor can it be told of an account that has only begun.
  const range = { isAnomaly: false, skipped: true, curr: 5, upper: 0 };
  const first = { ...days[0], anomaly: { payment: { onDemand: { range } } } };
  expect(await read([first])).toHaveProperty('neverJudged');
});
