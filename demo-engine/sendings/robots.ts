// Chat robots, each spoken to in the form and with the signature that its platform asks for.
import { createHmac } from 'node:crypto';
import { setTimeout } from 'node:timers/promises';
import { robotProblem } from '#common/robotAnswer.ts';
import { EngineError } from '../router.ts';
import type { Message } from './sendToChannel.ts';

type Robot = { url: string; secret: string };
type Post = { url: string; body: object };

/** Before each line that isn't an entry of a list. */
const paragraph = /\n(?!- )/g;

const hmac = (key: string, text: string) => createHmac('sha256', key).update(text).digest('base64');

/** On Slack these signs begin links and calls to everybody, also within names that others have given. */
const plain = (text: string) => text.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;');

/** The same where no sign can be written as a code: what is invisible behind "<" keeps it from calling anybody. */
const untagged = (text: string) => text.replaceAll('<', '<\u200B');

/**
 * DingTalk and Lark let a robot refuse what lacks a certain word, also one with a secret. Who has seen the test message arrive has
 * mostly chosen this one, and would wait for reports and alerts in vain.
 */
const withWord = (text: string) => `${text}\nTesvo`;

const forms: Record<string, (robot: Robot, message: Message) => Post> = {
  WeChatWork: ({ url }, { title, text }) => ({
    url,
    body: { msgtype: 'markdown', markdown: { content: untagged(`**${title}**\n${text}`) } },
  }),
  DingTalk({ url, secret }, { title, text }) {
    // Here only an empty line ends a list.
    const lines = withWord(text).replace(paragraph, '\n\n');
    const markdown = { title, text: untagged(`### ${title}\n${lines}`) };
    const body = { msgtype: 'markdown', markdown };
    if (!secret) return { url, body };
    const timestamp = String(Date.now());
    const signed = new URL(url);
    signed.searchParams.set('timestamp', timestamp);
    signed.searchParams.set('sign', hmac(secret, `${timestamp}\n${secret}`));
    return { url: signed.href, body };
  },
  LarkSuite({ url, secret }, { title, text }) {
    const timestamp = String(Math.floor(Date.now() / 1000));
    // Time and secret are the key; the signed text is empty.
    const signature = secret ? { timestamp, sign: hmac(`${timestamp}\n${secret}`, '') } : {};
    const card = {
      header: { title: { content: title, tag: 'plain_text' } },
      // With marks read, a name could call people.
      elements: [{ tag: 'div', text: { tag: 'plain_text', content: withWord(text) } }],
    };
    return { url, body: { ...signature, msg_type: 'interactive', card } };
  },
  Slack: ({ url }, { title, text }) => ({ url, body: { text: `*${plain(title)}*\n${plain(text)}` } }),
};

export async function postToRobot(type: string, robot: Robot, message: Message): Promise<void> {
  const form = forms[type];
  if (!form) throw new EngineError(`There are no channels of the kind "${type}"`, { status: 400 });
  for (const part of partsOf(message, type === 'WeChatWork' ? 4000 : 15_000)) {
    await turnOf(robot.url);
    await post(type, form(robot, part));
  }
}

/** Lark refuses more than five messages in a second, and an alert may have one for each group. */
const PAUSE_MS = 250;
const freeAt = new Map<string, number>();

/** Waits until a robot may be written to again. */
async function turnOf(url: string): Promise<void> {
  const now = performance.now();
  const turn = Math.max(now, freeAt.get(url) ?? 0);
  freeAt.set(url, turn + PAUSE_MS);
  if (turn > now) await setTimeout(turn - now);
}

/** Platforms refuse what is longer than so many bytes. Lists stay with what they are of, unless they are too long. */
function partsOf({ title, text }: Message, mostBytes: number): Message[] {
  const most = mostBytes - Buffer.byteLength(title);
  const paragraphs = text.split(paragraph).flatMap(each => packed(each.split(/(?<=, )|(?=\n)/), '', most));
  const texts = packed(paragraphs, '\n', most);
  if (texts.length === 1) return [{ title, text }];
  return texts.map((part, index) => ({ title: `${title} ${index + 1}/${texts.length}`, text: part.trim() }));
}

/** As few texts as hold all pieces, each of `most` bytes unless a single piece is longer. */
function packed([first = '', ...others]: readonly string[], joint: string, most: number): string[] {
  const texts = [first];
  for (const next of others) {
    const longer = `${texts.at(-1)}${joint}${next}`;
    if (Buffer.byteLength(longer) > most) texts.push(next);
    else texts.splice(-1, 1, longer);
  }
  return texts;
}

async function post(type: string, { url, body }: Post): Promise<void> {
  const response = await fetch(url, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify(body),
    // Whoever answers here must not lead anywhere else.
    redirect: 'error',
    signal: AbortSignal.timeout(10_000),
  });
  const problem = robotProblem(type, { status: response.status, text: await response.text() });
  if (problem !== null) throw new Error(problem);
}
