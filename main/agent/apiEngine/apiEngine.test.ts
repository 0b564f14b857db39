/*
 * Runs whole turns of the API engine against a fake vendor and a fake tool server, which is a real
 * child process. Each test sets what the two will say, calls run, and checks the events that came
 * out and the questions that reached the vendor. The variables below are shared and set anew
 * before each test, so a test changes them before it calls run. Where no answer is set, the prompt
 * steers the vendor, as in "call qan_accounts" or "endless qan_accounts".
 */
import { createHash } from 'node:crypto';
import { existsSync, readdirSync, rmSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, onTestFinished, test } from 'vitest';
import type { AgentEngineEvent } from '#bridge/agent.ts';
import { setDesktop } from '../../desktop.ts';
import { FakeShell } from '../../testing/fakeShell.ts';
import { startHttpServer } from '../../testing/startHttpServer.ts';
import { processesWith } from '../../testing/processesWith.ts';
import type { AgentRunOptions } from '../engineRun.ts';
import { startFakeVendor, type Answering, type FakeVendor } from '../testing/fakeVendor.ts';
import { apiEngine } from './apiEngine.ts';

let shell: FakeShell;
let vendor: FakeVendor;
let answer: Answering | undefined;
let exportFolder: string;
/** The tool server's environment; without one there is no tool server. */
let server: Record<string, string> | undefined;

beforeEach(async () => {
  shell = new FakeShell();
  setDesktop(shell);
  exportFolder = join(shell.userData, 'agent', 'exports');
  answer = undefined;
  server = { ANSWER_qan_accounts: JSON.stringify({ content: [{ type: 'text', text: 'Larkfield Shop' }] }) };
  // The vendor asks for the answer at each question, so a test may set it after the vendor has
  // started.
  vendor = await startFakeVendor({ answer: question => answer?.(question) });
});
afterEach(async () => {
  await vendor.stop();
  rmSync(shell.userData, { recursive: true, force: true });
});

/**
 * Reads the server variable when a turn starts, not when the test begins. The user data folder
 * among the arguments also lets a test find the process later.
 */
const launch = () => {
  const args = [join(import.meta.dirname, '..', 'testing', 'fakeToolServer.ts'), shell.userData];
  const config = { type: 'stdio' as const, command: process.execPath, args, env: { ...server } };
  return server ? { config } : { error: 'Select a workspace' };
};

/**
 * Runs one turn to its end and gathers what it emitted. Any option can be replaced, the API
 * settings too.
 */
async function run(prompt: string, options: Partial<AgentRunOptions> = {}, abort = new AbortController()) {
  const events: AgentEngineEvent[] = [];
  const servers: string[] = [];
  await apiEngine({ toolServers: { buildQanMcpConfig: launch }, exportFolder }).runApiAgent(
    prompt,
    abort,
    event => {
      events.push(event);
      // A test can cancel in the middle of an answer by having the vendor say "stop".
      if (event.type === 'text-delta' && event.text.includes('stop')) abort.abort();
    },
    {
      model: '',
      language: 'en',
      webSearch: false,
      history: [],
      onSessionId: () => {},
      onUsage: () => {},
      onLimits: () => {},
      requestInput: async () => ({ action: 'decline' }),
      onMcpServers: list => servers.push(...list.map(({ name }) => name)),
      apiConfig: { transport: 'openai', apiKey: '7f3a.vendor-key', baseUrl: `${vendor.url}/v1`, extra: {}, model: 'm' },
      ...options,
    },
  );
  // Puts the answer together as a reader would see it at the end: withdrawn characters are cut off
  // the end of what was said so far.
  const text = events.reduce((said, event) => {
    if (event.type === 'text-withdrawn') return said.slice(0, -event.length);
    return event.type === 'text-delta' ? said + event.text : said;
  }, '');
  // A set keeps the order of first appearance, so the kinds also show which came first.
  return { events, servers, text, kinds: [...new Set(events.map(({ type }) => type))] };
}

test('the model reads the data through tools, and the user sees both', async () => {
  const { events, servers, text, kinds } = await run('call qan_accounts {"accountId":"a","apiKey":"k"}');
  expect(text).toBe('Larkfield Shop');
  expect(servers).toEqual(['qan']);
  expect(kinds).toEqual(['tool-call', 'tool-result', 'text-delta', 'usage', 'done']);
  // The key was in the model's call, but the preview for the user hides it.
  expect(events[0]).toMatchObject({ toolName: 'qan_accounts', input: '{"accountId":"a","apiKey":"[hidden]"}' });
  expect(events[1]).toMatchObject({ status: 'completed', output: 'Larkfield Shop' });
  expect(events.at(-1)).toEqual({ type: 'done', isError: false });
  const { system, tools } = vendor.questions()[0]!;
  const sections = ['Visible task plan', 'QAN MCP tool workflow', 'Write actions', 'Current time', 'App language for'];
  // The bracket is left open because the last heading goes on after these words.
  const places = sections.map(section => system.indexOf(`[${section}`));
  expect(places).toEqual([...places].sort((one, other) => one - other));
  // Together with the ascending order this proves that no section is missing: a missing one has
  // place -1, which would have to come first.
  expect(places[0]).toBeGreaterThan(0);
  expect(system).toContain('Look up ids first.');
  // The data server's tools come before those that are built in.
  expect(tools).toEqual(['qan_accounts', 'update_plan', 'propose_create_structure', 'propose_units_from_dimension']);
});

test('without a workspace the turn goes on without data tools, and the answer says so', async () => {
  server = undefined;
  const { events, text } = await run('answer Your costs were 5 USD');
  expect(text).toBe('Your costs were 5 USD');
  // The turn still answers; the error event comes in addition to the text.
  expect(events).toContainEqual({
    type: 'error',
    message: 'This answer was written without your bills: Select a workspace.',
  });
  expect(vendor.questions()[0]!.system).not.toContain('[QAN MCP tool workflow]');
});

/** An answer as OpenAI and those who follow it stream one. */
const completion = (finish_reason: string) =>
  [
    { delta: { role: 'assistant', content: 'EC2 rose by' }, finish_reason: null },
    { delta: {}, finish_reason },
  ]
    .map(choice => ({
      id: 'c',
      object: 'chat.completion.chunk',
      created: 1,
      model: 'm',
      choices: [{ index: 0, ...choice }],
    }))
    .map(chunk => `data: ${JSON.stringify(chunk)}\n\n`)
    .join('') + 'data: [DONE]\n\n';
/** The beginning of one as Anthropic streams it. */
const message = [
  {
    type: 'message_start',
    message: {
      id: 'm',
      type: 'message',
      role: 'assistant',
      model: 'm',
      content: [],
      usage: { input_tokens: 1, output_tokens: 1 },
    },
  },
  { type: 'content_block_start', index: 0, content_block: { type: 'text', text: '' } },
  { type: 'content_block_delta', index: 0, delta: { type: 'text_delta', text: 'EC2 rose by' } },
]
  .map(event => `event: ${event.type}\ndata: ${JSON.stringify(event)}\n\n`)
  .join('');
// The first two bodies end properly but name a reason that isn't the model's own. The third has no
// closing events at all. In each case the text that did arrive stays, and the error tells why it
// ends there.
test.each([
  { case: 'was too long', transport: 'openai', body: completion('length'), why: 'the longest' },
  { case: "its vendor's filter stopped", transport: 'openai', body: completion('content_filter'), why: 'filter' },
  { case: 'ends in the middle', transport: 'anthropic', body: message, why: 'broke it off' },
] as const)('an answer that $case says so', async ({ transport, body, why }) => {
  // The fake vendor is passed over here, because these bodies have to reach the client exactly as
  // written.
  const other = await startHttpServer(() => ({ headers: { 'content-type': 'text/event-stream' }, body }));
  onTestFinished(() => other.stop());
  const apiConfig = { transport, apiKey: 'k', baseUrl: other.url, extra: {}, model: 'm' };
  const { events, text } = await run('Why?', { apiConfig });
  expect(text).toBe('EC2 rose by');
  expect(events).toContainEqual({ type: 'error', message: expect.stringMatching(`This answer is cut off: .*${why}`) });
});

test('a query that fails is shown as failed, and the model learns why', async () => {
  const content = [{ type: 'text', text: 'The engine answered with status 500' }];
  // A result marked as an error makes the tool throw; the stream then carries a failure instead of
  // a result, and its text goes to the model as well.
  server = { ANSWER_qan_accounts: JSON.stringify({ content, isError: true }) };
  const { events, text } = await run('call qan_accounts');
  expect(events[1]).toMatchObject({ type: 'tool-result', status: 'failed', error: content[0]!.text });
  expect(text).toContain(content[0]!.text);
});

test('a model that always calls tools has to answer in the end', async () => {
  const { events, text } = await run('endless qan_accounts');
  // The number is the limit of steps in runApiAgent: 23 questions may end in a tool call, and the
  // 24th forbids them, so that the model has to write.
  expect(vendor.questions()).toHaveLength(24);
  expect(text).toBe('Larkfield Shop');
  expect(events.at(-1)).toEqual({ type: 'done', isError: false });
});

test('blank entries of the chat are left out, files can be the whole question, and both sides take turns', async () => {
  server = undefined;
  // The refusal ends the turn early; only the first request matters here.
  answer = () => ({ status: 400, message: 'seen' });
  const images = [{ mediaType: 'image/png', data: 'iVBORw0KGgo=' }];
  const history = [
    { role: 'user' as const, content: '' },
    { role: 'assistant' as const, content: 'It is a bill.' },
    { role: 'assistant' as const, content: 'It is' },
    { role: 'user' as const, content: 'Whose?', images },
    { role: 'assistant' as const, content: '\n' },
  ];
  await run(' ', { history, images });
  // Read from the raw request, since the order and the joining of messages are what is tested.
  const { messages } = vendor.requests[0]!.body as { messages: { role: string; content: unknown }[] };
  const image = expect.objectContaining({ type: 'image_url' });
  // The first message, left out here, is the system prompt. The blank answer at the end of the
  // history falls away, so "Whose?" and the new files become one message with one text and two
  // images. The two answers in a row are joined by a blank line.
  expect(messages.slice(1)).toEqual([
    { role: 'user', content: '(The question came as files.)' },
    { role: 'assistant', content: 'It is a bill.\n\nIt is' },
    { role: 'user', content: [{ type: 'text', text: 'Whose?' }, image, image] },
  ]);
});

test('plans and proposals show themselves; a proposal that makes no sense is told', async () => {
  const title = 'Costs';
  const steps = ['Read', 'Compare'].map(name => ({ title: name, status: 'pending' }));
  const { events } = await run(`call update_plan ${JSON.stringify({ title, steps })}`);
  // The plan is the first event because calls of update_plan and of proposals emit no tool-call
  // event.
  expect(events[0]).toEqual({ type: 'plan', plan: { title, steps } });
  const { events: proposed } = await run('call propose_create_structure {"newUnits":[{"name":"A"},{"name":"B"}]}');
  expect(proposed[0]).toMatchObject({ type: 'block', block: { title: 'Create units' } });
  // This call names no dimension. The user gets a notice, and the model gets the error, which it
  // repeats in its text.
  const { events: refused, text } = await run('call propose_units_from_dimension {"accountId":""}');
  expect(refused[0]).toMatchObject({ type: 'notice', message: expect.stringMatching(/^Couldn't create the proposal/) });
  expect(text).toContain('dimension');
});

/**
 * The bytes needn't be a real spreadsheet: only their hash, size and encoding are checked.
 */
const sheet = Buffer.from('a spreadsheet');
const hash = createHash('sha256').update(sheet).digest('hex');
/**
 * The name goes into the address unchecked, so that a test can also build one that has to be
 * refused.
 */
const fileResult = (name: string, blob = sheet.toString('base64')) => {
  const mimeType = 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet';
  const resource = { uri: `qan://download/${name}.xlsx`, mimeType, blob };
  return JSON.stringify({ content: [{ type: 'resource', resource }] });
};

test('a spreadsheet is saved once, and the model learns where', async () => {
  server = { ANSWER_qan_file: fileResult(hash) };
  // The second turn finds the file in place and has to report it just like the first.
  const told = [(await run('call qan_file')).text, (await run('call qan_file')).text];
  const outputFile = join(exportFolder, `qan-read-${hash}.xlsx`);
  expect(told[0]).toBe(told[1]);
  // The vendor repeats what the tool returned, so the text is the JSON that the model was given.
  expect(JSON.parse(told[0]!)).toMatchObject({ attachments: [{ outputFile, fileSize: sheet.length, sha256: hash }] });
  expect(readdirSync(exportFolder)).toHaveLength(1);
  // Windows doesn't keep these permission bits.
  if (process.platform !== 'win32') expect(statSync(outputFile).mode & 0o777).toBe(0o600);
});

// The zeros fit the pattern of a name but not the bytes; the second name fails the pattern itself.
test.each([
  ['a wrong hash', fileResult('0'.repeat(64))],
  ['a name that leads elsewhere', fileResult(`../${hash}`)],
])('a spreadsheet with %s fails its call, and nothing is saved', async (_case, result) => {
  server = { ANSWER_qan_file: result };
  const { events } = await run('call qan_file');
  expect(events[1]).toMatchObject({
    type: 'tool-result',
    status: 'failed',
    error: expect.stringContaining('QAN read'),
  });
  expect(events[2]).toMatchObject({ type: 'notice', message: expect.stringMatching(/^Tool "qan_file" failed: /) });
  expect(events.at(-1)).toEqual({ type: 'done', isError: false });
  // Not even the folder exists, because the check comes before it is made.
  expect(existsSync(exportFolder)).toBe(false);
});

// The second thought has no opening mark, so it is shown at first. Arriving one character at a
// time, 21 characters are out when the closing mark is complete, and all 21 are withdrawn. The "<"
// inside both thoughts and at the start of the answer must not be taken for a mark.
test.each([
  { case: 'between marks', thought: '<think>Is it <$7? No.</think>' },
  { case: 'in front of a mark', thought: 'Is it <$7? No.</think>' },
])('what a model thinks $case is for itself alone, and not taken for silence', async ({ thought }) => {
  answer = ({ tools, turns }) =>
    (async function* () {
      // Single characters split the marks at every possible place.
      for (const piece of thought) yield { text: piece };
      // The first question gets a tool call and the second, which ends with the tool's result,
      // gets the answer; the thought comes before both.
      const isRead = turns.at(-1)?.role === 'tool';
      yield tools.length && !isRead ? { tool: 'qan_accounts', input: {} } : { text: '\n\n<$8' };
    })();
  let heard = 0;
  const { text, events } = await run('How much?', { onHiddenWork: () => void (heard += 1) });
  expect(text.trim()).toBe('<$8');
  expect(events.at(-1)).toEqual({ type: 'done', isError: false });
  // The thought is streamed twice, and each piece has to count as a sign of life although the user
  // sees nothing.
  expect(heard).toBeGreaterThan(2 * thought.length);
  // The model gets its own thought back whole in the second question.
  expect(vendor.questions()[1]!.turns.map(({ text: said }) => said)).toContain(thought);
});

test('cancelling ends a turn at once, even while its tool server hangs', async () => {
  const { events: stopped } = await run('silence please stop');
  expect(stopped.at(-1)).toEqual({ type: 'done', isError: false });
  // After a cancel, errors are kept quiet and the turn doesn't count as failed.
  expect(stopped.some(({ type }) => type === 'error')).toBe(false);

  server = { HANGS: '1' };
  const abort = new AbortController();
  const running = run('answer never', {}, abort);
  // Waits until the tool server runs, so that the cancel meets a turn that is still connecting to
  // it.
  await expect.poll(() => processesWith(shell.userData)).not.toEqual([]);
  abort.abort();
  expect((await running).events).toEqual([{ type: 'done', isError: false }]);
  await expect.poll(() => processesWith(shell.userData)).toEqual([]);
  // The one question is from the first turn; the second was cancelled before it could ask.
  expect(vendor.questions()).toHaveLength(1);
});

test.each([
  ['401 Incorrect key', /^API key is invalid[^]*Incorrect key/],
  ['404 No such model', /^Wrong Base URL or model id/],
  ['401 Incorrect API key provided: 7f3a.vendor-key', /provided: \[redacted\]/],
])('the provider says %j: the user learns what to do', async (prompt, message) => {
  // The missing bills would be a second error, but a turn tells only its first, which is the
  // provider's.
  server = undefined;
  const { events } = await run(prompt);
  expect(events).toEqual([
    { type: 'error', message: expect.stringMatching(message) },
    { type: 'done', isError: true },
  ]);
});
