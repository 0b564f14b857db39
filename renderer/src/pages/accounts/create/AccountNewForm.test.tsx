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
  { case: 'a new account opens', leaves: false, says: 'Added cloud account "Shop"', to: '/accounts/a1' },
  {
    case: 'a user who has left hears of it where he is',
    leaves: true,
    says: 'Added cloud account "Shop"',
    to: '/accounts',
  },
  {
    case: 'a user who has left hears of a failure',
    leaves: true,
    failure: 'No disk',
    says: 'No disk',
    to: '/accounts',
  },
])('$case', async ({ leaves, failure, says, to }) => {
  const created = Promise.withResolvers<void>();
  fakeEngine(async ({ method }) => {
    if (method === 'GET') return success({ defList: [{ name: 'AWS', credFields: [] }] });
    await created.promise;
    if (failure) throw new Error(failure);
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
  await screen.findByText(says);
  expect(router.state.location.pathname).toBe(to);
});
