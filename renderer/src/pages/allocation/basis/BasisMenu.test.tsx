import { QueryClientProvider } from '@tanstack/react-query';
import { render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { MemoryRouter } from 'react-router';
import { beforeEach, expect, test } from 'vitest';
import type { BoundAccount } from '#page/api/AllocationService.ts';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { ToastProvider } from '#page/components/useToast.tsx';
import { i18n } from '#page/config/i18n.ts';
import { BasisMenu } from './BasisMenu.tsx';

beforeEach(() => i18n.changeLanguage('en'));

const account: BoundAccount = { accountId: 'shop', rbacAccessId: '', mode: 'dim' };

test('an allocation by another basis is cleared once that was confirmed', async () => {
  const { requests } = fakeEngine(() => success({ list: [] }));
  render(
    <QueryClientProvider client={queryClient}>
      <ToastProvider>
        <MemoryRouter>
          <BasisMenu domainId="org" rulesetId="rules" account={account} />
        </MemoryRouter>
      </ToastProvider>
    </QueryClientProvider>,
  );
  const changes = () => requests.filter(({ path }) => path.endsWith('/account/mode'));
  await userEvent.click(screen.getByRole('button', { name: /dimension/ }));
  await userEvent.click(await screen.findByRole('button', { name: /resource/ }));
  expect(changes()).toEqual([]);
  await userEvent.click(screen.getByRole('button', { name: 'Clear and switch' }));
  await screen.findByText('Basis switched');
  expect(changes()).toHaveLength(1);
});
