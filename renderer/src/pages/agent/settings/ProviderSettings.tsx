/*
 * Draws the card of model sources: a header with count and actions, the table, and the dialogs
 * opened from them. Adding goes from the catalogue through startCreate to a draft, and editing
 * goes from a table row through startEdit to the same draft state. Engine dialogs are held by id
 * and looked up in the current query data on each render. The dialogs report back through
 * callbacks that clear this state and, where needed, refresh the sources.
 */
import { Plus, RefreshCw } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ConfiguredProvider } from '#bridge/agent.ts';
import { Badge } from '#page/components/Badge.tsx';
import { Button } from '#page/components/Button.tsx';
import { cn } from '#page/components/classNames.ts';
import { ReloginDialog } from '../engines/ReloginDialog.tsx';
import { AiAvailabilitySetting } from './AiAvailabilitySetting.tsx';
import { ProviderCatalogue } from './providers/ProviderCatalogue.tsx';
import { ProviderDialog } from './providers/ProviderDialog.tsx';
import { type ProviderDraft, startCreate, startEdit } from './providers/providerDraft.ts';
import { defaultName, usePresetLabels } from './providers/usePresetLabels.ts';
import { LocalEngineDialog } from './sources/LocalEngineDialog.tsx';
import { SourceTable } from './sources/SourceTable.tsx';
import { useLocalActions } from './sources/useLocalActions.ts';
import { isLocalEngine, useModelSources } from './sources/useModelSources.ts';

/** What the agent can run on, and which of it new conversations take. */
export function ProviderSettings({ onOpenMcp }: { onOpenMcp: () => void }) {
  const { t } = useTranslation('agent');
  const labels = usePresetLabels();
  const sources = useModelSources();
  const actions = useLocalActions();
  const [choosing, setChoosing] = useState(false);
  // Serves both adding and editing; a draft without an id is a new provider.
  const [draft, setDraft] = useState<ProviderDraft | null>(null);
  // An id rather than the engine itself, so an open dialog shows refreshed data and goes away if
  // the engine is no longer listed.
  const [editedEngine, setEditedEngine] = useState<string | null>(null);
  const [reloginEngine, setReloginEngine] = useState<string | null>(null);

  const engines = sources.engines.data ?? [];
  // Both lists are empty until the query has data, so the header and the catalogue need no loading
  // case.
  const { presets = [], configured = [] } = sources.providers.data ?? {};
  // Takes undefined as well, so it can be asked while there is no draft; the provider dialog then
  // stays closed.
  const presetOf = (id: string | undefined) => presets.find(preset => preset.id === id);
  const engineOf = (id: string | null | undefined) => engines.find(engine => engine.id === id);
  const local = engineOf(editedEngine);
  const draftPreset = presetOf(draft?.presetId);
  // Looks for the edited provider among the engines by its id. A new draft has no id, so no used
  // model is passed for it.
  const draftEngine = engineOf(draft?.id);

  const editProvider = (provider: ConfiguredProvider) => {
    // A provider whose preset is not in the list can't be edited: the click opens nothing.
    const preset = presetOf(provider.presetId);
    if (preset) setDraft(startEdit(preset, provider));
  };
  const editEngine = (id: string) => {
    // The actions live in this component and are shared by the dialogs of all engines, so they are
    // told to forget before the next engine's dialog opens.
    actions.forget();
    setEditedEngine(id);
  };
  return (
    <section className="overflow-hidden rounded-card border border-border bg-card">
      <header className="flex min-h-13 flex-wrap items-center gap-x-3 gap-y-2 px-4 py-2">
        <h2 className="text-title font-semibold">{t('provider.sourcesTitle')}</h2>
        <Badge variant="secondary" className="tnum">
          {engines.filter(isLocalEngine).length + configured.length}
        </Badge>
        <span aria-hidden className="h-4 w-px bg-border" />
        <AiAvailabilitySetting />
        <div className="ml-auto flex items-center gap-2">
          <Button
            size="icon"
            variant="ghost"
            className="size-8"
            aria-label={t('provider.localRefresh')}
            title={t('provider.localRefresh')}
            onClick={() => void sources.refresh()}
          >
            <RefreshCw aria-hidden className={cn(sources.refreshing && 'motion-safe:animate-spin')} />
          </Button>
          <Button size="sm" variant="outline" onClick={onOpenMcp}>
            {t('cap.mcpManageTitle')}
          </Button>
          <Button size="sm" onClick={() => setChoosing(true)}>
            <Plus aria-hidden />
            {t('provider.addTitle')}
          </Button>
        </div>
      </header>
      <SourceTable sources={sources} onEditEngine={editEngine} onEditProvider={editProvider} />

      {choosing && (
        <ProviderCatalogue
          presets={presets}
          onClose={() => setChoosing(false)}
          onChoose={preset => {
            // React batches both updates, so the catalogue gives way to the provider dialog in one
            // render.
            setChoosing(false);
            setDraft(startCreate(preset, defaultName(labels)));
          }}
        />
      )}
      {draft && draftPreset && (
        <ProviderDialog
          initial={draft}
          preset={draftPreset}
          usedModel={draftEngine && sources.usedModel(draftEngine)}
          isOnly={!engines.some(({ id, available }) => available && id !== draft.id)}
          onClose={savedId => {
            // The draft read on the next line is the one this render captured, so clearing the
            // state first does no harm. Only a newly added provider is passed to useUnlessReady;
            // saving an edit or cancelling leaves the choice of source alone.
            setDraft(null);
            if (savedId && !draft.id) sources.useUnlessReady(savedId);
          }}
        />
      )}
      {local && (
        <LocalEngineDialog
          engine={local}
          usedModel={sources.usedModel(local)}
          actions={actions}
          onRefresh={() => void sources.refresh()}
          onRelogin={() => {
            // Closes the engine's dialog before the login one opens. The id comes from this
            // render's engine, so it is still there after the reset.
            setEditedEngine(null);
            setReloginEngine(local.id);
          }}
          onClose={() => setEditedEngine(null)}
        />
      )}
      <ReloginDialog
        engine={reloginEngine}
        onClose={() => setReloginEngine(null)}
        onDone={() => void sources.refresh()}
      />
    </section>
  );
}
