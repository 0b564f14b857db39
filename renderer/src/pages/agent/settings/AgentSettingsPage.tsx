import { Check, Plus, Trash2 } from 'lucide-react';
import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import { useShellBreadcrumb } from '#page/app/context/Breadcrumbs.tsx';
import { useAiEnabled } from '#page/app/context/useAiEnabled.ts';
import { useTabMeta } from '#page/app/context/useTabMeta.ts';
import { Button } from '#page/components/Button.tsx';
import { IconButton } from '#page/components/IconButton.tsx';
import { LoadingState } from '#page/components/LoadingState.tsx';
import { QueryErrorState } from '#page/components/QueryErrorState.tsx';
import { Switch } from '#page/components/Switch.tsx';
import { useConfirm } from '#page/components/useConfirm.tsx';
import { useSave } from '#page/components/useSave.ts';
import { ProviderDialog } from './ProviderDialog.tsx';

async function readSources() {
  const { engines, providers } = window.qan.agent;
  const [list, defaults, { presets, configured }] = await Promise.all([
    engines.list(),
    engines.getDefaults(),
    providers.list(),
  ]);
  return { list, defaults, presets, configured };
}

/** Which models the agent can use, and which one new conversations take. */
export function AgentSettingsPage() {
  const { t } = useTranslation('agent');
  const kind = t('nav:agentSettings');
  useTabMeta({ title: kind, kind, fields: [] });
  useShellBreadcrumb([t('nav:agent'), kind]);

  const ai = useAiEnabled();
  const confirm = useConfirm();
  const [adding, setAdding] = useState(false);
  const sources = useAsyncData(() => readSources(), []);
  const { data, refresh } = sources;
  useEffect(() => window.qan.agent.onEnginesChanged(() => void refresh()), [refresh]);
  const failed = t('provider.actionFailed');
  const { save: setEnabled, saving } = useSave(ai.update, { failed });
  const { save: setDefaults } = useSave(window.qan.agent.engines.setDefaults, { failed });
  const { save: remove } = useSave(window.qan.agent.providers.remove, { failed });

  const use = async (engine: string) => {
    if (data && (await setDefaults({ ...data.defaults, engine, model: '' }))) await refresh();
  };
  const askToRemove = async (id: string, name: string) => {
    const sure = await confirm({ title: t('provider.delete'), description: name, danger: true });
    if (sure && (await remove(id))) await refresh();
  };

  if (sources.loading) return <LoadingState />;
  if (!data) return <QueryErrorState error={sources.cause} onRetry={refresh} />;
  return (
    <section className="rounded-card border border-border bg-card">
      <header className="flex flex-wrap items-center gap-3 border-b border-border px-4 py-2.5">
        <h2 className="font-semibold">{t('provider.sourcesTitle')}</h2>
        <Switch
          size="sm"
          aria-label={t('availability.title')}
          checked={ai.enabled}
          disabled={!ai.ready || saving}
          onCheckedChange={enabled => void setEnabled(enabled)}
        />
        <span>{t('availability.title')}</span>
        <Button className="ml-auto" onClick={() => setAdding(true)}>
          <Plus aria-hidden />
          {t('provider.addTitle')}
        </Button>
      </header>
      <ul>
        {data.list.map(({ id, label, available, reason, models }) => {
          const inUse = id === data.defaults.engine;
          return (
            <li key={id} className="flex items-center gap-3 border-b border-border px-4 py-2.5 last:border-b-0">
              <div className="min-w-0 flex-1">
                <p className="truncate font-medium">{label}</p>
                <p className="truncate text-[13px] text-muted-foreground">
                  {available ? models.map(model => model.label).join(', ') : reason}
                </p>
              </div>
              {inUse ? (
                <span className="flex items-center gap-1.5 text-primary">
                  <Check aria-hidden className="size-4" />
                  {t('provider.using')}
                </span>
              ) : (
                <Button size="sm" variant="outline" disabled={!available} onClick={() => void use(id)}>
                  {t('provider.use')}
                </Button>
              )}
              {data.configured.some(provider => provider.id === id) && (
                <IconButton
                  label={inUse ? t('provider.switchBeforeRemove') : t('provider.delete')}
                  disabled={inUse}
                  onClick={() => void askToRemove(id, label)}
                >
                  <Trash2 aria-hidden />
                </IconButton>
              )}
            </li>
          );
        })}
      </ul>
      {adding && (
        <ProviderDialog
          presets={data.presets}
          onClose={() => setAdding(false)}
          onSaved={() => {
            setAdding(false);
            void refresh();
          }}
        />
      )}
    </section>
  );
}
