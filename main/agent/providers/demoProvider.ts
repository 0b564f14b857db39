import type { AgentPrefs } from '../dispatch/agentPrefs.ts';
import type { ProviderStore } from './providerStore.ts';

const NAME = 'Demo model';
const PRESET = 'openai-compat';

/**
 * Sets up the demonstration model of a checkout, with which the agent can be tried without a key. It answers at another
 * address after every start. New chats take it until the user chooses something else; once deleted it stays away.
 */
export function addDemoModel(providers: ProviderStore, prefs: AgentPrefs, baseUrl: string): void {
  if (prefs.isDemoModelDeleted()) return;
  const existing = providers.listConfiguredProviders().find(({ name, presetId }) => {
    return name === NAME && presetId === PRESET;
  });
  const id = providers.saveProvider({
    id: existing?.id,
    presetId: PRESET,
    name: NAME,
    channel: 'openai',
    region: 'intl',
    apiKey: 'demo',
    baseUrl,
    models: ['demo-model'],
  });
  if (!existing) prefs.setDefaults({ ...prefs.getDefaults(), engine: id, model: '' });
}

export function deleteProvider(providers: ProviderStore, prefs: AgentPrefs, id: string): void {
  const { name, presetId } = providers.getProvider(id) ?? {};
  providers.removeProvider(id);
  const defaults = prefs.getDefaults();
  // Without it the page offers Claude Code: a new chat mustn't take what is gone.
  if (defaults.engine === id) prefs.setDefaults({ ...defaults, engine: 'claude', model: '' });
  if (name === NAME && presetId === PRESET) prefs.noteDemoModelDeleted();
}
