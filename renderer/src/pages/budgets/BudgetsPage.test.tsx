import { QueryClientProvider } from '@tanstack/react-query';
import { act, render, screen, waitFor } from '@testing-library/react';
import { createMemoryRouter, RouterProvider } from 'react-router';
import { beforeEach, expect, test, vi } from 'vitest';
import { abill, amount, money, pbill } from '#common/billFixtures.ts';
import { currentMonth } from '#common/period.ts';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { SettingsProvider } from '#page/app/context/SettingsContext.tsx';
import { ToastProvider } from '#page/components/useToast.tsx';
import { i18n } from '#page/config/i18n.ts';
import { BudgetEditPage } from './BudgetEditPage.tsx';
import { BudgetsPage } from './BudgetsPage.tsx';
import { BudgetLayout } from './form/BudgetForm.tsx';
import { buildPeriod } from './periods/buildPeriod.ts';

beforeEach(async () => {
  await i18n.changeLanguage('en');
  queryClient.clear();
  return () => void vi.useRealTimers();
});

const budget = { id: 'b1', name: 'Shop', targetType: 'account', targetId: 'a1', attributes: {}, budgetPeriods: [] };

function open(path: string) {
  const children = [
    { path: '/budgets', element: <BudgetsPage /> },
    { path: '/budgets/:budgetId', element: <BudgetEditPage /> },
  ];
  const router = createMemoryRouter([{ element: <BudgetLayout />, children }], { initialEntries: [path] });
  render(
    <QueryClientProvider client={queryClient}>
      <ToastProvider>
        <SettingsProvider>
          <RouterProvider router={router} />
        </SettingsProvider>
      </ToastProvider>
    </QueryClientProvider>,
  );
  return router;
}

test('a budget that a colleague has changed opens as it is now', async () => {
  let name = 'Shop';
  fakeEngine(({ path }) => {
    const stored = { ...budget, name };
    return success(path.endsWith('/budgets') ? { budgets: [stored] } : { budget: stored });
  });
  const router = open('/budgets/b1');
  await screen.findByRole('heading', { name: 'Shop' });
  name = 'Web shop';
  await act(() => router.navigate('/budgets'));
  await screen.findByRole('link', { name: /^Web shop/ });
  await act(() => router.navigate('/budgets/b1'));
  await screen.findByRole('heading', { name: 'Web shop' });
});

/** What the engine still counts while months turn. */
const LAST_MONTH = { currentPeriodSpending: 1020 };

test.each([
  { case: 'a month without a bill yet', bill: { noData: true, ...money(0) }, shown: /^Shop.*—\$1,000\.00USDUNKNOWN/ },
  { case: 'a month that has begun here', bill: money(40), shown: /^Shop.*\$40\.00\$1,000\.00.*4\.00% usedUSD/ },
  {
    case: 'a later day without a bill, whose 0 is left out,',
    day: 15,
    counted: {},
    bill: { noData: true, ...money(0) },
    shown: /^Shop.*—\$1,000\.00USDUNKNOWN/,
  },
  {
    case: 'a month that credits pay, whose invoice is named,',
    day: 15,
    counted: {},
    bill: { ...money(0), invoice: money(700).payment },
    shown: /^Shop.*\$0\.00.*Nothing to pay\. Invoiced: \$700\.00/,
  },
  {
    case: 'a month without costs under a tag that was renamed, which is no thrift,',
    day: 15,
    counted: { attributes: { tags: { key: 'team', values: ['old'] } } },
    bill: money(0),
    shown: /^Shop.*\$0\.00.*No costs match the filter.*UNKNOWN/,
  },
])('$case is never charged with what the engine counts', async ({ bill, shown, day = 1, counted = LAST_MONTH }) => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 11, day, 1) });
  const budgetPeriods = ['2026-11', '2026-12'].map(month => ({
    ...buildPeriod({ month, amount: 1000, currency: 'USD' }),
    id: month,
  }));
  fakeEngine(({ path }) =>
    success(
      path.endsWith('/budgets')
        ? { budgets: [{ ...budget, budgetPeriods, ...counted }] }
        : { dataPlane: { bills: [{ timestamp: '2026-12', currency: 'USD', ...bill }] } },
    ),
  );
  open('/budgets');
  await waitFor(() => expect(screen.getByRole('row', { name: /^Shop/ }).textContent).toMatch(shown));
});

test('a budget calls its cost centre what it is called now, and doesn’t deny the months that it has', async () => {
  const unit = { domainId: 'd1', rulesetId: 'r1', displayName: 'Group/Commerce', unitPath: '/Commerce' };
  const budgetPeriods = [{ ...buildPeriod({ month: '2020-01', amount: 1000, currency: 'USD' }), id: 'p1' }];
  fakeEngine(({ path }) => {
    if (path.endsWith('/domain')) return success({ domainList: [{ id: 'd1', name: 'Larkfield' }] });
    if (path.endsWith('/unit')) return success({ list: [{ id: 'u1', name: '/Trade' }] });
    return success({ budget: { ...budget, targetType: 'unit', targetId: 'u1', attributes: unit, budgetPeriods } });
  });
  open('/budgets/b1');
  await screen.findByText('Larkfield/Trade');
  await screen.findByText(/^No budget periods from \d/);
});

test('a budget whose account is no longer synced says that bills are missing, in place of good news', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 11, 25, 12) });
  const budgetPeriods = ['2026-11', '2026-12'].map(month => ({
    ...buildPeriod({ month, amount: 1000, currency: 'USD' }),
    id: month,
  }));
  const stored = { ...budget, budgetPeriods, currentPeriodSpending: 330 };
  const month = (timestamp: string) => ({
    ...abill(timestamp, []),
    currency: 'USD',
    payment: { curr: amount(330), prev: amount(900), est: amount(900) },
  });
  fakeEngine(({ path }) => {
    if (path.endsWith('/budgets')) return success({ budgets: [stored] });
    if (path.endsWith('/budgets/b1')) return success({ budget: stored });
    if (path.endsWith('/prov/bills')) {
      const day = '2026-12-24';
      return success({ dataPlane: { bills: [pbill(day, [{ ...month(day), noData: true }])] } });
    }
    return success({ dataPlane: { bills: ['2026-11', '2026-12'].map(month) } });
  });
  const router = open('/budgets');
  const row = await screen.findByRole('row', { name: /^Shop/ });
  await waitFor(() => expect(row.textContent).toMatch(/33\.00% used.*Bills are missing.*UNKNOWN/));
  await act(() => router.navigate('/budgets/b1'));
  // Also of the month that is over.
  await waitFor(() => expect(screen.getAllByRole('row', { name: /Bills are missing/ })).toHaveLength(2));
});

test('while it isn’t known whose bills are late, a budget doesn’t call those of last month missing', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2027, 0, 3, 12) });
  const budgetPeriods = [{ ...buildPeriod({ month: '2026-12', amount: 1000, currency: 'USD' }), id: 'p1' }];
  let answerLate = () => {};
  const late = new Promise<void>(resolve => (answerLate = resolve));
  fakeEngine(async ({ path }) => {
    if (path.endsWith('/budgets/b1')) return success({ budget: { ...budget, budgetPeriods } });
    if (!path.endsWith('/prov/bills')) {
      return success({ dataPlane: { bills: [{ ...abill('2026-12', []), currency: 'USD', ...money(330) }] } });
    }
    await late;
    const day = '2026-12-30';
    return success({ dataPlane: { bills: [pbill(day, [{ ...abill(day, []), id: 'a1' }])] } });
  });
  open('/budgets/b1');
  const row = await screen.findByRole('row', { name: /\$330\.00/ });
  expect(row.textContent).not.toContain('Bills are missing');
  answerLate();
  await waitFor(() => expect(row.textContent).toContain('Bills are missing'));
});

test("an organisation's budget says how much of the costs it doesn't count, a cost centre's lacks none of them", async () => {
  const month = currentMonth();
  const attributes = { domainId: 'd1', rulesetId: 'r1' };
  const budgetPeriods = [buildPeriod({ month, amount: 100, currency: 'USD' })];
  const shared = { ...budget, targetType: 'unit', attributes, budgetPeriods, currentPeriodSpending: 60 };
  const budgets = [
    { ...shared, targetId: '' },
    { ...shared, id: 'b2', name: 'Web', targetId: 'web' },
  ];
  fakeEngine(({ path }) => {
    if (path.includes('/accounts/progress')) return success({ list: [{ accountId: 'a1', total: 80, assigned: 60 }] });
    return success(path.endsWith('/budgets') ? { budgets } : {});
  });
  open('/budgets');
  const part = await screen.findByText('25% unallocated');
  expect(part.closest('tr')!.textContent).toContain('Shop');
  expect(screen.getAllByText(/unallocated/)).toEqual([part]);
});

test.each([
  { months: ['2026-12'], isTold: true },
  { months: ['2026-12', '2027-01'], isTold: false },
  // That it has no amount now is said already.
  { months: ['2026-11'], isTold: false },
])('a budget with amounts for $months: that the next month has none is told is $isTold', async ({ months, isTold }) => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 11, 25, 12) });
  const budgetPeriods = months.map(month => buildPeriod({ month, amount: 1000, currency: 'USD' }));
  fakeEngine(({ path }) => success(path.endsWith('/budgets/b1') ? { budget: { ...budget, budgetPeriods } } : {}));
  open('/budgets/b1');
  await screen.findByRole('button', { name: 'Add Period' });
  expect(screen.queryByText(/^No amount for 2027-01 yet/) !== null).toBe(isTold);
});
