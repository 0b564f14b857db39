/*
 * Tests the way from an engine's name to its answer, and the helpers around it: preferences,
 * titles, follow-up questions and the restart of lost chats. Dispatch tests build their own shell,
 * stores and dispatcher through start(), with scripted engines in place of real ones. The tests of
 * text helpers pass a plain function as the model, so that the reply, or the prompt that was
 * asked, can be compared directly.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import type { AgentEngineEvent, EngineInfo, ProviderConfigInput } from '#bridge/agent.ts';
import { startFakeShell } from '../../testing/fakeShell.ts';
import type { AgentRunOptions } from '../engineRun.ts';
import { ProviderStore } from '../providers/providerStore.ts';
import { scriptedEngines } from '../testing/scriptedEngines.ts';
import { AgentPrefs, offeredDefaults } from './agentPrefs.ts';
import { EngineDispatch, type AgentEngines } from './engineDispatch.ts';
import { generateFollowups } from './generateFollowups.ts';
import { generateTitle } from './generateTitle.ts';
import { restartLostChats } from './restartLostChats.ts';

/**
 * The provider store and the preferences share one folder, which is returned so that a test can
 * put broken files there. add() gives back the provider's id, and run() takes that id where an
 * engine's name would stand. run() collects the events of one turn in their order.
 */
function start(played: Partial<AgentEngines> = {}) {
  const shell = startFakeShell();
  const folder = join(shell.userData, 'agent');
  const providers = new ProviderStore(folder, shell.secrets);
  const prefs = new AgentPrefs(folder);
  const dispatch = new EngineDispatch(scriptedEngines(played), providers, prefs);
  const add = (config: Partial<ProviderConfigInput>) =>
    providers.saveProvider({
      presetId: 'openai',
      name: '',
      channel: 'openai',
      region: 'intl',
      apiKey: 'sk',
      models: ['m1', 'm2'],
      ...config,
    });
  const run = async (engine: string, model = '') => {
    const events: AgentEngineEvent[] = [];
    // Only the model is filled in; the cast hides that the other options are missing. An engine
    // played in a test can therefore rely on nothing but the model and what the dispatcher adds.
    await dispatch.runAgent(engine, 'Why?', new AbortController(), event => events.push(event), {
      model,
    } as AgentRunOptions);
    return events;
  };
  return { folder, prefs, dispatch, add, run };
}

const CN_ONLY = 'https://ark.cn-beijing.volces.com';
// Each config is laid over the defaults of add(), so a case names only what differs from a plain
// OpenAI provider. The expected engine is the one that gets called, not the preset's name.
test.each([
  {
    case: 'a vendor with one site has it on either',
    config: { presetId: 'doubao', region: 'intl' },
    engine: 'api',
    baseUrl: expect.stringContaining('/api/v3'),
  },
  { case: 'OpenAI needs no address', config: {}, engine: 'api', baseUrl: undefined },
  {
    case: "Anthropic's own protocol at another vendor",
    config: { presetId: 'anthropic-compat', channel: 'anthropic', baseUrl: CN_ONLY },
    engine: 'claude',
    baseUrl: CN_ONLY,
  },
  {
    case: 'Anthropic itself',
    config: { presetId: 'anthropic', channel: 'anthropic' },
    engine: 'api',
    baseUrl: expect.stringMatching(/^https/),
  },
  {
    case: 'Gemini fixes its host',
    config: { presetId: 'gemini', channel: 'google' },
    engine: 'api',
    baseUrl: undefined,
  },
] as const)('a provider runs on the engine that speaks its protocol: $case', async ({ config, engine, baseUrl }) => {
  // Engine, address and model land in one list, so a call to the wrong engine, or a second call,
  // fails the same comparison. 'm2' is the second of the provider's models, which shows that the
  // chosen model arrives and not just the first.
  const seen: unknown[] = [];
  const { add, run } = start({
    runApiAgent: async (_prompt, _abort, _onEvent, { apiConfig }) =>
      void seen.push('api', apiConfig?.baseUrl, apiConfig?.model),
    runClaudeAgent: async (_prompt, _abort, _onEvent, { anthropicOverride: override }) =>
      void seen.push('claude', override?.baseUrl, override?.model),
  });
  await run(add(config), 'm2');
  expect(seen).toEqual([engine, baseUrl, 'm2']);
});

test.each([
  { case: 'removed', config: undefined, message: /removed or has no API key/ },
  { case: 'without a key', config: { apiKey: '' }, message: /removed or has no API key/ },
  {
    case: 'OpenAI-compatible without an address',
    config: { presetId: 'openai-compat' },
    message: /has no address/,
  },
  {
    case: 'Claude-compatible without an address',
    config: { presetId: 'anthropic-compat', channel: 'anthropic' },
    message: /has no address/,
  },
])('a provider $case ends the turn with a reason, and no key leaves', async ({ config, message }) => {
  const { add, run, dispatch } = start();
  // 'gone' was never saved, so it stands for a provider that has been removed.
  const id = config ? add(config) : 'gone';
  expect(await run(id)).toEqual([
    { type: 'error', message: expect.stringMatching(message) },
    { type: 'done', isError: true },
  ]);
  expect(await dispatch.completeOnceOn(id, 'Why?', '', { strict: true })).toBe('');
});

test('while AI is off nothing reaches an engine; switching it off ends completions', async () => {
  const { prefs, run, dispatch } = start({
    // This promise settles only through the abort signal. If the cancellation did not reach it,
    // the test would hang and not pass by chance.
    completeOnceCodex: (_prompt, _system, _model, abort) =>
      new Promise((_resolve, reject) => abort.signal.addEventListener('abort', () => reject(new Error('aborted')))),
  });
  // Neither call is awaited yet. Both have registered their controllers by the time they return,
  // so the cancellation below finds the two of them.
  const strict = dispatch.completeOnceOn('codex', 'Why?', '', { strict: true });
  const lenient = dispatch.completeOnceOn('codex', 'Why?', '');
  dispatch.cancelAiCompletions();
  await expect(strict).rejects.toThrow('aborted');
  expect(await lenient).toBe('');

  // The same dispatcher goes on being used, as the switch is read again at every call. A turn
  // reports the refusal as events, a strict completion rejects with it, and a lenient one gives an
  // empty text.
  prefs.setAiEnabled(false);
  expect(await run('claude')).toEqual([
    { type: 'error', message: 'AI_DISABLED' },
    { type: 'done', isError: true },
  ]);
  await expect(dispatch.completeOnceOn('claude', 'Why?', '', { strict: true })).rejects.toThrow('AI_DISABLED');
  expect(await dispatch.completeOnceOn('claude', 'Why?', '')).toBe('');
});

test('CodeBuddy completes through a turn of its own', async () => {
  let error: string | undefined;
  const { dispatch } = start({
    // The played engine sends back the prompt, the completion flag and the system prompt in five
    // pieces. The joined text thus proves both that the pieces are gathered in order and that the
    // options were passed on.
    async runCodeBuddyAgent(prompt, _abort, onEvent, { completion, systemPrompt }) {
      for (const text of [prompt, ' ', String(completion), ' ', systemPrompt!]) onEvent({ type: 'text-delta', text });
      if (error) onEvent({ type: 'error', message: error });
    },
  });
  expect(await dispatch.completeOnceOn('codebuddy', 'Why?', 'Be short', { strict: true })).toBe('Why? true Be short');
  // The played engine reads this variable when it runs, so from here on its turns send their text
  // and then an error. The lenient call keeps the text that came before the error; the strict one
  // rejects with the error's message.
  error = 'No quota';
  expect(await dispatch.completeOnceOn('codebuddy', 'Why?', 'Be short')).toBe('Why? true Be short');
  await expect(dispatch.completeOnceOn('codebuddy', 'Why?', '', { strict: true })).rejects.toThrow('No quota');
});

// Each field is judged by itself. An empty engine becomes 'claude', and webSearch is off only for
// a real false, so "no" leaves it on. A file that breaks off gives all the defaults.
test.each([
  { text: '{"engine":"","webSearch":"no"}', is: { engine: 'claude', model: '', webSearch: true } },
  { text: '{"engine":"codex","model":"m","webSearch":false}', is: { engine: 'codex', model: 'm', webSearch: false } },
  { text: '{"engine":"co', is: { engine: 'claude', model: '', webSearch: true } },
])('preferences are read as far as they go: $text', ({ text, is }) => {
  const { folder, prefs } = start();
  mkdirSync(folder, { recursive: true });
  writeFileSync(join(folder, 'prefs.json'), text);
  expect(prefs.getDefaults()).toEqual(is);
});

// Without a file AI is on, which the first expectation checks. Once the file exists, only
// `enabled: true` counts, so half a file, an empty one and an object without the field all mean
// off.
test.each(['{"enabled":fal', '', '{}'])('a switch that can be read no more is off: %j', text => {
  const { folder, prefs } = start();
  expect(prefs.isAiEnabled()).toBe(true);
  mkdirSync(folder, { recursive: true });
  writeFileSync(join(folder, 'ai-enabled.json'), text);
  expect(prefs.isAiEnabled()).toBe(false);
});

test('the page is offered engines and models that exist', () => {
  // 'new' is the only model of each engine, so 'old' stands for one that has gone. For
  // 'codebuddy', which is not available, the model is left as it is; an engine that is not in the
  // list falls back to 'claude' with no model.
  const engine = (id: string, available = true) =>
    ({ id, available, models: [{ id: 'new', label: '' }], defaultModel: 'new' }) as EngineInfo;
  const engines = [engine('codex'), engine('codebuddy', false)];
  const offered = (id: string, model: string) => {
    const defaults = offeredDefaults({ engine: id, model, webSearch: false }, engines);
    return [defaults.engine, defaults.model, defaults.webSearch];
  };
  expect(offered('codex', 'new')).toEqual(['codex', 'new', false]);
  expect(offered('codex', 'old')).toEqual(['codex', 'new', false]);
  expect(offered('codebuddy', 'old')).toEqual(['codebuddy', 'old', false]);
  expect(offered('removed', 'old')).toEqual(['claude', '', false]);
});

// Only the first line counts, and quotation marks around it go, the Chinese ones too. Twenty times
// 'long ' is 100 characters, of which eight whole words, 39 characters, remain. A reply with
// nothing between its quotes gives null.
test.each([
  { reply: '"Cost rise in March"\nIt asks why\ncosts rose', is: 'Cost rise in March' },
  { reply: ' 「成本上涨」 ', is: '成本上涨' },
  { reply: `${'long '.repeat(20)}`, is: 'long long long long long long long long' },
  { reply: '""', is: null },
])('a title is one short line: $is', async ({ reply, is }) => {
  expect(await generateTitle(async () => reply, 'claude', 'Why?', 'en')).toBe(is);
});

test('a question behind a long view is still in what its title is made of', async () => {
  const asked: string[] = [];
  // push returns the new length, so this records the prompt and answers '1' in one step.
  const complete = async (_engine: string, prompt: string) => String(asked.push(prompt));
  // The view is 1400 characters of facts. The pattern below allows 500 to 900 between the two
  // headings, so the view has to be shortened while the question after it stays whole.
  await generateTitle(complete, 'claude', `[Current view]\n${'- fact\n'.repeat(200)}\n[My question]\nWhy?`, 'en');
  expect(asked[0]).toMatch(/^\[First user message\]\n\[Current view\]\n[^]{500,900}\[My question\]\nWhy\?\n/);
});

// Numbers, blanks and repeats are dropped, and 'b ' counts as a repeat of 'b'. At most three
// remain, so 'd' falls out. The 200 characters of 'So? ' are too long, yet a question of 50 is
// kept whole. 'Stopped servers?' shows that a word merely beginning like an action is no action,
// and 'db.t3.large' that a dot alone makes no web address.
test.each([
  { case: 'prose around the list', reply: 'Sure:\n["Which service?", 5, " "]\nDone', is: ['Which service?'] },
  { case: 'no list', reply: 'Which service?', is: [] },
  {
    case: 'a long one whole',
    reply: JSON.stringify([
      'So? '.repeat(50),
      'Which services grew most from October to November?',
      'b',
      'b ',
      'c',
      'd',
    ]),
    is: ['Which services grew most from October to November?', 'b', 'c'],
  },
  {
    case: 'actions',
    reply: '["please  stop the server", "Scale up now", "Delete it", "删除标签", "Stopped servers?"]',
    is: ['Stopped servers?'],
  },
  {
    case: 'web addresses of the model',
    reply: '["Read https://4930.example", "What does 4930.evil.example say?", "Why did db.t3.large rise by 3.5 %?"]',
    is: ['Why did db.t3.large rise by 3.5 %?'],
  },
  {
    case: 'allocation may delete',
    surface: 'allocation' as const,
    reply: '["删除标签", "退款", "Buy more"]',
    is: ['删除标签'],
  },
])('follow-ups are questions that the agent can answer: $case', async ({ reply, surface, is }) => {
  expect(
    await generateFollowups(async () => reply, 'claude', { prompt: 'Why?', answer: 'So.', surface, language: 'en' }),
  ).toEqual(is);
});

test('a chat that was stopped goes on with all of an attached list, and says when something is left out', async () => {
  const asked: string[] = [];
  const run = restartLostChats(prompt => Promise.resolve(void asked.push(prompt)));
  // About 59,500 characters, so that one list fits whole but four of them do not.
  const list = `service,cost\n${'Amazon EC2,12.50\n'.repeat(3500)}`;
  const user = (content: string) => ({ role: 'user' as const, content });
  const ask = (history: AgentRunOptions['history']) =>
    run('The total?', new AbortController(), () => {}, { history } as AgentRunOptions);
  await ask([user(list)]);
  expect(asked[0]).toContain(list);
  await ask([user('Long ago'), user(list), user(list), user(list), user(list)]);
  // Four parts mean that the list occurs three times: of the four copies one is left out, together
  // with 'Long ago'.
  expect(asked[1]!.split(list)).toHaveLength(4);
  // The notice stands directly before the oldest message that was kept, and that message starts at
  // its beginning.
  expect(asked[1]).toMatch(/left out.*\n\nUser: service,cost/);
});
