import { QueryClientProvider } from '@tanstack/react-query';
import { fireEvent, render, screen, waitFor } from '@testing-library/react';
import { MemoryRouter, Route, Routes, useLocation } from 'react-router';
import { beforeEach, expect, test, vi } from 'vitest';
import { money } from '#common/billFixtures.ts';
import type { UsageQuery } from '#common/billRequests.ts';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { KeptChoices } from '#page/components/KeptChoices.tsx';
import { i18n } from '#page/config/i18n.ts';
import { writeSettings } from '#page/config/settingsStorage.ts';
import { DashboardTab } from './DashboardTab.tsx';

beforeEach(async () => {
  await i18n.changeLanguage('en');
  queryClient.clear();
  // jsdom lays nothing out: there is room for the wide form.
  vi.spyOn(Element.prototype, 'clientWidth', 'get').mockReturnValue(1000);
  writeSettings({ currency: 'GBP' });
  return () => void vi.restoreAllMocks();
});

const services = [
  { key: 'CDN', desc: 'Content delivery' },
  { key: 'ECS', desc: '' },
];

function open(query: string, answers: Record<string, object> = {}, picked?: string) {
  const engine = fakeEngine(({ path, body }) => {
    const [, name = ''] = /\/(status|dims|usage|[^/]*)(\?.*)?$/.exec(path)!;
    if (answers[name]) return answers[name];
    if (name === 'status') return success({ status: { currency: 'CNY' } });
    if (name === 'dims') {
      const isApril = (body as UsageQuery).timePeriod.start === '2024-04-01';
      return success({ groupDimList: [{ groupBy: 'service', groups: isApril ? services.slice(0, 1) : services }] });
    }
    if (name === 'a1') return success({ account: { id: 'a1', name: 'Shop', type: 'AWS', currency: 'USD' } });
    if (name !== 'usage') return success({});
    return success({ usageList: [{ timestamp: '2024-05-01', byService: [{ serviceName: 'ECS', bill: money(100) }] }] });
  });
  let address = '';
  const Address = () => {
    address = useLocation().search;
    return null;
  };
  const section = (view: 'dashboard' | 'explorer') => (
    <QueryClientProvider client={queryClient}>
      <MemoryRouter initialEntries={[`/bills/account/a1?${query}`]}>
        <Address />
        <KeptChoices>
          <Routes>
            <Route
              path="/bills/account/:accountId"
              element={view === 'dashboard' && <DashboardTab {...(picked && { accountId: picked })} />}
            />
          </Routes>
        </KeptChoices>
      </MemoryRouter>
    </QueryClientProvider>
  );
  const { rerender } = render(section('dashboard'));
  const asked = () =>
    engine.requests.filter(({ path }) => path.endsWith('/usage')).map(({ body }) => body as UsageQuery);
  return { asked, search: () => address, look: (view: 'dashboard' | 'explorer') => rerender(section(view)) };
}

test('the first service is chosen, also in place of one that the period lacks', async () => {
  const { asked, search } = open('month=2024-05&service=gone&metric=Invoice');
  await waitFor(() => expect(search()).toBe('?month=2024-05&service=CDN&metric=Invoice'));
  await waitFor(() =>
    expect(asked().at(-1)).toEqual({
      includes: { dimensions: [{ key: 'service', values: ['CDN'] }] },
      toCurrency: 'CNY',
      isResource: false,
      granularity: 'daily',
      timePeriod: { start: '2024-05-01', end: '2024-05-31' },
    }),
  );
  expect(screen.getByRole('radio', { name: 'Payment' }).getAttribute('aria-checked')).toBe('true');
});

test('in a month that has nothing of the service no other one takes its place, nor after a look at another view', async () => {
  const { asked, search, look } = open('month=2024-05&service=ECS');
  await screen.findByText('75.00%');
  fireEvent.click(screen.getByRole('button', { name: 'Previous period' }));
  const isListed = () => expect(screen.getByRole('button', { name: 'Service' })).toHaveProperty('disabled', false);
  await waitFor(() => expect(asked().at(-1)?.timePeriod.start).toBe('2024-04-01'));
  await waitFor(isListed);
  expect(search()).toBe('?month=2024-04&service=ECS');
  look('explorer');
  expect(screen.queryByRole('button', { name: 'Service' })).toBeNull();
  look('dashboard');
  await waitFor(isListed);
  expect(search()).toBe('?month=2024-04&service=ECS');
});

test('the amounts are those of the service; another metric asks for nothing', async () => {
  const { asked, search } = open('month=2024-05&service=ECS');
  await screen.findByText('75.00%');
  screen.getByText('¥150.00');
  screen.getByText('No charge item data for this period');
  fireEvent.click(screen.getByRole('radio', { name: 'Invoice' }));
  await screen.findByText(/^No invoiced amounts by charge item/);
  expect(search()).toContain('billType=invoice');
  expect(asked()).toHaveLength(1);
});

const failed = { status: 500, data: { error: { message: 'Database gone' } } };

test.each<{ case: string; query: string; answers: Record<string, object>; picked?: string; currency: string }>([
  { case: 'the address', query: '&currency=EUR', answers: {}, picked: 'a1', currency: 'EUR' },
  { case: "the month's bill", query: '', answers: {}, currency: 'CNY' },
  { case: 'the account', query: '', answers: { status: failed }, currency: 'USD' },
  { case: 'the settings among all accounts', query: '', answers: {}, picked: 'a1', currency: 'GBP' },
])('the currency comes from $case', async ({ query, answers, picked, currency }) => {
  const { asked } = open(`month=2024-05&service=ECS${query}`, answers, picked);
  await waitFor(() => expect(asked().map(({ toCurrency }) => toCurrency)).toEqual([currency]));
});

test('services that could not be read are no lack of services', async () => {
  const answers: Record<string, object> = { dims: failed };
  const { search } = open('month=2024-05', answers);
  const retry = await screen.findByRole('button', { name: 'Retry' });
  delete answers.dims;
  fireEvent.click(retry);
  await waitFor(() => expect(search()).toContain('service=CDN'));
});

test('a provider without daily costs is asked for its months', async () => {
  const account = success({ account: { id: 'a1', name: 'Status pages', type: 'Linode', currency: 'USD' } });
  const { asked } = open('month=2024-05&service=ECS', { a1: account });
  await waitFor(() =>
    expect(asked()).toMatchObject([{ granularity: 'monthly', timePeriod: { start: '2024-05', end: '2024-05' } }]),
  );
});
