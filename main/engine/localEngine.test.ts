// The real road: PostgreSQL's own programs and a real engine process.
import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readFileSync,
  readdirSync,
  rmSync,
  statSync,
  truncateSync,
  writeFileSync,
} from 'node:fs';
import { createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import pg from 'pg';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { api } from '#bridge/api.ts';
import { auth } from '#bridge/auth.ts';
import { localEngine as channels } from '#bridge/localEngine.ts';
import { workspace } from '#bridge/workspace.ts';
import { registerAuthIpc } from '../auth/registerAuthIpc.ts';
import { startFakeShell } from '../testing/fakeShell.ts';
import { listen } from '../testing/listen.ts';
import { processesWith } from '../testing/processesWith.ts';
import { registerWorkspaceIpc } from '../workspace/registerWorkspaceIpc.ts';
import { localEngine } from './localEngine.ts';
import { resolveEngineBinaries } from './programs/engineBinaries.ts';
import { queryLocalDatabase } from './programs/localDatabase.ts';
import { getPostgresCredentials } from './programs/postgresCredentials.ts';
import { PostgresManager } from './programs/postgresManager.ts';
import { registerApiProxyIpc } from './registerApiProxyIpc.ts';
import { registerLocalEngineIpc } from './registerLocalEngineIpc.ts';

/**
 * The helpers below read this variable when they are called, so a test may replace the shell
 * half-way and they follow the new user data folder.
 */
let shell: ReturnType<typeof startFakeShell>;
const cluster = () => join(shell.userData, 'local-engine', 'pg-data');

/**
 * A status that names a stage is listed by it, even if its phase is `error`: `{ phase: 'error',
 * stage: 'database' }` gives `database`. `running` and `idle` therefore appear only for statuses
 * without a stage.
 */
const phases = () => shell.page.pushed(channels.onStatusChanged).map(({ phase, stage }) => stage ?? phase);

/**
 * A failed start comes back as a value and isn't thrown, so the tests compare both outcomes with
 * the same call.
 */
async function enter() {
  expect(await shell.ask(workspace.setActive, 'local')).toBe(true);
  return shell.ask(auth.waitBootstrap);
}
/**
 * The empty id deselects the workspace. Tests change the cluster's files afterwards, so this waits
 * for `idle` and not just for the answer to the selection.
 */
async function leave() {
  await shell.ask(workspace.setActive, '');
  await expect.poll(() => localEngine.getStatus().phase).toBe('idle');
}
/**
 * Without a workspace id the call goes to the selected workspace. The result wraps the engine's
 * own envelope, hence `data.data.user` in the checks.
 */
const readUser = () => shell.ask(api.request, { method: 'GET', path: '/v1/qan/user', auth: true });

beforeEach(() => {
  vi.stubEnv('TESVO_DEMO_WORKSPACE', 'empty');
  shell = startFakeShell();
  registerLocalEngineIpc();
  registerAuthIpc();
  registerApiProxyIpc();
  registerWorkspaceIpc();
});
// The order matters: everything is stopped first, then no process may mention the data folder, and
// only then is the folder deleted.
afterEach(async () => {
  await shell.ask(workspace.setActive, '');
  await localEngine.stop();
  expect(processesWith(shell.userData)).toEqual([]);
  rmSync(shell.userData, { recursive: true, force: true });
  vi.unstubAllEnvs();
});

test('the local workspace is created once, entered again and keeps its account', async () => {
  expect(await enter()).toEqual({ status: 'success' });
  // The whole list is compared, so a missing, repeated or additional push fails. It has to be read
  // before `leave` adds its own statuses.
  expect(phases()).toEqual(['database', 'initializing', 'waiting-lock', 'initializing', 'api-ready', 'running']);
  expect(await readUser()).toMatchObject({ status: 200, data: { data: { user: { email: expect.any(String) } } } });
  const authFolder = join(shell.userData, 'auth');
  for (const file of readdirSync(authFolder)) {
    // The mask drops the bits for the kind of file: 0o100600 becomes 0o600, readable and writable
    // by the owner alone.
    expect(statSync(join(authFolder, file)).mode & 0o777).toBe(0o600);
    // Latin-1 turns every byte into one character, so binary content can be searched too. A run of
    // 24 letters, digits, underscores or hyphens would suggest a token or password kept in plain
    // text.
    expect(readFileSync(join(authFolder, file), 'latin1')).not.toMatch(/[\w-]{24}/);
  }
  await leave();

  // Without its session the host signs in with the password that it kept.
  rmSync(join(authFolder, 'token-local.dat'));
  const password = readFileSync(join(authFolder, 'local-bootstrap-secret.dat'));
  expect(await enter()).toEqual({ status: 'success' });
  expect(readFileSync(join(authFolder, 'local-bootstrap-secret.dat'))).toEqual(password);
  await leave();

  // All that is in the database is the user's own: lost passwords are replaced, and the account stays the same one.
  const userId = async () => (await readUser()).data;
  await enter();
  const user = await userId();
  const inDatabase = (sql: string) => queryLocalDatabase('qan_demo', client => client.query(sql));
  // The trigger adds a mailbox row for every user inserted. The last check of this test accepts a
  // single row with its old password, so an additional account that leaves its row behind fails
  // it, and so does overwriting every password column found.
  await inDatabase(`
    CREATE TABLE mailboxes AS SELECT email, 'of the mailbox' AS smtp_password FROM qan.users;
    CREATE FUNCTION add_mailbox() RETURNS trigger LANGUAGE plpgsql AS
      'BEGIN INSERT INTO public.mailboxes VALUES (new.email, ''''); RETURN new; END';
    CREATE TRIGGER mailbox AFTER INSERT ON qan.users FOR EACH ROW EXECUTE FUNCTION add_mailbox()`);
  await leave();
  // Here the files exist but can't be read, unlike the missing session above. Session and kept
  // password are lost together, so neither can stand in for the other.
  for (const file of readdirSync(authFolder)) writeFileSync(join(authFolder, file), Buffer.from([1, 2, 3]));
  // Also when the first try to replace them fails.
  const config = join(cluster(), 'postgresql.conf');
  const lines = readFileSync(config);
  writeFileSync(config, 'nonsense');
  expect(await enter()).toMatchObject({ status: 'error', errorMessage: expect.stringContaining('postgresql.conf') });
  await leave();
  writeFileSync(config, lines);
  expect(await enter()).toEqual({ status: 'success' });
  // The whole answer is compared with the one from before the loss, not merely an id.
  expect(await userId()).toEqual(user);
  // Other passwords of the user, which a new account hasn't, stay.
  expect((await inDatabase('SELECT smtp_password FROM mailboxes')).rows).toEqual([{ smtp_password: 'of the mailbox' }]);
});

test('a server left over by a host that was killed is stopped, and its data stays', async () => {
  // What initdb leaves behind when it is killed half-way.
  mkdirSync(`${cluster()}.new`, { recursive: true });
  writeFileSync(`${cluster()}.new/PG_VERSION`, '15\n');
  const { postgres } = await resolveEngineBinaries();
  // This second manager plays the killed host: it runs a server on the same cluster, of which
  // `localEngine` has no knowledge.
  const killed = new PostgresManager(postgres);
  const another = createServer();
  // The port handed over is still occupied while the database starts, so the one really used must
  // be asked of the manager afterwards.
  await killed.start(await listen(another));
  another.close();
  const port = killed.getPort();
  // PostgreSQL writes its process id into the first line of this file.
  const leftOver = Number(readFileSync(join(cluster(), 'postmaster.pid'), 'utf8').split('\n')[0]);
  const query = async (sql: string, at: number) => {
    const client = new pg.Client({ host: '127.0.0.1', port: at, database: 'postgres', ...getPostgresCredentials() });
    // A client without this listener would bring down the test process when its server is stopped,
    // as an unhandled `error` event throws.
    client.on('error', () => {});
    await client.connect();
    return client.query(sql).finally(() => client.end());
  };
  await query('CREATE TABLE kept AS SELECT 42 AS value', port);

  expect(await enter()).toEqual({ status: 'success' });
  const { postgresPort } = localEngine.getStatus();
  // Another port shows that a new server was started; the row with 42 then shows that it works on
  // the same data.
  expect(postgresPort).not.toBe(port);
  expect((await query('SELECT value FROM kept', postgresPort!)).rows).toEqual([{ value: 42 }]);
  await leave();

  // After a restart of the machine the lock file's number may be anyone's: he isn't touched.
  writeFileSync(join(cluster(), 'postmaster.pid'), `${process.pid}\n`);
  // The number in the file now belongs to the test process itself, so a start that killed it
  // unchecked would end the test run here.
  expect(await enter()).toEqual({ status: 'success' });
  expect(processesWith(cluster())).not.toContain(leftOver);
  await leave();
  await killed.stop();
});

test('a damaged database is kept aside, and the user hears of it before an empty one takes its place', async () => {
  await enter();
  await leave();
  // Without a length the file is cut to zero bytes. PostgreSQL can't start without its control
  // file, though the tables are still there.
  truncateSync(join(cluster(), 'global', 'pg_control'));
  const { errorMessage = '' } = (await enter()) as { errorMessage?: string };
  const kept = /kept as (\S+\.old)\./.exec(errorMessage)?.[1] ?? '';
  // `base` holds the databases' files, so its presence shows that the data was moved and not
  // deleted.
  expect(existsSync(join(kept, 'base'))).toBe(true);
  await shell.ask(channels.retry);
  expect(await shell.ask(auth.waitBootstrap)).toEqual({ status: 'success' });
});

test('a data folder may have any name, also one in which a shell would find commands', async () => {
  rmSync(shell.userData, { recursive: true });
  shell = startFakeShell({ userData: mkdtempSync(join(tmpdir(), 'tesvo "$HOME" `id` ')) });
  expect(await enter()).toEqual({ status: 'success' });
});

test('quitting during a start leaves no process behind', async () => {
  vi.stubEnv('TESVO_DEMO_START', 'hang');
  // `enter` isn't used here, since it would wait for the outcome of a start that is meant to hang.
  await shell.ask(workspace.setActive, 'local');
  await expect.poll(phases).toContain('waiting-lock');
  await localEngine.stop();
  expect(localEngine.getStatus()).toEqual({ phase: 'idle', message: 'Stopped' });
  // PostgreSQL removes this file when it shuts down in order; after a kill it would remain.
  expect(existsSync(join(cluster(), 'postmaster.pid'))).toBe(false);
});

test('a quick change of mind ends with the workspace chosen last', async () => {
  const remote = await shell.ask(workspace.add, { name: 'Remote', baseUrl: 'http://127.0.0.1:1' });
  const first = shell.ask(workspace.setActive, 'local');
  const second = shell.ask(workspace.setActive, remote.id);
  // The first selection is overtaken before it is done and answers `false`; only the last one
  // answers `true`.
  expect(await Promise.all([first, second])).toEqual([false, true]);
  await shell.ask(workspace.setActive, 'local');
  // Now the change comes while the database is already starting, so that start has to be undone as
  // well.
  await expect.poll(phases).toContain('database');
  await shell.ask(workspace.setActive, remote.id);
  await expect.poll(() => phases().at(-1)).toBe('idle');
  expect(await shell.ask(workspace.getActive)).toBe(remote.id);
});

test('an engine that dies is reported, and a retry starts it again', async () => {
  expect(await enter()).toEqual({ status: 'success' });
  // SIGKILL can't be caught, so the engine gets no chance to say goodbye or to clean up.
  process.kill(processesWith(`RK_GIN_0_PORT=${localEngine.getStatus().qanPort}`)[0]!, 'SIGKILL');
  const error = 'The local engine has stopped unexpectedly';
  await shell.page.waitForPush(channels.onStatusChanged, status => !!status.error?.startsWith(error));
  expect(localEngine.getStatus().stage).toBe('initializing');
  await shell.ask(channels.retry);
  expect(localEngine.getStatus().phase).toBe('running');
  expect(await shell.ask(auth.waitBootstrap)).toEqual({ status: 'success' });
  expect(await readUser()).toMatchObject({ status: 200 });

  // So is its database.
  process.kill(Number.parseInt(readFileSync(join(cluster(), 'postmaster.pid'), 'utf8'), 10), 'SIGKILL');
  await shell.page.waitForPush(
    channels.onStatusChanged,
    status => status.stage === 'database' && status.phase === 'error',
  );
  await shell.ask(channels.retry);
  expect(await shell.ask(auth.waitBootstrap)).toEqual({ status: 'success' });
  expect(await readUser()).toMatchObject({ status: 200 });

  await leave();
  // Set only after leaving, so that it affects the next start and not the engine that was running.
  vi.stubEnv('TESVO_DEMO_START', 'crash');
  expect(await enter()).toMatchObject({ status: 'error', errorMessage: 'panic: crashed on purpose' });
  expect(localEngine.getStatus()).toMatchObject({ phase: 'error', stage: 'initializing' });
  expect(await shell.ask(channels.getStartupLogs)).toContain('panic: crashed on purpose');
  // An unknown id gives an empty text and no failure.
  expect(await shell.ask(channels.getStartupLogs, 'unknown')).toBe('');
});
