import { randomUUID } from 'node:crypto';
import { join } from 'node:path';
import type { ConfiguredProvider, ProviderConfigInput } from '#bridge/agent.ts';
import type { SecretStorage } from '#shell/index.ts';
import { EncryptedList } from '../encryptedList.ts';
import { MsgError } from './providerMessages.ts';
import { defaultInstanceName, getChannel, shareKey } from './providerPresets.ts';

export interface StoredProvider extends ConfiguredProvider {
  apiKey: string;
}

/** The first character that no key holds; white space is named by its symbol. */
export function keyProblem(key: string): string | undefined {
  const character = Array.from(key).find(one => !/^[!-~]$/.test(one));
  return character && /\s/.test(character) ? '␠' : character;
}

const filled = (texts: string[]) => texts.map(text => text.trim()).filter(Boolean);

function trimmedValues(record: Record<string, string>): Record<string, string> {
  const entries = Object.entries(record).map(([key, value]) => [key, value.trim()] as const);
  return Object.fromEntries(entries.filter(([, value]) => value));
}

/** A stored record, as long as its preset still has the channel. */
function take(record: unknown): StoredProvider[] {
  const { id, presetId, channel, models } = (record ?? {}) as Partial<StoredProvider>;
  const isWhole =
    typeof id === 'string' &&
    id &&
    typeof presetId === 'string' &&
    typeof channel === 'string' &&
    Array.isArray(models);
  return isWhole && getChannel(presetId, channel) ? [record as StoredProvider] : [];
}

/** The providers that the user has set up, with their keys, which never leave the host. */
export class ProviderStore {
  readonly #list: EncryptedList<StoredProvider>;

  constructor(agentFolder: string, secrets: SecretStorage) {
    this.#list = new EncryptedList(join(agentFolder, 'providers.dat'), secrets, take);
  }

  listConfiguredProviders(): ConfiguredProvider[] {
    return this.#list.read().map(({ apiKey: _secret, ...provider }) => provider);
  }

  getProvider(id: string): StoredProvider | undefined {
    return this.#list.read().find(provider => provider.id === id);
  }

  /** The key with which to reach a provider as it is edited: the typed one, else what is stored for the same host. */
  keyFor(input: ProviderConfigInput): string {
    const stored = input.id ? this.getProvider(input.id) : undefined;
    const isSameHost = stored && shareKey(stored, { ...input, extra: { ...stored.extra, ...input.extra } });
    return input.apiKey.trim() || (isSameHost ? stored.apiKey.trim() : '');
  }

  /** Answers the provider's id. */
  saveProvider(input: ProviderConfigInput): string {
    const problem = keyProblem(input.apiKey.trim());
    if (problem) throw new Error(`BAD_KEY_CHAR:${problem}`);
    const existing = input.id ? this.getProvider(input.id) : undefined;
    const apiKey = this.keyFor(input);
    if (existing?.apiKey && !apiKey) throw new MsgError({ code: 'needKey' });
    const { presetId, channel, region } = input;
    const provider: StoredProvider = {
      // Chats name their provider: it keeps its id whatever changes.
      id: existing?.id ?? randomUUID(),
      presetId,
      name: input.name.trim() || defaultInstanceName(presetId, channel),
      channel,
      region,
      apiKey,
      baseUrl: input.baseUrl?.trim() || undefined,
      models: filled(input.models),
      extra: trimmedValues({ ...existing?.extra, ...input.extra }),
      hasKey: true,
    };
    this.#list.write([...this.#without(provider.id), provider]);
    return provider.id;
  }

  removeProvider(id: string): void {
    this.#list.write(this.#without(id));
  }

  /** The model to ask for a chat: its own when the provider offers it, else the provider's first. */
  resolveModel(id: string, chatModel: string): string {
    const models = this.getProvider(id)?.models ?? [];
    return models.includes(chatModel) ? chatModel : models[0] || chatModel;
  }

  #without(id: string): StoredProvider[] {
    return this.#list.read().filter(provider => provider.id !== id);
  }
}
