// Every route against real peers.
import { once } from 'node:events';
import { rmSync } from 'node:fs';
import { connect, createServer, type Socket } from 'node:net';
import ssh2 from 'ssh2';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { api } from '#bridge/api.ts';
import { workspace as channels, type WorkspaceProxy } from '#bridge/workspace.ts';
import { startFakeShell } from '../../testing/fakeShell.ts';
import { listen } from '../../testing/listen.ts';
import { selfSigned } from '../../testing/selfSigned.ts';
import { startHttpServer, type TestServer } from '../../testing/startHttpServer.ts';
import {
  newHostKey,
  PROXY_ADDRESS,
  startConnectProxy,
  startSocksProxy,
  startSshServer,
  type TestProxy,
} from '../../testing/startProxies.ts';
import { registerWorkspaceIpc } from '../../workspace/registerWorkspaceIpc.ts';
import { registerApiProxyIpc } from '../registerApiProxyIpc.ts';
import { getDispatcher } from './dispatchers.ts';
import { createRawTcpTransport, testRawTcpConnection } from './rawTcpTransport.ts';
import { ReconnectingTcp, redialDelay } from './reconnectingTcp.ts';
import { httpConnectSocket } from './sockets.ts';
import { startDbTunnel } from './startDbTunnel.ts';

const account = { username: 'ann', password: 'p:ß w' };
const secrets = { password: account.password };

let shell: ReturnType<typeof startFakeShell>;
const running: { stop(): Promise<unknown> }[] = [];
const keep = async <T extends { stop(): Promise<unknown> }>(starting: Promise<T>): Promise<T> => {
  const started = await starting;
  running.push(started);
  return started;
};

const siteInfo = () => ({ body: { code: 0, data: { isEnterprise: true } } });
const page = { status: 200, headers: { 'content-type': 'text/html' }, body: '<p>' };
const startEngine = (isSecure = false): Promise<TestServer> =>
  keep(
    startHttpServer(({ path }) => (path === '/desktop-login' ? page : siteInfo()), {
      tls: isSecure ? selfSigned : undefined,
    }),
  );
const read = () => shell.ask(api.request, { method: 'GET', path: '/v1/qan/site-info' });

beforeEach(() => {
  shell = startFakeShell();
  registerApiProxyIpc();
  registerWorkspaceIpc();
});
afterEach(async () => {
  for (const { id } of await shell.ask(channels.list)) await shell.ask(channels.remove, id);
  await Promise.all(running.splice(0).map(peer => peer.stop()));
  rmSync(shell.userData, { recursive: true, force: true });
});

const startProxy: Record<'http' | 'socks5' | 'ssh', () => Promise<TestProxy>> = {
  http: () => startConnectProxy(account),
  socks5: () => startSocksProxy(account),
  ssh: () => startSshServer(account),
};

test.each(['http', 'socks5', 'ssh'] as const)(
  '%s: the engine sees the proxy, which resolves the name; certificates count unless the route says otherwise',
  async kind => {
    const proxy = await keep(startProxy[kind]());
    const engine = await startEngine(true);
    const route: WorkspaceProxy = {
      kind,
      host: '127.0.0.1',
      port: proxy.port,
      username: account.username,
      sshAuth: 'password',
      insecureTLS: true,
    };
    const baseUrl = `https://engine.test:${engine.port}`;
    const tested = await shell.ask(channels.testDraftConnection, baseUrl, route, secrets);
    expect(tested).toMatchObject({ ok: true });
    expect(
      await shell.ask(channels.testDraftConnection, baseUrl, { ...route, insecureTLS: false }, secrets),
    ).toMatchObject({
      ok: false,
      error: expect.stringContaining('self-signed'),
    });
    expect(await shell.ask(channels.testDraftConnection, baseUrl, route, { password: 'wrong' })).toMatchObject({
      ok: false,
    });

    const { id } = await shell.ask(channels.add, { name: 'R', baseUrl, proxy: route }, secrets);
    await shell.ask(channels.setActive, id);
    expect(await Promise.all([read(), read(), read()])).toMatchObject([
      { status: 200 },
      { status: 200 },
      { status: 200 },
    ]);
    expect(new Set(engine.requests.map(({ from }) => from))).toEqual(new Set([PROXY_ADDRESS]));
    expect(new Set(proxy.targets)).toEqual(new Set([`engine.test:${engine.port}`]));
  },
);

test.each(['qan.example.com', 'localhost:8080'])('the address "%s" lacks its beginning', async address => {
  const answer = await shell.ask(channels.testDraftConnection, address, { kind: 'none' });
  expect(answer).toEqual({ ok: false, error: expect.stringContaining('begins with https://') });
});

test.each(['http', 'socks5', 'ssh'] as const)(
  '%s: a refused login is sent once, and again only when the user asks',
  async kind => {
    vi.spyOn(console, 'warn').mockImplementation(() => {});
    const proxy = await keep(startProxy[kind]());
    const engine = await startEngine();
    const route: WorkspaceProxy = { kind, host: '127.0.0.1', port: proxy.port, username: 'ann', sshAuth: 'password' };
    const { id } = await shell.ask(
      channels.add,
      { name: 'R', baseUrl: engine.url, proxy: route },
      { password: 'wrong' },
    );
    await shell.ask(channels.setActive, id);
    const refused = { status: 503, data: { error: { message: expect.stringContaining('refused the login') } } };
    expect(await Promise.all([read(), read(), read()])).toEqual([refused, refused, refused]);
    expect(await read()).toEqual(refused);
    expect(proxy.refusals).toBe(1);
    await shell.ask(channels.setActive, id);
    expect(await read()).toEqual(refused);
    expect(proxy.refusals).toBe(2);
    await shell.ask(channels.setProxySecrets, id, secrets);
    expect(await read()).toMatchObject({ status: 200 });
    vi.restoreAllMocks();
  },
);

test('SSH: a password asked for by keyboard-interactive is answered', async () => {
  const { port } = await keep(startSshServer(account, 0, newHostKey(), 'keyboard-interactive'));
  const engine = await startEngine();
  const proxy: WorkspaceProxy = { kind: 'ssh', host: ' 127.0.0.1 ', port, username: 'ann ', sshAuth: 'password' };
  expect(await shell.ask(channels.testDraftConnection, engine.url, proxy, secrets)).toEqual({
    ok: true,
    fingerprint: expect.any(String),
  });
});

test('a route that is switched off still says whether certificates count', async () => {
  const engine = await startEngine(true);
  const proxy: WorkspaceProxy = { kind: 'http', enabled: false, host: '127.0.0.1', port: 1, insecureTLS: true };
  expect(await shell.ask(channels.testDraftConnection, engine.url, proxy)).toEqual({ ok: true });
  expect(await shell.ask(channels.testConnection, engine.url)).toMatchObject({ ok: false });
});

test('SSH: the first login pins the host key, a lost session is replaced, another key is refused', async () => {
  const hostKey = newHostKey();
  const server = await startSshServer(account, 0, hostKey);
  const engine = await startEngine();
  const proxy: WorkspaceProxy = {
    kind: 'ssh',
    host: '127.0.0.1',
    port: server.port,
    username: 'ann',
    sshAuth: 'password',
  };
  const { id } = await shell.ask(channels.add, { name: 'R', baseUrl: engine.url, proxy }, secrets);
  await shell.ask(channels.setActive, id);
  expect(await Promise.all([read(), read()])).toMatchObject([{ status: 200 }, { status: 200 }]);
  await read();
  expect(server.logins).toBe(1);
  const [stored] = (await shell.ask(channels.list)).slice(-1);
  expect(stored!.proxy).toEqual({ ...proxy, hostFingerprint: expect.stringMatching(/^[\da-f]{64}$/) });

  server.drop();
  await expect.poll(read).toMatchObject({ status: 200 });
  const started = performance.now();
  expect(await read()).toMatchObject({ status: 200 });
  expect(performance.now() - started).toBeLessThan(5000);
  expect(server.logins).toBe(2);

  // Somebody else answers at that address.
  await server.stop();
  const impostor = await keep(startSshServer(account, server.port));
  const error = expect.stringContaining('shows another host key than before');
  expect(await shell.ask(channels.testProxy, id)).toMatchObject({ ok: false, error });
  // Also work that began before the key was pinned.
  await expect(getDispatcher({ ...stored!, proxy })).rejects.toThrow();
  expect(impostor.logins).toBe(0);
});

test('SSH: a key that can’t be used and a port without SSH are told in the user’s words', async () => {
  const keyContent = ssh2.utils.generateKeyPairSync('ed25519', {
    passphrase: 'words',
    cipher: 'aes256-ctr',
    rounds: 4,
  }).private;
  const silent = createServer(socket => void socket.end());
  const port = await listen(silent);
  const proxy: WorkspaceProxy = { kind: 'ssh', host: '127.0.0.1', port, username: 'ann', sshAuth: 'key' };
  const test = (given: object) => shell.ask(channels.testDraftConnection, 'http://127.0.0.1:1', proxy, given);
  expect(await test({ keyContent })).toEqual({ ok: false, error: expect.stringContaining('Enter its passphrase') });
  expect(await test({ keyContent, passphrase: 'x' })).toEqual({
    ok: false,
    error: expect.stringContaining("doesn't fit"),
  });
  const noServer = { ok: false, error: expect.stringContaining('No SSH server answers') };
  expect(await test({ keyContent, passphrase: 'words' })).toEqual(noServer);
  silent.close();
});

test('a database tunnel carries connections over SSH and logs in again when the session is lost', async () => {
  const server = await keep(startSshServer(account));
  const database = createServer((socket: Socket) => socket.pipe(socket));
  const port = await listen(database);
  running.push({ stop: () => new Promise(resolve => database.close(resolve)) });
  const proxy: WorkspaceProxy = {
    kind: 'ssh',
    host: '127.0.0.1',
    port: server.port,
    username: 'ann',
    sshAuth: 'password',
  };

  const tunnel = await startDbTunnel({ host: 'engine.test', port }, proxy, secrets);
  const echo = async (text: string) => {
    const socket = connect(tunnel.port, '127.0.0.1').setEncoding('utf8');
    socket.write(text);
    const [answer] = (await once(socket, 'data')) as [string];
    return { answer, socket };
  };
  const first = await echo('one');
  expect(first.answer).toBe('one');
  const cut = once(first.socket, 'close');
  server.drop();
  await cut;
  const second = await echo('two');
  expect([second.answer, server.logins]).toEqual(['two', 2]);
  const closed = once(second.socket, 'close');
  await tunnel.close();
  await closed;
  expect(tunnel.fingerprint).toMatch(/^[\da-f]{64}$/);

  server.refusesChannels = true;
  expect(await testRawTcpConnection(proxy, secrets, '127.0.0.1', port)).toMatchObject({ ok: false });
  // Refused for good: no second login for the same connection.
  expect(server.logins).toBe(3);
  const transport = createRawTcpTransport(proxy, secrets);
  transport.close();
  await expect(transport.connect('127.0.0.1', port)).rejects.toThrow('database tunnel closed');
});

test('logins that fail are spaced out, up to ten seconds', async () => {
  expect([1, 2, 3, 4, 5, 6, 20].map(redialDelay)).toEqual([500, 1000, 2000, 4000, 8000, 10_000, 10_000]);
  vi.useFakeTimers({ toFake: ['Date'] });
  let dials = 0;
  const tcp = new ReconnectingTcp(() => {
    dials++;
    return Promise.reject(new Error('refused'));
  });
  await expect(tcp.connect('db', 1)).rejects.toThrow('refused');
  const [one, two] = [tcp.connect('db', 1), tcp.connect('db', 1)];
  tcp.close();
  await expect(one).rejects.toThrow('database tunnel closed');
  await expect(two).rejects.toThrow('database tunnel closed');
  expect(dials).toBe(1);
  vi.useRealTimers();
});

test('an HTTP proxy is asked for IPv6 hosts in brackets, and its refusal is told', async () => {
  const proxy = await keep(startConnectProxy());
  const open = httpConnectSocket({ kind: 'http', host: '127.0.0.1', port: proxy.port, username: 'ann' }, {});
  await open('::1', 9).catch(() => {});
  await open('[::1]', 9).catch(() => {});
  expect(proxy.targets).toEqual(['[::1]:9', '[::1]:9']);
  const strict = await keep(startConnectProxy(account));
  const refused = httpConnectSocket({ kind: 'http', host: '127.0.0.1', port: strict.port }, {})('127.0.0.1', 9);
  await expect(refused).rejects.toThrow('The proxy refused the login (HTTP 407)');
});
