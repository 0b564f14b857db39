/*
 * Draws one table row for an engine and lets the user pick a model and put it to use. The row
 * keeps no state: picks, the running save and its failure live in the shared `sources`, so each
 * row reads them by its engine. Picking a model only changes what the row shows; the action button
 * then saves it as the default for new conversations. A row without an engine still shows its name
 * and can be edited, but offers no models.
 */
import { Check } from 'lucide-react';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import type { EngineInfo } from '#bridge/agent.ts';
import { Button } from '#page/components/Button.tsx';
import { cn } from '#page/components/classNames.ts';
import { FailureText } from '#page/components/FailureText.tsx';
import { Select } from '#page/components/Select.tsx';
import { WorkButton } from '#page/components/WorkButton.tsx';
import { AiProviderLogo } from '../../engines/AiProviderLogo.tsx';
import type { ModelSources } from './useModelSources.ts';

interface SourceRowProps {
  sources: ModelSources;
  /** A provider without models is none. */
  engine: EngineInfo | undefined;
  logo?: string | undefined;
  name: string;
  /** Stands after the name. */
  badge?: ReactNode;
  /** Stands below the name. */
  detail?: string | undefined;
  channel: ReactNode;
  onEdit: () => void;
}

/** One engine with the model that new conversations would take of it. */
export function SourceRow({ sources, engine, logo, name, badge, detail, channel, onEdit }: SourceRowProps) {
  const { t } = useTranslation('agent');
  // The test is against undefined, not for truth, because an empty string is a valid model here:
  // it stands for the engine's own default.
  const isUsed = engine?.available && sources.usedModel(engine) !== undefined;
  // `savingId` names whichever engine is being saved, so one running save locks the choice in all
  // rows. An engine without models can't be chosen either.
  const canChoose = Boolean(engine?.available && engine.models.length > 0 && !sources.savingId);
  return (
    <tr
      className={cn(
        'h-13 *:border-t *:border-rule',
        isUsed && 'bg-brand/8 *:first:shadow-[inset_2px_0_0_rgb(var(--brand))]',
      )}
    >
      <td className="py-1 pr-3 pl-4">
        <div className="flex items-center gap-3">
          <AiProviderLogo logo={logo} className={cn('size-7', !engine?.available && 'opacity-50')} />
          <div className="min-w-0">
            <div className="flex flex-wrap items-center gap-x-2 gap-y-0.5">
              <span title={name} className="max-w-full truncate font-medium">
                {name}
              </span>
              {badge}
            </div>
            {detail && (
              <div title={detail} className="truncate text-caption text-muted-foreground">
                {detail}
              </div>
            )}
          </div>
        </div>
      </td>
      <td className="px-3 py-1">
        <div className="flex flex-wrap gap-1.5">{channel}</div>
      </td>
      <td className="px-3 py-1">
        <Select
          ariaLabel={t('models.available')}
          className="h-8"
          placeholder=""
          value={engine && sources.picked(engine)}
          options={(engine?.models ?? []).map(({ id, label }) => ({ value: id, label: label || id }))}
          disabled={!canChoose}
          onChange={model => engine && sources.pick(engine.id, model)}
        />
      </td>
      <td className="py-1 pr-4 pl-3">
        <div className="flex flex-wrap items-center justify-end gap-x-2 gap-y-1">
          <UseAction sources={sources} engine={engine} disabled={!canChoose} />
          <Button size="sm" variant="outline" aria-label={`${t('provider.edit')} ${name}`} onClick={onEdit}>
            {t('provider.edit')}
          </Button>
        </div>
        {engine && sources.failureOf(engine.id) && (
          <FailureText className="mt-1 ml-auto max-w-56 text-right text-caption">
            {sources.failureOf(engine.id)}
          </FailureText>
        )}
      </td>
    </tr>
  );
}

/**
 * Shows a mark instead of a button when the picked model is the one in use. Otherwise the button
 * saves the pick: with model a in use and b picked, it asks to confirm the change in the filled
 * style; with another engine in use, it is the outlined offer to use this one.
 */
function UseAction({ sources, engine, disabled }: Pick<SourceRowProps, 'sources' | 'engine'> & { disabled: boolean }) {
  const { t } = useTranslation('agent');
  // An engine that isn't available counts as not in use, even if the defaults still name it, so it
  // gets the disabled button and not the mark.
  const used = engine?.available ? sources.usedModel(engine) : undefined;
  if (engine && used !== undefined && used === sources.picked(engine)) {
    return (
      <span className="inline-flex items-center gap-1.5 font-medium whitespace-nowrap text-brand-ink">
        <Check aria-hidden className="size-4" />
        {t('provider.using')}
      </span>
    );
  }
  // `disabled` holds for a save of any engine, while `working` holds only for the row whose engine
  // is being saved.
  return (
    <WorkButton
      size="sm"
      variant={used === undefined ? 'outline' : 'default'}
      working={engine !== undefined && sources.savingId === engine.id}
      disabled={disabled}
      onClick={() => engine && sources.use(engine)}
    >
      {t(used === undefined ? 'provider.use' : 'provider.confirmUse')}
    </WorkButton>
  );
}
