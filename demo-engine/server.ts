/*
 * Runs the engine's HTTP server on the loopback address and turns calls into answers, as a JSON
 * envelope or a raw body. The port is taken first, and until `mount` hands over the routes only
 * the alive path is known. From then on a request passes the host check, the router, the reading
 * of its body, the token and the route's schemas before the route itself runs. What goes wrong
 * after the host check is thrown and becomes an error envelope in one place, `respond`.
 */
import { randomBytes } from 'node:crypto';
import { createServer, type IncomingMessage, type RequestListener, type Server, type ServerResponse } from 'node:http';
import { setTimeout as wait } from 'node:timers/promises';
import { z } from 'zod';
import { isDatabaseGone, sqlStateOf } from './database.ts';
import type { Engine } from './engine.ts';
import { log } from './log.ts';
import type { RequestLog } from './requestLog.ts';
import { createRouter, EngineError, invalid, RawAnswer, type Match, type Route } from './router.ts';
import { sparseAnswer } from './sparseAnswer.ts';
import { userOfToken, type User } from './users.ts';
import { zeroedAnswer } from './zeroedAnswer.ts';

const bodyLimit = 4 * 1024 * 1024;
const uploadLimit = 200 * 1024 * 1024;
const OWN_HOSTS = /^(?:127\.0\.0\.1|localhost)(?::\d+)?$/i;

type Api = { engine: Engine; routes: readonly Route[]; requestLog: RequestLog | undefined };

export type EngineServer = {
  /** Until then the engine is alive, but knows no path yet. */
  mount(api: Api): void;
  close(): Promise<void>;
};

export async function startServer(port: number): Promise<EngineServer> {
  // The server's callback reads this variable anew for every request, so `mount` can swap the
  // handler while the server keeps listening.
  let handle = (_request: IncomingMessage, response: ServerResponse) => notMounted(response);
  const server = createLocalServer((request, response) => {
    // Tested before `handle`, so the answer is the same before and after `mount`, needs no token
    // and leaves no log line.
    if (request.url === '/rk/v1/alive') response.end('ok');
    else void handle(request, response);
  });
  server.keepAliveTimeout = 65_000;
  await listen(server, port);

  return {
    mount(api) {
      const find = createRouter(api.routes);
      handle = (request, response) => respond(api, find, request, response);
    },
    async close() {
      // `server.close` takes no new connections and calls back once the last one has ended, so it
      // comes before the steps that end them.
      const closed = new Promise<void>(resolve => server.close(() => resolve()));
      server.closeIdleConnections();
      // Calls under way get a moment to finish.
      await Promise.race([closed, wait(1500)]);
      // Whatever is still open after 1.5 seconds is cut off; without this a slow call could hold
      // up `closed` for as long as it runs.
      server.closeAllConnections();
      await closed;
    },
  };
}

/** Answers this machine alone: a web page whose own name leads here could read everything. */
export function createLocalServer(answer: RequestListener): Server {
  return createServer((request, response) => {
    if (OWN_HOSTS.test(request.headers.host ?? '')) answer(request, response);
    else response.writeHead(403).end();
  });
}

export function listen(server: Server, port: number): Promise<void> {
  return new Promise((resolve, reject) => {
    // A port in use arrives as an event, not as an exception. Once the server listens, the handler
    // goes, so that a later error isn't swallowed by a promise already settled.
    server.once('error', reject);
    server.listen(port, '127.0.0.1', () => {
      server.off('error', reject);
      resolve();
    });
  });
}

async function notMounted(response: ServerResponse): Promise<void> {
  response.writeHead(404, { 'content-type': 'text/plain' }).end('404 page not found');
}

async function respond(
  { engine, requestLog }: Api,
  find: (method: string, path: string) => Match | undefined,
  request: IncomingMessage,
  response: ServerResponse,
): Promise<void> {
  const started = performance.now();
  const requestId = randomBytes(8).toString('hex');
  const method = request.method ?? 'GET';
  const address = request.url ?? '/';
  // The captured rest becomes the second part, so only the first question mark divides:
  // `/bills?a=1?2` gives `/bills` and `a=1?2`. The limit of 2 drops the empty piece after the
  // match.
  const [path = '/', search = ''] = address.split(/\?(.*)/s, 2);
  let body: unknown;
  let answer: RawAnswer;
  let problem = '';
  try {
    // The first entry that fits wins; one without a method fits all methods. This comes before the
    // route lookup, so even a path without a route can fail on purpose.
    const fault = engine.settings.failingCalls.find(
      call => path.startsWith(call.path) && (call.method ?? method) === method,
    );
    if (fault) throw new EngineError('This call fails on purpose', fault);
    const found = find(method, path);
    if (!found) throw new EngineError(`No such call: ${method} ${path}`, { status: 404 });
    body = found.route.upload ? await readBytes(request, uploadLimit) : await readBody(request);
    const result = await answerCall(engine, found, request, search, body);
    if (result instanceof RawAnswer) answer = result;
    else {
      const { sparse, zeroed } = engine.settings;
      let data: unknown = result ?? {};
      // The round trip leaves plain JSON data, with dates as text and undefined fields gone,
      // before the two helpers get it.
      if (sparse || zeroed) data = JSON.parse(JSON.stringify(data));
      if (zeroed) data = zeroedAnswer(data);
      answer = envelope(200, sparse ? { data: sparseAnswer(data) } : { code: 0, data });
    }
  } catch (error) {
    const failure = error instanceof EngineError ? error : internalFailure(error);
    const { message, details, code, status } = failure;
    // The log gets an unexpected error with its stack, while the client sees only the general
    // message of `failure`; `requestId` connects the two.
    problem = ` code=${code} ${error instanceof EngineError ? message : describe(error)}`;
    answer = envelope(status, { code, error: { message, details, requestId } });
  }

  const took = Math.round(performance.now() - started);
  const level = answer.status >= 500 ? 'ERROR' : problem ? 'WARN' : 'INFO';
  log(level, 'http', `[${answer.status}] ${method} ${path} ${took}ms ${requestId}${problem}`);
  requestLog?.add({
    requestId,
    at: new Date().toISOString(),
    method,
    path,
    query: search,
    signedIn: request.headers.authorization !== undefined,
    accessId: accessIdOf(request),
    body: keepsSecret(path) || body instanceof Uint8Array ? undefined : body,
    status: answer.status,
  });
  // The length must count bytes, not characters: `é` is one character and two bytes in UTF-8.
  const bytes = typeof answer.body === 'string' ? Buffer.from(answer.body) : answer.body;
  response.writeHead(answer.status, { ...answer.headers, 'content-length': bytes.length }).end(bytes);
}

async function answerCall(
  engine: Engine,
  { route, params }: Match,
  request: IncomingMessage,
  search: string,
  body: unknown,
): Promise<unknown> {
  // On an open route `user` is undefined in spite of the cast below, so such a route must not rely
  // on it.
  const user = route.open ? undefined : await requireUser(engine, request);
  return route.answer({
    engine,
    params,
    body: route.body ? checked(route.body, body ?? {}) : body,
    query: route.query ? checked(route.query, Object.fromEntries(new URLSearchParams(search))) : undefined,
    user: user as User,
    accessId: accessIdOf(request),
  });
}

async function requireUser(engine: Engine, request: IncomingMessage): Promise<User> {
  const token = /^Bearer (\S+)$/.exec(request.headers.authorization ?? '')?.[1];
  const user = token && (await userOfToken(engine.database, token));
  // A missing header, another scheme and an unknown token all end here with 401; the states below
  // apply to a user who was found.
  if (!user) throw new EngineError('The session has ended', { status: 401 });
  if (user.state === 'disabled') throw new EngineError('This account is disabled', { code: 2014 });
  if (user.state === 'password-change') throw new EngineError('The password must be changed', { code: 2017 });
  return user;
}

function accessIdOf(request: IncomingMessage): string | undefined {
  const value = request.headers['x-rbac-access-id'];
  return typeof value === 'string' && value !== '' ? value : undefined;
}

function checked(schema: z.ZodType, value: unknown): unknown {
  const result = schema.safeParse(value);
  if (result.success) return result.data;
  throw invalid(result.error.issues.map(describeIssue).join('\n'));
}

/** People read the texts that stand in a schema; the library's own are for whoever wrote the request. */
const describeIssue = ({ message, path }: z.core.$ZodIssue) =>
  /^(Invalid|Too|Unrecognized) /.test(message) ? `${path.join('.')}: ${message}` : message;

async function readBytes(request: IncomingMessage, limit: number): Promise<Buffer> {
  const chunks: Buffer[] = [];
  let size = 0;
  for await (const chunk of request as AsyncIterable<Buffer>) {
    size += chunk.length;
    // Checked before the chunk is kept, so at most `limit` bytes are collected, whatever length
    // the request claims.
    if (size > limit) throw new EngineError('The request is too large', { status: 413 });
    chunks.push(chunk);
  }
  return Buffer.concat(chunks);
}

async function readBody(request: IncomingMessage): Promise<unknown> {
  const text = (await readBytes(request, bodyLimit)).toString();
  // An empty body isn't faulty JSON: `answerCall` makes `{}` of it where the route has a schema.
  if (text === '') return undefined;
  if (request.headers['content-type']?.startsWith('application/x-www-form-urlencoded')) {
    return Object.fromEntries(new URLSearchParams(text));
  }
  try {
    return JSON.parse(text) as unknown;
  } catch (cause) {
    throw new EngineError('The request is not JSON', { status: 400, cause });
  }
}

function envelope(status: number, content: object): RawAnswer {
  return new RawAnswer(status, { 'content-type': 'application/json; charset=utf-8' }, JSON.stringify(content));
}

function internalFailure(error: unknown): EngineError {
  // Class 22: PostgreSQL can't read a value, like a month that there isn't. Date can't either.
  const unreadable =
    sqlStateOf(error)?.startsWith('22') || (error instanceof RangeError && /time value/.test(error.message));
  if (unreadable) return invalid('The request holds a value that makes no sense', error);
  // Class 28: the login was refused, perhaps since somebody has changed the password.
  if (sqlStateOf(error)?.startsWith('28'))
    return new EngineError("The database refuses the engine's user name or password", { status: 503, cause: error });
  if (isDatabaseGone(error)) return new EngineError('The database does not answer', { status: 503, cause: error });
  return new EngineError('The engine could not answer this request', { status: 500, cause: error });
}

function describe(error: unknown): string {
  const state = sqlStateOf(error);
  const text = error instanceof Error ? (error.stack ?? error.message) : String(error);
  return state ? `SQLSTATE ${state}: ${text}` : text;
}

/**
 * Bodies sent to these paths stay out of the request log. `respond` passes the path without its
 * query, so the end of the pattern can fit.
 */
const keepsSecret = (path: string) => /\/(login|signup|refresh-token|exchange|desktop-login)$/.test(path);
