/*
 * Checks a provider's details while they are still being edited, without writing to the store.
 * Both public methods first turn the input into a `Resolved`, or into a message that says what is
 * missing, and go on to the network only with the former. From there the channel's transport picks
 * the request and its credentials. A message is told from a success by its `code` property, so
 * neither `Resolved` nor `Listed` may gain a field of that name.
 */
import type { ProviderChannel, ProviderConfigInput, ProviderMessage } from '#bridge/agent.ts';
import type { ProviderModelsResult, ProviderTestResult } from '#bridge/agent.ts';
import { googleIds, listGoogle, testAnthropic, testAzure, testBedrock, testGoogle, testOpenAI } from './modelTests.ts';
import { result } from './providerMessages.ts';
import { getChannel, getPreset, providerBase, shareKey } from './providerPresets.ts';
import { keyProblem, type ProviderStore } from './providerStore.ts';
import { reachedAt, vendorHosts } from './vendorHosts.ts';
import { idsIn, refusalMessage, send, unansweredMessage } from './vendorRequest.ts';

const trim = (address: string) => address.replace(/\/+$/, '');

interface Resolved {
  presetId: string;
  region: string;
  channel: ProviderChannel;
  key: string;
  base: string;
  models: string[];
  extra: Record<string, string>;
  /** At the vendor's own host, not at one that the user has named in its place. */
  isAtVendor: boolean;
}

/** Tries a provider before it is saved, and asks it for its models. Nothing here fails: every outcome is a message. */
export class ProviderChecks {
  readonly #store: ProviderStore;
  readonly #isAiEnabled: () => boolean;

  constructor(store: ProviderStore, isAiEnabled: () => boolean) {
    this.#store = store;
    this.#isAiEnabled = isAiEnabled;
  }

  async testProvider(input: ProviderConfigInput): Promise<ProviderTestResult> {
    // Only the test depends on this switch; `listProviderModels` works with AI off.
    if (!this.#isAiEnabled()) return result(false, { code: 'aiOff' });
    const provider = this.#resolve(input);
    if ('code' in provider) return result(false, provider);
    const { channel, base, models } = provider;
    // The three named transports are tested without a base: `testModel` hands them the key, the
    // model and, for Bedrock and Azure, a value from `extra`.
    if (!base && !['google', 'bedrock', 'azure'].includes(channel.transport)) {
      return result(false, { code: 'needBaseUrl' });
    }
    // Blank ids are already gone here, so ['', ' '] counts as no model. Without this check an
    // empty list would have no failures and would be reported as `allOk` with a count of 0.
    if (!models.length) return result(false, { code: 'needModel' });
    // Each model catches its own error, so one that gets no answer can't hide the results of the
    // others. `Promise.all` keeps the order of `models`, which the index below relies on.
    const results = await Promise.all(
      models.map(model =>
        testModel(provider, model).catch((error: unknown) => result(false, unansweredMessage(error))),
      ),
    );
    const items = results.flatMap(({ ok, msg }, index) => (ok ? [] : [{ model: models[index]!, msg }]));
    if (!items.length) return result(true, { code: 'allOk', params: { count: models.length } });
    // When every model fails, the cause is probably shared, and the first message stands for all.
    // With one failure among three, `someFailed` carries that one model and its message.
    return items.length === models.length ? results[0]! : result(false, { code: 'someFailed', items });
  }

  async listProviderModels(input: ProviderConfigInput): Promise<ProviderModelsResult> {
    const provider = this.#resolve(input);
    // A throw from the listing becomes a message here, and so takes the same path as a refusal
    // that was returned.
    const outcome = 'code' in provider ? provider : await listModels(provider).catch(unansweredMessage);
    if ('code' in outcome) return { ...result(false, outcome), models: [] };
    const { models, isBorrowed } = outcome;
    const code = isBorrowed ? 'fetchedBorrowed' : 'fetched';
    return { ...result(true, { code, params: { count: models.length } }), models };
  }

  /** What a provider is reached with, or why it can't be. */
  #resolve(input: ProviderConfigInput): Resolved | ProviderMessage {
    const channel = getChannel(input.presetId, input.channel);
    if (!channel) return { code: 'unknownProvider', params: { id: input.presetId } };
    const stored = input.id ? this.#store.getProvider(input.id) : undefined;
    // This may be the stored key, when none was typed and the address still belongs to the same
    // owner. The check of its characters below covers both cases.
    const key = this.#store.keyFor(input);
    if (!key) return { code: 'needKey' };
    const char = keyProblem(key);
    if (char) return { code: 'badKeyChar', params: { char } };
    // Values in `input.extra` win over stored ones even when blank: a stored region 'eu' edited to
    // '' ends as a missing region, not as 'eu'.
    return {
      presetId: input.presetId,
      region: input.region,
      channel,
      key,
      base: reachedAt(trim(providerBase(input) ?? '')),
      models: input.models.map(model => model.trim()).filter(Boolean),
      extra: { ...stored?.extra, ...input.extra },
      isAtVendor: shareKey(input, { ...input, baseUrl: undefined }),
    };
  }
}

function testModel({ presetId, channel, key, base, extra }: Resolved, model: string): Promise<ProviderTestResult> {
  switch (channel.transport) {
    case 'anthropic':
      return testAnthropic(key, model, base, presetId === 'anthropic');
    case 'openai':
      return testOpenAI(key, model, base);
    case 'google':
      return testGoogle(key, model);
    case 'bedrock':
      return testBedrock(key, model, extra['region']?.trim() ?? '');
    case 'azure':
      return testAzure(key, model, extra['resourceName']?.trim() ?? '');
  }
}

type Listed = { models: string[]; isBorrowed?: boolean };

async function listModels(provider: Resolved): Promise<Listed | ProviderMessage> {
  const { presetId, channel, key, extra } = provider;
  // This comes before any request, so a channel without the flag never sends the key just to find
  // out.
  if (!channel.canListModels) return { code: 'noListChannel' };
  if (channel.transport === 'bedrock') return listBedrock(key, extra['region']?.trim() ?? '');
  if (channel.transport === 'google') {
    const response = await listGoogle(key);
    return response.ok ? { models: await googleIds(response) } : refusalMessage(response, key);
  }
  const isOfficial = presetId === 'anthropic';
  // `x-api-key` goes along in both cases. Other vendors also get the key as a bearer token, since
  // they differ in which header they read.
  const own: Record<string, string> = isOfficial
    ? { 'anthropic-version': '2023-06-01' }
    : { authorization: `Bearer ${key}` };
  let problem: ProviderMessage = { code: 'noListApi' };
  // The first address with a non-empty list ends the search. Otherwise the problem of the last
  // address tried is reported, or `noListApi` if there was none to try.
  for (const address of listingBases(provider)) {
    try {
      const response = await send(`${address}/models`, { 'x-api-key': key, ...own });
      // Reading the ids stays inside the `try`, so a body that can't be read moves on to the next
      // address like a failed connection.
      const ids = response.ok ? await idsIn(response, 'data', 'id') : undefined;
      if (ids?.length) return { models: ids.sort(), isBorrowed: channel.transport === 'anthropic' && !isOfficial };
      problem = response.ok ? { code: 'emptyList' } : await refusalMessage(response, key);
    } catch (error) {
      problem = unansweredMessage(error);
    }
  }
  return problem;
}

/** Where a vendor may list its models, the likeliest first. */
function listingBases({ presetId, channel, region, base, isAtVendor }: Resolved): string[] {
  if (presetId === 'anthropic') return [`${base}/v1`];
  if (channel.transport !== 'anthropic') return [base || vendorHosts.openai()];
  // Endpoints for coding plans list nothing; the same vendor's other one does.
  const sibling = getPreset(presetId)?.channels.find(({ transport }) => transport === 'openai');
  const borrowed = isAtVendor && sibling && providerBase({ presetId, channel: 'openai', region });
  if (borrowed) return [reachedAt(trim(borrowed))];
  if (!base) return [];
  const root = base.replace(/\/anthropic$/, '');
  return [...new Set([`${root}/v1`, root, base])];
}

async function listBedrock(key: string, region: string): Promise<Listed | ProviderMessage> {
  if (!region) return { code: 'needRegion' };
  const host = vendorHosts.bedrockControl(region);
  let problem: ProviderMessage = { code: 'noListApi' };
  // A failed read answers an empty list and leaves its reason in `problem`, so the other read
  // still gets its chance.
  const read = async (path: string, list: string, id: string, isOffered: (entry: Summary) => boolean) => {
    try {
      const response = await send(`${host}${path}`, { authorization: `Bearer ${key}` });
      if (response.ok) {
        const entries = ((await response.json()) as Record<string, Summary[] | undefined>)[list] ?? [];
        // `flatMap` drops an entry without the id, because an empty array adds nothing.
        return entries.filter(isOffered).flatMap(entry => (entry[id] as string | undefined) ?? []);
      }
      problem = await refusalMessage(response, key);
    } catch (error) {
      problem = unansweredMessage(error);
    }
    return [];
  };
  const profiles = await read(
    '/inference-profiles?maxResults=1000',
    'inferenceProfileSummaries',
    'inferenceProfileId',
    ({ status }) => status !== 'INACTIVE',
  );
  // Only models that can be called on demand by their own id are kept; an entry without a list of
  // inference types is left out.
  const models = await read(
    '/foundation-models?byOutputModality=TEXT',
    'modelSummaries',
    'modelId',
    ({ inferenceTypesSupported: types }) => Array.isArray(types) && types.includes('ON_DEMAND'),
  );
  const all = [...new Set([...profiles, ...models])];
  // One successful read is enough, and the other's problem is then dropped. If both fail, the
  // later one is reported.
  return all.length ? { models: all } : problem;
}
type Summary = Record<string, unknown>;
