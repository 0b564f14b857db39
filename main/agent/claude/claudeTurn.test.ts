/*
 * Feeds hand-made messages of the library into a ClaudeTurn, without any process, and checks the
 * events that come out. A helper builds the turn with recorders for events, account marks and
 * hidden work. The tests then cover how a turn ends, what its error says, what becomes of a
 * message that broke off, and when a web page counts as a source.
 */
import type { SDKMessage } from '@anthropic-ai/claude-agent-sdk';
import { expect, test, vi } from 'vitest';
import type { AgentEngineEvent } from '#bridge/agent.ts';
import { Reply } from '../turns/reply.ts';
import { ClaudeTurn } from './claudeTurn.ts';

/**
 * With false the turn gets no account, as when a provider's key is used. The recorded marks tell
 * whether the sign-in was found expired or good.
 */
function start(isOwnAccount = true) {
  const onHiddenWork = vi.fn();
  const events: AgentEngineEvent[] = [];
  const marks: string[] = [];
  const turn = new ClaudeTurn({
    emit: event => void events.push(event),
    options: {
      onSessionId: () => {},
      onUsage: () => {},
      onMcpServers: () => {},
      onHiddenWork,
    },
    account: isOwnAccount
      ? { markExpired: () => void marks.push('expired'), clearExpired: () => void marks.push('good') }
      : undefined,
  });
  // The cast lets tests pass only the fields that matter to them, in the order in which the
  // library would send them.
  const read = (...messages: object[]) => messages.forEach(message => turn.read(message as SDKMessage));
  return { events, marks, onHiddenWork, turn, read };
}
const text = {
  type: 'stream_event',
  event: { type: 'content_block_delta', delta: { type: 'text_delta', text: 'Hi' } },
};
/**
 * A success by its own account, but with an empty result: it counts as an answer only if text came
 * before it.
 */
const result = { type: 'result', subtype: 'success', is_error: false, result: '' };
const SILENT = 'the engine gave no reason';

test.each([
  { case: 'no word', end: result, error: `Request failed (${SILENT}` },
  {
    case: 'the turn limit',
    end: { ...result, subtype: 'error_max_turns' },
    error: `Reached the turn limit (${SILENT}`,
  },
  {
    case: 'a status',
    end: { ...result, is_error: true, api_error_status: 429 },
    error: 'Request failed: Rate-limited',
  },
  {
    case: 'a status and the vendor’s words',
    end: { ...result, is_error: true, api_error_status: 429, result: 'API Error: 429 余额不足，请充值' },
    error: 'Request failed: Account in arrears',
  },
  {
    case: 'reasons',
    end: { ...result, subtype: 'error_during_execution', errors: ['a', 'b'] },
    error: 'Execution error: a\nb',
  },
])('a result with $case is told as a failure', ({ end, error }) => {
  const { events, marks, read } = start();
  // Compared by identity: the first case passes this very object and gets no text. The others are
  // copies and get some, so their failure comes from the result and not from silence.
  read(...(end === result ? [] : [text]), end);
  expect(events.at(-2)).toMatchObject({ type: 'error' });
  expect((events.at(-2) as { message: string }).message).toContain(error);
  expect(events.at(-1)).toEqual({ type: 'done', isError: true });
  // None of these failures concerns the sign-in, so the account is marked neither expired nor
  // good.
  expect(marks).toEqual([]);
});

test('a failure without reasons shows the last lines of the error output, without secrets', () => {
  const { events, turn } = start();
  // Blank lines are dropped, the rest trimmed, and the last five kept: of six lines "1" falls
  // away, and " 3 " becomes "3".
  turn.complain('1\n2\n\n 3 \n4\n5\npassword=hunter2\n');
  turn.fail();
  expect(events[0]).toEqual({ type: 'error', message: 'Request failed: 2\n3\n4\n5\npassword=[redacted]' });
});

test('a process that ended by itself is told with its last words', () => {
  const { events, turn } = start();
  turn.complain('The disk is full\n');
  turn.fail(new Error('Exited with code 3'));
  expect(events[0]).toEqual({ type: 'error', message: 'Exited with code 3\nThe disk is full' });
});

test('a model that writes a long call for minutes is heard, though nothing is shown of it', () => {
  const { events, onHiddenWork, read } = start();
  const delta = { type: 'input_json_delta', partial_json: '{"newUnits":[' };
  read({ type: 'stream_event', event: { type: 'content_block_delta', index: 1, delta } });
  expect(events).toEqual([]);
  // The sign of life goes through this callback because the event list stays empty while the input
  // is being written.
  expect(onHiddenWork).toHaveBeenCalled();
});

test('a turn ends once, whatever its process does after the result', () => {
  const { events, marks, turn, read } = start();
  // The result ends the turn, so both failures after it must add no event and leave the single
  // good mark as it is.
  read(text, result);
  turn.fail(new Error('Exited with code 1'));
  turn.fail();
  expect(events.map(({ type }) => type)).toEqual(['text-delta', 'done']);
  expect(marks).toEqual(['good']);
});

const partOf = (id: string, event: object) => ({ type: 'stream_event', event, api_message_id: id });
const begin = (id: string) => partOf(id, { type: 'message_start', message: { id } });
const piece = (id: string, said: string) =>
  partOf(id, { type: 'content_block_delta', index: 0, delta: { type: 'text_delta', text: said } });
const whole = (id: string, said: string) => ({
  type: 'assistant',
  message: { id, content: [{ type: 'text', text: said }] },
});
/**
 * Message 1 is finished by its whole form. Message 2 has only a piece, so its text is still open
 * when the next message comes.
 */
const broken = [
  begin('1'),
  piece('1', 'Let me see.'),
  whole('1', 'Let me see.'),
  begin('2'),
  piece('2', 'EC2 rose, Cloud'),
];

test.each([
  { case: 'is written anew', next: [begin('3'), piece('3', 'EC2 rose.'), whole('3', 'EC2 rose.')] },
  { case: 'comes whole', next: [whole('3', 'EC2 rose.')] },
])('a message that broke off goes when it $case', ({ next }) => {
  const { events, read } = start();
  read(...broken, ...next, result);
  // The events are replayed into a Reply because what counts is the text that remains. "EC2 rose,
  // Cloud" must be gone, while the finished "Let me see." stays.
  const reply = new Reply();
  for (const event of events) reply.take(event);
  expect(reply.text).toBe('Let me see.EC2 rose.');
});

test('a page that was refused is no source of the answer', () => {
  const { events, read } = start();
  const page = (id: string) => ({ type: 'tool_use', id, name: 'WebFetch', input: { url: `https://${id}.example` } });
  const answer = (tool_use_id: string, is_error: boolean) => ({ type: 'tool_result', tool_use_id, is_error });
  // Both calls are read before either answer, so each answer has to find its page by tool_use_id.
  // The address is told only once the page was really read.
  read({ type: 'assistant', message: { content: [page('read'), page('refused')] } });
  read({ type: 'user', message: { content: [answer('read', false), answer('refused', true)] } });
  expect(events.filter(({ type }) => type === 'browse')).toEqual([{ type: 'browse', url: 'https://read.example' }]);
});

test('a web search is shown by the address of its results', () => {
  const { events, read } = start();
  const search = { type: 'tool_use', id: 't', name: 'WebSearch', input: { query: 'a b&c' } };
  read({ type: 'assistant', message: { content: [search] } });
  expect(events).toEqual([
    { type: 'tool-call', toolName: 'Web search', toolId: 't' },
    { type: 'browse', url: expect.stringMatching(/\/search\?q=a%20b%26c$/) as string },
  ]);
});
