import { QueryClientProvider } from '@tanstack/react-query';
import { fireEvent, render, screen, waitFor } from '@testing-library/react';
import { type ComponentProps } from 'react';
import { ResponsiveContainer } from 'recharts';
import { beforeEach, expect, test, vi } from 'vitest';
import { abill, group, usage } from '#common/billFixtures.ts';
import type { UsageQuery } from '#common/billRequests.ts';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { GrantContext } from '#page/api/GrantContext.tsx';
import { queryClient } from '#page/api/queryClient.ts';
import { i18n } from '#page/config/i18n.ts';
import { ChartTabShell } from './ChartTabShell.tsx';
import { useUsageSummary } from './useUsageSummary.ts';

beforeEach(async () => {
  await i18n.changeLanguage('en');
  queryClient.clear();
  // jsdom lays nothing out: there is room for the wide form.
  vi.spyOn(Element.prototype, 'clientWidth', 'get').mockReturnValue(1000);
  return () => void vi.restoreAllMocks();
});

const rows = [
  usage('1', 30, { groupKey: { key: 'ecs', desc: '' }, chargeItemName: 'Traffic' }),
  usage('2', 20, { groupKey: { key: 'ecs', desc: '' }, chargeItemCode: 'disk' }),
];
const engineOfUsage = () =>
  fakeEngine(({ body, path }) => {
    const { timePeriod, detailMode } = (body ?? {}) as Partial<UsageQuery>;
    if (path.endsWith('/bills')) return success({ dataPlane: { bills: [] } });
    if (detailMode) return success({ detailPage: { rows: [], periods: ['2024-05'], total: 0 } });
    return success({ usageList: [{ timestamp: timePeriod?.start, byGroup: rows }] });
  });

type Props = ComponentProps<typeof ChartTabShell>;
const card = (props: Partial<Props> = {}) => (
  <QueryClientProvider client={queryClient}>
    <GrantContext value={{ rbacAccessId: 'g7', isShared: true }}>
      {/* Stands in for the layout that jsdom lacks. */}
      <ResponsiveContainer width={800} height={360}>
        <ChartTabShell
          abill={abill('2024-05', [group('ecs', 50)])}
          accountId="a1"
          period="2024-05"
          granularity="monthly"
          groupBy="service"
          billIncludes={{ dimensions: [{ key: 'region', values: ['b', 'a'] }], tag: { key: 'env', values: ['prod'] } }}
          currency="CNY"
          {...props}
        />
      </ResponsiveContainer>
    </GrantContext>
  </QueryClientProvider>
);
const openTab = (name: string) => fireEvent.click(screen.getByRole('radio', { name }));

test('a leaf opens the usage behind it, under the filters and the grant of the view', async () => {
  const engine = engineOfUsage();
  render(card());
  fireEvent.click(await screen.findByText('disk'));
  expect((await screen.findByRole('dialog')).textContent).toContain('Shop · ecs · disk2024-05');
  await waitFor(() => expect(engine.requests).toHaveLength(2));
  expect(engine.requests[1]).toMatchObject({
    headers: { 'X-Rbac-Access-ID': 'g7' },
    body: {
      chargeItemKey: 'disk',
      granularity: 'monthly',
      timePeriod: { start: '2024-05', end: '2024-05' },
      includes: {
        dimensions: [
          { key: 'region', values: ['b', 'a'] },
          { key: 'service', values: ['ecs'] },
        ],
        tag: { key: 'env', values: ['prod'] },
      },
    },
  });
});

test('each tab asks only for what it shows, and a day has no daily tab', async () => {
  const engine = engineOfUsage();
  const { rerender } = render(card());
  await screen.findByText('disk');
  openTab('Daily');
  await screen.findByText('No daily data');
  expect(engine.calls()).toEqual(['POST /v1/qan/prov/account/a1/bill/usage/v2', 'POST /v1/qan/prov/account/a1/bills']);
  rerender(card({ period: '2024-05-03', granularity: 'daily' }));
  await screen.findByText('disk');
  expect(screen.getAllByRole('radio').map(tab => tab.textContent)).toEqual(['Group', 'Cost flow']);
});

test('days that the view has loaded are not asked for again; some accounts have none', async () => {
  const engine = engineOfUsage();
  const { rerender } = render(card({ forecastLoading: true, metric: 'invoice' }));
  await screen.findByText('disk');
  expect(screen.queryByRole('button', { name: 'Invoice' })).toBeNull();
  openTab('Daily');
  rerender(card({ forecastBills: [] }));
  await screen.findByText('No daily data');
  rerender(card({ forecastError: 'Days are gone' }));
  await screen.findByText('Days are gone');
  rerender(card({ abill: abill('2024-05', [], { type: 'linode' }) }));
  await screen.findByText('This account does not provide daily cost details.');
  expect(screen.queryByRole('button', { name: 'Line chart' })).toBeNull();
  expect(engine.requests).toHaveLength(1);
});

test('the same filters in another order are one question', async () => {
  const engine = engineOfUsage();
  const asked = { accountId: 'a1', start: '2024-01', end: '2024-04-08', groupBy: 'vtag::team', currency: 'CNY' };
  function Reader({ end = asked.end, dimensions }: { end?: string; dimensions: { key: string; values: string[] }[] }) {
    const { data, loading } = useUsageSummary({ ...asked, end, includes: { dimensions } });
    return <p>{loading ? 'loading' : (data?.periods.map(({ timestamp }) => timestamp).join() ?? 'nothing')}</p>;
  }
  const region = { key: 'region', values: ['b', 'a'] };
  const service = { key: 'service', values: ['x'] };
  render(
    <QueryClientProvider client={queryClient}>
      <Reader dimensions={[region, service]} />
      <Reader dimensions={[service, { key: 'region', values: ['a', 'b'] }]} />
      <Reader dimensions={[]} end="2023-12" />
    </QueryClientProvider>,
  );
  expect(await screen.findAllByText('2024-01,2024-04-01')).toHaveLength(2);
  screen.getByText('nothing');
  expect(engine.requests.map(({ body }) => (body as UsageQuery).timePeriod)).toEqual([
    { start: '2024-01', end: '2024-03' },
    { start: '2024-04-01', end: '2024-04-08' },
  ]);
  expect(engine.requests[0]!.body).toMatchObject({
    skipDetail: true,
    includes: {
      dimensions: [
        { key: 'region', values: ['a', 'b'] },
        { key: 'service', values: ['x'] },
        { key: 'vtag::team', values: [] },
      ],
    },
  });
});
