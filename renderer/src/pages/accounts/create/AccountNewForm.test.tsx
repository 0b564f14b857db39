import { QueryClientProvider } from '@tanstack/react-query';
import { act, fireEvent, render, screen } from '@testing-library/react';
import { StrictMode } from 'react';
import { createMemoryRouter, RouterProvider } from 'react-router';
import { beforeEach, expect, test } from 'vitest';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { ToastProvider } from '#page/components/useToast.tsx';
import { i18n } from '#page/config/i18n.ts';
import { AccountNewForm } from './AccountNewForm.tsx';

beforeEach(async () => {
  queryClient.clear();
  await i18n.changeLanguage('en');
});

test.each([
  { case: 'leads to the new account', leaves: false, to: '/accounts/a1' },
  { case: 'stays where the user has gone meanwhile', leaves: true, to: '/accounts' },
])('a created account is told of, and the tab $case', async ({ leaves, to }) => {
  const created = Promise.withResolvers<void>();
  fakeEngine(async ({ method }) => {
    if (method === 'GET') return success({ defList: [{ name: 'AWS', credFields: [] }] });
    await created.promise;
    return success({ account: { id: 'a1' } });
  });
  const router = createMemoryRouter(
    [
      { path: '/accounts/new', element: <AccountNewForm provType="AWS" /> },
      { path: '*', element: null },
    ],
    { initialEntries: ['/accounts/new'] },
  );
  render(
    <StrictMode>
      <QueryClientProvider client={queryClient}>
        <ToastProvider>
          <RouterProvider router={router} />
        </ToastProvider>
      </QueryClientProvider>
    </StrictMode>,
  );
  fireEvent.change(await screen.findByRole('textbox', { name: /Account name/i }), { target: { value: 'Shop' } });
  fireEvent.click(screen.getByRole('button', { name: i18n.t('account:addModal.confirmAdd') }));
  if (leaves) fireEvent.click(screen.getByRole('button', { name: 'Cancel' }));
  await act(async () => created.resolve());
  await screen.findByText(i18n.t('account:addModal.created', { name: 'Shop' }));
  expect(router.state.location.pathname).toBe(to);
});
