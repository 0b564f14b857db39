// Test messages to chat robots, each in the form and with the signature that its service asks for.
import { createHmac } from 'node:crypto';
import type { WebhookTestParams } from '#bridge/notification.ts';
import type { PlainResult } from '#bridge/results.ts';
import { robotFailure, robotProblem } from '#common/robotAnswer.ts';
import { readAtMost } from '../readAtMost.ts';

const TIME_LIMIT = 30_000;
const MOST_BYTES = 1024 ** 2;

/**
 * The address is required here, because `testWebhook` has turned away a missing one. The type is
 * left out: each sender names its own.
 */
type Message = Omit<WebhookTestParams, 'type' | 'url'> & { url: string };

const hmac = (key: string, text: string) => createHmac('sha256', key).update(text).digest('base64');

/**
 * All senders end here. The status alone doesn't decide, since a service can refuse with 200 and
 * an error code in the body; `robotProblem` sees both and gives null when there is nothing to
 * report. Network errors and the time limit are thrown on to `testWebhook`.
 */
async function postJson(type: string, url: string, body: object): Promise<PlainResult> {
  const response = await fetch(url, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify(body),
    // A redirect leads to a login page, not to a robot.
    redirect: 'manual',
    signal: AbortSignal.timeout(TIME_LIMIT),
  });
  // The time limit goes on running while the body is read. A missing body, or one above
  // `MOST_BYTES`, is judged as an empty text.
  const answer = response.body && (await readAtMost(MOST_BYTES, response.body));
  const error = robotProblem(type, { status: response.status, text: answer?.toString() ?? '' });
  return error === null ? { ok: true } : { ok: false, error };
}

async function sendWechatWork({ url, message }: Message): Promise<PlainResult> {
  return postJson('WeChatWork', url, { msgtype: 'markdown', markdown: { content: message } });
}

async function sendDingTalk({ url, secret, title, message }: Message): Promise<PlainResult> {
  const timestamp = Date.now();
  // The secret is both the key and part of the signed text. Base64 may hold "+", "/" and "=",
  // which would change their meaning in a query unless encoded.
  const sign = secret && encodeURIComponent(hmac(secret, `${timestamp}\n${secret}`));
  // Joined with "&", so the address must already carry a query, as `?access_token=t` does.
  const address = sign ? `${url}&timestamp=${timestamp}&sign=${sign}` : url;
  return postJson('DingTalk', address, { msgtype: 'markdown', markdown: { title, text: message } });
}

async function sendLark({ url, secret, title, message }: Message): Promise<PlainResult> {
  // Seconds, not milliseconds as for DingTalk. The same string goes into the key and the body, so
  // both sides sign the same time.
  const timestamp = String(Math.floor(Date.now() / 1000));
  // Time and secret are the key; the signed text is empty.
  const signature = secret ? { timestamp, sign: hmac(`${timestamp}\n${secret}`, '') } : {};
  const card = {
    header: { title: { content: title, tag: 'plain_text' } },
    elements: [{ tag: 'div', text: { tag: 'lark_md', content: message } }],
  };
  return postJson('LarkSuite', url, { ...signature, msg_type: 'interactive', card });
}

async function sendSlack({ url, message }: Message): Promise<PlainResult> {
  return postJson('Slack', url, { text: message });
}

const SENDERS = new Map([
  ['WeChatWork', sendWechatWork],
  ['DingTalk', sendDingTalk],
  ['LarkSuite', sendLark],
  ['Slack', sendSlack],
]);

export async function testWebhook({ type, url, ...message }: WebhookTestParams): Promise<PlainResult> {
  if (!url) return { ok: false, error: 'missing webhook url' };
  const send = SENDERS.get(type);
  if (!send) return { ok: false, error: `unsupported channel type: ${type}` };
  try {
    // The `await` keeps a rejection inside this `try`; a bare `return` of the promise would let it
    // past the `catch`.
    return await send({ ...message, url });
  } catch (error) {
    return { ok: false, error: robotFailure(error) };
  }
}
