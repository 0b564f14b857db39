import { QueryClientProvider } from '@tanstack/react-query';
import { render, screen } from '@testing-library/react';
import { test } from 'vitest';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { i18n } from '#page/config/i18n.ts';
import { SubscribedChannel } from './SubscribedChannel.tsx';

const open = (webhook: Parameters<typeof SubscribedChannel>[0]['webhook']) =>
  render(
    <QueryClientProvider client={queryClient}>
      <SubscribedChannel webhook={webhook} />
    </QueryClientProvider>,
  );

test('alerts whose channel was deleted say so', async () => {
  await i18n.changeLanguage('en');
  fakeEngine(() => success({ webhookList: [] }));
  open({ id: 'gone', name: '', type: '' });
  await screen.findByText('Notification method not found');
  queryClient.clear();
});
