// Test messages to chat robots, each in the form and with the signature that its service asks for.
import { createHmac } from 'node:crypto';
import type { WebhookTestParams } from '#bridge/notification.ts';
import type { PlainResult } from '#bridge/results.ts';
import { readAtMost } from '../readAtMost.ts';

const TIME_LIMIT = 30_000;
const MOST_BYTES = 1024 ** 2;

type Message = Omit<WebhookTestParams, 'type' | 'url'> & { url: string };

const hmac = (key: string, text: string) => createHmac('sha256', key).update(text).digest('base64');

async function postJson(url: string, body: object): Promise<{ status: number; text: string }> {
  const response = await fetch(url, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify(body),
    signal: AbortSignal.timeout(TIME_LIMIT),
  });
  const answer = response.body && (await readAtMost(MOST_BYTES, response.body));
  return { status: response.status, text: answer?.toString() ?? '' };
}

/** What a robot's answer says went wrong; a robot that doesn't answer in JSON is content. */
function robotResult({ status, text }: { status: number; text: string }): PlainResult {
  if (status !== 200) return { ok: false, error: `HTTP ${status}` };
  let answer: { errcode?: number | string; code?: number | string; errmsg?: string; msg?: string } | null;
  try {
    answer = JSON.parse(text) as typeof answer;
  } catch {
    return { ok: true };
  }
  const code = answer?.errcode ?? answer?.code ?? 0;
  if (code === 0) return { ok: true };
  return { ok: false, error: `${code}: ${answer?.errmsg ?? answer?.msg ?? ''}`.trim() };
}

async function sendWechatWork({ url, message }: Message): Promise<PlainResult> {
  return robotResult(await postJson(url, { msgtype: 'markdown', markdown: { content: message } }));
}

async function sendDingTalk({ url, secret, title, message }: Message): Promise<PlainResult> {
  const timestamp = Date.now();
  const sign = secret && encodeURIComponent(hmac(secret, `${timestamp}\n${secret}`));
  const address = sign ? `${url}&timestamp=${timestamp}&sign=${sign}` : url;
  return robotResult(await postJson(address, { msgtype: 'markdown', markdown: { title, text: message } }));
}

async function sendLark({ url, secret, title, message }: Message): Promise<PlainResult> {
  const timestamp = String(Math.floor(Date.now() / 1000));
  // Time and secret are the key; the signed text is empty.
  const signature = secret ? { timestamp, sign: hmac(`${timestamp}\n${secret}`, '') } : {};
  const card = {
    header: { title: { content: title, tag: 'plain_text' } },
    elements: [{ tag: 'div', text: { tag: 'lark_md', content: message } }],
  };
  return robotResult(await postJson(url, { ...signature, msg_type: 'interactive', card }));
}

async function sendSlack({ url, message }: Message): Promise<PlainResult> {
  const { status, text } = await postJson(url, { text: message });
  return status === 200 ? { ok: true } : { ok: false, error: text || `HTTP ${status}` };
}

/** The client itself only says that it failed, and with several addresses not even their errors say more than a code. */
function messageOf(error: unknown): string {
  if (!(error instanceof Error)) return String(error);
  const { message = '', code = '' } = (error.cause ?? {}) as Partial<NodeJS.ErrnoException>;
  return message || code || error.message;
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
    return await send({ ...message, url });
  } catch (error) {
    return { ok: false, error: messageOf(error) };
  }
}
