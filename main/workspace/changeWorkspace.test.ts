/*
 * Checks which secrets, sessions and files a workspace keeps when its route or engine address
 * changes. Before each test a workspace is added whose route runs through an SSH server with a
 * stored password, and a session is saved for it. A second proxy accepts the same account, so a
 * password that reached it would show as a successful login. The tests act through the workspace
 * channels and judge by their answers, by what the proxy recorded and by the folders left on disk.
 */
import { existsSync, mkdirSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { workspace as channels, type WorkspaceProxy } from '#bridge/workspace.ts';
import { saveToken } from '../auth/tokenStore.ts';
import { startFakeShell } from '../testing/fakeShell.ts';
import { startHttpServer, type TestServer } from '../testing/startHttpServer.ts';
import { startConnectProxy, startSshServer, type TestProxy } from '../testing/startProxies.ts';
import { registerWorkspaceIpc } from './registerWorkspaceIpc.ts';

const account = { username: 'ann', password: 'hunter22' };

let shell: ReturnType<typeof startFakeShell>;
let engine: TestServer;
let bastion: TestProxy;
/** It would take the bastion's password. */
let stranger: TestProxy;
let id: string;
let ssh: WorkspaceProxy;
let http: WorkspaceProxy;

beforeEach(async () => {
  shell = startFakeShell();
  registerWorkspaceIpc();
  engine = await startHttpServer(({ path }) =>
    path === '/desktop-login'
      ? { headers: { 'content-type': 'text/html' }, body: '<p>' }
      : { body: { code: 0, data: { isEnterprise: true } } },
  );
  bastion = await startSshServer(account);
  stranger = await startConnectProxy(account);
  const place = { host: '127.0.0.1', username: account.username, sshAuth: 'password' } as const;
  ssh = { ...place, kind: 'ssh', port: bastion.port };
  http = { ...place, kind: 'http', port: stranger.port };
  // The route logs in by password, so the key content sent along must not be stored; the first
  // test checks that.
  const typed = { password: account.password, keyContent: 'typed before the password was chosen' };
  ({ id } = await shell.ask(channels.add, { name: 'R', baseUrl: engine.url, proxy: ssh }, typed));
  // Writes the session directly, so no login has to run first.
  saveToken({ accessToken: 'a', refreshToken: 'r' }, id);
});
afterEach(async () => {
  await shell.ask(channels.remove, id);
  await Promise.all([engine.stop(), bastion.stop(), stranger.stop()]);
  rmSync(shell.userData, { recursive: true, force: true });
});

/**
 * Passes no secrets but the workspace's id, so a login can succeed only with the stored password.
 */
const tryOut = (proxy: WorkspaceProxy) => shell.ask(channels.testDraftConnection, engine.url, proxy, {}, id);
/** Whether the workspace still has its route's password and its session. */
const holds = async () => [
  (await shell.ask(channels.proxyFlags, id)).hasPassword,
  (await shell.ask(channels.sessions)).includes(id),
];

test('only the secrets with which a route logs in are stored', async () => {
  const flags = { hasPassword: true, hasPassphrase: false, hasKeyContent: false };
  expect(await shell.ask(channels.proxyFlags, id)).toEqual(flags);
  // An agent login needs no password, so the stored one goes although the update doesn't mention
  // it.
  await shell.ask(channels.update, id, { proxy: { ...ssh, sshAuth: 'agent' } }, {});
  expect(await shell.ask(channels.proxyFlags, id)).toEqual({ ...flags, hasPassword: false });
});

test('a test sends a stored password only to the server that it was typed for', async () => {
  expect(await tryOut(ssh)).toMatchObject({ ok: true });
  expect(await tryOut(http)).toMatchObject({ ok: false });
  // A refusal proves that the attempt reached the proxy and failed at the login; the empty list
  // shows that no connection was passed on.
  expect([stranger.refusals > 0, stranger.targets]).toEqual([true, []]);
});

test('another route takes neither the password nor the session along, the same one keeps both', async () => {
  // Spaces around the host and a changed TLS setting still count as the same route.
  const host = ` ${ssh.host} `;
  await shell.ask(channels.update, id, { name: 'Renamed', proxy: { ...ssh, host, insecureTLS: true } }, {});
  expect(await holds()).toEqual([true, true]);
  // Kind and port differ now, so the password typed for the SSH server and the session must both
  // go.
  await shell.ask(channels.update, id, { proxy: http }, {});
  expect(await holds()).toEqual([false, false]);
  // The password now belongs to the HTTP route, which accepts this account, so the route's own
  // test succeeds.
  await shell.ask(channels.update, id, {}, { password: account.password });
  expect(await shell.ask(channels.testProxy, id)).toEqual({ ok: true });
  await shell.ask(channels.update, id, {}, { password: '' });
  expect((await holds())[0]).toBe(false);
});

test('cost briefs stay with the engine that they were read from', async () => {
  const briefs = join(shell.userData, 'reports', id);
  mkdirSync(join(briefs, 'acc-1'), { recursive: true });
  await shell.ask(channels.update, id, { name: 'Renamed' });
  expect(existsSync(briefs)).toBe(true);
  await shell.ask(channels.update, id, { baseUrl: 'https://production.test' });
  // The folder may disappear only after the update has answered, hence the waiting.
  await vi.waitFor(() => expect(existsSync(briefs)).toBe(false));
});
