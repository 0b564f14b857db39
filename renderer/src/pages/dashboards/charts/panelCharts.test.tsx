import { QueryClientProvider } from '@tanstack/react-query';
import { fireEvent, render, screen } from '@testing-library/react';
import { beforeEach, expect, test, vi } from 'vitest';
import { abill, group, money, pbill, uaccount, ubill } from '#common/billFixtures.ts';
import type { BillQuery } from '#common/billRequests.ts';
import { monthStart, today } from '#common/period.ts';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { i18n } from '#page/config/i18n.ts';
import type { PanelRange } from '../data/PanelChartModel.ts';
import type { PanelDataSource } from '../panelDataSource.ts';
import { source } from '../panelFixtures.ts';
import { ChargeItemUsageGroupChart } from './ChargeItemUsageGroupChart.tsx';
import { ChartRender } from './ChartRender.tsx';

beforeEach(async () => {
  queryClient.clear();
  await i18n.changeLanguage('en');
  return () => void vi.useRealTimers();
});

const DAYS = { granularity: 'daily', from: '2026-12-01', to: '2026-12-03' } as const;

function show(
  chartType: string,
  fields: Partial<PanelDataSource>,
  range: Partial<Omit<PanelRange, 'toCurrency'>> = {},
  providerType = 'AWS',
) {
  const Chart = fields.type === 'chargeItemUsageGroup' ? ChargeItemUsageGroupChart : ChartRender;
  const panel = { chartType, dataSource: source(fields) };
  render(
    <QueryClientProvider client={queryClient}>
      <Chart panel={panel} providerType={providerType} {...DAYS} {...range} toCurrency="USD" />
    </QueryClientProvider>,
  );
}

const bills = (...amounts: number[]) => {
  const groups = amounts.map((amount, place) => group(`Service ${place}`, amount));
  return success({ dataPlane: { bills: [abill('2026-12-01', groups, { currency: 'USD' })] } });
};

const { invoice } = money(5);
const paidByCredits = success({
  dataPlane: { bills: [abill('2026-12-01', [group('VM', 0, { invoice })], { currency: 'USD', invoice })] },
});

const paidAlone = { ...money(5), invoice: money(0).invoice };
const itemsWithoutInvoice = success({
  usageList: [
    {
      timestamp: '2026-12-01',
      byService: [
        { serviceName: 'VM', bill: money(5), chargeItemList: [{ name: 'Disk', usageSum: [], bill: paidAlone }] },
      ],
    },
  ],
});
const invoicedItems = { type: 'chargeItemBills', accountId: 'a1', serviceName: 'VM', metric: 'invoice' } as const;

test.each([
  ['Configure this panel to pick a data source', 'line', {}, bills(1)],
  ['No data available', 'line', { accountId: 'a1', groupBy: 'service' }, bills(0)],
  ['Refunds exceed the costs: -$1.50', 'pie', { accountId: 'a1', groupBy: 'service' }, bills(-1)],
  ['Nothing to pay. Invoiced: $7.50', 'treemap', { accountId: 'a1', groupBy: 'service' }, paidByCredits],
  ['Nothing to pay. Invoiced: $7.50', 'bar', { accountId: 'a1', groupBy: 'service' }, paidByCredits],
  // Its line lies at zero.
  ['Nothing to pay. Invoiced: $7.50', 'line', { accountId: 'a1' }, paidByCredits],
  [/^No invoiced amounts by charge item/, 'line', invoicedItems, itemsWithoutInvoice],
  ['Error loading data', 'bar', { accountId: 'a1' }, { status: 500, data: { code: 1 } }],
  ['No data for this range', '', { type: 'chargeItemUsageGroup', accountId: 'a1', serviceName: 'CDN' }, success({})],
] as const)('a panel without a chart says why: %s (%s)', async (text, chartType, fields, answer) => {
  fakeEngine(() => answer);
  show(chartType, fields);
  expect(await screen.findByText(text)).toBeTruthy();
});

test.each([
  { chartType: 'line', type: 'vIzoze', from: '2024-05-20', reads: /Choose whole months to see its costs/ },
  { chartType: '', type: 'chargeItemUsageGroup', from: '2024-05-20', reads: /Choose whole months to see its costs/ },
  { chartType: 'pie', type: 'vIzoze', from: '2024-04-20', reads: 'Whole months only: May 2024' },
] as const)('a $type of an account that is billed by the month, from $from: $reads', async each => {
  fakeEngine(({ body }) => {
    const isMonth = (body as BillQuery).granularity === 'monthly';
    const month = abill('2024-05', [group('VM', 5)], { type: 'Linode' });
    return success({ dataPlane: { bills: [isMonth ? month : abill('2024-06-01', [], { noData: true })] } });
  });
  const fields = { type: each.type, accountId: 'a1', serviceName: 'VM', groupBy: 'service' };
  show(each.chartType, fields, { from: each.from, to: '2024-06-10' }, 'Linode');
  await screen.findByText(each.reads);
});

test('a panel whose account was deleted says so, and offers no retry that never helps', async () => {
  fakeEngine(() => ({ status: 404, data: { code: 404, error: { message: 'No such account' } } }));
  show('line', { accountId: 'gone' });
  await screen.findByText('This was changed or deleted in the meantime');
  expect(screen.queryByRole('button', { name: 'Retry' })).toBeNull();
});

test('a ring lists its eight largest parts and the others with their shares', async () => {
  fakeEngine(() => bills(30, 20, 10, 10, 10, 5, 5, 4, 3, 3));
  show('pie', { accountId: 'a1', groupBy: 'service' });
  const parts = (await screen.findAllByRole('listitem')).map(part => part.textContent);
  expect(parts).toHaveLength(9);
  expect([parts[0], parts[8]]).toEqual(['Service 0$30.0030.00%', 'Others$6.006.00%']);
});

test('usage cards come by quantity and tell the day of it; changes below half a percent are none', async () => {
  const item = (name: string, curr: number) => ({ name, usageSum: [{ unit: 'GB', curr }] });
  const days = [
    { timestamp: '2026-12-02', items: [item('Storage', 1000), item('Traffic', 2000)] },
    { timestamp: '2026-12-03', items: [item('Storage', 1004), item('Traffic', 1990)] },
  ];
  const usageList = days.map(({ timestamp, items }) => ({
    timestamp,
    byService: [{ serviceName: 'CDN', chargeItemList: items }],
  }));
  fakeEngine(() => success({ usageList }));
  show('', { type: 'chargeItemUsageGroup', accountId: 'a1', serviceName: 'CDN' });
  const cards = (await screen.findAllByRole('listitem')).map(card => card.textContent);
  expect(cards).toEqual(['Traffic (GB)2K▼ 0.50%2026-12-03', 'Storage (GB)1K2026-12-03']);
  expect(screen.getByText('2026-12-01 ~ 2026-12-03')).toBeTruthy();
});

test.each([
  { to: '2024-06-30', reads: 'Traffic (GB)40▼ 50.00%2024-06' },
  { to: '2024-06-12', reads: 'Traffic (GB)402024-06-01~12' },
])('months up to $to: the last card compares whole months alone', async ({ to, reads }) => {
  const month = (timestamp: string, curr: number) => ({
    timestamp,
    byService: [{ serviceName: 'CDN', chargeItemList: [{ name: 'Traffic', usageSum: [{ unit: 'GB', curr }] }] }],
  });
  const usageList = [month('2024-05', 80), month('2024-06', 40)];
  fakeEngine(({ body }) => {
    const { granularity, timePeriod } = body as { granularity: string; timePeriod: { start: string; end: string } };
    const isAsked = ({ timestamp }: { timestamp: string }) =>
      timestamp >= timePeriod.start.slice(0, 7) && timestamp <= timePeriod.end.slice(0, 7);
    const found = usageList.filter(isAsked);
    return success({
      usageList: granularity === 'monthly' ? found : found.map(each => ({ ...each, timestamp: timePeriod.start })),
    });
  });
  const range = { granularity: 'monthly', from: '2024-01-01', to } as const;
  show('', { type: 'chargeItemUsageGroup', accountId: 'a1', serviceName: 'CDN' }, range);
  expect((await screen.findByRole('listitem')).textContent).toBe(reads);
});

test('a usage card compares its month with the one before, never with an earlier one across a month without a bill', async () => {
  const month = (timestamp: string, curr: number) => ({
    timestamp,
    byService: [{ serviceName: 'CDN', chargeItemList: [{ name: 'Traffic', usageSum: [{ unit: 'GB', curr }] }] }],
  });
  fakeEngine(({ path }) =>
    path.endsWith('/bills')
      ? success({ dataPlane: { bills: [abill('2024-05', [], { noData: true })] } })
      : success({ usageList: [month('2024-04', 80), month('2024-06', 40)] }),
  );
  const range = { granularity: 'monthly', from: '2024-04-01', to: '2024-06-30' } as const;
  show('', { type: 'chargeItemUsageGroup', accountId: 'a1', serviceName: 'CDN' }, range);
  expect((await screen.findByRole('listitem')).textContent).toBe('Traffic (GB)402024-06');
});

test.each(['isPreviousBegun', 'isPreviousCut'])('a usage card compares no month with a part of one: %s', async flag => {
  const month = (timestamp: string, curr: number) => ({
    timestamp,
    byService: [{ serviceName: 'CDN', chargeItemList: [{ name: 'Traffic', usageSum: [{ unit: 'GB', curr }] }] }],
  });
  fakeEngine(({ path }) =>
    path.endsWith('/bills')
      ? success({ dataPlane: { bills: [abill('2024-05', []), abill('2024-06', [], { [flag]: true })] } })
      : success({ usageList: [month('2024-05', 20), month('2024-06', 40)] }),
  );
  const range = { granularity: 'monthly', from: '2024-05-01', to: '2024-06-30' } as const;
  show('', { type: 'chargeItemUsageGroup', accountId: 'a1', serviceName: 'CDN' }, range);
  expect((await screen.findByRole('listitem')).textContent).toBe('Traffic (GB)402024-06');
});

test.each([
  { april: 10, reads: 'Tokens40▲ 100.00%2024-06' },
  { april: 0, reads: 'Tokens402024-06' },
])('a usage card of what was used $april times before the last two months reads "$reads"', async ({ april, reads }) => {
  const usageList = Object.entries({ '2024-04': april, '2024-05': 20, '2024-06': 40 }).map(([timestamp, curr]) => ({
    timestamp,
    byService: [{ serviceName: 'API', chargeItemList: [{ name: 'Tokens', usageSum: [{ unit: '', curr }] }] }],
  }));
  fakeEngine(({ path }) => success(path.endsWith('/bills') ? { dataPlane: { bills: [] } } : { usageList }));
  const range = { granularity: 'monthly', from: '2024-04-01', to: '2024-06-30' } as const;
  show('', { type: 'chargeItemUsageGroup', accountId: 'a1', serviceName: 'API' }, range);
  expect((await screen.findByRole('listitem')).textContent).toBe(reads);
});

test('a chart of how much was used says in which unit, beside bare numbers', async () => {
  const chargeItemList = [{ name: 'Tokens', usageSum: [{ unit: 'million tokens', curr: 40 }] }];
  const byService = [{ serviceName: 'API', chargeItemList }];
  fakeEngine(() => success({ usageList: [{ timestamp: '2026-12-02', byService }] }));
  show('line', { type: 'chargeItemUsage', accountId: 'a1', serviceName: 'API', chargeItemName: 'Tokens' });
  expect(await screen.findByText('million tokens')).toBeTruthy();
});

test('usage cards of an account that is billed by the month have the running month, too', async () => {
  const [from, to] = [monthStart(today()), today()];
  const timestamp = to.slice(0, 7);
  const chargeItemList = [{ name: 'Traffic', usageSum: [{ unit: 'GB', curr: 40 }] }];
  fakeEngine(({ body }) =>
    success({
      usageList:
        (body as BillQuery).granularity === 'monthly'
          ? [{ timestamp, byService: [{ serviceName: 'CDN', chargeItemList }] }]
          : [],
    }),
  );
  show(
    '',
    { type: 'chargeItemUsageGroup', accountId: 'a1', serviceName: 'CDN' },
    { granularity: 'monthly', from, to, toMonthEnd: true },
  );
  expect((await screen.findByRole('listitem')).textContent).toBe(`Traffic (GB)40${timestamp}`);
});

test('a ring sums up whole months, also what no provider bills by day; a line shows the days', async () => {
  const engine = fakeEngine(() => bills(30));
  const asked = () => engine.requests.map(({ body }) => (body as { granularity: string }).granularity);
  show('pie', { accountId: 'a1', groupBy: 'service' }, { to: '2026-12-31' });
  await screen.findByRole('listitem');
  show('line', { accountId: 'a1', groupBy: 'service' }, { to: '2026-12-31' });
  await expect.poll(asked).toEqual(['monthly', 'daily']);
});

test('a chart of all accounts is there before it is known what those billed by the month cost', async () => {
  const month = Promise.withResolvers<{ status: number }>();
  const day = pbill('2026-11-01', [abill('2026-11-01', [group('VM', 5), group('CDN', 3)])]);
  fakeEngine(({ body }) =>
    (body as BillQuery).granularity === 'monthly' ? month.promise : success({ dataPlane: { bills: [day] } }),
  );
  show('line', { type: 'pBills', groupBy: 'service' }, { from: '2026-11-01', to: '2026-11-30' });
  await screen.findByText('CDN');
  expect(screen.queryByRole('button', { name: 'Retry' })).toBeNull();
  month.resolve({ status: 500 });
  await screen.findByText("Accounts billed only by month couldn't be loaded");
  fakeEngine(() => {
    const linode = abill('2026-11', [group('VM', 577)], { type: 'Linode' });
    return success({ dataPlane: { bills: [pbill('2026-11', [linode])] } });
  });
  fireEvent.click(screen.getByRole('button', { name: 'Retry' }));
  await screen.findByText('Not shown by day: $577.00 from monthly-only accounts');
});

test.each([
  { chartType: 'pie', fields: { type: 'pBills', groupBy: 'provider' } },
  { chartType: 'line', fields: { type: 'pBills', groupBy: 'total' } },
  { chartType: 'pie', fields: { accountId: 'a1', groupBy: 'service' } },
  { chartType: 'pie', fields: { type: 'chargeItemBills', accountId: 'a1', serviceName: 'VM' } },
] as const)('a $chartType of $fields names the account whose sync has stopped', async ({ chartType, fields }) => {
  fakeEngine(({ path, body }) => {
    const timestamp = (body as BillQuery).granularity === 'monthly' ? '2024-06' : '2024-06-01';
    const groups = [group('VM', 5)];
    const { payment } = money(5);
    const office = abill(timestamp, groups, { name: 'Office', payment: { ...payment, est: money(9).payment.curr } });
    const shop = abill(timestamp, groups, { id: 'a2' });
    const isOfAll = path.endsWith('/prov/bills');
    const byService = [{ serviceName: 'VM', chargeItemList: [{ name: 'Hours', usageSum: [], bill: money(5) }] }];
    return success({
      dataPlane: { bills: [isOfAll ? pbill(timestamp, [office, shop]) : office] },
      usageList: [{ timestamp, byService }],
    });
  });
  show(chartType, fields, { from: '2024-06-01', to: '2024-06-30' });
  await screen.findByText('Bills are missing: Office');
});

test('a panel of the month that has just ended names whose invoice nobody has entered yet', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2027-01-04T12:00') });
  fakeEngine(({ path, body }) => {
    const timestamp = (body as BillQuery | undefined)?.granularity === 'monthly' ? '2026-12' : '2026-12-31';
    const { payment } = money(0);
    const before = { payment: { ...payment, prev: money(9).payment.curr } };
    const rent = abill(timestamp, [], { id: 'a2', name: 'Rent', type: 'CustomCloud', noData: true, ...before });
    const bill = pbill(timestamp, [abill(timestamp, [group('VM', 5)]), rent]);
    return success(path.endsWith('/prov/bills') ? { dataPlane: { bills: [bill] } } : {});
  });
  show('pie', { type: 'pBills', groupBy: 'provider' }, { from: '2026-12-01', to: '2026-12-31' });
  await screen.findByText('Bills still to come: Rent');
});

test.each([
  { chartType: 'pie', of: 'an account', source: { groupBy: 'service' } },
  { chartType: 'line', of: 'an account', source: {} },
  { chartType: 'pie', of: 'one of its services', source: { type: 'chargeItemBills', serviceName: 'VM' } },
] as const)('a $chartType of what $of is paid names the month for which somebody has entered that', async panel => {
  const entered = money(5);
  entered.payment.curr.overridden = true;
  fakeEngine(() => success({ dataPlane: { bills: [abill('2024-06', [group('VM', 5)], entered)] } }));
  show(panel.chartType, { accountId: 'a1', ...panel.source }, { from: '2024-06-01', to: '2024-06-30' });
  await screen.findByText('Overridden: 2024-06');
});

test('a ring of a year says how many of its months have bills, and whose begin after others', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2027-02-10T09:00') });
  const bill = (month: string, name: string) => abill(month, [], { id: name, name, type: 'AWS', ...money(5) });
  const months = [
    pbill('2026-11', [bill('2026-11', 'Shop')]),
    pbill('2026-12', [bill('2026-12', 'Shop'), bill('2026-12', 'Assistants')]),
  ];
  fakeEngine(() => success({ dataPlane: { bills: months } }));
  const year = { from: '2026-01-01', to: '2026-12-31', granularity: 'monthly' } as const;
  show('pie', { type: 'pBills', groupBy: 'account' }, year);
  await screen.findByText('Total (2 months)');
  await screen.findByText('First bill: Assistants (2026-12)');
});

test('a ring of the week that has just ended says that the last bills of its account are still to come', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-21T09:00') });
  const { payment } = money(0);
  const awaited = { noData: true, payment: { ...payment, est: money(9).payment.curr } };
  const days = [
    abill('2026-12-19', [group('VM', 5)], { id: 'a1', name: 'Shop' }),
    abill('2026-12-20', [], { id: 'a1', name: 'Shop', ...awaited }),
  ];
  fakeEngine(({ path }) => {
    const bills = path.endsWith('/prov/bills') ? days.map(day => pbill(day.timestamp, [day])) : days;
    return success({ dataPlane: { bills } });
  });
  show('pie', { accountId: 'a1', groupBy: 'service' }, { from: '2026-12-14', to: '2026-12-20' });
  await screen.findByText('Bills still to come: Shop');
});

test('a panel of an organisation that others share tells by its own days whose last bills are still to come', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-02T09:00') });
  const { payment } = money(0);
  const awaited = { noData: true, payment: { ...payment, est: money(9).payment.curr } };
  const of = (timestamp: string, fields = {}) =>
    ubill(timestamp, 'd1', 5, { billByAccount: [uaccount('Shop', 5), uaccount('Robotics', 5, fields)] });
  fakeEngine(({ path, body }) => {
    if (!path.includes('/d1/')) return success({});
    const isDaily = (body as BillQuery).granularity === 'daily';
    const bills = isDaily ? [of('2026-11-29'), of('2026-11-30', awaited)] : [of('2026-11')];
    return success({ dataPlane: { bills } });
  });
  const fields = { type: 'dBills', domainId: 'd1', rbacAccessId: 'g1', groupBy: 'account' } as const;
  show('pie', fields, { from: '2026-11-01', to: '2026-11-30' });
  await screen.findByText('Bills still to come: Robotics');
});

test.each(['pie', 'line'])(
  'a %s of an organisation names the accounts that nobody has entered, or shares any longer, or in part, and tells what nobody bears',
  async type => {
    const unshared = { withdrawnAccounts: ['Office'], partAccounts: ['Robotics'] };
    fakeEngine(({ path, body }) => {
      if (path.includes('/progress')) return success({ list: [{ accountId: 'a1', total: 20, assigned: 5 }] });
      const timestamp = (body as BillQuery).granularity === 'monthly' ? '2024-06' : '2024-06-01';
      const { curr: nothing } = money(0).payment;
      const costs = { curr: nothing, prev: nothing, est: nothing };
      const unentered = { noData: true, isUnentered: true, payment: costs, invoice: costs };
      const billByAccount = [uaccount('a1', 5), uaccount('Rack', 0, { accountType: 'CustomCloud', ...unentered })];
      return success({ dataPlane: { bills: [ubill(timestamp, 'd1', 5, { billByAccount, ...unshared })] } });
    });
    const fields = { type: 'dBills', domainId: 'd1', rulesetId: 'r1', groupBy: 'account' } as const;
    show(type, fields, { from: '2024-06-01', to: '2024-06-30' });
    await screen.findByText('Bills are missing: Rack, Office');
    await screen.findByText('Partial data: Robotics');
    await screen.findByText('75% unallocated');
  },
);

test('a panel of an organisation that shows a part of two months tells of both what nobody bears', async () => {
  const totals: Record<string, number> = { '2024-05': 10, '2024-06': 30 };
  fakeEngine(({ path, body }) => {
    const month = Object.keys(totals).find(each => JSON.stringify([path, body]).includes(each))!;
    if (path.includes('/progress')) return success({ list: [{ accountId: 'a1', total: totals[month], assigned: 10 }] });
    return success({ dataPlane: { bills: [ubill('2024-06-01', 'd1', 5, { billByAccount: [uaccount('a1', 5)] })] } });
  });
  const fields = { type: 'dBills', domainId: 'd1', rulesetId: 'r1', groupBy: 'account' } as const;
  show('pie', fields, { from: '2024-05-20', to: '2024-06-10' });
  await screen.findByText(/^May 1.*Jun 30, 2024: 50% unallocated$/);
});

test.each<{ chartType: string; fields: Partial<PanelDataSource>; paid?: number }>([
  { chartType: 'line', fields: {} },
  { chartType: 'pie', fields: { groupBy: 'service' } },
  { chartType: 'bar', fields: { type: 'chargeItemBills', serviceName: 'VM' } },
  { chartType: '', fields: { type: 'chargeItemUsageGroup', serviceName: 'VM' } },
  // Credits have paid for what was used.
  { chartType: '', fields: { type: 'chargeItemUsageGroup', serviceName: 'VM' }, paid: 0 },
  { chartType: 'line', fields: { type: 'chargeItemUsage', serviceName: 'VM', chargeItemName: 'Hours' }, paid: 0 },
])(
  'a $chartType of $fields without any data names the account whose sync has stopped',
  async ({ paid = 9, ...panel }) => {
    fakeEngine(({ path, body }) => {
      if (!path.endsWith('/bills')) return success({ usageList: [] });
      const timestamp = (body as BillQuery).granularity === 'monthly' ? '2024-06' : '2024-06-01';
      const { payment, invoice } = money(0);
      const before = {
        payment: { ...payment, prev: money(paid).payment.curr },
        invoice: { ...invoice, prev: money(9).invoice.curr },
      };
      return success({ dataPlane: { bills: [abill(timestamp, [], { noData: true, ...before })] } });
    });
    show(panel.chartType, { accountId: 'a1', ...panel.fields }, { from: '2024-06-01', to: '2024-06-30' });
    await screen.findByText('Bills are missing: Shop');
  },
);

test.each([
  { case: 'an organisation', source: { type: 'dBills', domainId: 'd1', rulesetId: 'r1', groupBy: 'account' } },
  { case: 'all accounts', source: { type: 'pBills', groupBy: 'account' } },
] as const)('a panel of $case says at once that a month was locked before all bills had come', async ({ source }) => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-02T12:00') });
  const costs = { ...money(4).payment, est: money(9).payment.curr };
  const fields = { isCutByLock: true, payment: costs, invoice: costs };
  fakeEngine(({ path, body }) => {
    const isOfMonth = (body as BillQuery | undefined)?.granularity === 'monthly';
    if (!isOfMonth) return success({});
    const billByAccount = [uaccount('Data', 4, { accountType: 'GCP', ...fields })];
    const own = abill('2026-11', [group('VM', 4)], { name: 'Data', type: 'GCP', ...fields });
    const isOfAll = path.endsWith('/prov/bills');
    return success({
      dataPlane: { bills: [isOfAll ? pbill('2026-11', [own]) : ubill('2026-11', 'd1', 4, { billByAccount })] },
    });
  });
  show('pie', source, { from: '2026-11-01', to: '2026-11-30', granularity: 'monthly' });
  await screen.findByText('Bills are missing: Data');
  await screen.findByText(/^2026-11 was locked before all bills had come/);
});
