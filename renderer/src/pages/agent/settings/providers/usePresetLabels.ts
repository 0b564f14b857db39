import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { ApiProviderPreset, ProviderChannel } from '#bridge/agent.ts';

/** The host's English texts of vendors and their channels, in the user's language where there is one. */
export function usePresetLabels() {
  const { t } = useTranslation('agent');
  return useMemo(() => {
    const text = (key: string, fallback = '') => t(`presets.${key}`, { defaultValue: fallback });
    const channelLabel = (presetId: string, { transport, label }: ProviderChannel) =>
      text(`${presetId}.${transport}.label`, label);
    return {
      presetName: ({ id, name }: ApiProviderPreset) => text(`${id}.name`, name),
      presetHelp: ({ id, help }: ApiProviderPreset) => text(`${id}.help`, help),
      channelLabel,
      channelShort: (presetId: string, channel: ProviderChannel) =>
        text(`${presetId}.${channel.transport}.short`, channel.short || channelLabel(presetId, channel)),
      channelHelp: (presetId: string, { transport, help }: ProviderChannel) =>
        text(`${presetId}.${transport}.help`, help),
    };
  }, [t]);
}

export type PresetLabels = ReturnType<typeof usePresetLabels>;

/** What a provider is called until the user gives it a name. */
export const defaultName =
  ({ presetName, channelShort }: PresetLabels) =>
  (preset: ApiProviderPreset, channel: ProviderChannel): string =>
    preset.channels.length > 1 ? `${presetName(preset)} · ${channelShort(preset.id, channel)}` : presetName(preset);
