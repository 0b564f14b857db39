// A person signs in to a real engine's own page; here `browse` is his browser.
import { once } from 'node:events';
import { rmSync } from 'node:fs';
import { get, type IncomingMessage } from 'node:http';
import { urlToHttpOptions } from 'node:url';
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { api } from '#bridge/api.ts';
import { workspace as channels, type WorkspaceProxy } from '#bridge/workspace.ts';
import { resolveEngineBinaries } from '../engine/programs/engineBinaries.ts';
import { getFreePort } from '../engine/programs/ports.ts';
import { getPostgresCredentials } from '../engine/programs/postgresCredentials.ts';
import { PostgresManager } from '../engine/programs/postgresManager.ts';
import { QanManager } from '../engine/programs/qanManager.ts';
import { registerApiProxyIpc } from '../engine/registerApiProxyIpc.ts';
import { startFakeShell } from '../testing/fakeShell.ts';
import { startHttpServer } from '../testing/startHttpServer.ts';
import { startSocksProxy, startSshServer } from '../testing/startProxies.ts';
import { registerWorkspaceIpc } from '../workspace/registerWorkspaceIpc.ts';
import { saveToken } from './tokenStore.ts';

let shell: ReturnType<typeof startFakeShell>;
let postgres: PostgresManager;
let engine: QanManager;
let baseUrl: string;

beforeAll(async () => {
  vi.stubEnv('TESVO_DEMO_WORKSPACE', 'empty');
  shell = startFakeShell();
  registerApiProxyIpc();
  registerWorkspaceIpc();
  const binaries = await resolveEngineBinaries();
  postgres = new PostgresManager(binaries.postgres);
  await postgres.start(await getFreePort());
  engine = new QanManager(binaries.qan);
  const { user, password } = getPostgresCredentials();
  const port = await getFreePort();
  await engine.start({ port, pgAddr: `127.0.0.1:${postgres.getPort()}`, pgUser: user, pgPass: password });
  baseUrl = `http://127.0.0.1:${port}`;
});
afterAll(async () => {
  await engine.stop();
  await postgres.stop();
  rmSync(shell.userData, { recursive: true, force: true });
  vi.unstubAllEnvs();
});
afterEach(async () => {
  for (const { id } of await shell.ask(channels.list)) await shell.ask(channels.remove, id);
  shell.opened.length = 0;
});

const account = { username: 'ann', password: 'secret' };

async function addRemote(proxy?: WorkspaceProxy, consoleUrl = baseUrl): Promise<string> {
  const { id } = await shell.ask(channels.add, { name: 'Remote', baseUrl, consoleUrl, proxy }, account);
  await shell.ask(channels.setActive, id);
  return id;
}
/** Starts a sign-in and answers the address that the browser was sent to. */
async function begin(id: string) {
  const opened = shell.opened.length;
  const result = shell.ask(channels.webLogin, id);
  await expect.poll(() => shell.opened.length).toBe(opened + 1);
  return { result, address: new URL(shell.opened.at(-1)!) };
}
const browse = (address: string | URL, cookie = '', body?: URLSearchParams) =>
  fetch(address, { method: body ? 'POST' : 'GET', body, redirect: 'manual', headers: cookie ? { cookie } : {} });
const person = () => new URLSearchParams({ email: 'ann@example.com', password: 'a long password' });
const whoAmI = () => shell.ask(api.request, { method: 'GET', path: '/v1/qan/user', auth: true });

test('the user signs in on the engine’s page, and only its own answer counts', async () => {
  const id = await addRemote();
  expect(await shell.ask(channels.fetchMeta, id)).toEqual({ user: null, needsLogin: true });
  const { result, address } = await begin(id);
  expect(address.origin).toBe(baseUrl);
  const callback = (query: string) => `http://127.0.0.1:${address.searchParams.get('port')}/callback?${query}`;
  expect((await browse(callback('code=guess&state=guess'))).status).toBe(404);
  expect((await browse(callback(`state=${address.searchParams.get('state')}`))).status).toBe(404);
  const [toNowhere] = (await once(get({ ...urlToHttpOptions(new URL(callback(''))), path: '//' }), 'response')) as [
    IncomingMessage,
  ];
  expect(toNowhere.statusCode).toBe(404);

  const signedIn = await browse(address, '', person());
  const arrived = await browse(signedIn.headers.get('location')!);
  expect([arrived.status, await arrived.text()]).toEqual([
    200,
    expect.stringContaining('Connected. You can return to Tesvo.'),
  ]);
  expect(await result).toEqual({ ok: true });
  expect(await whoAmI()).toMatchObject({ data: { data: { user: { email: 'ann@example.com' } } } });
  expect(await shell.ask(channels.sessions)).toEqual([id]);
  await expect(browse(callback(''))).rejects.toThrow();

  // The session stays with the engine that gave it.
  await shell.ask(channels.update, id, { name: 'Renamed', baseUrl: `${baseUrl}/` });
  expect(await shell.ask(channels.sessions)).toEqual([id]);
  await shell.ask(channels.update, id, { baseUrl: 'http://127.0.0.1:9' });
  expect(await shell.ask(channels.sessions)).toEqual([]);

  saveToken({ accessToken: 'access', refreshToken: 'refresh' }, id);
  await shell.ask(channels.remoteLogout, id);
  expect(await shell.ask(channels.sessions)).toEqual([]);
});

test('a sign-in ends with a new one, a cancel, the workspace, a code that the engine refuses, or without a browser', async () => {
  const id = await addRemote();
  const first = await begin(id);
  const second = await begin(id);
  expect(await first.result).toEqual({ ok: false, canceled: true });
  await shell.ask(channels.cancelWebLogin, 'another');
  await shell.ask(channels.cancelWebLogin, id);
  expect(await second.result).toEqual({ ok: false, canceled: true });

  const third = await begin(id);
  const { searchParams } = third.address;
  const forged = `http://127.0.0.1:${searchParams.get('port')}/callback?code=forged&state=${searchParams.get('state')}`;
  expect((await browse(forged)).status).toBe(400);
  expect(await third.result).toEqual({ ok: false, error: 'QAN refused the login code' });

  const fourth = await begin(id);
  await shell.ask(channels.remove, id);
  expect(await fourth.result).toEqual({ ok: false, canceled: true });
  vi.spyOn(shell, 'openUrl').mockRejectedValueOnce(new Error('xdg-open ended with code 4'));
  expect(await shell.ask(channels.webLogin, await addRemote())).toEqual({
    ok: false,
    error: 'xdg-open ended with code 4',
  });
  const bad = await addRemote(undefined, 'file:///etc/passwd');
  expect(await shell.ask(channels.webLogin, bad)).toEqual({ ok: false, error: 'Invalid Corla console URL' });
});

test('behind a route the browser reaches the console through the host, with a ticket that counts once', async () => {
  const server = await startSshServer(account);
  const { username } = account;
  const id = await addRemote({ kind: 'ssh', host: '127.0.0.1', port: server.port, username, sshAuth: 'password' });
  const { result, address } = await begin(id);
  expect(address.origin).not.toBe(baseUrl);
  expect((await browse(`${address.origin}/desktop-login`)).status).toBe(403);
  expect((await browse(address.href.replace('127.0.0.1', 'localhost'))).status).toBe(400);

  const admitted = await browse(address);
  const cookie = admitted.headers.get('set-cookie')!.split(';')[0]!;
  expect([admitted.status, (await browse(address)).status]).toEqual([303, 403]);
  const page = new URL(admitted.headers.get('location')!, address);
  expect(page.searchParams.has('__tesvo_ticket')).toBe(false);
  expect(await (await browse(page, cookie)).text()).toContain('<form');
  // A lost route is built anew under the sign-in.
  server.drop();
  await expect.poll(async () => (await browse(page, cookie)).status).toBe(200);
  const signedIn = await browse(page, cookie, person());
  await browse(signedIn.headers.get('location')!);
  expect(await result).toEqual({ ok: true });
  expect(new Set(server.targets)).toEqual(new Set([new URL(baseUrl).host]));
  await expect(browse(page, cookie)).rejects.toThrow();
  await server.stop();
});

test('the bridge keeps the console’s cookies and addresses apart from the browser’s own', async () => {
  const socks = await startSocksProxy();
  const cookies = ['sid=1; Domain=console.test; Path=/; Secure; HttpOnly', 'secure=yes; SameSite=Lax'];
  const console = await startHttpServer(({ headers }) => ({
    status: 302,
    headers: { location: `http://${headers.host}/next?a=1#b`, 'set-cookie': cookies },
    body: '',
  }));
  const id = await addRemote({ kind: 'socks5', port: socks.port }, `${console.url}/qan/`);
  const { address } = await begin(id);
  expect(address.pathname).toBe('/qan/desktop-login');
  const pass = (await browse(address)).headers.get('set-cookie')!.split(';')[0]!;
  const answer = await browse(`${address.origin}/qan/desktop-login`, `${pass}; other=2`);
  expect(answer.headers.get('location')).toBe(`${address.origin}/next?a=1#b`);
  expect(answer.headers.getSetCookie()).toEqual(['sid=1; Path=/; HttpOnly', 'secure=yes; SameSite=Lax']);
  await browse(`${address.origin}/next`, `${pass}; other=2; sid=1`);
  expect(console.requests.map(({ path, headers }) => [path, headers.cookie])).toEqual([
    ['/qan/desktop-login', undefined],
    ['/next', 'sid=1'],
  ]);
  await shell.ask(channels.cancelWebLogin, id);
  await console.stop();
  await socks.stop();
});
