/*
 * Starts the engine as a child process beside a test's PostgreSQL server and gives back an object
 * through which tests speak to it over HTTP. Two free ports are drawn first, one for the engine's
 * own calls and one for control calls; then the process is spawned and its output gathered. Calls
 * go through one function that turns a reply into an Answer, and signing in leaves a token that
 * later calls send. Unless told otherwise, the caller gets the object only when the engine
 * answers.
 */
import { spawn } from 'node:child_process';
import { join } from 'node:path';
import { freePort, type TestPostgres } from './startPostgres.ts';

export type Answer = {
  status: number;
  headers: Headers;
  /**
   * 0 for success, even where the reply left it out; undefined when no JSON object came or a
   * failed reply named no code.
   */
  code: number | undefined;
  // oxlint-disable-next-line typescript/no-explicit-any -- a test reads whatever the call answers
  data: any;
  error: { message: string; details?: Record<string, unknown>; requestId: string } | undefined;
  text: string;
  bytes: Buffer;
};

export type TestEngine = {
  port: number;
  controlPort: number;
  /** All it has printed. */
  output: () => string;
  call: (method: string, path: string, body?: unknown, headers?: Record<string, string>) => Promise<Answer>;
  /** Signs up or in; the calls after it carry the session. */
  signIn: (email?: string) => Promise<void>;
  control: (method: string, path: string, body?: unknown) => Promise<unknown>;
  /** The process's exit code, once it has ended. */
  ended: Promise<number | null>;
  stop: () => Promise<number | null>;
};

/** The engine as the client starts it: a process with nothing but its environment. */
export async function startDemoEngine(
  postgres: TestPostgres,
  environment: Record<string, string> = {},
  { untilReady = true } = {},
): Promise<TestEngine> {
  const port = await freePort();
  let controlPort = await freePort();
  // Nothing listens on the first port yet, so a second draw could give the same one.
  while (controlPort === port) controlPort = await freePort();
  const engine = spawn(process.execPath, [join(import.meta.dirname, '../start.ts')], {
    stdio: ['ignore', 'pipe', 'pipe'],
    env: {
      RK_GIN_0_PORT: String(port),
      RK_POSTGRES_0_ADDR: `127.0.0.1:${postgres.port}`,
      RK_POSTGRES_0_USER: postgres.user,
      RK_POSTGRES_0_PASS: postgres.password,
      RK_CONFIG_0_CONTENT_ENTERPRISE_ENABLED: 'true',
      TESVO_DEMO_CONTROL_PORT: String(controlPort),
      ...environment,
    },
  });
  let output = '';
  engine.stdout.on('data', chunk => (output += String(chunk)));
  engine.stderr.on('data', chunk => (output += String(chunk)));
  // Listened for before anything is awaited, so that an early end isn't missed. The code is null
  // when a signal ended the process.
  const ended = new Promise<number | null>(resolve => engine.once('exit', resolve));

  let token = '';
  const call: TestEngine['call'] = async (method, path, body, headers = {}) => {
    const response = await fetch(`http://127.0.0.1:${port}${path}`, {
      method,
      redirect: 'manual',
      headers: {
        ...(token ? { authorization: `Bearer ${token}` } : {}),
        'content-type': 'application/json',
        ...headers,
      },
      body: typeof body === 'string' || body instanceof Buffer ? body : JSON.stringify(body),
    });
    // A body can be read only once, so the text and the JSON are both made from these bytes.
    const bytes = Buffer.from(await response.arrayBuffer());
    const text = bytes.toString();
    const envelope = text.startsWith('{') ? (JSON.parse(text) as Partial<Answer>) : undefined;
    // An engine that leaves out what is empty sends no code of 0.
    const { code = response.ok && envelope ? 0 : undefined, data, error } = envelope ?? {};
    return { status: response.status, headers: response.headers, code, data, error, text, bytes };
  };

  const tested: TestEngine = {
    port,
    controlPort,
    // A function, as output is replaced with every chunk: a plain property would keep the text of
    // this moment.
    output: () => output,
    call,
    async signIn(email = 'tester@example.com') {
      const credentials = { email, password: 'a long password' };
      // An address that has signed up before gets no code of 0 here; the same credentials then log
      // in.
      const signedUp = await call('PUT', '/v1/qan/signup', credentials);
      const answer = signedUp.code === 0 ? signedUp : await call('PUT', '/v1/qan/login', credentials);
      token = answer.data.accessToken;
    },
    async control(method, path, body) {
      const response = await fetch(`http://127.0.0.1:${controlPort}${path}`, { method, body: JSON.stringify(body) });
      if (!response.ok) throw new Error(await response.text());
      return response.json();
    },
    ended,
    async stop() {
      engine.kill('SIGTERM');
      return ended;
    },
  };
  if (untilReady) await ready(tested, () => engine.exitCode !== null);
  return tested;
}

async function ready(engine: TestEngine, hasEnded: () => boolean): Promise<void> {
  // 1000 attempts with 50 ms after each make some 50 seconds of waiting. A refused connection
  // counts as not ready yet.
  for (let attempt = 0; attempt < 1000; attempt++) {
    if (hasEnded()) break;
    const answer = await engine.call('GET', '/v1/qan/site-info').catch(() => undefined);
    if (answer?.code === 0) return;
    await new Promise(resolve => setTimeout(resolve, 50));
  }
  throw new Error(`The demo engine did not start:\n${engine.output()}`);
}
