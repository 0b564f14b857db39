/*
 * Lists how much disk space the app's data, cache, logs and the rest take up, and offers clearing
 * the cache, opening the logs and exporting diagnostics. The sizes come from one query. The three
 * actions go through run, which records the one in progress and turns a rejection into a toast.
 * Clearing the cache first passes through a confirmation dialog, then reads the sizes again.
 */
import { useQuery } from '@tanstack/react-query';
import { Archive } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { StorageUsage } from '#bridge/diagnostics.ts';
import { errorMessage } from '#page/api/errorMessage.ts';
import { Button } from '#page/components/Button.tsx';
import { Skeleton } from '#page/components/Skeleton.tsx';
import { useToast } from '#page/components/useToast.tsx';
import { WorkButton } from '#page/components/WorkButton.tsx';
import { ClearCacheDialog } from './ClearCacheDialog.tsx';
import { SettingRow } from './SettingRow.tsx';
import { storageSize } from './storageSize.ts';
import { useDiagnosticsExport } from './useDiagnosticsExport.ts';

type Action = 'clearCache' | 'openLogs' | 'export';

/** What Tesvo keeps on this machine, and what to send when something is wrong with it. */
export function StorageSection() {
  const { t } = useTranslation('settings');
  const toast = useToast();
  const exportPackage = useDiagnosticsExport();
  const usage = useQuery({
    queryKey: ['diagnostics', 'storageUsage'],
    queryFn: () => window.qan.diagnostics.usage(),
    refetchOnMount: 'always',
    retry: false,
  });
  // Null means idle. Any other value disables all three action buttons, so two actions can't
  // overlap, and tells which of them shows itself as working.
  const [running, setRunning] = useState<Action | null>(null);
  const [confirming, setConfirming] = useState(false);

  // Work has to reject to be reported as failed; a promise that resolves counts as done, without a
  // message. The finally block frees the buttons in both cases.
  const run = async (action: Action, work: () => Promise<void>) => {
    setRunning(action);
    try {
      await work();
    } catch (error) {
      toast.error(t('about.actionFailed', { error: errorMessage(error) ?? '' }));
    } finally {
      setRunning(null);
    }
  };
  // The order matters: if clearing rejects, the next lines are skipped and the dialog stays open
  // for another try. The refetch is awaited, so the buttons stay disabled until the new sizes are
  // in.
  const clearCache = async () => {
    await window.qan.diagnostics.clearCache();
    setConfirming(false);
    await usage.refetch();
  };

  // Known sizes stay visible during a refetch. The skeleton appears just while there is nothing to
  // show yet, and a dash once the query has failed without data.
  const size = (kind: keyof StorageUsage) => {
    if (usage.data) return storageSize(usage.data[kind]);
    return usage.isFetching ? <Skeleton className="h-4 w-14" /> : '—';
  };
  const usageRow = (kind: keyof StorageUsage, button?: ReactNode) => (
    <SettingRow label={t(`about.${kind}`)} description={t(`about.${kind}Hint`)}>
      <span className="tnum text-muted-foreground">{size(kind)}</span>
      {button}
    </SettingRow>
  );
  return (
    <div aria-busy={usage.isFetching}>
      {usageRow('data')}
      {usageRow(
        'cache',
        <Button variant="outline" size="sm" disabled={running !== null} onClick={() => setConfirming(true)}>
          {t('common:help.clearCache')}
        </Button>,
      )}
      {usageRow(
        'logs',
        <Button
          variant="outline"
          size="sm"
          disabled={running !== null}
          onClick={() => void run('openLogs', () => window.qan.diagnostics.openLogs())}
        >
          {t('about.openLogs')}
        </Button>,
      )}
      {usageRow('other')}
      <SettingRow label={t('common:help.export')} description={t('about.exportHint')}>
        <WorkButton
          variant="outline"
          size="sm"
          Icon={Archive}
          working={running === 'export'}
          disabled={running !== null}
          onClick={() => void run('export', exportPackage)}
        >
          {t('common:action.export')}
        </WorkButton>
      </SettingRow>
      {usage.isError && (
        <Button
          variant="outline"
          size="sm"
          className="mt-3"
          disabled={usage.isFetching}
          onClick={() => void usage.refetch()}
        >
          {t('common:action.retry')}
        </Button>
      )}
      <ClearCacheDialog
        open={confirming}
        clearing={running === 'clearCache'}
        onCancel={() => setConfirming(false)}
        onConfirm={() => void run('clearCache', clearCache)}
      />
    </div>
  );
}
