import { act, fireEvent, render, screen } from '@testing-library/react';
import { beforeAll, expect, test } from 'vitest';
import { WorkspaceProvider } from '#page/app/context/WorkspaceContext.tsx';
import { i18n } from '#page/config/i18n.ts';
import { fakeBridge } from '#page/dev/fakeBridge.ts';
import { EngineLogsButton } from './EngineLogsButton.tsx';

beforeAll(async () => {
  await i18n.changeLanguage('en');
});

/** `answers` gets what the host still has to say, one function for each question. */
async function show(activeId: string) {
  const answers: ((logs: string | null) => Promise<void>)[] = [];
  const bridge = fakeBridge({
    'workspace.list': [{ id: activeId, name: 'A', type: activeId === 'local' ? 'local' : 'remote' }],
    'workspace.getActive': activeId,
    'workspace.sessions': [],
    'diagnostics.engineErrors': () => new Promise(resolve => void answers.push(logs => act(async () => resolve(logs)))),
  });
  window.qan = bridge.qan;
  await act(async () => {
    render(<EngineLogsButton requestId="q1" />, { wrapper: WorkspaceProvider });
  });
  return { answers, calls: bridge.calls };
}
const log = () => screen.getByRole('log').textContent;

test('opened again before the first answer, only the second one counts', async () => {
  const { answers, calls } = await show('local');
  fireEvent.click(screen.getByText('Engine logs'));
  fireEvent.click(screen.getByLabelText('Close'));
  fireEvent.click(screen.getByText('Engine logs'));
  await answers[0]!('from the first opening');
  expect(log()).toBe('Loading…');
  await answers[1]!('WARN one\nERROR two');
  expect(log()).toBe('1WARN one2ERROR two');
  expect(calls.filter(([method]) => method === 'diagnostics.engineErrors')).toHaveLength(2);
  expect(calls).toContainEqual(['diagnostics.engineErrors', 'q1']);

  fireEvent.click(screen.getByText('Refresh'));
  await answers[2]!('');
  expect(log()).toBe('No matching log lines');
  fireEvent.click(screen.getByText('Refresh'));
  await answers[3]!(null);
  expect(log()).toBe('The logs can’t be read right now');
});

test('another engine’s log can’t be read from here', async () => {
  await show('r1');
  expect(screen.queryByText('Engine logs')).toBeNull();
});
