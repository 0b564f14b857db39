import { rmSync } from 'node:fs';
import { createServer } from 'node:http';
import type { Socket } from 'node:net';
import { setTimeout as delay } from 'node:timers/promises';
import { gzipSync } from 'node:zlib';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { api, type ApiRequest } from '#bridge/api.ts';
import { auth } from '#bridge/auth.ts';
import { workspace as channels } from '#bridge/workspace.ts';
import { registerAuthIpc } from '../auth/registerAuthIpc.ts';
import { getToken, saveToken } from '../auth/tokenStore.ts';
import { startFakeShell } from '../testing/fakeShell.ts';
import { listen } from '../testing/listen.ts';
import { startHttpServer, type Answering, type TestServer } from '../testing/startHttpServer.ts';
import { registerWorkspaceIpc } from '../workspace/registerWorkspaceIpc.ts';
import { setActiveWorkspaceId } from '../workspace/workspaceStore.ts';
import { isQanReadDownload, networkErrorResponse, proxyApiReadDownload } from './apiProxy.ts';
import { TooLargeError } from './fetchApi.ts';
import { localEngine } from './localEngine.ts';
import { registerApiProxyIpc } from './registerApiProxyIpc.ts';

// An engine whose sessions last until the test says otherwise, and whose refresh tokens count once.
let generation = 1;
let answer: Answering;
const engineAnswer: Answering = async request => {
  if (request.path === '/v1/qan/refresh-token') {
    const isCurrent =
      (JSON.parse(request.body) as { refreshToken: string }).refreshToken === `refresh-${generation - 1}`;
    if (!isCurrent) return { status: 401 };
    return { body: { code: 0, data: { accessToken: `access-${generation}`, refreshToken: `refresh-${generation}` } } };
  }
  if (request.headers.authorization !== `Bearer access-${generation}`) return { status: 401 };
  return { body: { code: 0, data: request.path } };
};

let shell: ReturnType<typeof startFakeShell>;
let engine: TestServer;
let id: string;

const read = (path: string, more: Partial<ApiRequest> = {}) =>
  shell.ask(api.request, { method: 'GET', path, auth: true, ...more });

beforeEach(async () => {
  shell = startFakeShell();
  registerApiProxyIpc();
  registerAuthIpc();
  registerWorkspaceIpc();
  generation = 1;
  answer = engineAnswer;
  engine = await startHttpServer(request => answer(request));
  ({ id } = await shell.ask(channels.add, { name: 'Remote', baseUrl: `${engine.url}//`, readOnly: false }));
  await shell.ask(channels.setActive, id);
  saveToken({ accessToken: 'access-1', refreshToken: 'refresh-1' }, id);
});
afterEach(async () => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  await engine.stop();
  rmSync(shell.userData, { recursive: true, force: true });
});

test('ten parallel reads with an expired session need one refresh, and all succeed', async () => {
  generation = 2;
  const answers = await Promise.all(Array.from({ length: 10 }, (_, index) => read(`/v1/qan/job/${index}`)));
  expect(answers.map(({ data }) => data)).toEqual(
    answers.map((_, index) => ({ code: 0, data: `/v1/qan/job/${index}` })),
  );
  expect(engine.requests.filter(({ path }) => path.endsWith('refresh-token'))).toHaveLength(1);
  expect(getToken(id)).toEqual({ accessToken: 'access-2', refreshToken: 'refresh-2' });
});

test('a session ends only when the engine refuses it, and the page hears of it once', async () => {
  // The engine is being restarted while the session is renewed.
  answer = ({ path }) => ({ status: path.endsWith('refresh-token') ? 503 : 401 });
  expect(await read('/v1/qan/user')).toMatchObject({
    status: 503,
    data: { error: { message: expect.stringContaining('503') } },
  });
  expect(getToken(id)).toBeDefined();

  // A gateway on the way wants to know the user.
  for (const body of ['<html>Sign in', { message: 'Unauthorized' }, { code: 401, message: 'Unauthorized' }]) {
    answer = () => ({ status: 401, body });
    expect(await read('/v1/qan/user')).toMatchObject({
      status: 503,
      data: { error: { message: expect.stringContaining('sign-in page or a proxy') } },
    });
    expect(await shell.ask(channels.fetchMeta, id)).toMatchObject({ user: null, error: expect.any(String) });
    expect(getToken(id)).toBeDefined();
  }

  answer = () => ({ status: 401 });
  expect(await Promise.all([read('/v1/qan/user'), read('/v1/qan/user')])).toMatchObject([
    { status: 401 },
    { status: 401 },
  ]);
  expect(getToken(id)).toBeUndefined();
  expect(shell.page.pushed(auth.onTokenCleared)).toEqual(['refused']);
});

test.each([2014, 2017])(
  'code %i ends the session, whatever the status; the same number elsewhere does not',
  async code => {
    answer = () => ({ body: { code: 0, data: [{ code }] } });
    await read('/v1/qan/user');
    expect(getToken(id)).toBeDefined();
    answer = () => ({ body: { code } });
    await read('/v1/qan/user', { auth: false });
    expect(getToken(id)).toBeDefined();
    expect(await read('/v1/qan/user')).toEqual({ status: 200, data: { code } });
    expect(getToken(id)).toBeUndefined();
  },
);

test('a switch of the workspace during a request leaves the other session alone', async () => {
  const other = await shell.ask(channels.add, { name: 'Other', baseUrl: 'http://127.0.0.1:1' });
  saveToken({ accessToken: 'other', refreshToken: 'other' }, other.id);
  generation = 2;
  const reading = read('/v1/qan/user');
  await shell.ask(channels.setActive, other.id);
  expect(await reading).toMatchObject({ status: 200 });
  expect(getToken(other.id)).toEqual({ accessToken: 'other', refreshToken: 'other' });
  expect(getToken(id)?.accessToken).toBe('access-2');
});

test('an engine that is gone is left alone for 15 seconds, or until its route changes', async () => {
  const { port } = engine;
  const message = 'Unable to connect to the remote workspace (check your network / proxy)';
  const unreachable = { status: 503, data: { error: { message } } };
  await engine.stop();
  expect(await read('/v1/qan/user')).toEqual(unreachable);
  engine = await startHttpServer(engineAnswer, { at: port });
  expect(await read('/v1/qan/user')).toEqual(unreachable);
  expect(engine.requests).toEqual([]);

  await shell.ask(channels.update, id, { proxy: { kind: 'none', port: 1 } });
  expect(await read('/v1/qan/user')).toMatchObject({ status: 200 });
  // The old route is still held back, until its time is over.
  await shell.ask(channels.update, id, { proxy: undefined });
  expect(await read('/v1/qan/user')).toEqual(unreachable);
  const later = performance.now() + 15_000;
  vi.spyOn(performance, 'now').mockReturnValue(later);
  expect(await read('/v1/qan/user')).toMatchObject({ status: 200 });
});

test('one lost connection to an engine of this machine holds nothing back', async () => {
  setActiveWorkspaceId('local');
  saveToken({ accessToken: 'access-1', refreshToken: 'refresh-1' }, 'local');
  vi.spyOn(localEngine, 'getStatus').mockReturnValue({ phase: 'running', message: '', qanPort: engine.port });
  const { port } = engine;
  await engine.stop();
  const message = 'The local engine does not answer';
  expect(await read('/v1/qan/user')).toEqual({ status: 503, data: { error: { message } } });
  engine = await startHttpServer(engineAnswer, { at: port });
  expect(await read('/v1/qan/user')).toMatchObject({ status: 200 });
});

test('a redirect carries nothing to another host, keeps a write whole on the same one, and ends no session', async () => {
  const stranger = await startHttpServer(() => ({}));
  const moved = await startHttpServer(engineAnswer);
  const write = () => read('/v1/qan/prov/account', { method: 'POST', mutation: true, body: { secretKey: 'k' } });
  // The same machine under another name.
  answer = ({ path }) => ({ status: 307, headers: { location: `http://localhost:${stranger.port}${path}` } });
  expect(await write()).toMatchObject({
    status: 503,
    data: { error: { message: expect.stringContaining(`leads to http://localhost:${stranger.port}`) } },
  });
  expect(stranger.requests).toEqual([]);

  answer = ({ path }) => ({ status: 301, headers: { location: moved.url + path } });
  expect(await write()).toMatchObject({ status: 200 });
  expect(moved.requests).toMatchObject([{ method: 'POST', body: '{"secretKey":"k"}' }]);
  expect(await shell.ask(channels.testConnection, engine.url, id)).toEqual({
    ok: false,
    error: expect.stringContaining(`leads to ${moved.url}`),
  });
  expect(getToken(id)).toBeDefined();
  await Promise.all([stranger.stop(), moved.stop()]);
});

test('a test reads no more than a megabyte, however small it travels', async () => {
  const body = gzipSync(Buffer.alloc(50 * 1024 ** 2, ' '));
  answer = () => ({ headers: { 'content-encoding': 'gzip' }, body });
  expect(await shell.ask(channels.testConnection, engine.url, id)).toEqual({
    ok: false,
    error: 'The answer is larger than 1 MB',
  });
});

test.each([
  { case: 'a write', method: 'DELETE', path: '/v1/qan/user' },
  { case: 'the making of a team', method: 'POST', path: '/v1/qan/rbac/teams' },
] as const)('a read on a connection that has died is sent once more, $case never', async ({ method, path }) => {
  const isReused = new WeakSet<Socket>();
  const seen: string[] = [];
  const server = createServer((request, response) => {
    seen.push(request.method!);
    if (isReused.has(request.socket)) return void request.socket.destroy();
    isReused.add(request.socket);
    return void response.setHeader('content-type', 'application/json').end('{"code":0}');
  });
  await shell.ask(channels.update, id, { baseUrl: `http://127.0.0.1:${await listen(server)}` });
  // The client takes a connection again a moment after its answer.
  const idle = () => delay(50);
  expect(await read('/v1/qan/user', { auth: false })).toMatchObject({ status: 200 });
  await idle();
  expect(await read('/v1/qan/user', { auth: false })).toMatchObject({ status: 200 });
  await idle();
  expect(await read(path, { auth: false, method })).toMatchObject({ status: 503 });
  expect(seen).toEqual(['GET', 'GET', 'GET', method]);
  // The engine is there: one lost write holds nothing back.
  expect(await read('/v1/qan/user', { auth: false })).toMatchObject({ status: 200 });
  server.closeAllConnections();
  server.close();
});

test('a read-only workspace takes queries and refuses writes without asking the engine', async () => {
  await shell.ask(channels.update, id, { readOnly: undefined });
  const refused = {
    status: 423,
    data: { code: 'REMOTE_READONLY', error: { message: 'remote workspace is read-only' } },
  };
  expect(await read('/v1/qan/domain', { method: 'PUT' })).toEqual(refused);
  expect(await read('/v1/qan/domain', { method: 'POST', mutation: true })).toEqual(refused);
  expect(engine.requests).toEqual([]);
  expect(await read('/v1/qan/prov/bills', { method: 'POST', body: {} })).toMatchObject({ status: 200 });
});

test('a read can be cancelled on the wire by its page, a write never', async () => {
  let release = () => {};
  answer = () => new Promise(resolve => (release = () => resolve({})));
  const reading = read('/v1/qan/slow', { requestId: 'one' });
  await expect.poll(() => engine.requests).toHaveLength(1);
  shell.tell(api.cancel, 'another');
  shell.tell(api.cancel, 'one');
  expect(await reading).toEqual({ status: 499, data: { error: { message: 'Request cancelled' } } });

  const writing = read('/v1/qan/slow', { method: 'DELETE', requestId: 'two' });
  await expect.poll(() => engine.requests).toHaveLength(2);
  shell.tell(api.cancel, 'two');
  release();
  expect(await writing).toMatchObject({ status: 200 });
});

test.each([
  '/v1/../admin',
  '/v1/qan/%2e%2e/%2E%2e/admin',
  '//127.0.0.1:1/v1/',
  '@127.0.0.1:1/v1/qan/user',
  'http://127.0.0.1:1/v1/qan/user',
])('%s is no engine path', async path => {
  expect(await read(path)).toEqual({ status: 400, data: { error: { message: `Not an engine path: ${path}` } } });
  expect(engine.requests).toEqual([]);
});

test.each([
  { from: 'a sign-in page', foreign: { body: '<!DOCTYPE html><form>', headers: { 'content-type': 'text/html' } } },
  { from: 'a large page that is called JSON', foreign: { body: `<html>${'<p>'.repeat(100_000)}` } },
  { from: 'another service', foreign: { body: [] } },
  { from: 'a gateway', foreign: { body: { status: 'ok' } } },
  { from: 'a gateway with codes of its own', foreign: { body: { code: 'OK', data: {} } } },
  { from: 'a talkative gateway', foreign: { body: { routes: ['a'.repeat(100_000)] } } },
])('an answer from $from in the engine’s place is a failure, whatever its status', async ({ foreign }) => {
  answer = () => foreign;
  const failure = { status: 503, data: { error: { message: expect.stringContaining('sign-in page or a proxy') } } };
  expect(await read('/v1/qan/user')).toEqual(failure);
  expect(await read('/v1/qan/prov/account/1', { method: 'DELETE' })).toEqual(failure);
});

test('the engine’s answers reach the page as they are', async () => {
  // Large ones travel unread.
  const large = { code: 0, data: 'ü'.repeat(100_000) };
  answer = () => ({ status: 202, body: large });
  expect(await read('/v1/qan/user')).toEqual({ status: 202, data: large });
  answer = () => ({ body: { data: [] } });
  expect(await read('/v1/qan/user')).toEqual({ status: 200, data: { data: [] } });
  // Only a write may have nothing to tell.
  answer = () => ({ status: 204, body: '' });
  expect(await read('/v1/qan/user')).toMatchObject({ status: 503 });
  expect(await read('/v1/qan/prov/account/1', { method: 'DELETE' })).toEqual({ status: 204, data: {} });
  await shell.ask(channels.setActive, '');
  expect(await read('/v1/qan/user')).toEqual({ status: 503, data: { error: { message: 'Select a workspace' } } });
});

test('files are fetched from their own routes alone, with a renewed session', async () => {
  expect(isQanReadDownload('GET', '/v1/qan/prov/account/a/bill/excel?month=2026-01')).toBe(true);
  expect(isQanReadDownload('POST', '/v1/qan/prov/account/a/bill/excel')).toBe(false);
  expect(isQanReadDownload('GET', '/v1/qan/domain/a/b/download')).toBe(false);
  await expect(proxyApiReadDownload('GET', '/v1/qan/user', '', {})).rejects.toThrow('Unsupported read download route');

  const path = '/v1/qan/shared/bill/excel';
  generation = 2;
  const file = await proxyApiReadDownload('POST', path, '{}', { 'X-Rbac-Access-ID': '7' });
  expect({ ...file, body: file.body.toString() }).toMatchObject({
    status: 200,
    body: JSON.stringify({ code: 0, data: path }),
  });
  expect(engine.requests.at(-1)?.headers['x-rbac-access-id']).toBe('7');
  answer = () => ({ status: 401 });
  expect((await proxyApiReadDownload('POST', path, '', {})).body.toString()).toBe(
    '{"error":{"message":"Session expired"}}',
  );
});

test.each([
  [new TooLargeError('The answer is larger than 256 MB'), 'larger than 256 MB'],
  [Object.assign(new Error('x'), { code: 'UND_ERR_CONNECT_TIMEOUT' }), 'Timed out'],
  [new Error('tunnel connect timeout'), 'Timed out'],
  [Object.assign(new Error('x'), { code: 'ECONNRESET' }), 'Unable to connect'],
  [Object.assign(new Error('x'), { code: 2 }), 'Unable to connect'],
])('%o reads "…%s…"', (error, text) => {
  expect(networkErrorResponse(error).data).toMatchObject({ error: { message: expect.stringContaining(text) } });
});
