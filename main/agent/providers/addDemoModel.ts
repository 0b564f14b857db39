import type { AgentPrefs } from '../dispatch/agentPrefs.ts';
import type { ProviderStore } from './providerStore.ts';

const NAME = 'Demo model';

/**
 * Sets up the demonstration model of a checkout, with which the agent can be tried without a key. It answers at another
 * address after every start. New chats take it until the user chooses something else.
 */
export function addDemoModel(providers: ProviderStore, prefs: AgentPrefs, baseUrl: string): void {
  const existing = providers.listConfiguredProviders().find(({ name, presetId }) => {
    return name === NAME && presetId === 'openai-compat';
  });
  const id = providers.saveProvider({
    id: existing?.id,
    presetId: 'openai-compat',
    name: NAME,
    channel: 'openai',
    region: 'intl',
    apiKey: 'demo',
    baseUrl,
    models: ['demo-model'],
  });
  if (!existing) prefs.setDefaults({ ...prefs.getDefaults(), engine: id, model: '' });
}
