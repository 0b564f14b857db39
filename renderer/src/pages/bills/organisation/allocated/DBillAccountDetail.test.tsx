import { screen, waitFor, within } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { useState } from 'react';
import { beforeEach, expect, test } from 'vitest';
import type { ApiRequest } from '#bridge/api.ts';
import { group, money, uaccount, usage } from '#common/billFixtures.ts';
import type { MountPoint, UBillAccount } from '#common/billRecords.ts';
import type { TableQueryScope } from '#common/billRequests.ts';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { i18n } from '#page/config/i18n.ts';
import { AccountRBillSum } from './AccountRBillSum.tsx';
import { DBillAccountDetail, type DBillAccountDetailProps } from './DBillAccountDetail.tsx';
import { showAllocated } from './showAllocated.tsx';

type Body = { timestamp: string; groupKey: string; mountPointId: string; scope: TableQueryScope };

const dims = (service: string, region: string) => [
  { groupBy: 'service', groupKey: { key: service, desc: '' } },
  { groupBy: 'region', groupKey: { key: region, desc: '' } },
];
const row = (unitId: string, coverage: number, service: string, region: string, payment: number) => ({
  ...money(payment),
  unitId,
  unitName: `/${unitId}`,
  coverage,
  dims: dims(service, region),
});
const rows = [row('web', 0.6, 'EC2', 'eu', 60), row('mount-x', 0.00004, 'EC2', 'us', 40), row('web', 0, 'S3', 'eu', 5)];
/** One charge item that two cost centres share. */
const charged = [
  usage('hours', 60, {
    accountId: 'a',
    unitId: 'web',
    coverage: 0.6,
    chargeItemName: 'Hours',
    dimList: dims('EC2', 'eu'),
  }),
  usage('hours', 40, {
    accountId: 'a',
    unitId: 'lab',
    coverage: 0.4,
    chargeItemName: 'Hours',
    dimList: dims('EC2', 'us'),
  }),
];
const resource = (resourceId: string) => ({
  ...money(3),
  mrn: resourceId,
  resourceId,
  alias: '',
  accountId: 'a',
  accountType: 'AWS',
  coverage: 0.6,
  dimList: dims('EC2', 'eu'),
});

function answer({ path, body }: ApiRequest) {
  if (path.endsWith('/bill/rows')) return success({ dataPlane: { list: rows } });
  if (path.endsWith('/usage')) return success({ dataPlane: { usage: { usageList: charged } } });
  const { page } = (body as Body).scope.paginator;
  const dimList = [
    { groupBy: 'service', groups: [{ key: 'EC2' }, { key: 'S3' }] },
    { groupBy: 'vtag::team', groups: [] },
  ];
  return success({ summaries: [resource(`disk-${page}`)], total: 65, dimList });
}

const account = uaccount('a', 105, { groupBy: 'service', groups: [group('EC2', 100), group('S3', 5)] });

function show(props: Partial<DBillAccountDetailProps> = {}, of: UBillAccount = account) {
  return showAllocated(
    <DBillAccountDetail
      account={of}
      drillAccounts={[of]}
      drillRootLabel="All"
      domainId="d1"
      rulesetId="r1"
      currency="CNY"
      month="2024-03"
      granularity="monthly"
      {...props}
    />,
  );
}

const tab = (name: string) => userEvent.click(screen.getByRole('tab', { name }));
const press = (name: string | RegExp) => userEvent.click(screen.getByRole('button', { name }));
const tableRows = () =>
  screen
    .getAllByRole('row')
    .slice(1)
    .map(({ textContent }) => textContent);

beforeEach(async () => {
  await i18n.changeLanguage('en');
});

test('drilling asks nothing; what a column opens is narrowed to what leads there', async () => {
  const engine = fakeEngine(answer);
  show();
  await userEvent.click(await screen.findByText('a', { selector: 'section *' }));
  await userEvent.click(await screen.findByText('EC2'));
  await userEvent.click(await screen.findByText('eu'));
  expect(engine.calls()).toEqual(['POST /v1/qan/domain/d1/bill/rows']);
  expect(engine.requests[0]!.headers).toMatchObject({ 'X-Rbac-Access-ID': 'g1' });

  // The region's column: under the service, whatever region is chosen in it.
  await userEvent.click(screen.getAllByRole('button', { name: 'Usage' })[1]!);
  const dialog = within(await screen.findByRole('dialog', { name: /a · EC2 · Charge items/ }));
  expect(await dialog.findAllByText('Hours')).toHaveLength(2);
  // The service is the account's group: it goes as its key, and not as a filter, too.
  expect(engine.requests[1]!.path).toBe('/v1/qan/domain/d1/unit/d1/usage');
  expect(engine.requests[1]!.body).toMatchObject({ groupKey: 'EC2', timestamp: '2024-03', granularity: 'monthly' });
});

test('a charge item of two cost centres stays two over a range, each with its months', async () => {
  fakeEngine(answer);
  show({ months: ['2024-02', '2024-03'] });
  await tab('Charge & Usage');
  await screen.findAllByText('Hours');
  expect(tableRows().map(text => /[\d.]+%/.exec(text)![0])).toEqual(['60.00%', '40.00%']);
  expect(tableRows()[0]).toContain('¥120.00');
  expect(document.querySelector('table')!.textContent).not.toMatch(/[▲▼]/);
  await userEvent.hover(screen.getByRole('button', { name: '60.00%' }));
  const months = (await screen.findByRole('tooltip')).textContent;
  expect(months.indexOf('2024-03')).toBeLessThan(months.indexOf('2024-02'));
});

test.each(['By Group', 'Charge & Usage'])('%s: a month that fails leaves no partial sum', async name => {
  let failing = true;
  fakeEngine(request =>
    failing && (request.body as Body).timestamp === '2024-02'
      ? { status: 500, data: { code: 5, error: { message: 'Engine is busy' } } }
      : answer(request),
  );
  show({ months: ['2024-01', '2024-02', '2024-03'] });
  await tab(name);
  await screen.findByText('Engine is busy');
  expect(screen.queryByText('EC2')).toBeNull();
  failing = false;
  await press('Retry');
  expect(await screen.findAllByText('EC2')).not.toHaveLength(0);
});

test('a long range shows how far it is; who leaves it ends its requests', async () => {
  const answers: (() => void)[] = [];
  const engine = fakeEngine(async request => {
    await new Promise<void>(resolve => void answers.push(resolve));
    return answer(request);
  });
  const months = Array.from({ length: 30 }, (_, day) => `2024-04-${String(day + 1).padStart(2, '0')}`);
  show({ months, granularity: 'daily', monthlyBills: [] });
  await waitFor(() => expect(engine.requests).toHaveLength(8));
  answers[0]!();
  await screen.findByText('Loading… 1 / 30');
  await tab('By Period');
  for (const settle of answers) settle();
  await waitFor(() => expect(engine.cancelled.length).toBeGreaterThan(0));
  await waitFor(() => expect(queryClient.isFetching()).toBe(0));
  expect(engine.requests).toHaveLength(9);
});

test('parts name their cost centre and leave out what nobody bears, if asked to', async () => {
  fakeEngine(answer);
  show({ onlyMapped: true, defaultGroupKey: 'EC2' });
  await tab('By Group');
  await screen.findByText('/web');
  expect(tableRows()).toHaveLength(2);
  expect(within(screen.getByText('/mount-x').closest('tr')!).getByText('Mounted')).toBeTruthy();
});

const mountPoint: MountPoint = { id: 'm1', unitIdRemote: '', domainIdRemote: 'd2' };

test.each([
  { case: 'an account of its own', fields: {}, unit: 'u1', groupKey: 'EC2', mountPointId: '' },
  { case: 'one through a mount', fields: { mountPoint }, unit: 'm1-d2', groupKey: 'EC2', mountPointId: 'm1' },
  {
    case: 'one that is allocated by resource',
    fields: { isResourceMapping: true },
    unit: 'u1',
    groupKey: '',
    mountPointId: '',
  },
])('$case is asked for in its own place', async ({ fields, unit, groupKey, mountPointId }) => {
  const engine = fakeEngine(answer);
  show({ unitId: 'u1', defaultGroupKey: 'EC2' }, { ...account, ...fields });
  await screen.findByText('Drill-down');
  await waitFor(() => expect(engine.requests).toHaveLength(1));
  await tab('Resources');
  await tab('Charge & Usage');
  await screen.findAllByText('Hours');
  const [parts, resources, items] = engine.requests;
  expect(parts).toMatchObject({ path: '/v1/qan/domain/d1/unit/u1/bill/rows', body: { mountPointId } });
  expect(resources).toMatchObject({
    path: `/v1/qan/domain/d1/unit/${unit}/list-resource-bill-summary`,
    body: { groupKey },
  });
  expect(items).toMatchObject({ path: `/v1/qan/domain/d1/unit/${unit}/usage`, body: { groupKey } });
});

test('resources are paged and sorted by the engine; another sort or period starts at the first page', async () => {
  const engine = fakeEngine(answer);
  const months = ['2024-02', '2024-03'];
  const monthlyBills = months.map((month, index) => ({ month, bill: uaccount('a', 10 + index) }));
  show({ months, monthlyBills });
  await tab('Resources');
  await screen.findByText('disk-1');
  expect(screen.getByText('¥11.00')).toBeTruthy();
  await press('Next page');
  await press('Next page');
  await screen.findByText('disk-3');
  const column = screen.getByRole('columnheader', { name: 'Invoice' });
  await userEvent.click(within(column).getByRole('button'));
  await screen.findByText('disk-1');
  await userEvent.click(screen.getByRole('combobox', { name: 'Period' }));
  await userEvent.click(await screen.findByRole('option', { name: '2024-02' }));
  expect(await screen.findByText('¥10.00')).toBeTruthy();
  const asked = engine.requests.slice(-4).map(({ body }) => body as Body);
  expect(asked.map(({ timestamp, scope }) => [timestamp, scope.paginator.page, scope.sort!.column])).toEqual([
    ['2024-03', 2, 'payment'],
    ['2024-03', 3, 'payment'],
    ['2024-03', 1, 'invoice'],
    ['2024-02', 1, 'invoice'],
  ]);
  // A virtual tag has no column.
  expect(screen.queryByRole('columnheader', { name: 'team' })).toBeNull();
});

test('the history of a resource is found among many whose names begin alike', async () => {
  fakeEngine(request => {
    const { globalFilter, paginator } = (request.body as Body).scope ?? {};
    if (!globalFilter?.query) return answer(request);
    const alike = Array.from({ length: 30 }, (_, index) => resource(`disk-1${index}`));
    return success({ summaries: [...alike, resource('disk-1')].slice(0, paginator!.pageSize), total: 31 });
  });
  show();
  await tab('Resources');
  await screen.findByText('disk-1');
  await press('Resource history');
  await waitFor(() => expect(screen.getByRole('dialog').textContent).toContain('1–10 / 13'));
});

test('another range starts with its newest period, whatever was chosen before', async () => {
  fakeEngine(answer);
  function Ranges() {
    const [months, setMonths] = useState(['2024-02', '2024-03']);
    return (
      <>
        <button type="button" onClick={() => setMonths(['2024-04', '2024-05'])}>
          Next
        </button>
        <AccountRBillSum
          {...{ account, months }}
          domainId="d1"
          rulesetId="r1"
          currency="CNY"
          month=""
          granularity="monthly"
        />
      </>
    );
  }
  showAllocated(<Ranges />);
  const period = await screen.findByRole('combobox', { name: 'Period' });
  await userEvent.click(period);
  await userEvent.click(await screen.findByRole('option', { name: '2024-02' }));
  await press('Next');
  expect(period.textContent).toBe('2024-05');
});

test('a period opens as a bill of its own, under the same grant', async () => {
  fakeEngine(answer);
  const months = ['2024-01', '2024-02', '2024-03'];
  const monthlyBills = [
    { month: '2024-01', bill: { ...account, noData: true } },
    { month: '2024-02', bill: account },
  ];
  const { openTab } = show({ months, monthlyBills, defaultGroupKey: 'S3' });
  await tab('By Period');
  const [march, february, january] = tableRows();
  expect(march).toContain('¥0.00');
  expect(february).toContain('¥5.00');
  // What nobody has entered yet isn't free.
  expect(january).not.toContain('¥');
  await press('2024-02');
  expect(openTab).toHaveBeenCalledExactlyOnceWith('/bills/domain/d1?grant=g1&month=2024-02&currency=CNY');
});

test('by period, a month without a bill is none that cost nothing', async () => {
  fakeEngine(answer);
  const monthlyBills = [
    { month: '2024-01', bill: account },
    { month: '2024-02', bill: { ...account, noData: true } },
  ];
  show({ months: ['2024-01', '2024-02'], monthlyBills });
  await tab('By Period');
  expect(tableRows().map(text => text.includes('¥'))).toEqual([false, true]);
});
