/*
 * Runs the webhook test against a local HTTP server whose paths play the chat services, some of
 * which check what they are sent as strictly as needed here. The server's port is known only once
 * it listens, so the table of cases holds bare paths and the address is put before them when a
 * case runs. Signatures are computed here apart from the sending code, so a change on one side
 * alone shows as a refusal. Further tests cover null fields that arrive through the shell,
 * addresses where nothing listens and a robot that hangs.
 */
import { createHmac } from 'node:crypto';
import { createServer, type ServerResponse } from 'node:http';
import { json } from 'node:stream/consumers';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { notification } from '#bridge/notification.ts';
import { startFakeShell } from '../testing/fakeShell.ts';
import { listen } from '../testing/listen.ts';
import { registerNotificationIpc } from './registerNotificationIpc.ts';
import { testWebhook } from './testWebhook.ts';

const SECRET = 'SEC-1';
const hmac = (key: string, text: string) => createHmac('sha256', key).update(text).digest('base64');
/**
 * Takes milliseconds. A missing timestamp was read as '' and becomes 0, far more than a minute
 * ago; one that is no number gives NaN, which isn't below 60,000 either.
 */
const isRecent = (milliseconds: number) => Math.abs(Date.now() - milliseconds) < 60_000;

/** Whatever the robots look at. */
interface Body {
  msgtype?: string;
  markdown: { content?: string; title?: string; text?: string };
  timestamp?: string;
  sign?: string;
  card: { elements: [{ text: { content: string } }] };
  text?: string;
}

// Robots that refuse what the services would refuse.
const robots: Record<string, (url: URL, body: Body, response: ServerResponse) => void> = {
  '/wechat': (_url, body, response) =>
    response.end(
      JSON.stringify(
        body.msgtype === 'markdown' && body.markdown.content
          ? { errcode: 0 }
          : { errcode: 40008, errmsg: 'invalid message type ' },
      ),
    ),
  '/dingtalk': (url, body, response) => {
    const timestamp = url.searchParams.get('timestamp') ?? '';
    // `searchParams` has already undone the percent encoding, so this compares plain base64. Had
    // the sender left a "+" unencoded, it would arrive as a space and not match.
    const signed =
      url.searchParams.get('sign') === hmac(SECRET, `${timestamp}\n${SECRET}`) && isRecent(Number(timestamp));
    // Holds the text itself when all is well, so an empty message is refused like a wrong
    // signature.
    const good =
      signed && url.searchParams.get('access_token') === 't' && body.markdown.title === 'Test' && body.markdown.text;
    response.end(JSON.stringify(good ? { errcode: 0, errmsg: 'ok' } : { errcode: 310000, errmsg: 'sign not match' }));
  },
  '/lark': (_url, body, response) => {
    // The roles differ from DingTalk: time and secret form the key and the text is empty. The
    // timestamp counts seconds, hence the factor of 1000.
    const signed = body.sign === hmac(`${body.timestamp}\n${SECRET}`, '') && isRecent(Number(body.timestamp) * 1000);
    // A numeric timestamp would give the same signature, because the template turns it into text;
    // its type therefore has to be asked for separately.
    const good = signed && typeof body.timestamp === 'string' && body.card.elements[0].text.content;
    response.end(JSON.stringify(good ? { code: 0 } : { code: 19021, msg: 'sign match fail' }));
  },
  '/slack': (_url, body, response) => response.writeHead(body.text ? 200 : 400).end(body.text ? 'ok' : 'no_text'),
  '/login': (_url, _body, response) => response.setHeader('content-type', 'text/html').end('<title>Sign in</title>'),
  '/moved': (_url, _body, response) => response.writeHead(307, { location: '/slack' }).end(),
  '/silent': () => {},
  '/down': (_url, _body, response) => response.writeHead(502).end(),
};

/**
 * The path picks the robot and the query is left to it. The host given here only makes the
 * relative address of the request parseable.
 */
const server = createServer((request, response) => {
  const url = new URL(request.url!, 'http://robot');
  void json(request).then(body => robots[url.pathname]!(url, body as Body, response));
});
/**
 * Filled in before the tests run, but after the table below has been built, so a row can't use it.
 */
let base = '';
beforeAll(async () => {
  base = `http://127.0.0.1:${await listen(server)}`;
});
afterAll(() => void server.close());

const noRobot = { ok: false, error: 'what answers at this address is no chat robot' };
const message = '**Budget** is at 80 %';
// `/moved` points to `/slack`, which would accept the message, so `HTTP 307` shows that the
// redirect wasn't followed. The WeChatWork refusal ends in a blank that the expected error lacks.
// `Email` is sent to a path that works, so its refusal can come from the type alone.
test.each([
  { type: 'WeChatWork', path: '/wechat', message, answer: { ok: true } },
  { type: 'WeChatWork', path: '/wechat', message: '', answer: { ok: false, error: '40008: invalid message type' } },
  { type: 'DingTalk', path: '/dingtalk?access_token=t', message, secret: SECRET, answer: { ok: true } },
  {
    type: 'DingTalk',
    path: '/dingtalk?access_token=t',
    message,
    answer: { ok: false, error: '310000: sign not match' },
  },
  { type: 'LarkSuite', path: '/lark', message, secret: SECRET, answer: { ok: true } },
  {
    type: 'LarkSuite',
    path: '/lark',
    message,
    secret: 'wrong',
    answer: { ok: false, error: '19021: sign match fail' },
  },
  { type: 'Slack', path: '/slack', message, answer: { ok: true } },
  { type: 'Slack', path: '/slack', message: '', answer: { ok: false, error: 'no_text' } },
  { type: 'Slack', path: '/down', message, answer: { ok: false, error: 'HTTP 502' } },
  { type: 'Slack', path: '/moved', message, answer: { ok: false, error: 'HTTP 307' } },
  { type: 'Slack', path: '/login', message, answer: noRobot },
  { type: 'WeChatWork', path: '/login', message, answer: noRobot },
  { type: 'Email', path: '/slack', message, answer: { ok: false, error: 'unsupported channel type: Email' } },
])('$type at $path answers $answer', async ({ path, answer, ...params }) => {
  expect(await testWebhook({ ...params, title: 'Test', url: base + path })).toEqual(answer);
});

test('a channel without a secret or a title may say null', async () => {
  const shell = startFakeShell();
  registerNotificationIpc();
  // The declared type knows a missing secret but not null, so the cast is needed to send one.
  const nothing = { secret: null, title: null } as unknown as { secret?: string };
  const ask = (url: string | null) =>
    shell.ask(notification.testWebhook, { type: 'Slack', url: url as string, message, ...nothing });
  expect(await ask(`${base}/slack`)).toEqual({ ok: true });
  expect(await ask(null)).toEqual({ ok: false, error: 'missing webhook url' });
});

test('no address, and one that leads nowhere', async () => {
  expect(await testWebhook({ type: 'Slack', message })).toEqual({ ok: false, error: 'missing webhook url' });
  expect(await testWebhook({ type: 'Slack', message, url: 'nowhere' })).toMatchObject({ ok: false });
  // Listening and closing again yields a port where nothing answers.
  const gone = createServer();
  const port = await listen(gone);
  await new Promise(resolve => gone.close(resolve));
  // `localhost` can stand for an IPv4 and an IPv6 address, and Node may then bundle the failures
  // of both in one error; the reason has to be found there too.
  for (const host of ['127.0.0.1', 'localhost']) {
    const answer = await testWebhook({ type: 'Slack', message, url: `http://${host}:${port}` });
    expect(answer).toEqual({ ok: false, error: expect.stringContaining('ECONNREFUSED') });
  }
});

test('a robot that hangs is said not to answer', async () => {
  // Made before the spy is set, because afterwards `timeout` hands out the mocked value. It
  // shortens the wait from 30 seconds to 50 milliseconds.
  const soon = AbortSignal.timeout(50);
  const limit = vi.spyOn(AbortSignal, 'timeout').mockReturnValue(soon);
  const answer = await testWebhook({ type: 'Slack', message, url: `${base}/silent` });
  expect(answer).toEqual({ ok: false, error: 'the robot did not answer in time' });
  limit.mockRestore();
  // `/silent` never ends its response, so a connection that is left is cut here and can't hold up
  // the closing of the server.
  server.closeAllConnections();
});
