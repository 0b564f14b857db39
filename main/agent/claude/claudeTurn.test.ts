import type { SDKMessage } from '@anthropic-ai/claude-agent-sdk';
import { expect, test } from 'vitest';
import type { AgentEngineEvent } from '#bridge/agent.ts';
import { ClaudeTurn } from './claudeTurn.ts';

function start(isOwnAccount = true) {
  const events: AgentEngineEvent[] = [];
  const marks: string[] = [];
  const turn = new ClaudeTurn({
    emit: event => void events.push(event),
    options: { onSessionId: () => {}, onUsage: () => {}, onMcpServers: () => {} },
    account: isOwnAccount
      ? { markExpired: () => void marks.push('expired'), clearExpired: () => void marks.push('good') }
      : undefined,
  });
  const read = (...messages: object[]) => messages.forEach(message => turn.read(message as SDKMessage));
  return { events, marks, turn, read };
}
const text = {
  type: 'stream_event',
  event: { type: 'content_block_delta', delta: { type: 'text_delta', text: 'Hi' } },
};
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
    case: 'reasons',
    end: { ...result, subtype: 'error_during_execution', errors: ['a', 'b'] },
    error: 'Execution error: a\nb',
  },
])('a result with $case is told as a failure', ({ end, error }) => {
  const { events, marks, read } = start();
  read(...(end === result ? [] : [text]), end);
  expect(events.at(-2)).toMatchObject({ type: 'error' });
  expect((events.at(-2) as { message: string }).message).toContain(error);
  expect(events.at(-1)).toEqual({ type: 'done', isError: true });
  expect(marks).toEqual([]);
});

test('a failure without reasons shows the last lines of the error output, without secrets', () => {
  const { events, turn } = start();
  turn.complain('1\n2\n\n 3 \n4\n5\npassword=hunter2\n');
  turn.fail();
  expect(events[0]).toEqual({ type: 'error', message: 'Request failed: 2\n3\n4\n5\npassword=[redacted]' });
});

test('a turn ends once, whatever its process does after the result', () => {
  const { events, marks, turn, read } = start();
  read(text, result);
  turn.fail(new Error('Exited with code 1'));
  turn.fail();
  expect(events.map(({ type }) => type)).toEqual(['text-delta', 'done']);
  expect(marks).toEqual(['good']);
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
