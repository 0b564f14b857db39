/*
 * Runs the engine as a whole over HTTP against a PostgreSQL server: startup, shutdown, host names,
 * sessions, browser sign-in and lost connections. One server and one engine with a signed-in
 * account are set up first and shared. Tests that stop an engine or a server, or need a start to
 * fail, bring up their own. A test that ends the shared session or changes the shared account has
 * to restore what later tests need.
 */
import { createHash, randomBytes } from 'node:crypto';
import { get } from 'node:http';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openDatabase } from './database.ts';
import { readSettings } from './settings.ts';
import { sql } from './sql.ts';
import { startDemoEngine, type TestEngine } from './testing/startDemoEngine.ts';
import { startPostgres, type TestPostgres } from './testing/startPostgres.ts';

let postgres: TestPostgres;
let engine: TestEngine;

beforeAll(async () => {
  postgres = await startPostgres();
  engine = await startDemoEngine(postgres);
  await engine.signIn('Mary.Doe@example.com');
});

afterAll(async () => {
  // If the setup failed halfway, one of these was never assigned; the optional calls let the other
  // still be stopped. The engine goes first because its database lives in that server.
  await engine?.stop();
  await postgres?.stop();
});

test('starts in stages, creates its database, and ends on SIGTERM with nothing left behind', async () => {
  const other = await startDemoEngine(postgres);
  // The list must match exactly and in order, so a further TESVO line, such as a startup error,
  // fails the test too. Other output is ignored.
  expect(
    other
      .output()
      .split('\n')
      .filter(line => line.startsWith('TESVO')),
  ).toEqual(['TESVO_STARTUP waiting-lock', 'TESVO_STARTUP initializing']);
  expect((await other.call('GET', '/rk/v1/alive')).status).toBe(200);
  expect(await other.stop()).toBe(0);
});

test('answers no web page whose name leads to this machine', async () => {
  // The connection goes to this machine whatever the Host header says, as it does for a page whose
  // domain resolves here. `resume()` discards the body, which nobody reads.
  const statusFor = (port: number, host: string) =>
    new Promise(resolve =>
      get({ port, path: '/v1/qan/site-info', headers: { host } }, answer => resolve(answer.resume().statusCode)),
    );
  expect(await statusFor(engine.port, `localhost:${engine.port}`)).toBe(200);
  expect(await statusFor(engine.port, 'bills.example')).toBe(403);
  expect(await statusFor(engine.controlPort, 'bills.example')).toBe(403);
});

test('keeps a session until its tokens end, and says when the account is the reason', async () => {
  const user = () => engine.call('GET', '/v1/qan/user');
  expect((await user()).data.user).toMatchObject({ email: 'Mary.Doe@example.com', language: 'en' });
  await engine.call('POST', '/v1/qan/user', { language: 'zh' });
  expect((await user()).data.user.language).toBe('zh');

  // Setup signed in with capitals in this address. Getting 2003 here, and not the 2001 of an
  // unknown address, shows that the account is found regardless of case.
  const credentials = { email: 'mary.doe@example.com', password: 'a long password' };
  expect(await engine.call('PUT', '/v1/qan/login', { ...credentials, password: 'x' })).toMatchObject({ code: 2003 });
  expect(await engine.call('PUT', '/v1/qan/login', { ...credentials, email: 'no@one.invalid' })).toMatchObject({
    code: 2001,
  });
  expect(await engine.call('PUT', '/v1/qan/signup', credentials)).toMatchObject({ code: 2002 });

  // Taken before the expiry, so that the refresh below proves that this token outlasts the access
  // token, which already gets 401.
  const { refreshToken } = (await engine.call('PUT', '/v1/qan/login', credentials)).data;
  await engine.control('POST', '/expire');
  expect((await user()).status).toBe(401);
  const { accessToken } = (await engine.call('POST', '/v1/qan/refresh-token', { refreshToken })).data;
  const renewed = { authorization: `Bearer ${accessToken}` };
  expect((await engine.call('GET', '/v1/qan/user', undefined, renewed)).code).toBe(0);

  await engine.control('PUT', '/user', { email: credentials.email, state: 'disabled' });
  // The same token was accepted a moment ago, so 2014 can only come from the account's state.
  expect((await engine.call('GET', '/v1/qan/user', undefined, renewed)).code).toBe(2014);
  await engine.control('PUT', '/user', { email: credentials.email, state: 'active' });
  // The account is active again by now, so the 401 that follows is due to the revocation alone.
  await engine.control('POST', '/revoke');
  expect((await engine.call('POST', '/v1/qan/refresh-token', { refreshToken })).status).toBe(401);
  await engine.signIn(credentials.email);
});

test('says that its database is gone, and not that the request was at fault', async () => {
  const own = await startPostgres();
  const alone = await startDemoEngine(own, { TESVO_DEMO_WORKSPACE: 'empty' });
  // Signing in needs the database, so it comes before the stop. The server is this test's own,
  // since the shared one must keep running.
  await alone.signIn();
  await own.stop();
  expect(await alone.call('GET', '/v1/qan/user')).toMatchObject({ status: 503 });
  await alone.stop();
});

test('signs a browser in with a code that only its client can use, once', async () => {
  const verifier = randomBytes(32).toString('base64url');
  // The hash covers the verifier's base64url text, not its 32 raw bytes. The page's address
  // carries only this hash; the verifier itself is first sent with the exchange.
  const challenge = createHash('sha256').update(verifier).digest('base64url');
  const page = `/desktop-login?port=4711&state=${'s'.repeat(32)}&challenge=${challenge}`;
  expect((await engine.call('GET', page)).headers.get('content-type')).toContain('text/html');

  const form = new URLSearchParams({ email: 'browser@example.com', password: 'a long password' }).toString();
  const signIn = () => engine.call('POST', page, form, { 'content-type': 'application/x-www-form-urlencoded' });
  const back = new URL((await signIn()).headers.get('location')!);
  expect(`${back.origin}${back.pathname}`).toBe('http://127.0.0.1:4711/callback');
  expect(back.searchParams.get('state')).toBe('s'.repeat(32));

  const exchange = (code: string, proof: string) =>
    engine.call('POST', '/v1/qan/desktop-login/exchange', { code, verifier: proof });
  const code = back.searchParams.get('code')!;
  expect(await exchange(code, verifier)).toMatchObject({ code: 0, data: { refreshToken: expect.any(String) } });
  // Code and verifier are both right, so only the earlier use can be the reason for the refusal.
  expect((await exchange(code, verifier)).status).toBe(400);
  // A second sign-in yields an unused code, which leaves the wrong verifier as the only reason for
  // the 400.
  const stolen = new URL((await signIn()).headers.get('location')!).searchParams.get('code')!;
  expect((await exchange(stolen, randomBytes(32).toString('base64url'))).status).toBe(400);
});

test('outlives a connection that is lost during a transaction', async () => {
  const { database: settings } = readSettings({ RK_POSTGRES_0_ADDR: `127.0.0.1:${postgres.port}` });
  const database = await openDatabase(settings);
  const work = database.transaction(async queries => {
    const connection = await queries.row<{ id: number }>(sql`select pg_backend_pid() as id`);
    // Sent through `database` and not `queries`, so that it stands outside the transaction whose
    // connection it ends. It waits up to 5000 ms for that backend to go, so the next query meets a
    // dead connection.
    await database.rows(sql`select pg_terminate_backend(${connection!.id}, 5000)`);
    await queries.rows(sql`select 1`);
  });
  await expect(work).rejects.toThrow();
  // The same `database` object has to serve again after the loss, without being reopened.
  expect(await database.row(sql`select 1 as answer`)).toEqual({ answer: 1 });
  await database.close();
});

// `permanent` is compared in both directions: the crash must not print the permanent line, the
// missing database must. SQLSTATE 3D000 is PostgreSQL's code for a database that does not exist,
// which is why automatic creation is switched off in that case.
test.each<{ case: string; environment: Record<string, string>; prints: string; permanent: boolean }>([
  { case: 'a crash', environment: { TESVO_DEMO_START: 'crash' }, prints: 'panic:', permanent: false },
  {
    case: 'a shared database that is missing',
    environment: {
      RK_POSTGRES_0_DATABASE_0_PARAMS_0: 'sslmode=prefer',
      RK_POSTGRES_0_DATABASE_0_PARAMS_3: 'dbname=nowhere',
      RK_POSTGRES_0_DATABASE_0_AUTOCREATE: 'false',
    },
    prints: 'SQLSTATE 3D000',
    permanent: true,
  },
])('ends its start with $case', async ({ environment, prints, permanent }) => {
  // These engines never become ready, so the test waits for their end instead and reads the output
  // after it.
  const failing = await startDemoEngine(postgres, environment, { untilReady: false });
  expect(await failing.ended).toBeGreaterThan(0);
  expect(failing.output()).toContain(prints);
  expect(failing.output().includes('TESVO_STARTUP_ERROR permanent')).toBe(permanent);
});

test("never touches a database that holds another program's tables", async () => {
  const { default: pg } = await import('pg');
  const client = new pg.Client({ port: postgres.port, host: '127.0.0.1', user: 'postgres', database: 'postgres' });
  await client.connect();
  // Plants a foreign table in the server's `postgres` database, to which `dbname` then points the
  // engine.
  await client.query('create schema qan; create table qan.bills (id int)');
  await client.end();
  const failing = await startDemoEngine(
    postgres,
    { RK_POSTGRES_0_DATABASE_0_PARAMS_3: 'dbname=postgres' },
    { untilReady: false },
  );
  await failing.ended;
  expect(failing.output()).toContain('TESVO_STARTUP_ERROR permanent');
});
