import type { AnthropicOverride, ApiConfig } from '../engineRun.ts';
import { getChannel, providerBase, runsOnClaudeCode } from '../providers/providerPresets.ts';
import type { ProviderStore } from '../providers/providerStore.ts';
import { reachedAt } from '../providers/vendorHosts.ts';

/** How a provider is run: through the Claude engine, or through the API engine. */
export type ProviderRoute =
  | { anthropicOverride: AnthropicOverride }
  | { apiConfig: ApiConfig }
  | { problem: 'not-configured' | 'no-address' };

export function providerRoute(providers: ProviderStore, id: string, chatModel: string): ProviderRoute {
  const provider = providers.getProvider(id);
  const channel = provider && getChannel(provider.presetId, provider.channel);
  if (!provider?.apiKey || !channel) return { problem: 'not-configured' };
  const { presetId, apiKey, extra } = provider;
  const { transport } = channel;
  const baseUrl = providerBase(provider);
  const model = providers.resolveModel(id, chatModel);
  if (runsOnClaudeCode(provider)) {
    if (!baseUrl) return { problem: 'no-address' };
    return { anthropicOverride: { baseUrl: reachedAt(baseUrl), authToken: apiKey, model } };
  }
  // Without an address the key and the question would go to OpenAI, whoever the vendor is.
  if (transport === 'openai' && presetId !== 'openai' && !baseUrl) return { problem: 'no-address' };
  return { apiConfig: { transport, apiKey, baseUrl, extra, model } };
}
