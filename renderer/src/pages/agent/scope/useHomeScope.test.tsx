/*
 * Follows one page through several conversations and checks which scope applies in each. The small
 * `Page` component stands for the agent page: it shows the scope bar, prints the accounts line of
 * the prepared prompt and can save the scope for a new id. Changing `sessionId` by `rerender`
 * keeps the component mounted, so the hook's own switching is what gets tested.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test } from 'vitest';
import { queryClient } from '#page/api/queryClient.ts';
import type { HomeScope } from '#page/app/context/agent/agentScope.ts';
import { i18n } from '#page/config/i18n.ts';
import { storeKey } from './homeScope.ts';
import { useHomeScope } from './useHomeScope.tsx';

const handed: HomeScope = { kind: 'account', id: 'a1', name: 'Shop', period: '2026-11', from: 'bills' };

function Page({ sessionId }: { sessionId: string | null }) {
  const { aboveInput, preparePrompt, keepFor } = useHomeScope(sessionId, handed);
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
/**
 * An `output` element has the role `status` by default.
 */
const accounts = () => screen.getByRole('status').textContent;

test('each conversation keeps its own scope, and one that is handed over belongs to the first', async () => {
  await i18n.changeLanguage('en');
  // The period 'last' is an old form, which reading turns into none.
  localStorage.setItem(storeKey('old'), JSON.stringify({ kind: 'domain', id: 'd1', name: 'Retail', period: 'last' }));
  const { rerender } = render(view(null));
  expect(accounts()).toContain('"Shop"');
  // Needs no `expect`, since `getByText` throws when the badge is absent.
  screen.getByText('From the bill');
  await userEvent.click(screen.getByText('create'));
  rerender(view('new'));
  expect(accounts()).toContain('"Shop"');

  await userEvent.click(screen.getByText('Clear'));
  expect(accounts()).toContain('all cloud accounts');
  rerender(view('old'));
  expect(accounts()).toContain('"Retail"');
  // The handed scope was only the starting state, so a second new conversation begins with the
  // default.
  rerender(view(null));
  expect(accounts()).toContain('all cloud accounts');
  expect(JSON.parse(localStorage.getItem(storeKey('new'))!)).toEqual({ kind: 'all', period: '' });
});
