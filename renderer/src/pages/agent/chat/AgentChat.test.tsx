import { fireEvent, render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test } from 'vitest';
import { ToastProvider } from '#page/components/useToast.tsx';
import { i18n } from '#page/config/i18n.ts';
import { type Play, startPlayedAgent } from '#page/dev/playedAgent.ts';
import { AgentChat } from './AgentChat.tsx';
import type { AgentChatProps } from './AgentChatProps.ts';

async function open(play: (play: Play) => void | Promise<void>, props: AgentChatProps = {}) {
  await i18n.changeLanguage('en');
  window.qan = await startPlayedAgent(play);
  render(
    <ToastProvider>
      <AgentChat {...props} />
    </ToastProvider>,
  );
  return { field: await screen.findByRole<HTMLTextAreaElement>('textbox'), user: userEvent.setup() };
}

test('a starter waits in the input, and Enter sends it, unless the key belongs to an input method', async () => {
  const asked: string[] = [];
  const { field, user } = await open(({ prompt, say }) => {
    asked.push(prompt);
    say('Three of them.');
  });
  await user.type(field, 'In short:');
  await user.click(await screen.findByText('Investigate anomalies'));
  await user.click(await screen.findByText('View cloud accounts'));
  expect(document.activeElement).toBe(field);
  await user.keyboard(' 云');
  fireEvent.keyDown(field, { key: 'Enter', isComposing: true });
  await user.keyboard('{Shift>}{Enter}{/Shift}!');
  expect(field.value).toBe('In short:\nList the cloud accounts I can access. 云\n!');
  expect(asked).toEqual([]);
  await user.keyboard('{Enter}');
  await screen.findByText('Three of them.');
  expect([asked, field.value]).toEqual([['In short:\nList the cloud accounts I can access. 云\n!'], '']);
});

test('a question that nothing could answer leads to the settings', async () => {
  const fail = ({ tell }: Play) => tell({ type: 'error', message: 'Not logged in' });
  const { field, user } = await open(fail, { noEngine: true });
  await user.type(field, 'Why?{Enter}');
  await screen.findByText('Not logged in');
  expect(await screen.findByRole('button', { name: 'Open Agent settings' })).toBeTruthy();
});

test('questions that are asked during an answer wait in the queue, also with a file', async () => {
  const answered = Promise.withResolvers<void>();
  const asked: string[] = [];
  const { field, user } = await open(async ({ prompt, say }) => {
    asked.push(prompt);
    say(`re ${asked.length}`);
    if (asked.length === 1) await answered.promise;
  });
  await user.type(field, 'one{Enter}');
  await screen.findByText('re 1');
  await user.type(field, 'two{Enter}');
  await screen.findByText('Queued');
  await user.upload(document.querySelector<HTMLInputElement>('input[type=file]')!, new File(['a,b'], 'bill.csv'));
  await screen.findByText('bill.csv');
  await user.type(field, 'three{Enter}');
  await screen.findByText('three');
  expect([field.value, asked]).toEqual(['', ['one']]);
  answered.resolve();
  await screen.findByText('re 3');
  expect(asked).toEqual(['one', 'two', '[Attached file: bill.csv]\na,b\n\n---\n\nthree']);
});
