import { act, fireEvent, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { i18n } from '#page/config/i18n.ts';
import { fakeBridge } from '#page/dev/fakeBridge.ts';
import { App } from './App.tsx';

vi.mock('./AppLayout.tsx', () => ({
  AppLayout() {
    throw new Error('The sidebar is broken');
  },
}));

test('a frame that fails leaves the window its buttons, and the question before it closes', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  await i18n.changeLanguage('en');
  const host = fakeBridge({ 'workspace.list': [], 'workspace.sessions': [] });
  window.qan = host.qan;
  await act(async () => render(<App />));
  expect(screen.getByRole('button', { name: 'Retry' })).toBeTruthy();
  fireEvent.click(screen.getByRole('button', { name: 'Close' }));
  expect(host.calls).toContainEqual(['win.close']);
  act(() => host.push('app.onBeforeClose', { kind: 'choose', agentBusy: false }));
  expect(screen.getByRole('dialog').textContent).toContain('closing the window');
});
