/*
 * Runs ProviderChecks, both the test of a provider and the listing of its models, over real HTTP
 * against servers on this machine. Each test gets a new shell, store and fake vendor, and the
 * vendor's recorded requests show which addresses were asked, in which order. Where an answer has
 * to be odd, withEndpoint starts a separate server, and the configuration points to it through
 * `baseUrl`. Expectations mostly name message codes and seldom the rendered text.
 */
import { rmSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { ProviderConfigInput } from '#bridge/agent.ts';
import { setDesktop } from '../../desktop.ts';
import { FakeShell } from '../../testing/fakeShell.ts';
import { startHttpServer, type Answering, type TestServer } from '../../testing/startHttpServer.ts';
import { startFakeVendor, type FakeVendor } from '../testing/fakeVendor.ts';
import { ProviderChecks } from './providerChecks.ts';
import { renderMsg } from './providerMessages.ts';
import { ProviderStore } from './providerStore.ts';

let shell: FakeShell;
let store: ProviderStore;
let checks: ProviderChecks;
let vendor: FakeVendor;
let isAiOn: boolean;

beforeEach(async () => {
  shell = new FakeShell();
  setDesktop(shell);
  // The checks get a function and not the value, so a test can switch AI off after they were made.
  isAiOn = true;
  store = new ProviderStore(join(shell.userData, 'agent'), shell.secrets);
  checks = new ProviderChecks(store, () => isAiOn);
  vendor = await startFakeVendor();
  // Leads the vendors' addresses to the fake one, where the real host becomes the first part of
  // the path, as in "/api.z.ai/api/anthropic/v1/messages".
  vi.stubEnv('TESVO_VENDOR_BASE', vendor.url);
});
afterEach(async () => {
  vi.unstubAllEnvs();
  // Stops whichever vendor the variable holds by now: a test that starts another must have stopped
  // the first itself.
  await vendor.stop();
  rmSync(shell.userData, { recursive: true, force: true });
});

/**
 * By default a vendor whose endpoint speaks Anthropic's format but isn't Anthropic's own. Each
 * test names only the fields in which it differs.
 */
const config = (fields: Partial<ProviderConfigInput> = {}): ProviderConfigInput => ({
  presetId: 'glm',
  name: '',
  channel: 'anthropic',
  region: 'intl',
  apiKey: 'key',
  models: ['demo-model'],
  ...fields,
});
/**
 * The requests in order of arrival. Comparing the whole array also rules out any extra request.
 */
const paths = () => vendor.requests.map(({ method, path }) => `${method} ${path}`);

test('every model is asked once; the one that fails is named, a busy one works', async () => {
  const { ok, msg, message } = await checks.testProvider(config({ models: ['a', 'busy', 'missing'] }));
  expect(paths()).toEqual(Array(3).fill('POST /api.z.ai/api/anthropic/v1/messages'));
  // One token is enough to show that the model answers, and it keeps the test cheap.
  expect(vendor.requests[0]!.body).toMatchObject({ max_tokens: 1 });
  const detail = 'The model missing does not exist';
  const failed = { model: 'missing', msg: { code: 'http404', params: { status: 404, detail } } };
  // Only "missing" is listed, so "busy" counted as working: a limit that is reached is no failure.
  expect({ ok, msg }).toEqual({ ok: false, msg: { code: 'someFailed', items: [failed] } });
  expect(message).toBe(
    `Some models are unavailable: missing — Wrong Base URL or model id (404): ${detail} (the rest work; you can still save)`,
  );
});

/**
 * The region is for Bedrock and the resource name for Azure; each ignores the other's field.
 */
const extra = { region: 'eu-west-1', resourceName: 'office' };
// An empty `asked` means that the input was turned down before anything was sent. In the first
// case the list already names the model, so no completion follows.
test.each<{ input: Partial<ProviderConfigInput>; code: string; asked: string[] }>([
  {
    input: { channel: 'openai', region: 'cn' },
    code: 'allOk',
    asked: ['GET /open.bigmodel.cn/api/paas/v4/models'],
  },
  { input: { apiKey: 'wrong' }, code: 'httpAuth', asked: ['POST /api.z.ai/api/anthropic/v1/messages'] },
  {
    input: { presetId: 'gemini', channel: 'google' },
    code: 'allOk',
    asked: ['GET /generativelanguage.googleapis.com/v1beta/models?pageSize=1000&key=key'],
  },
  {
    input: { presetId: 'bedrock', channel: 'bedrock', models: ['us.a:1'], extra },
    code: 'allOk',
    asked: ['POST /bedrock-runtime.eu-west-1.amazonaws.com/model/us.a%3A1/converse'],
  },
  {
    input: { presetId: 'azure', channel: 'azure', extra },
    code: 'allOk',
    asked: ['POST /office.openai.azure.com/openai/v1/chat/completions'],
  },
  { input: { presetId: 'bedrock', channel: 'bedrock' }, code: 'needRegion', asked: [] },
  { input: { presetId: 'openai', channel: 'openai' }, code: 'needBaseUrl', asked: [] },
  { input: { presetId: 'none' }, code: 'unknownProvider', asked: [] },
  { input: { apiKey: ' ' }, code: 'needKey', asked: [] },
  { input: { apiKey: 'a b' }, code: 'badKeyChar', asked: [] },
  { input: { models: [' '] }, code: 'needModel', asked: [] },
])('a test of $input: $code', async ({ input, code, asked }) => {
  const { msg } = await checks.testProvider(config(input));
  expect(msg.code).toBe(code);
  expect(paths()).toEqual(asked);
});

test('a model that can’t be held to one word works, though its vendor refuses the test for that', async () => {
  // The first vendor has to go here, as afterEach will only know the second. That one has another
  // address, so the variable is set again below.
  await vendor.stop();
  const message = "Unsupported parameter: 'max_tokens' is not supported with this model.";
  vendor = await startFakeVendor({ answer: () => ({ status: 400, message }) });
  vi.stubEnv('TESVO_VENDOR_BASE', vendor.url);
  const { msg } = await checks.testProvider(config({ presetId: 'azure', channel: 'azure', extra }));
  // The vendor said 400, yet its complaint about max_tokens shows that key and model were
  // accepted.
  expect(msg.code).toBe('allOk');
});

test('with AI switched off nothing is tested, but models are still listed', async () => {
  isAiOn = false;
  expect((await checks.testProvider(config())).msg.code).toBe('aiOff');
  expect((await checks.listProviderModels(config())).ok).toBe(true);
});

test('a saved provider is tested with its stored key', async () => {
  const id = store.saveProvider(config({ apiKey: 'stored' }));
  // An empty key together with an id stands for the stored one.
  await checks.testProvider(config({ id, apiKey: '' }));
  // The key is in both headers, because this preset isn't Anthropic's own endpoint.
  expect(vendor.requests[0]!.headers).toMatchObject({ 'x-api-key': 'stored', authorization: 'Bearer stored' });
});

// The first vendor is configured for its Anthropic-style address, but the list comes from its
// OpenAI-style one, which the code "fetchedBorrowed" tells. Azure is never asked, and Bedrock is
// asked for two lists.
test.each<{ input: Partial<ProviderConfigInput>; code: string; asked: string[] }>([
  { input: {}, code: 'fetchedBorrowed', asked: ['GET /api.z.ai/api/paas/v4/models'] },
  { input: { presetId: 'openai', channel: 'openai' }, code: 'fetched', asked: ['GET /api.openai.com/v1/models'] },
  { input: { presetId: 'anthropic' }, code: 'fetched', asked: ['GET /api.anthropic.com/v1/models'] },
  { input: { presetId: 'azure', channel: 'azure' }, code: 'noListChannel', asked: [] },
  {
    input: { presetId: 'bedrock', channel: 'bedrock', extra },
    code: 'fetched',
    asked: [
      'GET /bedrock.eu-west-1.amazonaws.com/inference-profiles?maxResults=1000',
      'GET /bedrock.eu-west-1.amazonaws.com/foundation-models?byOutputModality=TEXT',
    ],
  },
])('the models of $input: $code', async ({ input, code, asked }) => {
  const { ok, models, msg } = await checks.listProviderModels(config(input));
  expect(msg.code).toBe(code);
  expect(paths()).toEqual(asked);
  // A failure gives an empty array, not undefined.
  expect(models).toEqual(ok ? ['demo-model', 'demo-model-mini'] : []);
});

// An endpoint of the user's own that answers as the test says.
async function withEndpoint<T>(answer: Answering, use: (endpoint: TestServer) => Promise<T>): Promise<T> {
  const endpoint = await startHttpServer(answer);
  try {
    // The `await` matters: without it `finally` would stop the server while `use` is still sending
    // requests.
    return await use(endpoint);
  } finally {
    await endpoint.stop();
  }
}

test('an endpoint without a list of models is tested by a completion', () =>
  withEndpoint(
    ({ path }) => (path.endsWith('/models') ? { status: 404 } : { body: {} }),
    async ({ url, requests }) => {
      // The slash at the end must not double: the paths expected below begin with a single one.
      const own = config({ presetId: 'openai-compat', channel: 'openai', baseUrl: `${url}/` });
      expect((await checks.testProvider(own)).ok).toBe(true);
      expect(requests.map(({ path }) => path)).toEqual(['/models', '/chat/completions']);
    },
  ));

// The list and the completion are answered separately. With "large" listed, a 400 is blamed on the
// model, while a good answer outweighs the list. In the last two cases the list yields no ids, so
// the verdict on the completion stands as it is.
test.each([
  { case: 'a mistyped model', list: { data: [{ id: 'large' }] }, answer: { status: 400 }, code: 'keyOkModelMissing' },
  { case: 'a model that only the list lacks', list: { data: [{ id: 'large' }] }, answer: { body: {} }, code: 'allOk' },
  {
    case: 'a plan',
    list: {},
    answer: { status: 403, body: { message: 'Not included in your plan' } },
    code: 'httpPlan',
  },
  { case: 'a web page', list: '<html>', answer: { body: '<html>' }, code: 'noModelApi' },
])('$case is told: $code', ({ list, answer, code }) =>
  withEndpoint(
    ({ path }) => (path.endsWith('/models') ? { body: list } : answer),
    async ({ url }) => {
      const own = config({ presetId: 'openai-compat', channel: 'openai', baseUrl: url });
      expect(await checks.testProvider(own)).toMatchObject({ ok: code === 'allOk', msg: { code } });
    },
  ),
);

test('a refusal that repeats the key is shown without it', () =>
  withEndpoint(
    () => ({ status: 401, body: { error: { message: 'Unknown key: 4f9a.secret' } } }),
    async ({ url }) => {
      const own = config({ presetId: 'openai-compat', channel: 'openai', baseUrl: url, apiKey: '4f9a.secret' });
      // Both ways are tried, since a refusal can come from a test as well as from a listing.
      const told = [await checks.testProvider(own), await checks.listProviderModels(own)];
      expect(told.map(({ msg }) => msg.params?.['detail'])).toEqual(Array(2).fill('Unknown key: [redacted]'));
    },
  ));

test('a Claude-compatible endpoint is asked for its models wherever it may list them', () =>
  withEndpoint(
    () => ({ status: 500, body: '<html>' }),
    async ({ url, requests }) => {
      const own = config({ presetId: 'anthropic-compat', baseUrl: `${url}/anthropic` });
      const { message } = await checks.listProviderModels(own);
      // The address is tried without its "/anthropic" ending first, under "/v1" and then directly,
      // and at last as configured. A failed attempt leads on to the next.
      expect(requests.map(({ path }) => path)).toEqual(['/v1/models', '/models', '/anthropic/models']);
      // The page's HTML isn't shown; only the status is left to tell.
      expect(message).toBe('HTTP 500');
    },
  ));

test('a key goes to no other host, wherever an endpoint leads', () =>
  withEndpoint(
    () => ({}),
    async stranger => {
      // "localhost" reaches the same server under another host name. A redirect that was followed
      // would therefore arrive there and be recorded.
      const location = `${stranger.url.replace('127.0.0.1', 'localhost')}/sign-in`;
      // A 307 keeps method and body, so a client that followed it would send the whole POST again.
      await withEndpoint(
        () => ({ status: 307, headers: { location } }),
        async ({ url }) => {
          const own = config({ presetId: 'anthropic-compat', baseUrl: url });
          // Listing and testing must both fail and name the place they were led to.
          for (const { ok, message } of [await checks.listProviderModels(own), await checks.testProvider(own)])
            expect([ok, message]).toEqual([false, expect.stringContaining('leads to http://localhost')]);
        },
      );
      // Looked at while the stranger still runs: an empty record proves that neither call went on
      // to it.
      expect(stranger.requests).toEqual([]);
    },
  ));

test('an endpoint that nobody answers at is told', async () => {
  // The server has stopped by the time its address is returned, so a connection to that port is
  // refused.
  const baseUrl = await withEndpoint(
    () => ({}),
    async ({ url }) => url,
  );
  const { msg } = await checks.testProvider(config({ baseUrl }));
  // No response exists here, so the text has to come from the error of the connection. The pattern
  // leaves the words between open, as they hold the address.
  expect(renderMsg(msg)).toMatch(/^Connection failed: .*ECONNREFUSED/);
});
