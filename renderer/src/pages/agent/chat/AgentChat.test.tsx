/*
 * Drives the chat through its text field and file input as a user would, while each test scripts
 * the agent's side with a play function. The fake agent is put on window.qan before the chat is
 * drawn, and the language is set to English first because labels are looked up by their English
 * text. Several tests record the prompts that reach the agent in `asked`, which tells what was
 * really sent from what is merely shown.
 */
import { fireEvent, render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test, vi } from 'vitest';
import { ShownTabContext } from '#page/app/context/TabsContext.tsx';
import { buildScopedPrompt } from '#page/app/context/agent/prompts.ts';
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

/**
 * Wraps a question in the scope of a bill page, in the form that preparePrompt and firstQuestion
 * take.
 */
const besideBill = (month: string) => (question: string) =>
  buildScopedPrompt({ browser: 'PBILL', scope: 'All', period: month, currency: 'USD' }, null, question);

test('a starter waits in the input, and Enter sends it, unless the key belongs to an input method', async () => {
  const asked: string[] = [];
  const { field, user } = await open(({ prompt, say }) => {
    asked.push(prompt);
    say('Three of them.');
  });
  await user.click(await screen.findByText('View cloud accounts'));
  // There is no conversation yet whose end could be out of sight.
  expect(screen.queryByText('Scroll to end')).toBeNull();
  // The starter's click has to move the focus into the field, or the keys typed next would go
  // nowhere.
  expect(document.activeElement).toBe(field);
  await user.keyboard(' 云');
  // Enter during composition only confirms the input method's candidate. It is fired as a raw
  // event so that isComposing can be set.
  fireEvent.keyDown(field, { key: 'Enter', isComposing: true });
  // Shift+Enter breaks the line; the "!" after it shows that the text is still there to be
  // continued.
  await user.keyboard('{Shift>}{Enter}{/Shift}!');
  expect(field.value).toBe('List the cloud accounts I can access. 云\n!');
  expect(asked).toEqual([]);
  await user.keyboard('{Enter}');
  await screen.findByText('Three of them.');
  expect([asked, field.value]).toEqual([['List the cloud accounts I can access. 云\n!'], '']);
});

test('a pasted table keeps its empty first cell, above which its headings stand', async () => {
  const asked: string[] = [];
  const { field, user } = await open(({ prompt }) => void asked.push(prompt), { preparePrompt: besideBill('2026-11') });
  await user.click(field);
  // The blank lines in front and the break at the end are dropped, but the tab before "Nov" must
  // stay. A plain trim() would take it too, and "Nov" would stand above "EC2" instead of above 5.
  await user.paste('\n \n\tNov\tDec\nEC2\t5\t6\n');
  await user.keyboard('{Enter}');
  await vi.waitFor(() => expect(asked[0]).toContain('\n\tNov\tDec\nEC2\t5\t6\n\nAnswer'));
  // The conversation shows the bare question, without the scope that was wrapped around it for the
  // agent.
  expect(screen.getByText(/EC2/).textContent).toBe('\tNov\tDec\nEC2\t5\t6');
});

test('a question that is left for another page of the tab waits there with its files', async () => {
  await i18n.changeLanguage('en');
  window.qan = await startPlayedAgent(() => {});
  // Both renderings get this same object, so its `kept` map is what outlives the unmounting
  // between them.
  const tab = { activeId: 't', setMeta: () => {}, kept: new Map<string, unknown>() };
  const open = () =>
    render(
      <ToastProvider>
        <ShownTabContext value={tab}>
          <AgentChat />
        </ShownTabContext>
      </ToastProvider>,
    );
  const { unmount } = open();
  await userEvent.type(await screen.findByRole('textbox'), 'Is this quote');
  await userEvent.upload(document.querySelector<HTMLInputElement>('input[type=file]')!, new File(['9'], 'quote.csv'));
  // A file is listed only once it has been read. Unmounting before that could leave the second
  // chat without it.
  await screen.findByText('quote.csv');
  unmount();
  open();
  expect((await screen.findByRole<HTMLTextAreaElement>('textbox')).value).toBe('Is this quote');
  expect(screen.getByText('quote.csv')).toBeTruthy();
});

// `is` holds the text in the field and the number of "Queued" labels: a plain question returns to
// the field, while one wrapped in a scope stays in the queue and leaves the field empty.
test.each([
  { case: 'typed on another page', firstQuestion: 'Why?', is: ['Why?', 0] },
  {
    case: 'of a view that tells its figures',
    firstQuestion: besideBill('2026-11')('\n\n[Brief evidence pack]'),
    is: ['', 1],
  },
])('a question $case that can’t be sent waits where it can be read', async ({ firstQuestion, is }) => {
  await i18n.changeLanguage('en');
  window.qan = await startPlayedAgent(() => {});
  // Only the first attempt to create a session fails; later calls reach the played agent again.
  vi.spyOn(window.qan.agent.sessions, 'create').mockRejectedValueOnce(new Error('Disk full'));
  render(
    <ToastProvider>
      <AgentChat firstQuestion={firstQuestion} />
    </ToastProvider>,
  );
  await screen.findByText('Disk full');
  const field = await screen.findByRole<HTMLTextAreaElement>('textbox');
  expect([field.value, screen.queryAllByText('Queued').length]).toEqual(is);
});

test('a question that nothing could answer leads to the settings', async () => {
  // The play reports an error in place of an answer, which together with noEngine brings up the
  // button.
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
    // The first answer has spoken but doesn't end until the test resolves `answered`, so "two" and
    // "three" are certain to be asked while it is running.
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
  // The field is empty although only "one" has reached the agent: the other two have left the
  // field for the queue.
  expect([field.value, asked]).toEqual(['', ['one']]);
  answered.resolve();
  await screen.findByText('re 3');
  // The queue is sent in the order of asking, one prompt per question. The file goes with "three",
  // its text in front of the question and a rule between them, and not with "two", which was
  // already waiting.
  expect(asked).toEqual(['one', 'two', '[Attached file: bill.csv]\na,b\n\n---\n\nthree']);
});
