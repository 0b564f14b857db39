/*
 * Drives whole turns through a real TurnRunner, chat store, prefs and dispatch on a fake shell,
 * while each test plays the engine itself. The helper `start` wires these up with one chat and
 * returns ways to send, regenerate and look at both results of a turn: the events pushed to the
 * page and the messages in the store. A test's script runs once per turn and reports through the
 * same callbacks as an engine, so order matters: what it says before its first wait has been taken
 * in by the time `send` returns its promise. Pushed events and run ids add up over all turns of a
 * test.
 */
import { join } from 'node:path';
import { afterEach, expect, test, vi } from 'vitest';
import {
  agent,
  type AgentEngineEvent,
  type AgentEvent,
  type AgentPromptResponse,
  type AgentSendParams,
} from '#bridge/agent.ts';
import { startFakeShell } from '../../testing/fakeShell.ts';
import { ChatStore } from '../chats/chatStore.ts';
import { AgentPrefs } from '../dispatch/agentPrefs.ts';
import { EngineDispatch } from '../dispatch/engineDispatch.ts';
import type { AgentRunOptions, EngineRun } from '../engineRun.ts';
import { ProviderStore } from '../providers/providerStore.ts';
import { startPlayedAgent } from '../testing/playedAgent.ts';
import { scriptedEngines } from '../testing/scriptedEngines.ts';
import { STALL_ERROR, STALL_NOTICE } from './watchForSilence.ts';
import { TurnRunner } from './turnRunner.ts';

afterEach(() => {
  // Two tests swap in a fake clock. Left in place, it would freeze the later tests, which wait for
  // pushes in real time.
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/**
 * What a script gets for one run. `say` hands its events to the runner one after the other,
 * without waiting in between. `abort` is the run's own controller, so a script can stop its run
 * from inside at an exact point.
 */
interface Play {
  prompt: string;
  say: (...events: AgentEngineEvent[]) => void;
  options: AgentRunOptions;
  abort: AbortController;
  /** Settles when the run is stopped. */
  stopped: Promise<void>;
}

/** A host whose Claude engine is played by the test, with one chat. */
function start(play: (play: Play) => void | Promise<void>, completion = '[]') {
  const shell = startFakeShell();
  const folder = join(shell.userData, 'agent');
  const prefs = new AgentPrefs(folder);
  const chats = new ChatStore(join(shell.userData, 'agent.db'));
  const asked: string[] = [];
  const runClaudeAgent: EngineRun = async (prompt, abort, onEvent, options) => {
    // The listener has to be in place before the script runs: a signal that is already aborted
    // doesn't fire again. The promise stays open in a run that nobody stops, so a script that
    // waits for it needs a test that cancels or a stall that gives up.
    const stopped = new Promise<void>(resolve => abort.signal.addEventListener('abort', () => resolve()));
    // The run lasts as long as the script does. If the script throws or rejects, that reaches the
    // runner as a failure of the engine.
    await play({ prompt, say: (...events) => events.forEach(onEvent), options, abort, stopped });
  };
  const completeOnce = async (prompt: string) => {
    // Title and follow-ups are asked for here, apart from the turn itself. An empty `asked` thus
    // proves that a turn set off none of that.
    asked.push(prompt);
    return completion;
  };
  const engines = scriptedEngines({ runClaudeAgent, completeOnce });
  const dispatch = new EngineDispatch(engines, new ProviderStore(folder, shell.secrets), prefs);
  const runner = new TurnRunner({ chats, prefs, dispatch, engineAddress: () => 'http://127.0.0.1:1' });
  const { id: sessionId } = chats.sessions.createSession({ workspaceId: 'w1', title: 'New' });
  // Counts refused calls too, since the id is made before the runner looks at the request. The
  // first call of a test is `run1`, which is what some tests cancel by name.
  let runs = 0;
  const send = (prompt = 'Why?', more: Partial<AgentSendParams> = {}) =>
    runner.send({ runId: `run${++runs}`, sessionId, prompt, language: 'en', ...more });
  const regenerate = () => runner.regenerate({ runId: `run${++runs}`, sessionId, language: 'en' });
  // Drops the two ids that the runner adds to every event, so that expectations can be written as
  // bare engine events.
  const events = () =>
    shell.page.pushed<AgentEvent>(agent.onEvent).map(({ runId: _run, sessionId: _session, ...event }) => event);
  const stored = () => chats.messages.getMessages(sessionId);
  const contents = () => stored().map(message => message.content);
  return { page: shell.page, prefs, chats, runner, sessionId, send, regenerate, events, stored, contents, asked };
}
const text = (said: string): AgentEngineEvent => ({ type: 'text-delta', text: said });
const done = { type: 'done' as const, isError: false };

test('a proposal is for the organisation that was open, also when it is made again', async () => {
  const { send, regenerate, stored } = start(({ say }) =>
    say({
      type: 'block',
      block: { type: 'proposal', kind: 'allocation', proposalId: 'p', title: '', summary: '' },
    }),
  );
  // Only this call names the organisation. The runner remembers it beside the chat and puts it
  // into the proposal of the second run as well.
  await send('Split it', { domainId: 'd1' });
  await regenerate();
  // One answer is left, not two: a reply without text but with a block counts as whole, so the
  // second one replaces the first.
  expect(stored().map(({ blocks }) => blocks)).toEqual([[], [expect.objectContaining({ domainId: 'd1' })]]);
});

test('a turn stores question and answer with all that belongs to it, and ends once', async () => {
  const { send, events, stored } = start(({ say, options }) => {
    // Covers the merging rules at once. A new `partId` starts a new paragraph of thinking, a
    // second call with the same `toolId` only adds its input to the step, and a page that is
    // opened twice is one source. The web search has neither id nor result: it is stored under a
    // made-up id, and its state goes from running to unknown when the reply is saved.
    say(
      { type: 'thinking-delta', text: 'Hm', partId: 'a' },
      { type: 'thinking-delta', text: 'm', partId: 'a' },
      { type: 'thinking-delta', text: 'So', partId: 'b' },
      { type: 'tool-call', toolName: 'qan_accounts', toolId: 't1' },
      { type: 'tool-call', toolName: 'qan_accounts', toolId: 't1', input: '{"type":"aws"}' },
      { type: 'tool-result', toolId: 't1', status: 'completed', output: '[1]' },
      { type: 'tool-call', toolName: 'Web search' },
      { type: 'browse', url: 'https://example.com/a' },
      { type: 'browse', url: 'https://example.com/a' },
      { type: 'plan', plan: { title: 'Costs', steps: [] } },
      text('Up <invoke>x</invoke>'),
      text('3 %'),
      done,
    );
    options.onUsage({ totalTokens: 12, costUsd: 0.5 });
    // Later usage overwrites field by field and isn't summed up: the tokens end at 34, not 46, and
    // the cost stays 0.5 because this report has none.
    options.onUsage({ totalTokens: 34 });
  });
  expect(await send()).toEqual({ ok: true });
  const qan = { id: 'tool:t1', kind: 'qan', title: 'qan_accounts', detail: '{"type":"aws"}', toolId: 't1' };
  const web = {
    id: 'web:https://example.com/a',
    kind: 'web',
    title: 'example.com',
    detail: '/a',
    url: 'https://example.com/a',
  };
  expect(stored()).toMatchObject([
    { role: 'user', content: 'Why?' },
    {
      role: 'assistant',
      content: 'Up 3 %',
      thinking: 'Hmm\n\nSo',
      tools: ['qan_accounts', 'Web search'],
      toolSteps: [
        { id: 't1', status: 'completed', output: '[1]' },
        { id: 'tool-1', status: 'unknown' },
      ],
      sources: [qan, web],
      plan: { title: 'Costs', steps: [] },
      error: false,
      tokens: 34,
      costUsd: 0.5,
    },
  ]);
  const told = events();
  // The source of the tool call is told once, with the input that only the second call brought.
  expect(told.filter(event => event.type === 'source').map(event => event.source)).toEqual([qan, web]);
  expect(told.filter(event => event.type === 'thinking-delta').map(event => event.text)).toEqual(['Hm', 'm', '\n\nSo']);
  // The engine's own `done` isn't passed on. The one that the page gets comes from the runner
  // after the reply is saved, which is why it is both single and last.
  expect([told.filter(event => event.type === 'done'), told.at(-1)]).toEqual([[done], done]);
});

test('what an engine says after it has looked something up stands in a paragraph of its own', async () => {
  const call = { type: 'tool-call' as const, toolName: 'qan_accounts' };
  const plan = { type: 'plan' as const, plan: { title: 'Costs', steps: [] } };
  // The first call comes before any text and adds no break. The second stands between two texts
  // and adds a blank line. After the plan none is added, as the text before it already ends in
  // one.
  const { send, events, contents } = start(({ say }) =>
    say(call, text('I look'), text(' it up.'), call, text('Then'), text(':\n\n'), plan, text('| A | B |'), done),
  );
  await send();
  const said = 'I look it up.\n\nThen:\n\n| A | B |';
  expect(contents()).toEqual(['Why?', said]);
  // The deltas put together must equal the stored text, or the answer would change its look when
  // the chat is opened again.
  expect(
    events()
      .flatMap(event => (event.type === 'text-delta' ? event.text : []))
      .join(''),
  ).toBe(said);
});

test('a second question waits until the first has ended, also after a cancel', async () => {
  // Holds the engine back after its stop, which opens the gap between cancel and end that this
  // test is about.
  const wound = Promise.withResolvers<void>();
  const { send, runner, contents, sessionId } = start(async ({ say, stopped }) => {
    say(text('Half'));
    await stopped;
    await wound.promise;
  });
  const first = send('A?');
  expect(await send('B?')).toEqual({ ok: false, error: 'AGENT_RUN_ACTIVE' });
  expect(runner.hasActiveAgentRuns()).toBe(true);
  runner.cancel('run1');
  // A cancel takes the run off the list of active runs at once, but the chat stays taken until the
  // reply is saved. So nothing counts as running, and yet the third question is refused.
  expect([runner.hasActiveAgentRuns(), (await send('C?')).ok]).toEqual([false, false]);
  wound.resolve();
  expect(await first).toEqual({ ok: true });
  // Refusal comes before storing, so neither `B?` nor `C?` is in the chat. The cancelled answer
  // keeps its text without a warning, since it had said something.
  expect([contents(), runner.activeRun(sessionId)]).toEqual([['A?', 'Half'], null]);
});

test.each([
  {
    case: 'nothing said',
    play: ({ say }: Play) => say(done),
    content: '⚠️ No reply was received for this turn. Please regenerate.',
  },
  {
    case: 'only leaked markup',
    // The text is there at first, but nothing is left of it once the markup is stripped for
    // saving. It must then count as no reply.
    play: ({ say }: Play) => say(text('<invoke>x</invoke>')),
    content: '⚠️ No reply was received for this turn. Please regenerate.',
  },
  {
    case: 'errors in the middle',
    // The same error twice gives one warning, and the second, which has no `relogin`, doesn't wipe
    // that of the first.
    play: ({ say }: Play) =>
      say(
        text('Half'),
        { type: 'error', message: 'No quota', relogin: 'codex' },
        { type: 'error', message: 'No quota' },
      ),
    content: 'Half\n\n⚠️ No quota',
    relogin: 'codex',
  },
  { case: 'a crash', play: () => Promise.reject(new Error('Out of memory')), content: '⚠️ Out of memory', ok: false },
  {
    case: 'a cancel before the first word',
    // The throw after an abort is how a stopped engine ends, so the result stays `ok: true`,
    // unlike that of the crash above. The text is still empty, and the save step notes the stop as
    // the error.
    play: ({ abort }: Play) => {
      abort.abort();
      throw new Error('aborted');
    },
    content: '⚠️ Generation stopped.',
  },
])('a turn that fails says why, in the chat too: $case', async ({ play, content, relogin, ok = true }) => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const { send, events, stored, asked } = start(play);
  expect(await send()).toMatchObject({ ok });
  expect(stored()[1]).toMatchObject({ content, error: true });
  expect(stored()[1]?.relogin).toBe(relogin);
  expect(events().filter(event => event.type === 'error').length).toBeGreaterThan(0);
  expect(events().at(-1)).toEqual({ type: 'done', isError: true });
  // A failed turn asks for neither title nor follow-ups.
  expect(asked).toEqual([]);
});

test('a silent vendor is announced after a minute and stopped after three; what was said stays', async () => {
  // Must come before `send`, so that the watch for silence starts on the fake clock.
  vi.useFakeTimers();
  const { send, events, stored } = start(async ({ say, stopped }) => {
    say(text('Half'));
    await stopped;
    // Comes after the runner has given up and told its own error. It is dropped, or the page and
    // the chat would show a second reason.
    say({ type: 'error', message: 'Stopped' });
  });
  const turn = send();
  // The steps end at 59, 65, 179 and 185 seconds after the only text: just before and just after
  // each of the two limits of 60 and 180.
  await vi.advanceTimersByTimeAsync(59_000);
  expect(events()).toHaveLength(1);
  await vi.advanceTimersByTimeAsync(6000);
  expect(events().at(-1)).toEqual({ type: 'notice', message: STALL_NOTICE });
  await vi.advanceTimersByTimeAsync(114_000);
  expect(events()).toHaveLength(2);
  await vi.advanceTimersByTimeAsync(6000);
  expect(await turn).toEqual({ ok: true });
  expect(events().slice(2)).toEqual([
    { type: 'error', message: STALL_ERROR },
    { type: 'done', isError: true },
  ]);
  expect(stored()[1]).toMatchObject({ content: `Half\n\n⚠️ ${STALL_ERROR}`, error: true });
});

test('a model that thinks unseen for ten minutes is no silent vendor', async () => {
  vi.useFakeTimers();
  const { send, events } = start(async ({ say, options }) => {
    for (let seconds = 0; seconds < 600; seconds += 10) {
      await new Promise(resolve => setTimeout(resolve, 10_000));
      // Restarts the watch every 10 seconds without an event for the page. Without it, the notice
      // would come after one minute and the stop after three, long before the text at 600 seconds.
      options.onHiddenWork?.();
    }
    say(text('So'));
  });
  const turn = send();
  await vi.advanceTimersByTimeAsync(600_000);
  expect(await turn).toEqual({ ok: true });
  expect(events().map(({ type }) => type)).toEqual(['text-delta', 'done']);
});

test('a page that opens the chat meanwhile sees the turn so far, and its open question', async () => {
  const answers: AgentPromptResponse[] = [];
  const request = { promptId: 'p1', kind: 'form' as const, title: 'crm', message: 'Which?', fields: [] };
  const { send, runner, sessionId, page } = start(async ({ say, options }) => {
    say(text('Half'), { type: 'tool-call', toolName: 'crm_find', toolId: 't' });
    options.onMcpServers([
      { name: 'qan', status: 'connected' },
      { name: 'crm', status: 'failed' },
    ]);
    answers.push(await options.requestInput(request));
    say(text(' and more'));
    answers.push(await options.requestInput({ ...request, promptId: 'p2' }));
  });
  const turn = send();
  // Taken without waiting for anything: the script has already run up to its first question.
  const snapshot = runner.activeRun(sessionId);
  expect(snapshot).toMatchObject({
    runId: 'run1',
    text: 'Half',
    toolSteps: [{ status: 'running' }],
    prompts: [request],
  });
  // Only the entry named `qan` gets the transport, the address and the mark as built in. Other
  // servers pass through as the engine reported them.
  expect(page.pushed(agent.onMcpServers)).toEqual([
    [
      { name: 'qan', status: 'connected', transport: 'stdio', address: 'http://127.0.0.1:1', builtin: true },
      { name: 'crm', status: 'failed' },
    ],
  ]);
  // An answer to an unknown question is ignored and leaves `p1` open.
  runner.respondPrompt('unknown', { action: 'accept' });
  runner.respondPrompt('p1', { action: 'accept', values: { a: 1 } });
  await vi.waitFor(() =>
    expect(runner.activeRun(sessionId)).toMatchObject({ text: 'Half and more', prompts: [{ promptId: 'p2' }] }),
  );
  // The snapshot is a deep copy, so text that arrives later doesn't change it.
  expect(snapshot?.text).toBe('Half');
  // Cancelling declines the question `p2`, which is still open. Otherwise the script would wait
  // for it for good and the turn wouldn't end.
  runner.cancelAll();
  await turn;
  expect(answers).toEqual([{ action: 'accept', values: { a: 1 } }, { action: 'decline' }]);
});

test('a good new answer replaces the old ones; a failed or a stopped one stands after them', async () => {
  let next: AgentEngineEvent[] = [text('Old')];
  let history: AgentRunOptions['history'] = [];
  const { send, regenerate, contents, events, runner } = start(({ say, options, abort }) => {
    history = options.history;
    say(...next);
    // Stops the run that finds three messages: question, old answer and failed answer, so it is
    // the one that says `Half`. The run of `Better` finds four and goes through. The last question
    // is the third message again and is stopped too, but there only the history is checked, which
    // is noted before.
    if (next.length === 1 && contents().length === 3) abort.abort();
  });
  expect(await regenerate()).toEqual({ ok: false, error: 'NO_MESSAGE_TO_REGENERATE' });
  expect(events()).toEqual([
    { type: 'error', message: 'No question found to regenerate' },
    { type: 'done', isError: true },
  ]);
  await send();
  next = [{ type: 'error', message: 'No quota' }];
  await regenerate();
  next = [text('Half')];
  await regenerate();
  expect(contents()).toEqual(['Why?', 'Old', '⚠️ No quota', 'Half']);
  next = [text('Better')];
  await regenerate();
  // The whole answer replaces all three earlier ones. Its history is empty because the question
  // itself and the answers to be replaced are left out of it.
  expect([contents(), history, runner.hasActiveAgentRuns()]).toEqual([['Why?', 'Better'], [], false]);
  await send('And now?');
  expect(history).toEqual([
    { role: 'user', content: 'Why?' },
    { role: 'assistant', content: 'Better' },
  ]);
});

const invoice = { mediaType: 'application/pdf', data: 'JVBERi0=', name: 'invoice.pdf' };

test('files go along with later questions and new answers', async () => {
  const told: unknown[] = [];
  const { send, regenerate } = start(({ say, options: { docs, history } }) => {
    // Notes the files of the question itself, then those of each earlier message.
    told.push([docs, history.map(said => said.docs)]);
    say(text('$5'));
  });
  await send('Sum it up', { docs: [invoice] });
  await regenerate();
  await send('And the VAT?');
  // The second run gets the invoice from what the runner remembers of the latest question. The
  // third has no files of its own, but its history holds the question with the invoice, followed
  // by an answer without files.
  expect(told).toEqual([
    [[invoice], []],
    [[invoice], []],
    [undefined, [[invoice], undefined]],
  ]);
});

test('a file that the vendor refuses bars no later question', async () => {
  const sent: unknown[] = [];
  const { send, regenerate } = start(({ say, options: { images, history } }) => {
    // Falls back to the pictures in the history, so the last entry shows whether the refused one
    // comes back with a later question.
    sent.push(images ?? history[0]?.images);
    if (images) say({ type: 'error', message: 'HTTP 400 · This model takes no pictures' });
    else say(text('Hello'));
  });
  const image = { mediaType: 'image/png', data: 'iVBO' };
  await send('What is it?', { images: [image] });
  await regenerate();
  await send('Hello');
  // A new answer tries the picture again. The third question goes without it, since files join the
  // history only after a turn without error.
  expect(sent).toEqual([[image], [image], undefined]);
});

test('an engine goes on with its conversation, unless it was stopped in that', async () => {
  const resumed: (string | undefined)[] = [];
  let isStopped = false;
  const { send } = start(({ say, options: { resume, onSessionId }, abort }) => {
    resumed.push(resume);
    onSessionId(`conversation ${resumed.length}`);
    say(text('Half'));
    if (isStopped) abort.abort();
  });
  for (isStopped of [false, true, false, false]) await send();
  // The second run resumes the first and gets an id of its own, but saving a stopped reply clears
  // that id. So the third starts afresh, and the fourth resumes the third.
  expect(resumed).toEqual([undefined, 'conversation 1', undefined, 'conversation 3']);
});

test('a new answer is written without the old one and its data, in an engine that keeps both', async () => {
  const told: [resume: string | undefined, history: string[]][] = [];
  let message = '';
  const { send, regenerate } = start(({ say, options: { resume, history, onSessionId } }) => {
    // Noted before the run answers, so the length is the number of the run: the second gives
    // `conversation 2` and `$2`.
    told.push([resume, history.map(({ content }) => content)]);
    onSessionId(`conversation ${told.length}`);
    say(message ? { type: 'error', message } : text(`$${told.length}`));
  });
  await send('This month?');
  await regenerate();
  await send('And AWS?');
  message = 'No quota';
  await regenerate();
  message = '';
  await send('Thanks');
  // Both new answers, the first and third entries here, start without a conversation to resume, as
  // that would hold the answer to be replaced. The failed one wasn't stopped, so its conversation
  // is kept, and the last question resumes `conversation 4`.
  expect(told.slice(1)).toEqual([
    [undefined, []],
    ['conversation 2', ['This month?', '$2']],
    [undefined, ['This month?', '$2']],
    ['conversation 4', ['This month?', '$2', 'And AWS?', '$3', '⚠️ No quota']],
  ]);
});

test('a chat that is deleted during its turn ends it with an error', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const { send, chats, sessionId, events } = start(({ say }) => {
    say(text('Up 3 %'));
    // Deletes in the store directly, past the runner, so the run isn't cancelled and fails only
    // when its reply is saved.
    chats.sessions.deleteSessions([sessionId]);
  });
  await send();
  expect(events().slice(1)).toEqual([
    { type: 'error', message: expect.stringContaining('Failed to save the reply: This conversation') },
    { type: 'done', isError: true },
  ]);
  // It throws instead of answering that a run is active, which shows that the failed save has
  // freed the chat. No run begins, so no event is added.
  await expect(send()).rejects.toThrow('has been deleted');
  expect(events()).toHaveLength(3);
});

test('an answer that is stopped on a full disk leaves its chat free', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const { send, events, chats, runner, sessionId } = start(({ say }) => {
    const full = () => {
      throw new Error('database or disk is full');
    };
    // Broken only inside the run: the question has to be stored first, or the turn wouldn't start
    // at all.
    vi.spyOn(chats.messages, 'appendMessage').mockImplementation(full);
    vi.spyOn(chats.sessions, 'setSdkSessionId').mockImplementation(full);
    say(text('So far'));
    runner.cancelAll();
  });
  await send();
  expect(events().at(-1)).toEqual({ type: 'done', isError: true });
  // The failure to save is caught within the end of the run. If it got out, the chat would stay
  // taken and refuse each further question.
  expect(runner.activeRun(sessionId)).toBeNull();
});

test('an answer that got no data although it asked for some says so', async () => {
  const read = (toolId: string, status: 'completed' | 'failed', toolName = 'qan_bills'): AgentEngineEvent[] => [
    { type: 'tool-call', toolName, toolId },
    { type: 'tool-result', toolId, status, error: status === 'failed' ? 'The engine is gone.' : undefined },
  ];
  const { send, contents } = start(({ say, options }) => {
    const isFirst = options.history.length === 0;
    // This read works in both turns but doesn't count as bills. In the first turn the only read of
    // bills fails, which brings the warning. In the second, one good read beside the failed one is
    // enough to leave it out.
    say(...read('names', 'completed', 'mcp__qan__qan_accounts'));
    say(...read('a', 'failed'), ...(isFirst ? [] : read('b', 'completed')), text('Your costs were 5 USD'));
  });
  await send();
  await send();
  expect(contents()).toEqual([
    'Why?',
    'Your costs were 5 USD\n\n⚠️ This answer was written without your bills: The engine is gone.',
    'Why?',
    'Your costs were 5 USD',
  ]);
});

test('nothing is written any more for a chat that the user deletes', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const { agent: host } = startPlayedAgent(({ stopped }) => stopped);
  const { id: sessionId } = await host.sessions.create('New');
  const turn = host.send({ runId: 'run', sessionId, prompt: 'Why?', language: 'en' });
  await host.sessions.remove(sessionId);
  // The script ends only when it is stopped, so this would hang if removing the chat didn't cancel
  // its run.
  expect(await turn).toEqual({ ok: true });
});

test('the first answer brings a title, every good one brings follow-ups', async () => {
  const { send, page, chats, asked } = start(({ say }) => say(text('Up 3 %')), '["Which service?"]');
  await send();
  // The turn is over before its follow-ups are there: they are fetched afterwards, and `send`
  // doesn't wait for them.
  await page.waitForPush(agent.onFollowups, ({ loading }) => !loading);
  expect(page.pushed(agent.onFollowups)).toMatchObject([
    { items: [], loading: true },
    { items: ['Which service?'], loading: false },
  ]);
  await page.waitForPush(agent.onSessionsChanged);
  // One canned completion serves both requests. The title takes it as plain text, the follow-ups
  // read it as a list.
  expect(chats.sessions.listSessions('w1')[0]?.title).toBe('["Which service?"]');
  await send();
  await vi.waitFor(() => expect(page.pushed(agent.onFollowups)).toHaveLength(4));
  // Title and follow-ups for the first turn, follow-ups alone for the second.
  expect(asked).toHaveLength(3);
});

test('while AI is off a question is not even stored, and a run that it ends brings nothing more', async () => {
  const { send, regenerate, prefs, runner, contents, asked, events } = start(async ({ say, stopped }) => {
    say(text('Half'));
    await stopped;
  });
  const turn = send();
  prefs.setAiEnabled(false);
  runner.cancelAll();
  expect(await turn).toEqual({ ok: true });
  const refused = { ok: false, error: 'AI_DISABLED' };
  expect([await send(), await regenerate()]).toEqual([refused, refused]);
  // The stopped reply has text and is no error, so it is the switched-off AI that keeps title and
  // follow-ups from being asked for. The two events are the text and the end.
  expect([contents(), asked, events().length]).toEqual([['Why?', 'Half'], [], 2]);
});
