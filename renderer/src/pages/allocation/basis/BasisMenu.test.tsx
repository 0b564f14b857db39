import { QueryClientProvider } from '@tanstack/react-query';
import { render, screen, waitFor } from '@testing-library/react';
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

test.each<{ now: BoundAccount; sent: number }>([
  { now: account, sent: 1 },
  { now: { ...account, mode: 'tag', key: 'team' }, sent: 0 },
])('an allocation by $now.mode is cleared $sent times by who still sees one by dim', async ({ now, sent }) => {
  const { requests } = fakeEngine(({ path }) => success({ list: path.includes('/accounts') ? [now] : [] }));
  render(
    <QueryClientProvider client={queryClient}>
      <ToastProvider>
        <MemoryRouter>
          <BasisMenu domainId="org" rulesetId="rules" account={account} />
        </MemoryRouter>
      </ToastProvider>
    </QueryClientProvider>,
  );
  await userEvent.click(screen.getByRole('button', { name: /dimension/ }));
  await userEvent.click(await screen.findByRole('button', { name: /resource/ }));
  await userEvent.click(screen.getByRole('button', { name: 'Clear and switch' }));
  await screen.findByText(sent ? 'Basis switched' : /^This was changed/);
  await waitFor(() => expect(requests.filter(({ path }) => path.endsWith('/account/mode'))).toHaveLength(sent));
});
