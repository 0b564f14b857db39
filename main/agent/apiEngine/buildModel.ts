/*
 * Turns a provider's settings into a client for one model. The transport picks the client, and all
 * of them send through the same fetch. Only the anthropic and openai transports use the base URL
 * from the settings; the others take their address from vendorHosts.
 */
import { createAmazonBedrock } from '@ai-sdk/amazon-bedrock';
import { createAnthropic } from '@ai-sdk/anthropic';
import { createAzure } from '@ai-sdk/azure';
import { createGoogle } from '@ai-sdk/google';
import { createOpenAI } from '@ai-sdk/openai';
import { createOpenAICompatible } from '@ai-sdk/openai-compatible';
import type { LanguageModel } from 'ai';
import type { ApiConfig } from '../engineRun.ts';
import { vendorFetch as fetch } from '../providers/vendorFetch.ts';
import { reachedAt, vendorHosts } from '../providers/vendorHosts.ts';

/** The client for a provider's model. */
export function buildModel({ transport, apiKey, baseUrl, extra, model }: ApiConfig): LanguageModel {
  // Slashes at the end are cut, so that adding /v1 below never makes a double slash.
  const base = baseUrl && reachedAt(baseUrl.replace(/\/+$/, ''));
  switch (transport) {
    case 'google':
      return createGoogle({ apiKey, fetch, baseURL: vendorHosts.gemini() })(model);
    case 'anthropic':
      return createAnthropic({ apiKey, fetch, baseURL: base && `${base}/v1` })(model);
    case 'bedrock': {
      const region = extra['region'] ?? '';
      return createAmazonBedrock({ apiKey, fetch, region, baseURL: vendorHosts.bedrockRuntime(region) })(model);
    }
    case 'azure':
      return createAzure({ apiKey, fetch, baseURL: vendorHosts.azure(extra['resourceName'] ?? '') }).chat(model);
    case 'openai':
      // An own base URL gets the compatible client, which has to ask for the token counts to find
      // them in the stream.
      return base
        ? createOpenAICompatible({ name: 'api', apiKey, fetch, baseURL: base, includeUsage: true })(model)
        : createOpenAI({ apiKey, fetch, baseURL: vendorHosts.openai() })(model);
  }
}
