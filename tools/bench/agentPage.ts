// The agent's page with a long conversation: how soon it stands, and whether an answer grows in it without a hitch.
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import type { ControlClient } from '#shell/chromium/controlClient.ts';
import { ChatStore } from '#main/agent/chats/chatStore.ts';
import { startFakeVendor } from '#main/agent/testing/fakeVendor.ts';
import { startProduct } from '../../tests/support/product.ts';
import { enterLocalWorkspace, openRoute, settled } from '../../tests/support/steer.ts';
import type { BenchRow } from '../bench.ts';
import { median } from './support/median.ts';

/**
 * The rounds that count; opening runs one more and drops it.
 */
const TIMES = 9;
const MESSAGES = 300;
const TOKENS_A_SECOND = 300;
/**
 * Together with the rate this makes an answer of 6000 words.
 */
const SECONDS = 20;

/** With a table, a formula, code and a diagram. */
const answer = (index: number) =>
  [
    `**Answer ${index}:** costs rose by $5 to $10, most of it in one service.`,
    [
      '| Service | Cost |',
      '|---|--:|',
      ...Array.from({ length: 12 }, (_, row) => `| Service ${row} | ${row}.00 |`),
    ].join('\n'),
    `$$\nc_{${index}} = \\sum_{i=1}^{n} p_i q_i\n$$`,
    `\`\`\`sql\nselect sum(cost) from bills where month = ${index}\n\`\`\``,
    `\`\`\`mermaid\nflowchart LR\n  A[Bill ${index}] --> B[Budget]\n\`\`\``,
    `End of answer ${index}.`,
  ].join('\n\n');

/** What a model writes, as fast as the fastest do. */
async function* longAnswer(): AsyncIterable<{ text: string }> {
  // Sixty different answers in a row, so the text that flows has tables, formulas and code in it
  // as well as prose.
  const text = Array.from({ length: 60 }, (_, index) => answer(index)).join('\n\n');
  // A diagram is drawn once, after its last line: it isn't what flows.
  const words = text.replaceAll(/```mermaid[^]*?```/g, 'The bill goes on to the budget.').match(/\s*\S+/g)!;
  const started = performance.now();
  for (let index = 0; index < TOKENS_A_SECOND * SECONDS; index++) {
    // Each word is due at a time reckoned from the start, not from the word before: word 600 is
    // due after 2000 ms. A late timer is thus made up for by the next words, and the rate holds
    // over the whole answer.
    const wait = started + (index * 1000) / TOKENS_A_SECOND - performance.now();
    if (wait > 1) await sleep(wait);
    // Starts again from the first word when the text is used up before the time is.
    yield { text: words[index % words.length]! };
  }
}

export async function rows(): Promise<BenchRow[]> {
  // Only a request that offers tools gets the long answer; for others the function answers
  // undefined.
  const vendor = await startFakeVendor({ answer: ({ tools }) => (tools.length ? longAnswer() : undefined) });
  await using product = await startProduct({ env: { TESVO_DEMO_MODEL: `${vendor.url}/v1` } });
  const { control, userData } = product;
  await enterLocalWorkspace(control);
  // The sessions are made through the page, but their messages are written straight into the
  // product's database below. Real turns would take far longer to build such a chat.
  const [long, short] = await control.evaluate<string[]>(
    "Promise.all(['Long', 'Short'].map(async title => (await window.qan.agent.sessions.create(title)).id))",
  );
  const { messages } = new ChatStore(join(userData, 'agent.db'));
  messages.appendMessage({ sessionId: short!, role: 'user', content: 'Short' });
  // Counts messages, not pairs: it runs from 2 to 300, so the last answer bears the number 300.
  // The function opening looks for exactly that number as the sign of the end.
  for (let index = 2; index <= MESSAGES; index += 2) {
    messages.appendMessage({ sessionId: long!, role: 'user', content: 'Why did it rise?' });
    messages.appendMessage({ sessionId: long!, role: 'assistant', content: answer(index), tools: ['qan_bills'] });
  }
  // Begins in the short chat, so that the first click on the long one really changes the
  // conversation.
  await openRoute(control, `/agent?session=${short}`);
  await settled(control);
  // Unfolds the list of chats, in which the measurements click.
  await control.evaluate(`document.querySelector('header:has(h1) button[aria-expanded="false"]').click()`);
  await control.waitFor(`!!${row('Long')}`);
  // The order matters: opening ends with the long chat on the page, and missedFrames types into
  // whatever chat is open.
  const measured = [
    {
      name: `a conversation of ${MESSAGES} messages opens with its end`,
      measured: await opening(control),
      bar: 200,
      unit: 'ms',
    },
    {
      name: `frames missed while ${TOKENS_A_SECOND} words a second arrive in it`,
      measured: await missedFrames(control),
      bar: 1,
      unit: '%',
    },
  ];
  await vendor.stop();
  return measured;
}

/**
 * Gives the source of an expression for the page to evaluate, not an element; the callers add a
 * click or a test to it.
 */
const row = (title: string) => `document.querySelector('li > button[title="${title}"]')`;

/** From the click on it in the list to the frame that shows its last answer. */
async function opening(control: ControlClient): Promise<number> {
  const waits: number[] = [];
  // The first round loads what formulas and diagrams need.
  for (let round = 0; round <= TIMES; round++) {
    // Timed inside the page, so the way between this process and the page isn't part of the
    // figure.
    const took = await control.evaluate<number>(`new Promise(resolve => {
      const started = performance.now();
      const look = () => {
        const end = [...document.querySelectorAll('article')].at(-1);
        if (!end?.textContent.includes('End of answer ${MESSAGES}.') || !end.checkVisibility()) return requestAnimationFrame(look);
        // This frame is drawn now; the next one begins when it stands.
        requestAnimationFrame(() => resolve(performance.now() - started));
      };
      ${row('Long')}.click();
      requestAnimationFrame(look);
    })`);
    if (round > 0) waits.push(took);
    // Lets late drawing finish, so that it doesn't weigh on the next click.
    await settled(control);
    // The last round doesn't go back to the short chat, which leaves the long one open for
    // missedFrames.
    if (round < TIMES) {
      await control.evaluate(`${row('Short')}.click()`);
      await settled(control);
    }
  }
  return median(waits);
}

/** Of those that the screen could have shown. */
async function missedFrames(control: ControlClient): Promise<number> {
  // Sets the text through the prototype's setter, since a library such as React puts its own on
  // the element and would miss the change. The first second is left out, as the answer is only
  // starting. The middle gap between frames stands for the screen's own pace, and a longer gap
  // counts the frames that would have fitted in: gaps of 16.7, 16.7 and 50 ms mean two missed out
  // of five, or 40%.
  return control.evaluate<number>(`(async () => {
    const field = document.querySelector('textarea');
    Object.getOwnPropertyDescriptor(HTMLTextAreaElement.prototype, 'value').set.call(field, 'Tell me more');
    field.dispatchEvent(new Event('input', { bubbles: true }));
    field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true }));
    const times = [];
    let isDone = false;
    const off = window.qan.agent.onEvent(({ type }) => { isDone ||= type === 'done'; });
    const started = performance.now();
    while (!isDone) {
      const now = await new Promise(requestAnimationFrame);
      if (performance.now() - started > 1000) times.push(now);
    }
    off();
    const steps = times.slice(1).map((time, index) => time - times[index]);
    const frame = steps.toSorted((one, other) => one - other)[Math.floor(steps.length / 2)];
    const missed = steps.reduce((sum, step) => sum + Math.round(step / frame) - 1, 0);
    return (missed / (steps.length + missed)) * 100;
  })()`);
}
