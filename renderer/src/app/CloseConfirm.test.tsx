import { act, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { beforeEach, expect, test } from 'vitest';
import { i18n } from '#page/config/i18n.ts';
import { type FakeBridge, fakeBridge } from '#page/dev/fakeBridge.ts';
import { CloseConfirm } from './CloseConfirm.tsx';

let host: FakeBridge;
const sent = (method: string) => host.calls.filter(([called]) => called === method).map(([, ...args]) => args);

beforeEach(async () => {
  await i18n.changeLanguage('en');
  host = fakeBridge({});
  window.qan = host.qan;
  render(<CloseConfirm />);
});

const escape = () => fireEvent.keyDown(document.activeElement!, { key: 'Escape' });
const press = (name: string) => () => fireEvent.click(screen.getByText(name));

test.each([
  { kind: 'choose', agentBusy: false, answer: escape, decision: ['cancel', true] },
  { kind: 'choose', agentBusy: true, answer: press('Run in the background'), decision: ['background', true] },
  { kind: 'choose', agentBusy: false, untick: true, answer: press('Quit'), decision: ['quit', false] },
  { kind: 'quit', agentBusy: true, answer: press('Quit'), decision: ['quit', false] },
])('"$kind" is answered once with $decision', async ({ kind, agentBusy, untick, answer, decision }) => {
  await act(async () => host.push('app.onBeforeClose', { kind, agentBusy }));
  expect(screen.queryAllByText(/still writing a reply/)).toHaveLength(agentBusy ? 1 : 0);
  expect(screen.queryAllByRole('checkbox')).toHaveLength(kind === 'choose' ? 1 : 0);
  if (untick) fireEvent.click(screen.getByRole('checkbox'));
  answer();
  await waitFor(() => expect(sent('app.confirmClose')).toEqual([decision]));
  expect(screen.queryByRole('dialog')).toBeNull();
});

test('the tray speaks the page’s language', async () => {
  await act(() => i18n.changeLanguage('zh'));
  const labels = sent('app.setTrayLabels').map(([texts]) => texts as Record<string, string>);
  expect(labels.map(texts => texts['quit'])).toEqual(['Quit Tesvo', '退出 Tesvo']);
  expect(Object.keys(labels[1]!)).toHaveLength(7);
});
