import { QueryClientProvider } from '@tanstack/react-query';
import { render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test } from 'vitest';
import { queryClient } from '#page/api/queryClient.ts';
import type { HomeScope } from '#page/app/context/agent/agentScope.ts';
import { ShownTabContext } from '#page/app/context/TabsContext.tsx';
import { i18n } from '#page/config/i18n.ts';
import { TYPED_QUESTION } from '../chat/useChat.ts';
import { storeKey } from './homeScope.ts';
import { useHomeScope } from './useHomeScope.tsx';

const handed: HomeScope = { kind: 'account', id: 'a1', name: 'Shop', period: '2026-11', from: 'bills' };

function Page({ sessionId, first = handed }: { sessionId: string | null; first?: HomeScope | null }) {
  const { aboveInput, preparePrompt, keepFor } = useHomeScope(sessionId, first ?? undefined);
  return (
    <>
      {aboveInput}
      <output>{/Accounts: (.*)/.exec(preparePrompt(''))![1]}</output>
      <button onClick={() => keepFor('new')}>{'create'}</button>
    </>
  );
}

const view = (sessionId: string | null) => (
  <QueryClientProvider client={queryClient}>
    <Page sessionId={sessionId} />
  </QueryClientProvider>
);
const accounts = () => screen.getByRole('status').textContent;

test('each conversation keeps its own scope, and one that is handed over belongs to the first', async () => {
  await i18n.changeLanguage('en');
  localStorage.setItem(storeKey('old'), JSON.stringify({ kind: 'domain', id: 'd1', name: 'Retail', period: 'last' }));
  const { rerender } = render(view(null));
  expect(accounts()).toContain('"Shop"');
  screen.getByText('From the bill');
  await userEvent.click(screen.getByText('create'));
  rerender(view('new'));
  expect(accounts()).toContain('"Shop"');

  await userEvent.click(screen.getByText('Clear'));
  expect(accounts()).toContain('all cloud accounts');
  rerender(view('old'));
  expect(accounts()).toContain('"Retail"');
  rerender(view(null));
  expect(accounts()).toContain('all cloud accounts');
  expect(JSON.parse(localStorage.getItem(storeKey('new'))!)).toEqual({ kind: 'all', period: '' });
});

test('who leaves an unsent question for another page of the tab finds it about what was chosen', async () => {
  await i18n.changeLanguage('en');
  const tab = { activeId: 't1', setMeta: () => undefined, kept: new Map<string, unknown>([[TYPED_QUESTION, 'Why?']]) };
  const visit = (sessionId: string | null) =>
    render(
      <QueryClientProvider client={queryClient}>
        <ShownTabContext value={tab}>
          <Page sessionId={sessionId} first={null} />
        </ShownTabContext>
      </QueryClientProvider>,
    );
  const before = visit(null);
  await userEvent.click(screen.getByText('Add a period'));
  before.unmount();
  const back = visit(null);
  screen.getByText('Clear');
  back.unmount();
  tab.kept.delete(TYPED_QUESTION);
  visit(null);
  expect(screen.queryByText('Clear')).toBeNull();
});
