/*
 * Draws the inputs for a provider's name, channel, region, address, extra fields and key. It keeps
 * no state: each value comes from `draft`, and each edit goes out through `onChange` as a part to
 * merge, or through `onSwitch` as a whole new draft. The channel found for the draft decides which
 * of the inputs appear.
 */
import { useTranslation } from 'react-i18next';
import type { ApiProviderPreset } from '#bridge/agent.ts';
import { ChoicePills } from '#page/components/ChoicePills.tsx';
import { Input } from '#page/components/Input.tsx';
import { HintedField } from '../HintedField.tsx';
import { channelOf, keepsKey, type ProviderDraft, switchChannel } from './providerDraft.ts';
import { defaultName, usePresetLabels } from './usePresetLabels.ts';

/**
 * `onChange` merges one level deep. `extra` is therefore replaced as a whole, and an edit of one
 * extra field has to spread the others in, or they would be lost.
 */
interface ProviderFieldsProps {
  draft: ProviderDraft;
  preset: ApiProviderPreset;
  onChange: (part: Partial<ProviderDraft>) => void;
  /** Another channel changes most of the draft. */
  onSwitch: (draft: ProviderDraft) => void;
}

/** How a vendor is reached, and with which key. */
export function ProviderFields({ draft, preset, onChange, onSwitch }: ProviderFieldsProps) {
  const { t } = useTranslation('agent');
  const labels = usePresetLabels();
  // An unknown `draft.channel` yields the preset's first channel, and the inputs then follow that
  // one.
  const channel = channelOf(preset, draft.channel);
  // A channel may leave out `fields`, hence the empty default. The region choice needs both
  // endpoints: with one of them there is nothing to choose. Picking a region also overwrites the
  // typed address with that region's endpoint.
  const { endpoints, transport, fields = [] } = channel;
  const keyHint = !draft.id
    ? 'provider.keyPlaceholder'
    : keepsKey(draft, preset)
      ? 'provider.keyKeep'
      : 'common:secret.anew';
  // These two channels are described by an extra field instead, `region` or `resourceName`, whose
  // form `canSubmit` checks. Only the input is hidden: a `baseUrl` in the draft stays there.
  const hasAddress = transport !== 'bedrock' && transport !== 'azure';
  return (
    <>
      <HintedField label={t('provider.fieldName')}>
        {id => (
          <Input
            id={id}
            value={draft.name}
            placeholder={t('provider.namePlaceholder')}
            onChange={event => onChange({ name: event.target.value })}
          />
        )}
      </HintedField>
      {preset.channels.length > 1 && (
        <HintedField label={t('provider.fieldChannel')} hint={labels.channelHelp(preset.id, channel)}>
          {() => (
            <ChoicePills
              ariaLabel={t('provider.fieldChannel')}
              value={transport}
              options={preset.channels.map(each => ({
                value: each.transport,
                label: labels.channelLabel(preset.id, each),
              }))}
              onChange={next => next !== transport && onSwitch(switchChannel(draft, preset, next, defaultName(labels)))}
            />
          )}
        </HintedField>
      )}
      {endpoints.intl && endpoints.cn && (
        <HintedField label={t('provider.fieldRegion')}>
          {() => (
            <ChoicePills
              ariaLabel={t('provider.fieldRegion')}
              value={draft.region}
              options={[
                { value: 'intl', label: t('provider.global') },
                { value: 'cn', label: t('provider.cn') },
              ]}
              onChange={region => onChange({ region, baseUrl: endpoints[region] ?? '' })}
            />
          )}
        </HintedField>
      )}
      {hasAddress && (
        <HintedField label="Base URL">
          {id => (
            <Input
              id={id}
              value={draft.baseUrl}
              placeholder={transport === 'anthropic' ? t('provider.baseUrlPlaceholder') : 'https://…/v1'}
              onChange={event => onChange({ baseUrl: event.target.value })}
            />
          )}
        </HintedField>
      )}
      {fields.map(({ key, label, placeholder }) => (
        <HintedField key={key} label={key === 'resourceName' ? t('provider.resourceName') : label}>
          {id => (
            <Input
              id={id}
              value={draft.extra[key] ?? ''}
              placeholder={placeholder}
              onChange={event => onChange({ extra: { ...draft.extra, [key]: event.target.value } })}
            />
          )}
        </HintedField>
      ))}
      <HintedField label="API key" hint={draft.id ? undefined : labels.presetHelp(preset)}>
        {id => (
          <Input
            id={id}
            type="password"
            autoComplete="off"
            value={draft.apiKey}
            placeholder={t(keyHint)}
            onChange={event => onChange({ apiKey: event.target.value })}
          />
        )}
      </HintedField>
    </>
  );
}
