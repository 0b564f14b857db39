// Chat robots, each spoken to in the form and with the signature that its platform asks for.
import { createHmac } from 'node:crypto';
import { robotProblem } from '#common/robotAnswer.ts';
import { EngineError } from '../router.ts';
import type { Message } from './sendToChannel.ts';

type Robot = { url: string; secret: string };
type Post = { url: string; body: object };

/**
 * Takes the key first, then the text; the two signing platforms below fill these places
 * differently.
 */
const hmac = (key: string, text: string) => createHmac('sha256', key).update(text).digest('base64');

const forms: Record<string, (robot: Robot, message: Message) => Post> = {
  WeChatWork: ({ url }, { title, text }) => ({
    url,
    body: { msgtype: 'markdown', markdown: { content: `**${title}**\n${text}` } },
  }),
  DingTalk({ url, secret }, { title, text }) {
    const body = { msgtype: 'markdown', markdown: { title, text: `### ${title}\n${text}` } };
    // Without a secret the address stays as it was given.
    if (!secret) return { url, body };
    // Milliseconds. The same string goes into the address and into the signed text, or the
    // signature would not match.
    const timestamp = String(Date.now());
    const signed = new URL(url);
    // Setting parameters keeps those already in the address, such as a token, and escapes the "+",
    // "/" and "=" of base64.
    signed.searchParams.set('timestamp', timestamp);
    signed.searchParams.set('sign', hmac(secret, `${timestamp}\n${secret}`));
    return { url: signed.href, body };
  },
  LarkSuite({ url, secret }, { title, text }) {
    // Seconds here, not milliseconds as for DingTalk; the time travels in the body beside the
    // signature.
    const timestamp = String(Math.floor(Date.now() / 1000));
    // Time and secret are the key; the signed text is empty.
    const signature = secret ? { timestamp, sign: hmac(`${timestamp}\n${secret}`, '') } : {};
    const card = {
      header: { title: { content: title, tag: 'plain_text' } },
      elements: [{ tag: 'div', text: { tag: 'lark_md', content: text } }],
    };
    return { url, body: { ...signature, msg_type: 'interactive', card } };
  },
  Slack: ({ url }, { title, text }) => ({ url, body: { text: `*${title}*\n${text}` } }),
};

/**
 * Resolves only if robotProblem finds nothing wrong with the answer; an unknown type is refused
 * before anything is posted.
 */
export async function postToRobot(type: string, robot: Robot, message: Message): Promise<void> {
  const form = forms[type];
  if (!form) throw new EngineError(`There are no channels of the kind "${type}"`, { status: 400 });
  const { url, body } = form(robot, message);
  const response = await fetch(url, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify(body),
    // Whoever answers here must not lead anywhere else.
    redirect: 'error',
    signal: AbortSignal.timeout(10_000),
  });
  // The body is read whatever the status, because a robot can refuse in its JSON while answering
  // 200.
  const problem = robotProblem(type, { status: response.status, text: await response.text() });
  if (problem !== null) throw new Error(problem);
}
