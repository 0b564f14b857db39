import { QueryClientProvider } from '@tanstack/react-query';
import { fireEvent, render, screen } from '@testing-library/react';
import { MemoryRouter } from 'react-router';
import { expect, test, vi } from 'vitest';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { ToastProvider } from '#page/components/useToast.tsx';
import { i18n } from '#page/config/i18n.ts';
import { CreateDashboardDialog } from './CreateDashboardDialog.tsx';

test('a dashboard of one part of a shared account is called after that part', async () => {
  await i18n.changeLanguage('en');
  const sharedAccounts = ['Lake', 'Park'].map(hotel => {
    const attributes = { dimensions: [], tag: { key: 'hotel', values: [hotel] } };
    return { accountId: 'chain', accountName: 'Hotels', accountType: 'AWS', rbacAccessId: hotel, attributes };
  });
  fakeEngine(({ path }) => success(path.endsWith('/shared/targets') ? { userTargets: { sharedAccounts } } : {}));
  render(
    <QueryClientProvider client={queryClient}>
      <ToastProvider>
        <MemoryRouter>
          <CreateDashboardDialog step="accountOverview" onClose={vi.fn()} />
        </MemoryRouter>
      </ToastProvider>
    </QueryClientProvider>,
  );
  fireEvent.click(await screen.findByRole('button', { name: 'Account' }));
  fireEvent.click(await screen.findByText('Hotels · Park (Tag hotel)'));
  expect(screen.getByRole<HTMLInputElement>('textbox', { name: 'Dashboard name' }).value).toBe(
    'Account cost dashboard · Hotels · Tag hotel: Park (AWS)',
  );
});
