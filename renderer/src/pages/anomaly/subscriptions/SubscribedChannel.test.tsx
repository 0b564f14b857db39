import { QueryClientProvider } from '@tanstack/react-query';
import { render, screen } from '@testing-library/react';
import { test } from 'vitest';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { SubscribedChannel } from './SubscribedChannel.tsx';

test('alerts to one of two channels of the same name say where they lead', async () => {
  const mailbox = (id: string) => ({
    id,
    name: 'Finance',
    type: 'Email',
    url: '',
    emailProps: { to: `${id}@here.test` },
  });
  fakeEngine(() => success({ webhookList: [mailbox('costs'), mailbox('board')] }));
  render(
    <QueryClientProvider client={queryClient}>
      <SubscribedChannel webhook={{ id: 'board', name: 'Finance', type: 'Email' }} />
    </QueryClientProvider>,
  );
  await screen.findByText('Finance (board@here.test)');
});
