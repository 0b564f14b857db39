import type { ApiProviderPreset, ConfiguredProvider, ProviderChannel, ProviderConfigInput } from '#bridge/agent.ts';
import { providerAddress } from '#common/providerAddress.ts';
import { providerOwner } from '#common/secretOwner.ts';
import { withoutInvisible } from '#common/withoutInvisible.ts';

/** A provider while it is being edited. A stored key never reaches the page: the field starts empty. */
export interface ProviderDraft {
  /** Absent for a new one. */
  id?: string;
  presetId: string;
  name: string;
  channel: string;
  region: 'intl' | 'cn';
  apiKey: string;
  baseUrl: string;
  extra: Readonly<Record<string, string>>;
  models: readonly string[];
  /** Whose the stored key is. */
  keyOwner?: string;
}

type NameOf = (preset: ApiProviderPreset, channel: ProviderChannel) => string;

export const channelOf = (preset: ApiProviderPreset, transport: string): ProviderChannel =>
  preset.channels.find(channel => channel.transport === transport) ?? preset.channels[0]!;

export const firstModels = (channel: ProviderChannel): string[] =>
  channel.models.flatMap(({ id }) => id || []).slice(0, 1);

export function startCreate(preset: ApiProviderPreset, defaultName: NameOf): ProviderDraft {
  const channel = preset.channels[0]!;
  const region = channel.endpoints.intl ? 'intl' : 'cn';
  return {
    presetId: preset.id,
    name: defaultName(preset, channel),
    channel: channel.transport,
    region,
    apiKey: '',
    baseUrl: channel.endpoints[region] ?? '',
    extra: {},
    models: firstModels(channel),
  };
}

export function startEdit(preset: ApiProviderPreset, provider: ConfiguredProvider): ProviderDraft {
  const { id, presetId, name, channel, region, baseUrl, extra, models } = provider;
  const address = baseUrl || channelOf(preset, channel).endpoints[region] || '';
  const draft = { id, presetId, name, channel, region, apiKey: '', baseUrl: address, extra, models };
  return { ...draft, keyOwner: ownerOf(draft, preset) };
}

function ownerOf({ channel, region, baseUrl, extra }: ProviderDraft, preset: ApiProviderPreset): string {
  const { endpoints } = channelOf(preset, channel);
  return providerOwner({ channel, address: providerAddress(endpoints, region, baseUrl), extra });
}

/** The stored key goes on being used: the draft is for the same host. */
export const keepsKey = (draft: ProviderDraft, preset: ApiProviderPreset): boolean =>
  draft.id !== undefined && draft.keyOwner === ownerOf(draft, preset);

/** Another road to the same vendor: what belongs to the old one goes, the user's own name and key stay. */
export function switchChannel(
  draft: ProviderDraft,
  preset: ApiProviderPreset,
  transport: string,
  defaultName: NameOf,
): ProviderDraft {
  const channel = channelOf(preset, transport);
  const { endpoints } = channel;
  const region = endpoints[draft.region] ? draft.region : endpoints.intl ? 'intl' : 'cn';
  const hasOwnName = draft.name !== defaultName(preset, channelOf(preset, draft.channel));
  return {
    ...draft,
    name: hasOwnName ? draft.name : defaultName(preset, channel),
    channel: channel.transport,
    region,
    baseUrl: endpoints[region] ?? '',
    extra: {},
    models: firstModels(channel),
  };
}

/** What the host tests and stores. An empty key keeps the stored one. */
export function inputFor({
  id,
  presetId,
  channel,
  region,
  name,
  apiKey,
  baseUrl,
  extra,
  models,
}: ProviderDraft): ProviderConfigInput {
  const address = baseUrl.trim();
  return {
    ...(id && { id }),
    presetId,
    channel,
    region,
    name: name.trim(),
    apiKey: withoutInvisible(apiKey).trim(),
    ...(address && { baseUrl: address }),
    extra: { ...extra },
    models: [...models],
  };
}

/** Extra fields that a vendor reads in one form only. */
const FORMS: Readonly<Record<string, { key: string; form: RegExp }>> = {
  bedrock: { key: 'region', form: /^[a-z]{2}(?:-[a-z]+)+-\d+$/ },
  azure: { key: 'resourceName', form: /^[a-z0-9](?:[a-z0-9-]*[a-z0-9])?$/ },
};

/** Whether there is enough to ask the vendor. */
export function canSubmit(draft: ProviderDraft, preset: ApiProviderPreset): boolean {
  const { endpoints, fields = [], transport } = channelOf(preset, draft.channel);
  const valueOf = (key: string) => draft.extra[key]?.trim() ?? '';
  const wanted = FORMS[transport];
  return (
    (keepsKey(draft, preset) || draft.apiKey.trim() !== '') &&
    draft.models.length > 0 &&
    Boolean(endpoints.intl || endpoints.cn || draft.baseUrl.trim()) &&
    fields.every(({ key, required }) => !required || valueOf(key)) &&
    (!wanted || wanted.form.test(valueOf(wanted.key)))
  );
}
