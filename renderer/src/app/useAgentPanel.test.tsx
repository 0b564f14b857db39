/*
 * Runs useAgentPanel inside its real providers against a fake host, and reads from a button's text
 * whether the panel is closed, floating or in its own column.
 */
import { act, render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { fakeBridge } from '#page/dev/fakeBridge.ts';
import { agentScope } from './context/agent/agentScope.ts';
import { PanesProvider } from './context/PanesContext.tsx';
import { WorkspaceProvider } from './context/WorkspaceContext.tsx';
import { useAgentPanel } from './useAgentPanel.ts';

/**
 * One button stands for the whole layout: its text tells the state, and a click closes the panel.
 */
function Layout() {
  const { visible, overlay, close } = useAgentPanel();
  return <button onClick={close}>{visible ? (overlay ? 'floats' : 'beside') : 'closed'}</button>;
}

test('a view that asks for an analysis opens the panel, which keeps the room that the window made for it', async () => {
  const { qan, calls } = fakeBridge({
    'workspace.list': [{ id: 'local', name: 'x', type: 'local' }],
    'workspace.getActive': 'local',
    'workspace.sessions': [],
    'win.setBillsAgentPanel': 'expanded',
  });
  window.qan = qan;
  await act(async () =>
    render(
      <WorkspaceProvider>
        <PanesProvider>
          <Layout />
        </PanesProvider>
      </WorkspaceProvider>,
    ),
  );
  const panel = screen.getByRole('button');
  expect(panel.textContent).toBe('closed');
  act(() => agentScope.requestAnalysis('Why?'));
  // The host's answer is a promise that has not been handled yet, so the panel floats at first.
  expect(panel.textContent).toBe('floats');
  // An empty async act lets that promise settle and the state it sets be drawn.
  await act(async () => undefined);
  expect(panel.textContent).toBe('beside');
  await act(async () => agentScope.openPanel());
  expect(panel.textContent).toBe('beside');

  await act(async () => panel.click());
  expect(panel.textContent).toBe('closed');
  const asked = calls.filter(([method]) => method === 'win.setBillsAgentPanel');
  // Opening an open panel asks nothing more of the host: one call makes room and one gives it
  // back.
  expect(asked.map(([, , wanted]) => wanted)).toEqual([true, false]);
});
