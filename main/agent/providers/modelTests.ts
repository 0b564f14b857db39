// The smallest request by which each kind of vendor shows that key and model work.
import type { ProviderMessage, ProviderTestResult } from '#bridge/agent.ts';
import { result } from './providerMessages.ts';
import { vendorHosts } from './vendorHosts.ts';
import { idsIn, refusalMessage, send } from './vendorRequest.ts';

const bearer = (key: string) => ({ authorization: `Bearer ${key}` });
const connected = (model: string) => result(true, { code: 'connected', params: { model } });
const failed = (msg: ProviderMessage) => result(false, msg);
/**
 * For a key that the vendor took, while the model is unknown there.
 */
const missing = (model: string) => failed({ code: 'keyOkModelMissing', params: { model } });
const hi = [{ role: 'user', content: 'hi' }];

/** A limit that is reached says that key and model were accepted; a web page says nothing of either. */
async function verdict(response: Response, model: string, key: string): Promise<ProviderTestResult> {
  if (response.status === 429) return connected(model);
  if (!response.ok) {
    // The key goes along so that it can be taken out of a refusal that repeats it.
    const refusal = await refusalMessage(response, key);
    // A model that thinks before it speaks can't be held to a single word.
    return /max_(?:completion_)?tokens/.test(`${refusal.params?.['detail']}`) ? connected(model) : failed(refusal);
  }
  // A body that isn't JSON becomes null and so ends as noModelApi, even with status 200. An empty
  // object passes; an object with an `error` doesn't.
  const answer = (await response.json().catch(() => null)) as { error?: unknown } | null;
  return typeof answer === 'object' && answer && !answer.error ? connected(model) : failed({ code: 'noModelApi' });
}

export async function testAnthropic(key: string, model: string, base: string, isOfficial: boolean) {
  // Other makers' endpoints get the key in both headers, as they may read either one. Anthropic
  // itself gets only x-api-key.
  const headers = { 'x-api-key': key, 'anthropic-version': '2023-06-01', ...(isOfficial ? {} : bearer(key)) };
  return verdict(await send(`${base}/v1/messages`, headers, { model, max_tokens: 1, messages: hi }), model, key);
}

/**
 * Asks the list of models first and sends a completion only if the list doesn't settle the matter.
 */
export async function testOpenAI(key: string, model: string, base: string): Promise<ProviderTestResult> {
  const address = base || vendorHosts.openai();
  // A list that can't be fetched proves nothing: the completion below decides, and its own failure
  // reaches the caller.
  const list = await send(`${address}/models`, bearer(key)).catch(() => undefined);
  // Here the key itself is refused, so a completion would tell no more.
  if (list?.status === 401 || list?.status === 403) return failed(await refusalMessage(list, key));
  // Ends as an empty array if the list failed or has another shape.
  const ids = (list?.ok && (await idsIn(list, 'data', 'id'))) || [];
  if (ids.includes(model)) return connected(model);
  // Some offer more than they list.
  const body = { model, messages: hi, max_completion_tokens: 1 };
  const answered = await verdict(await send(`${address}/chat/completions`, bearer(key), body), model, key);
  // Say the list holds only "large" and "demo-model" is tested: a 400 or 404 to the completion
  // then means a wrong model id, a good answer means that the list is incomplete. Without a list
  // the vendor's own refusal is passed on, since nothing shows that the key was taken.
  return ids.length && ['http400', 'http404'].includes(answered.msg.code) ? missing(model) : answered;
}

/**
 * The list alone decides here; no text is generated.
 */
export async function testGoogle(key: string, model: string): Promise<ProviderTestResult> {
  const response = await listGoogle(key);
  if (!response.ok) return failed(await refusalMessage(response, key));
  return (await googleIds(response)).includes(model) ? connected(model) : missing(model);
}
/**
 * The key travels in the query and not in a header, so it has to be encoded.
 */
export const listGoogle = (key: string): Promise<Response> =>
  send(`${vendorHosts.gemini()}/models?pageSize=1000&key=${encodeURIComponent(key)}`, {});
/**
 * The list says "models/x" where a configured model is just "x"; without the cut testGoogle would
 * find no match.
 */
export const googleIds = async (response: Response): Promise<string[]> =>
  ((await idsIn(response, 'models', 'name')) ?? []).map(name => name.replace(/^models\//, '')).filter(Boolean);

export async function testBedrock(key: string, model: string, region: string): Promise<ProviderTestResult> {
  // The region is part of the host name, so without it there is no address to ask.
  if (!region) return failed({ code: 'needRegion' });
  // Ids may hold characters that don't belong in a path: "us.a:1" becomes "us.a%3A1".
  const url = `${vendorHosts.bedrockRuntime(region)}/model/${encodeURIComponent(model)}/converse`;
  // This request has a shape of its own, with content as a list of parts, so `hi` can't be used.
  const body = { messages: [{ role: 'user', content: [{ text: 'hi' }] }], inferenceConfig: { maxTokens: 1 } };
  return verdict(await send(url, bearer(key), body), model, key);
}

export async function testAzure(key: string, model: string, resourceName: string): Promise<ProviderTestResult> {
  if (!resourceName) return failed({ code: 'needResourceName' });
  const url = `${vendorHosts.azure(resourceName)}/chat/completions`;
  // Azure takes the key in `api-key`, not as a bearer token. A model that refuses max_tokens still
  // counts as connected, through the pattern in verdict.
  return verdict(await send(url, { 'api-key': key }, { model, messages: hi, max_tokens: 1 }), model, key);
}
