/*
 * Lists the presets as tiles in a dialog, split into vendors and custom endpoints. A click hands
 * the whole preset to onChoose. The dialog doesn't close itself after that; the parent has to stop
 * rendering it, as ProviderSettings does before it starts a draft.
 */
import { Plus } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { ApiProviderPreset } from '#bridge/agent.ts';
import { Dialog, DialogBody, DialogContent, DialogHeader, DialogTitle } from '#page/components/Dialog.tsx';
import { AiProviderLogo } from '../../engines/AiProviderLogo.tsx';
import { usePresetLabels } from './usePresetLabels.ts';

interface ProviderCatalogueProps {
  presets: readonly ApiProviderPreset[];
  onChoose: (preset: ApiProviderPreset) => void;
  onClose: () => void;
}

/**
 * The id's ending is the only sign of a custom endpoint, so a preset given this suffix moves to
 * the second group.
 */
const isCustom = ({ id }: ApiProviderPreset) => id.endsWith('-compat');

/** All vendors, and the endpoints of one's own, to choose one from. */
export function ProviderCatalogue({ presets, onChoose, onClose }: ProviderCatalogueProps) {
  const { t } = useTranslation('agent');
  // The two filters are opposites, so each preset lands in exactly one group and keeps its order
  // there. A group without members still shows its heading.
  const groups = [
    { title: t('provider.vendors'), members: presets.filter(preset => !isCustom(preset)) },
    { title: t('provider.customEndpoints'), members: presets.filter(isCustom) },
  ];
  // Open for as long as it is mounted; a request to close is passed to the parent, which unmounts
  // it.
  return (
    <Dialog open onOpenChange={open => !open && onClose()}>
      <DialogContent className="max-w-152" aria-describedby={undefined}>
        <DialogHeader>
          <DialogTitle>{t('provider.addTitle')}</DialogTitle>
        </DialogHeader>
        <DialogBody className="flex flex-col gap-5">
          {groups.map(({ title, members }) => (
            <section key={title}>
              <h3 className="mb-2 text-caption font-medium text-muted-foreground">{title}</h3>
              <div className="grid gap-2 @min-[480px]/view:grid-cols-2">
                {members.map(preset => (
                  <PresetTile key={preset.id} preset={preset} onClick={() => onChoose(preset)} />
                ))}
              </div>
            </section>
          ))}
        </DialogBody>
      </DialogContent>
    </Dialog>
  );
}

/**
 * One preset as a button: its name above the short names of its channels, joined by dots. Both
 * lines are cut off when too long, so the tiles keep one height. The preset's id goes along with
 * each channel, since channelShort takes both to find the name.
 */
function PresetTile({ preset, onClick }: { preset: ApiProviderPreset; onClick: () => void }) {
  const { presetName, channelShort } = usePresetLabels();
  return (
    <button
      type="button"
      className="flex h-14 min-w-0 items-center gap-3 rounded-card border border-border px-3 text-left transition-colors duration-150 hover:bg-accent"
      onClick={onClick}
    >
      <AiProviderLogo logo={preset.logo} className="size-7" />
      <span className="min-w-0 flex-1">
        <span className="block truncate font-medium">{presetName(preset)}</span>
        <span className="block truncate text-caption text-muted-foreground">
          {preset.channels.map(channel => channelShort(preset.id, channel)).join(' · ')}
        </span>
      </span>
      <Plus aria-hidden className="size-4 shrink-0 text-muted-foreground" />
    </button>
  );
}
