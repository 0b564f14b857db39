/*
 * Shows which workspace is active and how the local engine is doing, with a way out of the
 * settings to the workspace pages. The active workspace from context picks the branch: a card plus
 * the engine's state, or a prompt to select one. Both ways out go through goTo, which closes the
 * settings before it navigates. The card asks the bridge for the metadata of a remote workspace
 * and uses the answer just to decide on a warning, while the engine part reads its status from a
 * hook and can open the engine's logs.
 */
import { useQuery } from '@tanstack/react-query';
import { Cloud, Database, FolderOpen, Layers, Server, TriangleAlert } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { pathTo } from '#common/pathTo.ts';
import type { Workspace } from '#bridge/workspace.ts';
import { errorMessage } from '#page/api/errorMessage.ts';
import { Button } from '#page/components/Button.tsx';
import { useToast } from '#page/components/useToast.tsx';
import { workspaceDisplayName } from '#page/components/workspaceDisplayName.ts';
import { usePanes } from '../context/PanesContext.tsx';
import { useLocalEngine } from '../context/useLocalEngine.ts';
import { useWorkspace } from '../context/WorkspaceContext.tsx';
import { SettingRow } from './SettingRow.tsx';

const ICONS = { remote: Cloud, shared: Database, local: Server };
const heading = 'mb-2 text-title font-semibold';
const card = 'flex flex-wrap items-center gap-3 rounded-card border border-border p-4';
const tile = 'grid size-9 shrink-0 place-items-center rounded-control bg-secondary text-muted-on-shell';

export function EngineSection({ onClose }: { onClose: () => void }) {
  const { t } = useTranslation('settings');
  const { activeWorkspace } = useWorkspace();
  const { navigateFocused } = usePanes();
  // Closes the settings first, so that the page it goes to isn't left behind the dialog.
  const goTo = (path: string) => {
    onClose();
    navigateFocused(path);
  };
  // LocalEngine is keyed by the workspace id, so switching workspaces mounts it anew and drops its
  // busy state.
  return (
    <>
      <h3 className={heading}>{t('engine.currentWorkspace')}</h3>
      {activeWorkspace ? (
        <>
          <WorkspaceCard workspace={activeWorkspace} onManage={() => goTo(pathTo`/workspaces/${activeWorkspace.id}`)} />
          <LocalEngine key={activeWorkspace.id} />
        </>
      ) : (
        <div className={card}>
          <span className={tile}>
            <Layers aria-hidden className="size-4.5" />
          </span>
          <div className="min-w-0 flex-1 basis-56">
            <div className="font-medium">{t('engine.noWorkspace')}</div>
            <div className="text-caption text-muted-foreground">{t('engine.noWorkspaceHint')}</div>
          </div>
          <Button size="sm" onClick={() => goTo('/workspaces')}>
            {t('engine.selectWorkspace')}
          </Button>
        </div>
      )}
    </>
  );
}

function WorkspaceCard({ workspace, onManage }: { workspace: Workspace; onManage: () => void }) {
  const { t } = useTranslation('settings');
  const remote = workspace.type === 'remote';
  // Each mount asks again, even if a cached answer is still fresh, and a single failure counts at
  // once because there are no retries. A workspace that isn't remote sends no request.
  const meta = useQuery({
    queryKey: ['settings', 'workspaceMeta', workspace.id],
    queryFn: () => window.qan.workspace.fetchMeta(workspace.id),
    enabled: remote,
    refetchOnMount: 'always',
    retry: false,
  });
  // Three outcomes raise the warning: the call rejected, or it resolved with an error, or it
  // resolved asking for a login. While the first answer is pending all three are false, so no
  // warning flashes up during loading.
  const unavailable = remote && (meta.isError || !!meta.data?.error || !!meta.data?.needsLogin);
  // ICONS needs an entry for each workspace type, and so do the engine.kind translations.
  const Icon = ICONS[workspace.type];
  return (
    <div className={card}>
      <span className={tile}>
        <Icon aria-hidden className="size-4.5" />
      </span>
      <div className="min-w-0 flex-1 basis-56">
        <div className="font-medium wrap-anywhere">{workspaceDisplayName(workspace, t)}</div>
        <div className="text-caption text-muted-foreground">{t(`engine.kind.${workspace.type}`)}</div>
        {remote && <div className="text-caption break-all text-muted-foreground select-text">{workspace.baseUrl}</div>}
      </div>
      <Button variant="outline" size="sm" onClick={onManage}>
        {t('engine.manageWorkspace')}
      </Button>
      {unavailable && (
        <p className="flex basis-full items-center gap-2 text-caption text-warning">
          <TriangleAlert aria-hidden className="size-4 shrink-0" />
          {t('engine.metaUnavailable')}
        </p>
      )}
    </div>
  );
}

function LocalEngine() {
  const { t } = useTranslation('settings');
  const toast = useToast();
  const status = useLocalEngine();
  // True from the click until the bridge call settles; it disables the button so that a second
  // click can't start another call.
  const [busy, setBusy] = useState(false);
  const openLogs = async () => {
    setBusy(true);
    try {
      await window.qan.diagnostics.openLogs('engine');
    } catch (error) {
      // When no message can be drawn from the error, the button's own label stands in for it.
      toast.error(errorMessage(error) ?? t('about.openLogs'));
    } finally {
      setBusy(false);
    }
  };
  return (
    <section className="mt-6 border-t border-rule pt-5">
      <h3 className={heading}>{t('common:workspace.localEngine')}</h3>
      <SettingRow label={t('engine.runtime')}>{status ? t(`engine.phase.${status.phase}`) : '—'}</SettingRow>
      {status?.error && (
        <div role="alert" className="my-3 rounded-card border border-warning/30 bg-warning/8 px-3 py-2.5">
          {t('engine.startFailed')}
          <details className="mt-1 text-caption">
            <summary className="text-muted-foreground">{t('engine.details')}</summary>
            <p className="mt-1 wrap-anywhere whitespace-pre-wrap select-text">{status.error}</p>
          </details>
        </div>
      )}
      <Button variant="outline" size="sm" className="mt-3" disabled={busy} onClick={() => void openLogs()}>
        <FolderOpen aria-hidden />
        {t('about.openLogs')}
      </Button>
    </section>
  );
}
