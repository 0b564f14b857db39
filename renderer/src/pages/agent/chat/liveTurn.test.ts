/*
 * Checks how a live answer is joined, updated, restored and at last matched with the stored
 * conversation. The cases are plain data without a host or a page, so each expectation shows one
 * rule of liveTurn.ts or of reconcileSavedTurns.
 */
import { expect, test } from 'vitest';
import type { ActiveRunSnapshot, AgentEngineEvent } from '#bridge/agent.ts';
import { mergeStream, restoreLiveTurn, updateLiveTurn } from './liveTurn.ts';
import { emptyAnswer, reconcileSavedTurns, type Turn } from './turns.ts';

// The first case needs the longest overlap: joined at the shorter "ab" instead of "abab", it would
// read "xababab!".
test.each([
  { case: 'the longest overlap', snapshot: 'xabab', received: 'abab!', joined: 'xabab!' },
  { case: 'contained in the snapshot', snapshot: 'abc', received: 'b', joined: 'abc' },
  { case: 'more than the snapshot', snapshot: 'b', received: 'abc', joined: 'abc' },
  { case: 'nothing in common', snapshot: 'ab', received: 'cd', joined: 'abcd' },
  { case: 'nothing at all', snapshot: '', received: '', joined: '' },
])('a stream joined at $case', ({ snapshot, received, joined }) => {
  expect(mergeStream(snapshot, received)).toBe(joined);
});

/**
 * A turn with no time of its own unless a test gives one, which matters to what a restore keeps.
 */
const turn = (role: Turn['role'], text: string, more: Partial<Turn> = {}): Turn => ({
  role,
  text,
  tools: [],
  blocks: [],
  ...more,
});

test('a restored answer continues its own beginning, and replaces an answer from before its run', () => {
  // Begun at 10: the times of the turns below are compared with it.
  const run = { startedAt: 10, text: 'new', thinking: '', tools: [], toolSteps: [], sources: [], blocks: [] };
  const texts = (...turns: Turn[]) =>
    restoreLiveTurn(turns, run as Partial<ActiveRunSnapshot> as ActiveRunSnapshot).map(({ text }) => text);
  const asked = turn('user', 'Why?', { at: 1 });
  expect(texts(asked)).toEqual(['Why?', 'new']);
  // An answer without a time counts as belonging to the run, so the longer text, which contains
  // "new", wins.
  expect(texts(asked, turn('assistant', 'new and more'))).toEqual(['Why?', 'new and more']);
  // Here the answer dates from 2, before the run began at 10, and is dropped before anything is
  // merged.
  expect(texts(asked, turn('assistant', 'old', { at: 2 }))).toEqual(['Why?', 'new']);
});

test('an answer takes up what its run tells', () => {
  // Plays the events in order on an empty answer, all under the same run and conversation.
  const after = (...events: AgentEngineEvent[]) =>
    events.reduce<Turn>((now, event) => updateLiveTurn(now, { ...event, runId: 'r', sessionId: 's' }), emptyAnswer());
  const source = (id: string, title: string) =>
    ({ type: 'source', source: { id, kind: 'web', title } }) satisfies AgentEngineEvent;
  // The repeated call of tool 1 only adds its input. The call of b has no id and gets tool-1, as
  // one tool is known by then. The result for an unknown id changes nothing, and the second source
  // x moves behind y.
  expect(
    after(
      { type: 'thinking-delta', text: 'Hm' },
      { type: 'tool-call', toolName: 'a', toolId: '1' },
      { type: 'tool-call', toolName: 'a', toolId: '1', input: '{}' },
      { type: 'tool-call', toolName: 'b' },
      { type: 'tool-result', toolId: '1', status: 'completed', output: 'ok' },
      { type: 'tool-result', toolId: 'unknown', status: 'failed' },
      source('x', 'First'),
      source('y', 'Other'),
      source('x', 'Later'),
      { type: 'text-delta', text: 'So' },
      { type: 'error', message: 'Broken', relogin: 'codex' },
    ),
  ).toMatchObject({
    thinking: 'Hm',
    thinkingActive: false,
    tools: ['a', 'b'],
    toolSteps: [
      { id: '1', name: 'a', status: 'completed', input: '{}', output: 'ok' },
      { id: 'tool-1', name: 'b', status: 'running' },
    ],
    sources: [{ title: 'Other' }, { title: 'Later' }],
    text: 'So\n\n\u26a0\ufe0f Broken',
    error: true,
    relogin: 'codex',
  });
  // With no text before it, the warning stands without blank lines in front.
  expect(after({ type: 'error', message: 'Broken' }).text).toBe('\u26a0\ufe0f Broken');
});

test('the stored conversation takes the place of the shown one, but for what only the page knows', () => {
  const asked = turn('user', 'Why?', { images: ['data:'] });
  const answered = turn('assistant', 'So');
  const stored = [turn('user', 'Why?', { id: '1' }), turn('assistant', '', { id: '2' })];
  // The store holds only the question so far, so the shown answer must not vanish.
  expect(reconcileSavedTurns([asked, answered], stored.slice(0, 1))).toEqual([asked, answered]);
  const withPicture = { ...stored[0], images: ['data:'] };
  // The question takes the stored id but keeps its picture; the stored answer is still empty, so
  // the shown one stays.
  expect(reconcileSavedTurns([asked, answered], stored)).toEqual([withPicture, answered]);
  expect(reconcileSavedTurns([asked], stored)).toEqual([withPicture, stored[1]]);
});
