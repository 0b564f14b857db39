/*
 * Checks how a call ends: with an envelope, an `ApiError` or a `RemoteReadOnlyError`, and what is
 * then told to the open views. `fakeEngine` answers in place of the host and records requests and
 * cancelled ids. A window listener counts `DATA_CHANGED_EVENT` afresh for each test, so a test can
 * prove that a failed or cancelled write announced nothing. The last tests follow a thrown value
 * on into `errorKind` and `errorMessage`.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { i18n } from '../config/i18n.ts';
import {
  ApiError,
  apiRequest,
  type ApiRequest,
  DATA_CHANGED_EVENT,
  holdRequests,
  RemoteReadOnlyError,
} from './apiRequest.ts';
import { errorKind } from './errorKind.ts';
import { errorMessage } from './errorMessage.ts';
import { fakeEngine } from './fakeEngine.ts';

let changes = 0;
const count = () => {
  changes += 1;
};

beforeEach(async () => {
  changes = 0;
  window.addEventListener(DATA_CHANGED_EVENT, count);
  await i18n.changeLanguage('en');
});
// Removal needs the very function that was added, so `count` is shared; an inline arrow would stay
// registered and count again in later tests.
afterEach(() => window.removeEventListener(DATA_CHANGED_EVENT, count));

const path = '/v1/qan/domain';
const get: ApiRequest = { method: 'GET', path, auth: true };

// A good status isn't enough: 200 with code 3001 fails too. The engine's own message wins over the
// fallback, and a body that is mere text has no fields to read, so the status gives the message.
test.each<{ status: number; data: unknown; is: Record<string, unknown> }>([
  { status: 500, data: {}, is: { message: 'HTTP 500', status: 500, code: undefined } },
  {
    status: 503,
    data: { error: { message: 'Select a workspace' } },
    is: { message: 'Select a workspace', status: 503 },
  },
  { status: 200, data: { code: 3001 }, is: { message: 'API error code 3001', status: 200, code: 3001 } },
  {
    status: 400,
    data: { code: 7, error: { message: 'No access', requestId: 'r1', details: { providerCode: 'Denied' } } },
    is: { message: 'No access', code: 7, requestId: 'r1', details: { providerCode: 'Denied' } },
  },
  { status: 502, data: 'Bad gateway', is: { message: 'HTTP 502' } },
])('$status with $data fails', async ({ status, data, is }) => {
  // DELETE would announce a change if it succeeded, so the zero at the end shows that a failure is
  // thrown before that.
  fakeEngine(() => ({ status, data }));
  const error = await apiRequest({ method: 'DELETE', path, auth: true }).catch((thrown: unknown) => thrown);
  expect(error).toBeInstanceOf(ApiError);
  expect(error).toMatchObject(is);
  expect(changes).toBe(0);
});

// The status 423 alone decides, whatever the method. It is looked at before other failures, so the
// engine's own words are replaced by the translated text.
test('a refused write says so in the reader’s language', async () => {
  fakeEngine(() => ({ status: 423, data: { error: { message: 'remote workspace is read-only' } } }));
  const error = await apiRequest(get).catch((thrown: unknown) => thrown);
  expect(error).toBeInstanceOf(RemoteReadOnlyError);
  expect(error).toMatchObject({ readOnly: true, message: i18n.t('common:readonly.blocked') });
});

// An explicit `mutation` outweighs the method: a marked POST reloads and an unmarked one doesn't,
// while DELETE stops reloading with `mutation: false`.
test.each([
  { method: 'GET', reloads: 0 },
  { method: 'POST', reloads: 0 },
  { method: 'POST', mutation: true, reloads: 1 },
  { method: 'PUT', reloads: 1 },
  { method: 'DELETE', reloads: 1 },
  { method: 'DELETE', mutation: false, reloads: 0 },
] as const)('$method with mutation $mutation reloads the views $reloads times', async ({ reloads, ...request }) => {
  fakeEngine(() => ({ data: { data: 'no code is success' } }));
  expect(await apiRequest({ ...get, ...request })).toEqual({ code: 0, data: 'no code is success' });
  expect(changes).toBe(reloads);
});

test('leaving a view ends its read at the host', async () => {
  // The signal fires while the first request is being answered, so its id is cancelled at the host
  // and its answer dropped before `settle` could announce the PUT. The second call finds the
  // signal already fired and is never sent, so one request remains.
  const leave = new AbortController();
  const engine = fakeEngine(async () => {
    leave.abort();
    return {};
  });
  const abort = { name: 'AbortError', message: 'Request cancelled' };
  await expect(apiRequest({ ...get, method: 'PUT' }, leave.signal)).rejects.toMatchObject(abort);
  expect(engine.cancelled).toEqual([engine.requests[0]!.requestId]);
  expect(changes).toBe(0);
  await expect(apiRequest(get, leave.signal)).rejects.toMatchObject(abort);
  expect(engine.requests).toHaveLength(1);
});

test('nothing is sent while another workspace is selected', async () => {
  const engine = fakeEngine();
  const goOn = holdRequests();
  const answer = apiRequest({ ...get, method: 'PUT' });
  // A timer lets pending promise callbacks run first, so a request that didn't wait would already
  // be recorded.
  await new Promise(resolve => setTimeout(resolve));
  expect(engine.requests).toEqual([]);
  // The hold is state of the module: without this call it would block the tests that follow too.
  goOn();
  expect(await answer).toMatchObject({ code: 0 });
});

test('a signal that never fires changes nothing and is let go', async () => {
  const engine = fakeEngine();
  const stay = new AbortController();
  await apiRequest(get, stay.signal);
  // Aborting after the answer shows that the listener was removed; otherwise the host would be
  // told to cancel a finished request.
  stay.abort();
  expect(engine.requests[0]!.requestId).toMatch(/^[0-9a-f-]{36}$/);
  expect(engine.cancelled).toEqual([]);
});

test('anything thrown has a kind and perhaps a text', () => {
  const notFound = new ApiError(404, { code: 404 }, 'HTTP 404');
  const thrown = [notFound, { response: { status: 403 } }, 'no', null, new RemoteReadOnlyError()];
  expect(thrown.map(errorKind)).toEqual(['not-found', 'forbidden', 'error', 'error', 'error']);
  expect([notFound, ' x ', '  ', { message: 5 }, undefined].map(errorMessage)).toEqual([
    'HTTP 404',
    ' x ',
    undefined,
    undefined,
    undefined,
  ]);
});

// Only an answer with a `code` or an `error` counts as the engine's own. A top-level `message`, as
// from the gateway, doesn't, so its 403 must not be read as a refusal of the data.
test.each([
  { from: 'the engine', status: 404, data: { code: 404, error: { message: 'No such bill' } }, kind: 'not-found' },
  { from: 'an engine that spares zeros', status: 403, data: { error: { message: 'Not yours' } }, kind: 'forbidden' },
  { from: 'an engine that only begins to start', status: 404, data: '404 page not found', kind: 'error' },
  { from: 'a gateway', status: 403, data: { message: 'Blocked' }, kind: 'error' },
])('$status from $from tells of the data: $kind', async ({ status, data, kind }) => {
  fakeEngine(() => ({ status, data }));
  expect(errorKind(await apiRequest(get).catch((thrown: unknown) => thrown))).toBe(kind);
});
