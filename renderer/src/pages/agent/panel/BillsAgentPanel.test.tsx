/*
 * Runs the whole panel over a played agent and compares the exact prompts that reach it. It is one
 * long story whose steps build on each other: an analysis waits for the switch, two questions
 * follow in the same chat, the model changes elsewhere, and another analysis opens a second chat.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { act, render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test, vi } from 'vitest';
import type { Bridge } from '#bridge/index.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { agentScope } from '#page/app/context/agent/agentScope.ts';
import { PanesProvider } from '#page/app/context/PanesContext.tsx';
import { WorkspaceProvider } from '#page/app/context/WorkspaceContext.tsx';
import { ToastProvider } from '#page/components/useToast.tsx';
import { i18n } from '#page/config/i18n.ts';
import { fakeBridge } from '#page/dev/fakeBridge.ts';
import { startPlayedAgent } from '#page/dev/playedAgent.ts';
import { BillsAgentPanel } from './BillsAgentPanel.tsx';

test('an analysis that is asked for before anything is known is answered, unchanged, in a chat of its own', async () => {
  await i18n.changeLanguage('en');
  const asked: string[] = [];
  const { agent } = await startPlayedAgent(({ prompt, say }) => {
    asked.push(prompt);
    say(`Answer ${asked.length}`);
  });
  // Held back until the test resolves it, which leaves time to check that nothing is sent while
  // the switch is unknown.
  const switchKnown = Promise.withResolvers<boolean>();
  const engines = { ...agent.engines, getEnabled: () => switchKnown.promise };
  const { qan } = fakeBridge({
    'workspace.list': [{ id: 'local', name: 'x', type: 'local' }],
    'workspace.getActive': 'local',
    'workspace.sessions': [],
  });
  const played = { ...agent, engines };
  // Only the group `agent` is replaced; the others still come from the fake bridge.
  window.qan = new Proxy(qan, {
    get: (host, group: keyof Bridge) => (group === 'agent' ? played : host[group]),
  });

  agentScope.requestAnalysis('[Current view]\nEvidence');
  agentScope.setReport({ title: 'March', markdown: '# Costs' });
  await act(async () =>
    render(
      <QueryClientProvider client={queryClient}>
        <ToastProvider>
          <WorkspaceProvider>
            <PanesProvider>
              <BillsAgentPanel onClose={() => undefined} />
            </PanesProvider>
          </WorkspaceProvider>
        </ToastProvider>
      </QueryClientProvider>,
    ),
  );
  expect(asked).toEqual([]);
  await act(async () => switchKnown.resolve(true));
  await screen.findByText('Answer 1');

  await userEvent.type(screen.getByRole('textbox'), 'Why?{Enter}');
  await screen.findByText('Answer 2');
  await userEvent.type(screen.getByRole('textbox'), 'And now?{Enter}');
  await screen.findByText('Answer 3');
  // The analysis goes out as it is and leaves the report for the next question. That one carries
  // it under an empty view, as no page has told what it shows. The report is used up by then, so
  // the third goes as typed.
  expect(asked).toEqual([
    '[Current view]\nEvidence',
    '[Current view]\n\n[Reference report] March\n# Costs\n\n[My question]\nWhy?\n\nAnswer in English.',
    'And now?',
  ]);
  const [session, ...others] = await agent.sessions.list();
  expect(others).toEqual([]);
  // On the agent's own page.
  await agent.sessions.setModel(session!.id, 'opus');
  // The model was changed past the panel, which learns of it only when the list of sessions is
  // read again.
  await act(async () => queryClient.refetchQueries());
  const picker = screen.getByRole('button', { name: 'Choose engine / model' });
  await vi.waitFor(() => expect(picker.textContent).toContain('Opus'), 10_000);

  // A new request replaces the chat on screen, but the session before it stays in the list.
  await act(async () => agentScope.requestAnalysis('Another'));
  await screen.findByText('Answer 4');
  expect(screen.queryByText('Answer 3')).toBeNull();
  expect(await agent.sessions.list()).toHaveLength(2);
});
