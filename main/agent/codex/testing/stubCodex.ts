// Plays Codex's app server. The first word of the prompt's last line says how the turn goes.
import { appendFileSync, copyFileSync, existsSync } from 'node:fs';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { setTimeout as sleep } from 'node:timers/promises';

interface Message {
  id?: number;
  method?: string;
  params?: { input?: { text: string }[]; threadId?: string; model?: string };
  result?: unknown;
}

/**
 * Holds config.toml and auth.json, which are looked at when a thread starts. The log and the
 * config copies go to HOME instead.
 */
const home = process.env.CODEX_HOME!;
/** To the two questions of `ask`. */
let answers = 0;
const send = (message: object) => process.stdout.write(`${JSON.stringify(message)}\n`);
/**
 * Written synchronously, so the entries keep the order of the calls and are on disk before the
 * process can exit.
 */
const note = (kind: string, value: unknown) =>
  appendFileSync(join(process.env.HOME!, 'codex.log'), `${JSON.stringify([kind, value])}\n`);

const item = (state: 'started' | 'completed', data: object) =>
  send({ method: `item/${state}`, params: { item: data } });
const say = (delta: string, itemId?: string) => send({ method: 'item/agentMessage/delta', params: { delta, itemId } });
const end = (turn: object) => send({ method: 'turn/completed', params: { turn } });
/**
 * JSON.stringify drops keys that are undefined, so the started item has no arguments and only the
 * completed one carries them. As `more` is spread last, it can add a result or replace the status.
 */
const call = (server: string, tool: string, input: object, more: object = {}) => {
  const data = { id: `${server}-${tool}`, type: 'mcpToolCall', server, tool, arguments: input };
  item('started', { ...data, arguments: undefined });
  item('completed', { ...data, status: 'completed', ...more });
};

const turns: Record<string, (text: string) => void> = {
  answer(text) {
    item('started', { id: 'r', type: 'reasoning' });
    send({ method: 'item/reasoning/summaryTextDelta', params: { delta: 'Hm', summaryIndex: 1 } });
    call('qan', 'qan_accounts', { apiKey: 'x', limit: 3 }, { result: { names: ['Northwind'] } });
    item('completed', { id: 'w', type: 'webSearch', action: { type: 'openPage', url: 'https://docs.example/a' } });
    // Each match keeps the space before its word: 'Hello big world' goes out as 'Hello', ' big'
    // and ' world', which join to the same text again.
    for (const word of text.match(/\s*\S+/g) ?? []) say(word, 'm1');
    // m1 was streamed already and is repeated whole here, while m2 comes only as a completed item.
    // A client that adds every completed text shows m1 twice; one that ignores them all loses the
    // '!'.
    item('completed', { id: 'm1', type: 'agentMessage', text });
    item('completed', { id: 'm2', type: 'agentMessage', text: '!' });
    const last = { inputTokens: 100, cachedInputTokens: 60, outputTokens: 5 };
    // The same usage goes out twice. A client that adds up both reports counts 200 input tokens,
    // 120 of them cached, and 10 output tokens.
    for (const _call of [1, 2]) {
      send({ method: 'thread/tokenUsage/updated', params: { tokenUsage: { last, modelContextWindow: 1000 } } });
    }
    const primary = { usedPercent: 12, windowDurationMins: 300 };
    send({ method: 'account/rateLimits/updated', params: { rateLimits: { planType: 'plus', primary } } });
    end({ status: 'completed' });
  },
  reconnect() {
    // m1 breaks off in mid-word and m2 says the text from its beginning, so the two must not be
    // joined. The error between them has willRetry set, and the turn still completes.
    say('Here ag', 'm1');
    send({ method: 'error', params: { error: { message: 'Reconnecting... 1/5' }, willRetry: true } });
    say('Here again', 'm2');
    end({ status: 'completed' });
  },
  propose() {
    call('ui', 'update_plan', { title: 'One step is no plan', steps: [] });
    call('ui', 'propose_create_structure', { newDomain: { name: 'Research' } });
    call('ui', 'propose_create_structure', { newUnits: [] });
    end({ status: 'completed' });
  },
  ask() {
    const requestedSchema = { properties: { city: { title: 'City', enum: ['Oslo', 'Bergen'] } }, required: ['city'] };
    const params = { mode: 'form', serverName: 'weather', requestedSchema };
    // These are requests with ids of their own, so the turn stays open here. It ends in answer(),
    // once both replies have come.
    send({ id: 900, method: 'mcpServer/elicitation/request', params });
    send({ id: 901, method: 'execCommandApproval', params: {} });
  },
  refuse: text => end({ status: 'failed', error: { message: text } }),
  silence: () => say('One moment'),
  exit() {
    process.stderr.write('password=hunter2 was wrong');
    // process.exit() without an argument uses this code. The turn gets no 'turn/completed'.
    process.exitCode = 7;
    process.exit();
  },
};

/**
 * A message without a method is the reply to one of the stub's own requests. It takes the default
 * 'answer', and its result is logged in place of params.
 */
async function answer({ id, method = 'answer', params = {}, result }: Message): Promise<void> {
  note(method, method === 'answer' ? result : params);
  const reply = (value: object) => send({ id, result: value });
  if (method === 'initialize') reply({});
  if (method === 'thread/start' || method === 'thread/resume') {
    // The files are read late, as a slow machine does it.
    await sleep(100);
    copyFileSync(join(home, 'config.toml'), join(process.env.HOME!, `config-${process.pid}.toml`));
    note('signed in', existsSync(join(home, 'auth.json')));
    reply({ thread: { id: params.threadId ?? `thread-${process.pid}` } });
  }
  if (method === 'turn/start') {
    const text = params.input![0]!.text;
    // Goes out before the turn is played, so the client has the turn's id before the first event.
    reply({ turn: { id: 'turn-1' } });
    // Whatever follows the first '\n\n---' is cut off. Without the m flag `$` matches only at the
    // end of the text, so 'Context\nanswer Hello there' gives the order 'answer' and the rest
    // 'Hello there'.
    const [, order = '', rest = ''] = /(?:^|\n)(\w+) ?(.*)$/.exec(text.split('\n\n---')[0]!) ?? [];
    turns[order]?.(rest);
  }
  if (method === 'answer' && ++answers === 2) end({ status: 'completed' });
}

// This line is not JSON, so the client has to get past it to reach the first message.
process.stdout.write('Codex is starting\n');
const lines = createInterface({ input: process.stdin });
// The promise is not awaited, so another line can be handled while a thread start is still
// sleeping.
lines.on('line', line => void answer(JSON.parse(line) as Message));
lines.on('close', () => process.exit());
