/*
 * Walks one router from a budget to the list and back while the faked engine changes the budget's
 * name in between. The query client is the same throughout, so the second visit has to show the
 * new name even with an earlier answer in the cache.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { act, render, screen } from '@testing-library/react';
import { createMemoryRouter, RouterProvider } from 'react-router';
import { test } from 'vitest';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { SettingsProvider } from '#page/app/context/SettingsContext.tsx';
import { ToastProvider } from '#page/components/useToast.tsx';
import { i18n } from '#page/config/i18n.ts';
import { BudgetEditPage } from './BudgetEditPage.tsx';
import { BudgetsPage } from './BudgetsPage.tsx';
import { BudgetLayout } from './form/BudgetForm.tsx';

test('a budget that a colleague has changed opens as it is now', async () => {
  await i18n.changeLanguage('en');
  // The engine's handler reads this variable at each request, so a later assignment acts as the
  // colleague's change.
  let name = 'Shop';
  fakeEngine(({ path }) => {
    const budget = { id: 'b1', name, targetType: 'account', targetId: 'a1', attributes: {}, budgetPeriods: [] };
    return success(path.endsWith('/budgets') ? { budgets: [budget] } : { budget });
  });
  const children = [
    { path: '/budgets', element: <BudgetsPage /> },
    { path: '/budgets/:budgetId', element: <BudgetEditPage /> },
  ];
  // The layout is the parent route of both pages and stays mounted between them, so what it holds
  // outlives the navigation.
  const router = createMemoryRouter([{ element: <BudgetLayout />, children }], { initialEntries: ['/budgets/b1'] });
  render(
    <QueryClientProvider client={queryClient}>
      <ToastProvider>
        <SettingsProvider>
          <RouterProvider router={router} />
        </SettingsProvider>
      </ToastProvider>
    </QueryClientProvider>,
  );
  // Waits until the old name is on screen; otherwise the change could come before the first
  // answer, and no older copy would be put to the test.
  await screen.findByRole('heading', { name: 'Shop' });
  name = 'Web shop';
  await act(() => router.navigate('/budgets'));
  await screen.findByRole('link', { name: /^Web shop/ });
  await act(() => router.navigate('/budgets/b1'));
  await screen.findByRole('heading', { name: 'Web shop' });
});
