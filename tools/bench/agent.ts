// What stands between a model's vendor and the reader must not be felt, however much is said.
import { execFileSync } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { ControlClient } from '#shell/chromium/controlClient.ts';
import { ChatStore } from '#main/agent/chats/chatStore.ts';
import { startFakeVendor, type FakeVendor } from '#main/agent/testing/fakeVendor.ts';
import { startProduct } from '../../tests/support/product.ts';
import { enterLocalWorkspace } from '../../tests/support/steer.ts';
import type { BenchRow } from '../bench.ts';
import { median } from './support/median.ts';

const TIMES = 9;
/**
 * Both sides counted: 1000 questions and 1000 answers.
 */
const MESSAGES = 2000;
const TOKENS_A_SECOND = 300;
/**
 * Long enough that a processor time given in whole seconds blurs the result little: one second in
 * 60 is under 2%.
 */
const SECONDS = 60;

export async function rows(): Promise<BenchRow[]> {
  const vendor = await startFakeVendor();
  // Points the product's model at the fake vendor, whose requests firstWord reads from this
  // process.
  await using product = await startProduct({ env: { TESVO_DEMO_MODEL: `${vendor.url}/v1` } });
  const { control, pid } = product;
  await enterLocalWorkspace(control);
  // A turn whose times are dropped, so that what only the first turn has to load doesn't count in
  // the figures.
  await turns(control, ['answer Hello']);
  // The entries are worked out one after the other, as each await holds up the next. Side by side
  // they would slow each other and spoil the figures.
  const measured = [
    {
      name: "a vendor's first word on its way to the page",
      measured: await firstWord(control, vendor),
      bar: 30,
      unit: 'ms',
    },
    { name: `a chat of ${MESSAGES} messages, read by the host`, measured: longChat(), bar: 100, unit: 'ms' },
    { name: 'three turns at once, against one', measured: await threeAtOnce(control), bar: 1.25, unit: 'x' },
    {
      name: `the host while ${TOKENS_A_SECOND} words a second arrive, of one core`,
      measured: await busyHost(control, pid),
      bar: 30,
      unit: '%',
    },
  ];
  await vendor.stop();
  return measured;
}

/** Takes turns side by side, each in a chat of its own. Answers for each when its first word came and how long it took. */
const turns = (control: ControlClient, prompts: string[]) =>
  control.evaluate<
    { firstWordAt: number; took: number }[]
  >(`Promise.all(${JSON.stringify(prompts)}.map(async prompt => {
    const { send, sessions, onEvent } = window.qan.agent;
    const { id: sessionId } = await sessions.create('Benchmark', { ephemeral: true });
    let firstWordAt;
    const off = onEvent(event => {
      if (event.sessionId === sessionId && event.type === 'text-delta') firstWordAt ??= performance.timeOrigin + performance.now();
    });
    const started = performance.now();
    const result = await send({ runId: 'run_' + sessionId, sessionId, prompt, language: 'en' });
    off();
    if (!result.ok || !firstWordAt) throw new Error('No answer: ' + result.error);
    return { firstWordAt, took: performance.now() - started };
  }))`);

/**
 * Takes the time from the vendor's first piece to the page's first text event, so the vendor's own
 * delay before it doesn't count.
 */
async function firstWord(control: ControlClient, vendor: FakeVendor): Promise<number> {
  const delays: number[] = [];
  for (let time = 0; time < TIMES; time++) {
    // The number makes each prompt unique; without it the search below would find the request of
    // an earlier round.
    const prompt = `answer Hello ${time}`;
    const [turn] = await turns(control, [prompt]);
    const request = vendor.requests.find(({ question }) => question?.turns.at(-1)?.text === prompt)!;
    // The page adds performance.timeOrigin to its reading because the two times come from
    // different processes and need a common scale.
    delays.push(turn!.firstWordAt - request.firstPieceAt!);
  }
  return median(delays);
}

async function threeAtOnce(control: ControlClient): Promise<number> {
  // Three hundred tokens at 300 a second, so a turn lasts about one second.
  const prompt = 'tokens 300 300';
  const ratios: number[] = [];
  for (let time = 0; time < TIMES; time++) {
    const [one] = await turns(control, [prompt]);
    const three = await turns(control, [prompt, prompt, prompt]);
    // The slowest of the three counts. If one turn takes 1.0 s and the three take 1.0, 1.1 and 1.2
    // s, the ratio is 1.2. Both are measured in the same round, so a slow spell of the machine
    // touches both.
    ratios.push(Math.max(...three.map(({ took }) => took)) / one!.took);
  }
  return median(ratios);
}

/** Processor seconds that a process has used: "[[days-]hours:]minutes:seconds". */
function secondsWorked(pid: number): number {
  const time = execFileSync('ps', ['-o', 'time=', '-p', String(pid)], { encoding: 'utf8' });
  // Each part moves the sum up by a factor of 60: "01:02:03" gives 1, then 62, then 3723. Number
  // ignores the line break at the end.
  return time.split(/[-:]/).reduce((sum, part) => sum * 60 + Number(part), 0);
}

async function busyHost(control: ControlClient, pid: number): Promise<number> {
  const before = secondsWorked(pid);
  // Asks for 18000 tokens at 300 a second.
  const [turn] = await turns(control, [`tokens ${TOKENS_A_SECOND * SECONDS} ${TOKENS_A_SECOND}`]);
  // Processor seconds over elapsed seconds: 15 s of work in a turn of 60000 ms is 25%. Work on
  // several cores adds up, so this can pass 100.
  return ((secondsWorked(pid) - before) / (turn!.took / 1000)) * 100;
}

/**
 * Runs in the bench's own process on a database of its own, without the product. Each answer
 * carries 1500 characters of text and three steps of 1200 characters.
 */
function longChat(): number {
  const folder = mkdtempSync(join(tmpdir(), 'tesvo-bench-'));
  const file = join(folder, 'agent.db');
  const written = new ChatStore(file);
  const { id: sessionId } = written.sessions.createSession({ workspaceId: '', title: 'Long' });
  const step = { id: 'call', name: 'qan_bill', status: 'completed' as const, output: 'x'.repeat(1200) };
  for (let index = 0; index < MESSAGES; index += 2) {
    written.messages.appendMessage({ sessionId, role: 'user', content: 'Why did it rise?' });
    written.messages.appendMessage({
      sessionId,
      role: 'assistant',
      content: 'word '.repeat(300),
      toolSteps: [step, step, step],
    });
  }
  const times = Array.from({ length: TIMES }, () => {
    const started = performance.now();
    // A new store each time, so that opening the file is part of the figure and nothing held by
    // the store that wrote it can help.
    new ChatStore(file).messages.getMessagesText(sessionId);
    return performance.now() - started;
  });
  rmSync(folder, { recursive: true });
  return median(times);
}
