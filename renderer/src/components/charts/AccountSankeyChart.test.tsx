import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { BillsService } from '../../api/BillsService.ts';
import { i18n } from '../../config/i18n.ts';
import { AccountSankeyChart } from './AccountSankeyChart.tsx';

const request = vi.spyOn(BillsService, 'getABillsSankey');
const answer = (...links: [string, string, number][]) => ({
  data: { dataPlane: { sankey: { links: links.map(([source, target, value]) => ({ source, target, value })) } } },
});
const show = (start: string, end: string) =>
  render(
    <QueryClientProvider client={new QueryClient({ defaultOptions: { queries: { retry: false } } })}>
      <AccountSankeyChart
        accountId="shop"
        start={start}
        end={end}
        groupBy="service"
        currency="USD"
        billIncludes={{ dimensions: [] }}
      />
    </QueryClientProvider>,
  );

beforeEach(() => i18n.changeLanguage('en'));
afterEach(() => {
  request.mockReset();
});

test('whole months and the days of a partial one are asked for apart; refunds alone show no chart', async () => {
  request.mockResolvedValue(answer(['account', 'refunds', -5]));
  show('2024-01', '2024-03-15');
  expect(await screen.findByText(/^No bill data for 2024-01 ~ 2024-03-15 yet/)).toBeTruthy();
  expect(request.mock.calls.map(([, { granularity, timePeriod }]) => [granularity, timePeriod])).toEqual([
    ['monthly', { start: '2024-01', end: '2024-02' }],
    ['daily', { start: '2024-03-01', end: '2024-03-15' }],
  ]);
  expect(screen.queryByText(/^Only positive costs/)).toBeNull();
});

test('flows that run in a circle are an error with a way to try again', async () => {
  request.mockResolvedValueOnce(answer(['a', 'b', 1], ['b', 'a', 1]));
  request.mockResolvedValueOnce(answer(['a', 'b', 1]));
  show('2024-01', '2024-01');
  expect((await screen.findByRole('alert')).textContent).toContain('Invalid Sankey flow: cyclic links');
  await userEvent.click(screen.getByRole('button', { name: 'Retry' }));
  expect(await screen.findByText(/^Only positive costs/)).toBeTruthy();
});
