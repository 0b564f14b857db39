/*
 * Runs the engine end to end against a stub that takes the place of the Codex program, so the
 * handling of the process, the home's files and the events are tested together. `start` builds a
 * fresh home with a fake `codex` in it, and the tests choose what the stub does by the first word
 * of the prompt, such as "answer", "silence" or "refuse". What the engine tells its caller is
 * checked on the turn, what reached the process is checked through `log`, and what was written is
 * read from the home.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { setDesktop } from '../../desktop.ts';
import { FakeShell } from '../../testing/fakeShell.ts';
import { processesWith } from '../../testing/processesWith.ts';
import type { AgentRunOptions } from '../engineRun.ts';
import { runEngine } from '../localTools/testing/runEngine.ts';
import { toolHome } from '../localTools/testing/toolHome.ts';
import type { CodexMcpServers } from '../toolServers/toolServers.ts';
import { CodexCatalog } from './codexCatalog.ts';
import { CodexEngine } from './codexEngine.ts';

/**
 * The script that the fake `codex` hands over to, run by the same Node that runs the tests.
 */
const STUB = join(import.meta.dirname, 'testing', 'stubCodex.ts');

/**
 * Builds one isolated setting per call: its own home, catalog and engine, so that tests share no
 * files. The tests go through `run`, which calls `runCodexAgent`; completions are called on
 * `engine` itself.
 */
function start({ completionTimeLimit }: { completionTimeLimit?: number } = {}) {
  setDesktop(new FakeShell());
  const place = toolHome({ env: { OPENAI_API_KEY: 'of the user' } });
  const { home, tools, file, script, read } = place;
  // The stub starts only if OPENAI_API_KEY is empty. The home's environment sets it, so each
  // answer in these tests also shows that `codexEnv` took the key out.
  script('bin/codex', `[ -z "$OPENAI_API_KEY" ] && exec '${process.execPath}' '${STUB}'`);
  file('.codex/auth.json', '{}');
  const servers: CodexMcpServers = {
    servers: [{ name: 'qan', command: 'node', args: ['a "b"'], env: { TOKEN: 'secret' } }],
  };
  // A mock, so that one test can make a single call fail without another setup.
  const toolServers = { buildCodexMcpServers: vi.fn<() => CodexMcpServers>(() => servers) };
  const catalog = new CodexCatalog(tools, '1.0');
  const agentFolder = join(home, 'agent');
  const engine = new CodexEngine({ tools, catalog, toolServers, agentFolder, completionTimeLimit });
  const run = (prompt: string, options?: Partial<AgentRunOptions>) => runEngine(engine.runCodexAgent, prompt, options);
  // Each line of the log is a JSON pair of a name and a value. This gives the values of one name
  // in the order they were written, and an empty array if there are none.
  const log = (kind: string) =>
    read('codex.log')
      .trim()
      .split('\n')
      .map(line => JSON.parse(line) as [string, Record<string, unknown>])
      .flatMap(([name, value]) => (name === kind ? [value] : []));
  return { ...place, engine, toolServers, run, log };
}

test('an answer with its tools, pages, usage and limits; what was streamed is not repeated', async () => {
  const { run, log } = start();
  // The catalog doesn't know the model "gone", which is why the thread is expected below to start
  // without a `model`.
  const turn = run('answer It rained', { language: 'en', model: 'gone' });
  await turn.ended;
  expect(turn.text()).toBe('It rained!');
  expect(turn.events.slice(0, 6)).toEqual([
    { type: 'thinking-delta', text: 'Hm', partId: 'r:summary:1' },
    { type: 'tool-call', toolName: 'qan_accounts', toolId: 'qan-qan_accounts' },
    {
      type: 'tool-call',
      toolName: 'qan_accounts',
      toolId: 'qan-qan_accounts',
      input: '{"apiKey":"[hidden]","limit":3}',
    },
    { type: 'tool-result', toolId: 'qan-qan_accounts', status: 'completed', output: '{"names":["Northwind"]}' },
    { type: 'tool-result', toolId: 'w', status: 'completed' },
    { type: 'browse', url: 'https://docs.example/a' },
  ]);
  expect(turn.events.at(-1)).toEqual({ type: 'done', isError: false });
  // `inputTokens` leaves out cached tokens while `contextTokens` is the whole last input, so 80
  // and 100 fit together. The total is 80 + 10 = 90.
  expect(turn.reported.usage.at(-1)).toEqual({
    totalTokens: 90,
    inputTokens: 80,
    outputTokens: 10,
    contextTokens: 100,
    contextWindow: 1000,
  });
  expect(turn.reported.limits).toEqual([{ planType: 'plus', primary: { usedPercent: 12, windowMins: 300 } }]);

  const [thread] = log('thread/start');
  expect(thread).toMatchObject({ sandbox: 'read-only', approvalPolicy: 'never' });
  expect(thread).not.toHaveProperty('model');
  expect(log('signed in')).toEqual([true]);

  // A second question of the same chat: with the session id of the first run the engine resumes
  // the thread, and a known model is passed on.
  const next = run('answer Again', { resume: turn.reported.sessions[0], model: 'gpt-5.5' });
  await next.ended;
  expect(next.reported.sessions).toEqual(turn.reported.sessions);
  expect(log('thread/resume')).toMatchObject([{ model: 'gpt-5.5' }]);
});

test('runs at the same time start one after the other, each with its own settings, and no token lies in the folder that the model reads', async () => {
  const { home, run, read, log } = start();
  const [searching, reading, waiting] = [
    run('answer A', { webSearch: true }),
    run('answer B', { webSearch: true, docs: [{ mediaType: 'text/plain', data: '', name: 'a.txt' }] }),
    run('answer C'),
  ];
  // The third run is still waiting for the second to start. Called off there, it must end without
  // an error and before it writes any file.
  waiting.abort.abort();
  await waiting.ended;
  expect(waiting.events).toEqual([{ type: 'done', isError: false }]);
  await Promise.all([searching.ended, reading.ended]);

  // The configs may be listed in any order, so the one with `web_search = true` is sorted to the
  // front. `more` has to be empty, because the run that was called off must leave no config.
  const [searches, reads, ...more] = readdirSync(home)
    .filter(name => name.startsWith('config-'))
    .map(name => read(name))
    .toSorted((one, other) => Number(other.includes('web_search = true')) - Number(one.includes('web_search = true')));
  expect(more).toEqual([]);
  expect(searches).toContain('web_search = "live"');
  expect(searches).toContain('shell_tool = false');
  expect(searches).toContain('view_image = false');
  // The search was asked for here too, but a run with documents may use the shell, and that turns
  // the search off.
  expect(reads).toContain('web_search = "disabled"');
  expect(reads).toContain('shell_tool = true');
  const launch = { command: 'node', args: ['a "b"'], env: { TOKEN: 'secret' } };
  // `required` is true because of the name "qan"; the approval mode is the same for all servers.
  const qan = { ...launch, default_tools_approval_mode: 'approve', required: true };
  expect(log('thread/start')[0]).toMatchObject({ config: { mcp_servers: { qan } } });
  // The token reaches Codex in the `thread/start` request. Every file below the agent folder is
  // read to show that it was not written there as well.
  const kept = readdirSync(join(home, 'agent'), { recursive: true, withFileTypes: true }).filter(one => one.isFile());
  expect(kept.map(({ parentPath, name }) => readFileSync(join(parentPath, name), 'utf8')).join()).not.toContain(
    'secret',
  );
});

// Proposals come as calls of the "ui" server, which become blocks or notices instead of tool
// steps. The third event is already `done`, so the empty plan left no trace.
test('proposals are shown, and one that fails says so; a plan of no steps is dropped', async () => {
  const { run } = start();
  const turn = run('propose');
  await turn.ended;
  expect(turn.events).toMatchObject([
    { type: 'block', block: { title: 'Create cost domain "Research"' } },
    {
      type: 'notice',
      message: expect.stringMatching(/^Couldn't create the proposal: Nothing to create.*\). Please rephrase/),
    },
    { type: 'done', isError: false },
  ]);
});

test('a question of a tool server reaches the user; nothing else that Codex asks is allowed', async () => {
  const { run, log } = start();
  const requestInput = vi.fn<AgentRunOptions['requestInput']>(async () => ({
    action: 'accept',
    values: { city: 'Oslo' },
  }));
  const turn = run('ask', { requestInput });
  await turn.ended;
  const options = ['Oslo', 'Bergen'].map(value => ({ value, label: value }));
  // The server's question has to arrive as a form with its choices turned into options, in which
  // value and label are the same.
  expect(requestInput.mock.calls[0]![0]).toMatchObject({
    kind: 'form',
    title: 'weather',
    message: 'Please choose',
    fields: [{ key: 'city', label: 'City', required: true, type: 'enum', options }],
  });
  const accepted = { action: 'accept', content: { city: 'Oslo' }, _meta: null };
  // Compared as sets because the order of the answers doesn't matter: one is the accepted form,
  // the other stands for what was refused.
  expect(new Set(log('answer'))).toEqual(new Set([null, accepted]));
});

test('documents are read from a folder that is gone after the turn', async () => {
  const { run, log } = start();
  const docs = [
    { mediaType: 'application/pdf', data: 'YQ==', name: '../账单.pdf' },
    { mediaType: 'text/plain', data: '' },
  ];
  await run('answer Read', { docs }).ended;
  const [{ input }] = log('turn/start') as { input: { text: string }[] }[] as [{ input: { text: string }[] }];
  // The note lists one path per line after "- ", so the first piece is the prompt and is cut off.
  const paths = input[0]!.text.split('\n- ').slice(1);
  // A file's name begins with its index, which keeps names apart. In "../账单.pdf" the slash and the
  // two characters after it shrink to one underscore, so the name can't lead out of the folder; a
  // document without a name becomes "file-1".
  expect(paths.map(path => path.split('/').at(-1))).toEqual(['0-.._.pdf', '1-file-1']);
  // Two steps up from a document is the parent of the turn's folder, and that folder must be
  // missing from it.
  expect(readdirSync(join(paths[0]!, '..', '..'))).not.toContain(paths[0]!.split('/').at(-2));
});

test('once a document was read, no later question of the chat searches the web', async () => {
  const { run, read } = start();
  const settingsOf = async (options: Partial<AgentRunOptions>) => {
    await run('answer', { webSearch: true, resume: 'thread-1', ...options }).ended;
    // Takes the matching lines in the order of the file: the search at the top, the shell under
    // `[features]`, then the search under `[tools]`.
    return read('agent/codex-home/config.toml').match(/^(?:web_search|shell_tool) = .*$/gm);
  };
  // The question itself brings no document, so the shell stays off, but the one in the history is
  // enough to turn off the search.
  expect(
    await settingsOf({ history: [{ role: 'user', content: '', docs: [{ mediaType: 'text/plain', data: '' }] }] }),
  ).toEqual(['web_search = "disabled"', 'shell_tool = false', 'web_search = false']);
  expect(await settingsOf({ history: [] })).toContain('web_search = "live"');
});

test('a cancelled turn is interrupted, and its process is gone', async () => {
  const { home, run, log } = start();
  const turn = run('silence');
  // The first text shows that the turn is under way. Aborted earlier, the engine might not know
  // the ids yet and would send no interrupt.
  await turn.until('text-delta');
  turn.abort.abort();
  await turn.ended;
  expect(turn.events.at(-1)).toEqual({ type: 'done', isError: false });
  expect(turn.only('error')).toEqual([]);
  // The turn ends before its process does, since the process gets a moment to stop. Hence the
  // polling for up to three seconds.
  await vi.waitFor(() => expect(processesWith(home)).toEqual([]), 3000);
  expect(log('turn/interrupt')).toMatchObject([{ turnId: 'turn-1' }]);
});

// Three ways to fail: the process dies, the request is refused for its rate, or the sign-in has
// expired. Just the last one carries `relogin`.
test.each([
  {
    prompt: 'exit',
    message: 'Codex exited early (exit code 7) before finishing its answer. password=[redacted] was wrong',
  },
  { prompt: 'refuse 429 slow down', message: expect.stringMatching(/^Rate-limited/) as string },
  {
    prompt: 'refuse Token expired',
    message: expect.stringContaining('Codex sign-in has expired') as string,
    relogin: 'codex',
  },
])('a turn that fails says why: $prompt', async ({ prompt, ...error }) => {
  const { tools, run } = start();
  const turn = run(prompt);
  await turn.ended;
  expect(turn.events).toEqual([
    { type: 'error', ...error },
    { type: 'done', isError: true },
  ]);
  // An expired sign-in marks the user as logged out, the other failures don't. The turn that
  // succeeds next removes the mark.
  expect(tools.detectCodex().loggedIn).toBe(!error.relogin);
  await run('reconnect').ended;
  expect(tools.detectCodex().loggedIn).toBe(true);
});

// The 7 characters of "Here ag" are taken back before the message comes anew, so a reader that
// follows the events ends with "Here again" and no doubled text.
test('a lost connection is no end while Codex goes on by itself', async () => {
  const turn = start().run('reconnect');
  await turn.ended;
  expect(turn.events).toEqual([
    { type: 'text-delta', text: 'Here ag' },
    { type: 'notice', message: 'Reconnecting... 1/5' },
    { type: 'text-withdrawn', length: 'Here ag'.length },
    { type: 'text-delta', text: 'Here again' },
    { type: 'done', isError: false },
  ]);
});

test('without tool servers or without the tool no turn begins', async () => {
  const { env, tools, toolServers, run, script } = start();
  toolServers.buildCodexMcpServers.mockReturnValueOnce({ error: 'Select a workspace' });
  const first = run('answer');
  await first.ended;
  expect(first.events).toEqual([
    { type: 'error', message: 'Select a workspace' },
    { type: 'done', isError: true },
  ]);

  // An empty script exits at once without a word, so the engine has to notice the end of the
  // process while its first request is open.
  env.QAN_CODEX_PATH = script('broken', '');
  tools.refreshCliDetection();
  const second = run('answer');
  await second.ended;
  expect(second.only('error')[0]!.message).toContain('Codex exited early');
});

test('a completion has no tools and a time limit', async () => {
  const { engine, read, log } = start();
  expect(await engine.completeOnceCodex('answer A title', 'Write titles.', '')).toBe('A title!');
  expect(log('turn/start')[0]).toMatchObject({ input: [{ text: 'Write titles.\n\nanswer A title' }] });
  expect(read('agent/codex-completion-home/config.toml')).not.toContain('mcp_servers');
  // The text that was withdrawn must not be part of the answer: the completion has to cut it off
  // as a chat would.
  expect(await engine.completeOnceCodex('reconnect', '', '')).toBe('Here again');
  await expect(engine.completeOnceCodex('refuse No quota', '', '')).rejects.toThrow('No quota');
  // The stub doesn't finish a "silence" turn, so the limit of half a second is what ends it.
  const hurried = start({ completionTimeLimit: 500 }).engine;
  await expect(hurried.completeOnceCodex('silence', '', '')).rejects.toThrow('Codex analysis timed out');
});
