import { QueryClientProvider } from '@tanstack/react-query';
import { act, cleanup, render, screen, waitFor } from '@testing-library/react';
import { MemoryRouter } from 'react-router';
import { beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { SettingsProvider } from '#page/app/context/SettingsContext.tsx';
import { TabsContext, type TabsContextValue } from '#page/app/context/TabsContext.tsx';
import { i18n } from '#page/config/i18n.ts';
import { HomePage } from './HomePage.tsx';

beforeAll(async () => {
  await i18n.changeLanguage('en');
});
beforeEach(() => {
  cleanup();
  queryClient.clear();
});

const amount = (total: number) => ({ total, onDemand: total, subscription: 0 });
const metric = { curr: amount(1234.5), prev: amount(0), est: amount(0) };
const bill = { timestamp: '2020-01', currency: 'USD', payment: metric, invoice: metric, vIzoze: [] };
const account = { id: 'a', name: 'Shop', type: 'AWS' };

function openHome(address = '/') {
  const tabs: Partial<TabsContextValue> = { open: vi.fn() };
  render(
    <QueryClientProvider client={queryClient}>
      <SettingsProvider>
        <TabsContext value={tabs as TabsContextValue}>
          <MemoryRouter initialEntries={[address]}>
            <HomePage />
          </MemoryRouter>
        </TabsContext>
      </SettingsProvider>
    </QueryClientProvider>,
  );
}

test('a workspace without accounts shows its first steps and asks for no bill', async () => {
  const { calls } = fakeEngine(() => success({ accountList: null }));
  openHome();
  await screen.findByText('Welcome to Tesvo');
  expect(screen.getAllByRole<HTMLButtonElement>('button').map(({ disabled }) => disabled)).toEqual([false, true, true]);
  expect(calls()).toEqual(['GET /v1/qan/prov/account']);
});

test('in a month’s first days, too, every way to the bill of all accounts leads to the month on show', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2024, 5, 2, 9) });
  onTestFinished(() => void vi.useRealTimers());
  fakeEngine(({ path }) =>
    success(path === '/v1/qan/prov/account' ? { accountList: [account] } : { dataPlane: { bill }, list: [] }),
  );
  openHome();
  await screen.findByRole('link', { name: /All accounts in one bill/ });
  const ways = screen.getAllByRole<HTMLAnchorElement>('link').filter(({ pathname }) => pathname === '/bills/accounts');
  expect(ways.map(({ search }) => new URLSearchParams(search).get('month'))).toEqual(['2024-06', '2024-06', '2024-06']);
});

test('every way from here to bills takes the currency and the metric along', async () => {
  const sharedAccounts = [{ accountId: 'b', accountName: 'Store', accountType: 'AWS', rbacAccessId: 'r' }];
  fakeEngine(({ path }) => {
    if (path === '/v1/qan/prov/account') return success({ accountList: [account] });
    return success(
      path === '/v1/qan/shared/targets' ? { userTargets: { sharedAccounts } } : { dataPlane: { bill }, list: [] },
    );
  });
  openHome('/?currency=EUR&billType=invoice');
  await screen.findByRole('link', { name: /Store/ });
  const ways = screen.getAllByRole<HTMLAnchorElement>('link').filter(({ pathname }) => pathname.startsWith('/bills'));
  expect(ways.map(({ pathname }) => pathname)).toEqual(expect.arrayContaining(['/bills/accounts', '/bills/account/b']));
  for (const { search } of ways) {
    expect(Object.fromEntries(new URLSearchParams(search))).toMatchObject({ currency: 'EUR', billType: 'invoice' });
  }
});

test('no read waits for the month’s bill, and figures that can’t be refreshed give way to the failure', async () => {
  const first = Promise.withResolvers<void>();
  let broken = false;
  const { calls } = fakeEngine(async ({ path }) => {
    if (path === '/v1/qan/prov/account') return success({ accountList: [account] });
    if (path !== '/v1/qan/prov/bill') return success({});
    await first.promise;
    return broken
      ? { status: 500, data: { code: 1, error: { message: 'disk full' } } }
      : success({ dataPlane: { bill } });
  });
  openHome();
  await waitFor(() =>
    expect(calls().toSorted()).toEqual([
      'GET /v1/qan/domain',
      'GET /v1/qan/job/recent',
      'GET /v1/qan/prov/account',
      'GET /v1/qan/shared/targets',
      'GET /v1/qan/vt',
      'POST /v1/qan/prov/bill',
      'POST /v1/qan/prov/bills',
    ]),
  );
  first.resolve();
  await screen.findByRole('link', { name: /1\.23K/ });

  broken = true;
  await act(() => queryClient.invalidateQueries({ queryKey: ['home-billing-month'] }));
  await screen.findByText('disk full');
  expect(screen.queryByRole('link', { name: /1\.23K/ })).toBeNull();
  // The rest of the page stays, and another currency may help.
  screen.getByRole('link', { name: /^Cost Allocation/ });
  screen.getByRole('combobox', { name: 'Currency' });
});

test('a page that stays open over the end of a month shows the new one', async () => {
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'], now: new Date(2024, 4, 31, 23, 59, 30) });
  onTestFinished(() => void vi.useRealTimers());
  const { requests } = fakeEngine(({ path }) =>
    success(path === '/v1/qan/prov/account' ? { accountList: [account] } : { dataPlane: { bill } }),
  );
  const months = () =>
    requests.filter(({ path }) => path === '/v1/qan/prov/bill').map(({ body }) => (body as { month: string }).month);
  openHome();
  await screen.findByText(/May 31/);
  await act(async () => void vi.advanceTimersByTime(60_000));
  await screen.findByText(/June 1/);
  expect(months()).toEqual(['2024-05', '2024-06']);
});
