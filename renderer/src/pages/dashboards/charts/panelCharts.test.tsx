import { QueryClientProvider } from '@tanstack/react-query';
import { render, screen } from '@testing-library/react';
import { beforeEach, expect, test } from 'vitest';
import { abill, group } from '#common/billFixtures.ts';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { i18n } from '#page/config/i18n.ts';
import type { PanelDataSource } from '../panelDataSource.ts';
import { source } from '../panelFixtures.ts';
import { ChargeItemUsageGroupChart } from './ChargeItemUsageGroupChart.tsx';
import { ChartRender } from './ChartRender.tsx';

beforeEach(async () => {
  queryClient.clear();
  await i18n.changeLanguage('en');
});

function show(chartType: string, fields: Partial<PanelDataSource>, to = '2026-12-03') {
  const Chart = fields.type === 'chargeItemUsageGroup' ? ChargeItemUsageGroupChart : ChartRender;
  const panel = { chartType, dataSource: source(fields) };
  render(
    <QueryClientProvider client={queryClient}>
      <Chart panel={panel} granularity="daily" from="2026-12-01" to={to} toCurrency="USD" />
    </QueryClientProvider>,
  );
}

const bills = (...amounts: number[]) => {
  const groups = amounts.map((amount, place) => group(`Service ${place}`, amount));
  return success({ dataPlane: { bills: [abill('2026-12-01', groups, { currency: 'USD' })] } });
};

test.each([
  ['Configure this panel to pick a data source', 'line', {}, bills(1)],
  ['No data available', 'line', { accountId: 'a1', groupBy: 'service' }, bills(0)],
  ['No data available', 'pie', { accountId: 'a1', groupBy: 'service' }, bills(-1)],
  ['Error loading data', 'bar', { accountId: 'a1' }, { status: 500, data: { code: 1 } }],
  ['No data for this range', '', { type: 'chargeItemUsageGroup', accountId: 'a1', serviceName: 'CDN' }, success({})],
] as const)('a panel without a chart says why: %s (%s)', async (text, chartType, fields, answer) => {
  fakeEngine(() => answer);
  show(chartType, fields);
  expect(await screen.findByText(text)).toBeTruthy();
});

test('a ring lists its eight largest parts and the others with their shares', async () => {
  fakeEngine(() => bills(30, 20, 10, 10, 10, 5, 5, 4, 3, 3));
  show('pie', { accountId: 'a1', groupBy: 'service' });
  const parts = (await screen.findAllByRole('listitem')).map(part => part.textContent);
  expect(parts).toHaveLength(9);
  expect([parts[0], parts[8]]).toEqual(['Service 0$30.0030.00%', 'Others$6.006.00%']);
});

test('usage cards come by quantity; changes below half a percent are none', async () => {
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
  expect(cards).toEqual(['Traffic (GB)2k▼ 0.50%', 'Storage (GB)1k']);
  expect(screen.getByText('2026-12-01 ~ 2026-12-03')).toBeTruthy();
});

test('a ring sums up whole months, also what no provider bills by day; a line shows the days', async () => {
  const engine = fakeEngine(() => bills(30));
  const asked = () => engine.requests.map(({ body }) => (body as { granularity: string }).granularity);
  show('pie', { accountId: 'a1', groupBy: 'service' }, '2026-12-31');
  await screen.findByRole('listitem');
  show('line', { accountId: 'a1', groupBy: 'service' }, '2026-12-31');
  await expect.poll(asked).toEqual(['monthly', 'daily']);
});
