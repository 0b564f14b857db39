// A team's database is a real PostgreSQL server, its members' engines are real processes.
import { once } from 'node:events';
import { chownSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { createServer, type Socket } from 'node:net';
import { join } from 'node:path';
import pg from 'pg';
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { api } from '#bridge/api.ts';
import { localEngine } from '#bridge/localEngine.ts';
import { workspace as channels, type SharedDbConnection, type WorkspaceProxy } from '#bridge/workspace.ts';
import { startFakeShell } from '../testing/fakeShell.ts';
import { listen } from '../testing/listen.ts';
import { processesWith } from '../testing/processesWith.ts';
import { selfSigned } from '../testing/selfSigned.ts';
import { startSocksProxy } from '../testing/startProxies.ts';
import { registerWorkspaceIpc } from '../workspace/registerWorkspaceIpc.ts';
import { resolveEngineBinaries } from './programs/engineBinaries.ts';
import { getFreePort } from './programs/ports.ts';
import { getEngineDataDir, getPostgresCredentials } from './programs/postgresCredentials.ts';
import { PostgresManager } from './programs/postgresManager.ts';
import { registerApiProxyIpc } from './registerApiProxyIpc.ts';
import { registerLocalEngineIpc } from './registerLocalEngineIpc.ts';
import { getSharedPort, onSharedIdentityChanged, RETRY_DELAYS_MS, stopAllShared } from './sharedEngines.ts';
import { deriveSharedPassword } from './sharedEngineSettings.ts';

/**
 * One shell and one database server serve all tests here. The databases stay between tests too:
 * the password test later moves to `finance`, which the first test has created, so it can't run
 * alone.
 */
let shell: ReturnType<typeof startFakeShell>;
let server: PostgresManager;
let database: SharedDbConnection;

beforeAll(async () => {
  shell = startFakeShell();
  registerLocalEngineIpc();
  registerApiProxyIpc();
  registerWorkspaceIpc();
  server = new PostgresManager((await resolveEngineBinaries()).postgres);
  await server.start(await getFreePort());
  database = { host: '127.0.0.1', port: server.getPort(), database: 'postgres', ...getPostgresCredentials() };
  // One database takes no connection without TLS. The proxy comes from another loopback address.
  const inCluster = (file: string) => join(getEngineDataDir(), file);
  // The new files get the owner of one that the server already has, because the server may run as
  // another user than the tests. PostgreSQL also refuses a private key that others can read, hence
  // the mode 0600 below.
  const { uid, gid } = statSync(inCluster('PG_VERSION'));
  // In pg_hba.conf the first matching line decides. An unencrypted connection to the database
  // `secure` is therefore rejected, while everything else from loopback reaches the password
  // check.
  for (const [file, content] of [
    ['server.crt', selfSigned.cert],
    ['server.key', selfSigned.key],
    ['pg_hba.conf', 'hostnossl secure all all reject\nhost all all 127.0.0.0/8 scram-sha-256\n'],
  ] as const) {
    writeFileSync(inCluster(file), content, { mode: 0o600 });
    chownSync(inCluster(file), uid, gid);
  }
  // ALTER SYSTEM can't run inside a transaction, and two statements sent as one query would share
  // one. So the reload is a call of its own; it applies the setting and the new files without a
  // restart.
  await administer('ALTER SYSTEM SET ssl = on');
  await administer('SELECT pg_reload_conf()');
});
afterAll(async () => {
  // The engines go first, while their database is still there.
  await stopAllShared();
  await server.stop();
  rmSync(shell.userData, { recursive: true, force: true });
});
beforeEach(() => {
  vi.stubEnv('TESVO_DEMO_WORKSPACE', 'empty');
  vi.stubEnv('TESVO_USER_EMAIL', 'Ann@example.com');
});
afterEach(async () => {
  // Workspaces are removed after each test, but the databases behind them remain.
  for (const { id } of await shell.ask(channels.list)) await shell.ask(channels.remove, id);
  vi.unstubAllEnvs();
});

async function administer(sql: string): Promise<void> {
  // Connects with the details in `database`, so it works only once beforeAll has set them. The
  // client is closed even when the statement fails.
  const admin = new pg.Client(database);
  await admin.connect();
  await admin.query(sql).finally(() => admin.end());
}

async function addTeam(
  name: string,
  change: Partial<SharedDbConnection> = {},
  proxy?: WorkspaceProxy,
): Promise<string> {
  // Each team has a database of its own.
  await administer(`CREATE DATABASE ${name}`);
  // `change` comes last, so a test can store a wrong port or password although the database itself
  // was created over the working connection.
  const added = await shell.ask(channels.addShared, { name, conn: { ...database, database: name, ...change }, proxy });
  return added.workspace!.id;
}
/**
 * Activating begins the connection. The wait then ends with the final status, be it `ready` or
 * `error`, so callers compare the result instead of catching a failure.
 */
async function enter(id: string) {
  expect(await shell.ask(channels.setActive, id)).toBe(true);
  return shell.ask(channels.sharedWaitReady, id);
}
/**
 * Condenses the pushed statuses of one workspace into short words. The stage wins over the phase,
 * and the attempt is added if there is one: stage `initializing` with attempt 1 gives
 * `initializing 1`, phase `ready` alone gives `ready`.
 */
const steps = (id: string) =>
  shell.page
    .pushed(channels.onSharedStatus)
    .filter(status => status.id === id)
    .map(({ phase, stage, attempt }) => [stage ?? phase, attempt].filter(Boolean).join(' '));
const readUser = () => shell.ask(api.request, { method: 'GET', path: '/v1/qan/user', auth: true });

test('two members work on one database, each with an engine and an account of their own', async () => {
  const id = await addTeam('finance');
  expect(await enter(id)).toEqual({ id, phase: 'ready' });
  // These stages are expected twice: with an attempt number for the first start, and without one
  // for the restart that follows the sign-in.
  const start = ['initializing', 'waiting-lock', 'initializing'];
  // The first sign-in creates the account, and the engine starts again for its owner.
  expect(steps(id)).toEqual([
    'connecting 1',
    ...start.map(step => `${step} 1`),
    'api-ready 1',
    'signing-in',
    ...start,
    'api-ready',
    'ready',
  ]);
  expect(await readUser()).toMatchObject({ data: { data: { user: { email: 'Ann@example.com' } } } });

  // The same engine replaces a session that has ended, also for a page that waits for it meanwhile.
  const port = getSharedPort(id);
  // Only the session ends here. The unchanged port below shows that the engine wasn't restarted,
  // and the last two steps show a new sign-in.
  await shell.ask(channels.remoteLogout, id);
  expect(await shell.ask(channels.sharedWaitReady, id)).toEqual({ id, phase: 'ready' });
  expect([getSharedPort(id), steps(id).slice(-2)]).toEqual([port, ['signing-in', 'ready']]);

  // The desktop's user changes: the engine follows.
  vi.stubEnv('TESVO_USER_EMAIL', 'bob@example.com');
  // The new address in the environment has no effect by itself; this call makes the engines take
  // notice.
  await onSharedIdentityChanged();
  expect(await shell.ask(channels.sharedWaitReady, id)).toEqual({ id, phase: 'ready' });
  expect(await readUser()).toMatchObject({ data: { data: { user: { email: 'bob@example.com' } } } });

  const second = await shell.ask(channels.addShared, { name: 'Again', conn: { ...database, database: 'finance' } });
  expect(await enter(second.workspace!.id)).toMatchObject({ phase: 'ready' });
  // Entering the second workspace makes the first one's engine stop, but that may finish later
  // than the entry, hence the polling.
  await expect.poll(() => getSharedPort(id)).toBeNull();
});

test('a sign-in password that the engine refuses is asked for and then kept', async () => {
  const id = await addTeam('operations');
  await shell.ask(channels.setActive, id);
  // The database is new, so the first sign-in creates the account with this password. `enter`
  // isn't used above, because it would wait until the account existed with the derived one.
  await shell.ask(channels.sharedRetry, id, 'my own password');
  expect(await shell.ask(channels.sharedWaitReady, id)).toMatchObject({ phase: 'ready' });
  await shell.ask(channels.remove, id);

  const again = (await shell.ask(channels.addShared, { name: 'x', conn: { ...database, database: 'operations' } }))
    .workspace!.id;
  // The password that was typed went with the removed workspace. This one tries the derived
  // password, which the existing account doesn't accept.
  expect(await enter(again)).toEqual({ id: again, phase: 'error', error: 'passwordChanged' });
  await shell.ask(channels.sharedRetry, again, 'my own password');
  expect(await shell.ask(channels.sharedWaitReady, again)).toMatchObject({ phase: 'ready' });

  // In another team's database the account has the usual one.
  expect(await shell.ask(channels.updateShared, again, { conn: { ...database, database: 'finance' } })).toEqual({});
  expect(await shell.ask(channels.sharedWaitReady, again)).toMatchObject({ phase: 'ready' });

  // An engine that dies is reported; retrying starts it again.
  process.kill(processesWith(`RK_GIN_0_PORT=${getSharedPort(again)}`)[0]!, 'SIGKILL');
  // The retry has to wait for this report. Sent earlier, it could meet an engine whose end hasn't
  // been noticed yet.
  await shell.page.waitForPush(
    channels.onSharedStatus,
    status => status.id === again && /unexpectedly/.test(status.error ?? ''),
  );
  await shell.ask(channels.sharedRetry, again);
  expect(await shell.ask(channels.sharedWaitReady, again)).toMatchObject({ phase: 'ready' });

  await shell.ask(channels.sharedCancel, again);
  // Calling off the start also leaves the workspace, so none is active.
  expect(await shell.ask(channels.getActive)).toBe('');
  // Entered and left once more while the engine still stops, it doesn't start again.
  await shell.ask(channels.setActive, again);
  await shell.ask(channels.sharedCancel, again);
  // Waits until the stopping is over, so that a start still queued behind it would show in the
  // status below.
  await stopAllShared();
  expect(await shell.ask(channels.sharedStatus, again)).toEqual({ id: again, phase: 'idle' });
});

test('a database that is down is tried four times, a refused password once', async () => {
  // The real delays are checked first, since the next line replaces them. It does so within the
  // same array, which the engine code reads, and the short ones stay for the tests that follow.
  // Three delays make four attempts.
  expect(RETRY_DELAYS_MS).toEqual([5000, 15_000, 30_000]);
  RETRY_DELAYS_MS.splice(0, 3, 10, 20, 30);
  const port = await getFreePort();
  // Nothing listens on this free port, so each attempt is refused at once.
  const down = await addTeam('down', { port });
  const error = `Can't reach the database at 127.0.0.1:${port} (ECONNREFUSED)`;
  expect(await enter(down)).toEqual({ id: down, phase: 'error', error });
  expect(steps(down)).toEqual(['connecting 1', 'connecting 2', 'connecting 3', 'connecting 4', 'error']);
  // Splitting yields one piece more than there are matches: five pieces for the four attempts.
  expect((await shell.ask(localEngine.getStartupLogs, down)).split(error)).toHaveLength(5);

  const locked = await addTeam('locked', { password: 'wrong' });
  expect(await enter(locked)).toMatchObject({
    phase: 'error',
    error: expect.stringMatching(/^FATAL: password auth.*28P01/),
  });
  // 28P01 is PostgreSQL's code for a wrong password. The engine marks that failure as permanent in
  // its output, and so no second attempt follows.
  expect(steps(locked)).not.toContain('connecting 2');
  expect(await shell.ask(localEngine.getStartupLogs, locked)).toContain('TESVO_STARTUP_ERROR permanent');
});

test('a start that waits for a silent proxy can be called off at once', async () => {
  // Accepts connections and never says a word, so the SOCKS handshake hangs until someone gives
  // up.
  const silent = createServer(() => {});
  const port = await listen(silent);
  const id = await addTeam('patient', {}, { kind: 'socks5', port });
  // Listening begins before the workspace is activated, or the connection could arrive unnoticed
  // and the test would hang.
  const connected = once(silent, 'connection');
  await shell.ask(channels.setActive, id);
  const [connection] = (await connected) as [Socket];
  const started = performance.now();
  await stopAllShared();
  expect(performance.now() - started).toBeLessThan(5000);
  expect(await shell.ask(channels.sharedStatus, id)).toEqual({ id, phase: 'idle' });
  // A server closes only when its connections have ended, so this one is cut first.
  connection.destroy();
  silent.close();
});

test('a connection is tested over its route, and a change of it restarts the engine', async () => {
  const socks = await startSocksProxy();
  const proxy: WorkspaceProxy = { kind: 'socks5', port: socks.port };
  // The password is kept apart because a test of a connection receives it among the options, or
  // not at all when the workspace's stored one is to be used.
  const { password, ...connection } = database;
  const check = (change: object, options: { password?: string; workspaceId?: string } = { password }, route = proxy) =>
    shell.ask(channels.testSharedConnection, { ...connection, ...change }, route, undefined, options);
  expect(await check({})).toEqual({ ok: true });
  expect(await check({}, { password: 'wrong' })).toEqual({ ok: false, error: 'authentication' });
  expect(await check({ database: 'nowhere' })).toEqual({ ok: false, error: 'database' });
  expect(await check({ port: 0 })).toEqual({ ok: false, error: 'invalid' });
  // Nothing is expected to listen on port 1, so the proxy itself fails, which is told apart from a
  // failure of the database.
  expect(await check({}, { password }, { kind: 'socks5', port: 1 })).toEqual({ ok: false, error: 'route' });

  // As the engine does: with TLS where the server offers it.
  await addTeam('secure');
  // The server rejects unencrypted connections to this database, so success proves that TLS was
  // used.
  expect(await check({ database: 'secure' })).toEqual({ ok: true });

  const id = await addTeam('routed', {}, proxy);
  // No password is given here: the workspace's own is used, as server and route are the same as
  // stored.
  expect(await check({}, { workspaceId: id })).toEqual({ ok: true });
  // Forgets the targets of the checks above, so that the list holds only what the engine's start
  // connects to.
  socks.targets.length = 0;
  expect(await enter(id)).toMatchObject({ phase: 'ready' });
  expect(new Set(socks.targets)).toEqual(new Set([`127.0.0.1:${connection.port}`]));

  const before = getSharedPort(id);
  const conn = { ...connection, database: 'routed' };
  expect(await shell.ask(channels.updateShared, id, { conn, password: 'a b' })).toEqual({ error: 'passwordChars' });
  // The form sends more fields than were stored. They don't change the route, so together with a
  // new name they must leave the engine running, which the same port confirms.
  const asEdited = { ...proxy, enabled: true, sshAuth: 'key' } as const;
  expect(await shell.ask(channels.updateShared, id, { conn, name: 'Renamed', proxy: asEdited, secrets: {} })).toEqual(
    {},
  );
  expect(getSharedPort(id)).toBe(before);
  // Without the proxy the same address may be another machine, which is shown no password that wasn't typed for it.
  const direct = { conn, name: 'Direct', proxy: { kind: 'none' } } as const;
  expect(await check({}, { workspaceId: id }, direct.proxy)).toEqual({ ok: false, error: 'invalid' });
  expect(await shell.ask(channels.updateShared, id, direct)).toEqual({ error: 'password' });
  expect(await shell.ask(channels.updateShared, id, { ...direct, password })).toEqual({});
  // With the proxy gone, the engine can become ready only over the direct route.
  await socks.stop();
  expect(await shell.ask(channels.sharedWaitReady, id)).toMatchObject({ phase: 'ready' });
});

test('one user has one password on every machine', () => {
  // Spaces around the address and its capitals don't count, because the address is trimmed and
  // lowercased before it is hashed.
  expect(deriveSharedPassword(' Ann@Example.com ')).toBe(deriveSharedPassword('ann@example.com'));
  // The digest is cut to 24 characters of base64url, so with `Mb` and `1a` the password has 28.
  expect(deriveSharedPassword('ann@example.com')).toMatch(/^Mb[\w-]{24}1a$/);
});
