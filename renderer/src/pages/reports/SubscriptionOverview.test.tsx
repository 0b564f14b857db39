import { QueryClientProvider } from '@tanstack/react-query';
import { fireEvent, render, screen } from '@testing-library/react';
import { MemoryRouter } from 'react-router';
import { expect, test } from 'vitest';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import type { NotificationChannel } from '#page/api/notificationRecords.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { ToastProvider } from '#page/components/useToast.tsx';
import { i18n } from '#page/config/i18n.ts';
import { SubscriptionOverview } from './SubscriptionOverview.tsx';

test('a report that has lost its share is among the invalid ones, also while another part of the account is shared', async () => {
  await i18n.changeLanguage('en');
  const part = { accountId: 's1', accountName: 'Research', accountType: 'AWS', rbacAccessId: 'other' };
  const report = { type: 'aBillRbac', spec: '0 9 * * *', enabled: true };
  const notificationList = [
    { ...report, id: 'n1', name: 'Lost', hasLostShare: true, payload: { account: part, rbacAccessId: 'gone' } },
    { ...report, id: 'n2', name: 'Sent', payload: { account: part, rbacAccessId: 'other' } },
  ];
  fakeEngine(({ path }) =>
    success(
      path.endsWith('/nf')
        ? { notificationList }
        : path.endsWith('/shared/targets')
          ? { userTargets: { sharedAccounts: [part] } }
          : {},
    ),
  );
  const channel = { id: 'w1', type: 'Slack', name: 'Costs', enabled: true } as NotificationChannel;
  render(
    <QueryClientProvider client={queryClient}>
      <ToastProvider>
        <MemoryRouter>
          <SubscriptionOverview channels={[channel]} />
        </MemoryRouter>
      </ToastProvider>
    </QueryClientProvider>,
  );
  fireEvent.click(await screen.findByRole('button', { name: /^Invalid only/ }));
  expect(screen.getByText(/^Lost/)).toBeTruthy();
  expect(screen.queryByText(/^Sent/)).toBeNull();
});
