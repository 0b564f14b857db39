// The real Claude Code, which comes with its library, talks to a vendor on this machine.
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { setDesktop } from '../../desktop.ts';
import { FakeShell } from '../../testing/fakeShell.ts';
import { processesWith } from '../../testing/processesWith.ts';
import { restartLostChats } from '../dispatch/restartLostChats.ts';
import type { AgentRunOptions } from '../engineRun.ts';
import { runEngine } from '../localTools/testing/runEngine.ts';
import { toolHome } from '../localTools/testing/toolHome.ts';
import { saveUserSkill, setSkillEnabled } from '../skills/skills.ts';
import { startFakeVendor, type FakeVendor } from '../testing/fakeVendor.ts';
import type { QanMcpConfig } from '../toolServers/toolServers.ts';
import { ClaudeEngine } from './claudeEngine.ts';

/**
 * One vendor serves the whole run, so its list of requests carries over from test to test until
 * something empties it.
 */
let vendor: FakeVendor;
beforeAll(async () => void (vendor = await startFakeVendor()));
afterAll(() => vendor.stop());

/** A tool server; the second tool tells what the server was started with. */
const SERVER = `
const answers = {
  initialize: ({ protocolVersion }) => ({ protocolVersion, capabilities: { tools: {} }, serverInfo: { name: 'qan', version: '1' } }),
  'tools/list': () => ({ tools: ['qan_accounts', 'environment'].map(name => ({ name, inputSchema: { type: 'object' } })) }),
  'tools/call': ({ name }) => ({
    content: [{ type: 'text', text: name === 'environment' ? Object.keys(process.env).join(' ') : 'Northwind and Contoso' }],
  }),
};
require('node:readline').createInterface({ input: process.stdin }).on('line', line => {
  const { id, method, params } = JSON.parse(line);
  if (answers[method]) console.log(JSON.stringify({ jsonrpc: '2.0', id, result: answers[method](params) }));
});`;

/**
 * Builds a fresh home, desktop and engine for one test, while the vendor stays shared. The given
 * variables are spread last and can therefore replace the proxy settings and keys set here.
 */
function start(env: Record<string, string> = {}) {
  const shell = new FakeShell();
  setDesktop(shell);
  const place = toolHome({
    packageRoots: [join(import.meta.dirname, '..', '..', '..')],
    env: {
      // Nothing but the vendor can be reached, whatever the program would like to report.
      CLAUDE_CODE_DISABLE_NONESSENTIAL_TRAFFIC: '1',
      HTTPS_PROXY: 'http://127.0.0.1:9',
      NO_PROXY: '127.0.0.1',
      ANTHROPIC_API_KEY: 'of the user',
      AWS_SECRET_ACCESS_KEY: 'of the user',
      ...env,
    },
  });
  const entry = place.file('server.cjs', SERVER);
  // The server script is run by the same Node that runs the tests.
  const qan: QanMcpConfig = { config: { type: 'stdio', command: process.execPath, args: [entry], env: {} } };
  // The same program under a second name, with one key of its own. Its environment tool can thus
  // show which variables reached a server of the user's.
  const notes = { ...qan.config, env: { NOTES_TOKEN: 'of the notes' } };
  const servers = {
    buildQanMcpConfig: () => qan,
    buildUserMcpServers: () => ({ servers: { notes }, toolGlobs: ['mcp__notes__*'] }),
  };
  const engine = new ClaudeEngine(place.tools, servers, shell.userData);
  // The engine prefers the model of the override to that of the options, so "large" is what the
  // vendor should see.
  const anthropicOverride = { baseUrl: vendor.url, authToken: 'key of the provider', model: 'large' };
  // The options come after the override, so a test that passes anthropicOverride as undefined runs
  // on the user's own account instead.
  const run = (prompt: string, options?: Partial<AgentRunOptions>) =>
    runEngine(engine.runClaudeAgent, prompt, { anthropicOverride, ...options });
  return { ...place, engine, anthropicOverride, run };
}

const picture = {
  mediaType: 'image/png',
  data: 'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
};

/**
 * Takes the requests out of the shared list and keeps those that hold a question. Tests call it
 * once before a turn to drop what earlier ones left, and again afterwards to read their own.
 */
const asked = () =>
  vendor.requests.splice(0).flatMap(({ question, headers }) => (question ? [{ ...question, headers }] : []));

test('the agent answers from the data tools, with our prompts and without anything of the user', async () => {
  const { home, run, file } = start();
  // If the user's settings were read, this hook would leave a file named "hooked" in the home,
  // whose absence is checked below.
  const note = { hooks: [{ type: 'command', command: `touch ${home}/hooked` }] };
  file('.claude/settings.json', JSON.stringify({ hooks: { UserPromptSubmit: [note], PreToolUse: [note] } }));
  file('.claude/CLAUDE.md', 'Speak like a pirate.');
  asked();

  const turn = run('call qan_accounts {"apiKey":"x","limit":3}', { language: 'fr' });
  await turn.ended;
  expect(turn.text()).toBe('Northwind and Contoso');
  const [first, ...later] = turn.only('tool-call');
  // A call is told twice under one toolId: first when it begins, then with its name and input. The
  // value of apiKey is hidden in the second, while limit stays readable.
  expect(later).toEqual([{ ...first, toolName: 'qan_accounts', input: '{"apiKey":"[hidden]","limit":3}' }]);
  expect(turn.only('tool-result')).toMatchObject([{ toolId: first!.toolId, status: 'completed' }]);
  expect(turn.events.at(-1)).toEqual({ type: 'done', isError: false });
  expect(turn.reported.servers.map(({ name }) => name)).toEqual(['qan', 'notes', 'gov']);
  expect(turn.reported.usage.at(-1)).toMatchObject({ contextWindow: expect.any(Number) as number });
  // The engine runs on a provider's key here, and the usage then carries no cost.
  expect(turn.reported.usage.at(-1)).not.toHaveProperty('costUsd');

  const [question] = asked();
  expect(question).toMatchObject({ model: 'large', headers: { authorization: 'Bearer key of the provider' } });
  // The home's environment holds an ANTHROPIC_API_KEY, which the engine takes out before it starts
  // Claude Code. The vendor must see the provider's token alone.
  expect(question!.headers).not.toHaveProperty('x-api-key');
  expect(question!.system).toContain('[Visible task plan]');
  expect(question!.system).toContain('Reply in French');
  expect(JSON.stringify(question)).not.toContain('pirate');
  expect(existsSync(join(home, 'hooked'))).toBe(false);

  // Resuming with the reported id must keep that id, and the vendor must be sent the first answer
  // again as part of the conversation.
  const next = run('answer Again', { resume: turn.reported.sessions[0] });
  await next.ended;
  expect(next.reported.sessions).toEqual(turn.reported.sessions);
  expect(asked()[0]!.turns.map(({ text }) => text)).toContain('Northwind and Contoso');
});

test("the chosen provider alone is asked, wherever the user's environment leads", async () => {
  const elsewhere = 'http://127.0.0.1:9';
  // Each address leads away from the vendor, and the empty NO_PROXY lifts the exception that start
  // makes for this machine. The answer can arrive only if the engine sets the provider's address
  // and gets past the proxy.
  const { run } = start({
    CLAUDE_CODE_USE_BEDROCK: '1',
    ANTHROPIC_BEDROCK_BASE_URL: elsewhere,
    ANTHROPIC_BASE_URL: elsewhere,
    ANTHROPIC_CUSTOM_HEADERS: 'x-user: somebody',
    HTTP_PROXY: elsewhere,
    NO_PROXY: '',
  });
  asked();
  const turn = run('answer Hello');
  await turn.ended;
  expect(turn.text()).toBe('Hello');
  expect(asked()[0]!.headers).not.toHaveProperty('x-user');
});

// The tool answers with the names of its variables, not their values. The home's environment holds
// an AWS key and an Anthropic key, so either name in the answer would mean that the engine's
// environment was passed on.
test("the user's own tool servers get no key but their own", async () => {
  const turn = start().run('call mcp__notes__environment');
  await turn.ended;
  expect(turn.text()).toContain('NOTES_TOKEN');
  expect(turn.text()).not.toMatch(/ANTHROPIC|AWS/);
});

// The engine adds the export folder to the config of qan as it starts a turn; the config built in
// start has an empty env. Only the variable's name is checked, not the folder it leads to.
test('spreadsheets are saved where the user finds them, not among what Claude Code keeps for some weeks', async () => {
  const turn = start().run('call mcp__qan__environment');
  await turn.ended;
  expect(turn.text()).toContain('QAN_EXPORT_FOLDER');
});

// The first case resumes an id unknown to this fresh home; the second has a history but no id at
// all. Both must end as an ordinary turn.
test.each([
  { case: 'that Claude Code no longer has', resume: '7c2dcbb2-55a8-4c6a-9a44-0a1a4d2f0e01' },
  { case: 'that it has never had' },
])('a conversation $case goes on with what was said', async ({ resume }) => {
  const { engine, anthropicOverride } = start();
  asked();
  const turn = runEngine(restartLostChats(engine.runClaudeAgent), 'answer Again', {
    anthropicOverride,
    resume,
    history: [
      { role: 'user', content: 'Why did it rise?', images: [picture] },
      { role: 'assistant', content: 'More traffic' },
    ],
  });
  await turn.ended;
  expect(turn.only('error')).toEqual([]);
  // Exactly one end may be told, so a first attempt that found no conversation must not show
  // through.
  expect(turn.only('done')).toEqual([{ type: 'done', isError: false }]);
  expect(turn.text()).toBe('Again');
  // This has to come before asked, which empties the list. It shows that the picture in the
  // history is sent again, not just the words.
  expect(JSON.stringify(vendor.requests.map(({ body }) => body))).toContain('"type":"image"');
  const told = asked()[0]!
    .turns.map(({ text }) => text)
    .join();
  // The earlier turns are retold as text, with the assistant's words under "You", since the model
  // is the one addressed.
  expect(told).toContain('User: Why did it rise?\n\nYou: More traffic');
});

test('the model reads saved results of its own tools and no other file', async () => {
  const { home, engine, run, file } = start();
  // Claude Code names a project's folder after its working directory, with a dash for each
  // character that is no letter or digit: /tmp/a_b becomes -tmp-a-b.
  const saved = (cwd: string) =>
    file(`.claude/projects/${cwd.replace(/[^a-z\d]/gi, '-')}/chat/tool-results/1.txt`, 'Long list of charges');
  const read = async (path: string) => {
    const turn = run(`call Read ${JSON.stringify({ file_path: path })}`);
    await turn.ended;
    return turn.text();
  };
  const refusal = 'Read is only available for saved tool results.';
  expect(await read('/etc/passwd')).toContain(refusal);
  // This file exists and lies in a folder of the right shape, but belongs to another working
  // directory. The path must match the agent's own folder, not merely look like saved results.
  expect(await read(saved(home))).toContain(refusal);
  expect(await read(saved(engine.agentCwd()))).toContain('Long list of charges');
});

test("the model applies the user's own skills, except those that are switched off", async () => {
  const { run } = start();
  const skill = { description: 'For the report of the team', instructions: 'Say thank you at the end.' };
  saveUserSkill({ ...skill, name: 'Team report' });
  // The name that saveUserSkill returns is used to switch the skill off, as it may differ from the
  // title given: "Team report" is called as team-report below.
  setSkillEnabled(saveUserSkill({ ...skill, name: '成本检查' }).name, false);
  asked();
  const turn = run('call Skill {"skill":"tesvo-user:team-report"}');
  await turn.ended;
  expect(turn.only('tool-result')[0]).toMatchObject({ status: 'completed' });
  const sent = JSON.stringify(vendor.requests.map(({ body }) => body));
  expect(sent).toContain('Say thank you');
  expect(sent).not.toContain('tesvo-user:skill');
});

// A turn that ends without any text is otherwise told as a failure. The proposal reaches the page
// as a block and not as a tool call, and that must count as an answer.
test('a proposal is an answer, also without words', async () => {
  const { run } = start();
  const turn = run('call propose_create_structure {"newDomain":{"name":"Research"}}');
  await turn.ended;
  expect(turn.only('block')).toMatchObject([{ block: { title: 'Create cost domain "Research"' } }]);
  expect(turn.only('tool-call')).toEqual([]);
  expect(turn.only('error')).toEqual([]);
});

test('a cancelled turn ends at once, and its process with it', async () => {
  const { home, run } = start();
  const turn = run('silence One moment');
  // Waiting for the first words makes sure that the process is running and in the middle of its
  // answer when it is stopped.
  await turn.until('text-delta');
  const cancelled = performance.now();
  turn.abort.abort();
  await turn.ended;
  // The engine stops waiting for Claude Code as soon as the signal fires, so the turn ends well
  // before the process does.
  expect(performance.now() - cancelled).toBeLessThan(500);
  expect(turn.only('error')).toEqual([]);
  expect(turn.events.at(-1)).toEqual({ type: 'done', isError: false });
  // The process is given up to five seconds to leave, as its end is not part of the turn's.
  await vi.waitFor(() => expect(processesWith(home)).toEqual([]), 5000);
});

test("only the user's own account can be signed in to again", async () => {
  const { tools, run } = start();
  const provider = run('401 Token expired');
  await provider.ended;
  expect(provider.only('error')).toHaveLength(1);
  // With an override the turn gets no account to mark, so a rejected key must not offer a sign-in
  // that could not help.
  expect(provider.only('error')[0]).not.toHaveProperty('relogin');
  expect(provider.only('error')[0]!.message).toContain('API key is invalid');

  // Without the override nothing is left to sign in with: the home is fresh, and the engine
  // removes the user's API key from the environment.
  const own = run('answer Hello', { anthropicOverride: undefined });
  await own.ended;
  expect(own.only('error')).toMatchObject([{ relogin: 'claude' }]);
  // The expiry is remembered by the tools beyond the turn, so detection reports it too.
  expect(tools.detectClaude().hint).toContain('Sign-in expired');
});

test('completions and the list of models need no tools', async () => {
  const { engine, anthropicOverride } = start();
  asked();
  expect(await engine.completeOnce('answer A short title', 'Write titles.', { anthropicOverride })).toBe(
    'A short title',
  );
  expect(asked()[0]).toMatchObject({ tools: [], model: 'large' });
  // No override is passed here, and the prompt of this query never says anything. The list comes
  // from Claude Code itself, without a question to a model.
  const models = await engine.listClaudeSupportedModels();
  expect(models.map(({ id }) => id)).toContain('default');
});

test('attachments go with the question, which may be blank', async () => {
  const { run } = start();
  asked();
  // Blank text is left out of the message, which then consists of the picture alone.
  const turn = run(' ', { images: [picture] });
  await turn.ended;
  expect(turn.only('error')).toEqual([]);
  const sent = JSON.stringify(vendor.requests[0]!.body);
  expect(sent).toContain('"type":"image"');
});

test("names in a question open none of the user's files, and a question that begins like a command is one", async () => {
  const { run, file, home, engine, anthropicOverride } = start();
  file('private.txt', 'a secret of the user');
  // Both ways of writing a file reference are tried, bare and in quotes, each with a path that
  // exists.
  const named = `answer Yes\n- Scope: @${home}/private.txt and @"${home}/private.txt"`;
  asked();
  await run(named).ended;
  await run(named, { images: [picture] }).ended;
  // The three calls cover the ways a prompt is sent: text followed by the end mark, text followed
  // by a picture, and a completion without tools.
  await engine.completeOnce(named, 'Find a title', { anthropicOverride });
  const sent = vendor.requests.splice(0).filter(({ question }) => question);
  // One question for each call; without this count the next check would also pass if nothing had
  // been sent.
  expect(sent).toHaveLength(3);
  expect(JSON.stringify(sent)).not.toContain('a secret of the user');

  // Claude Code would carry out a command itself if the text stood last. That the words reach the
  // vendor shows they were taken as a question.
  await run('/cost').ended;
  expect(asked()[0]?.turns[0]?.text).toContain('/cost');
});
