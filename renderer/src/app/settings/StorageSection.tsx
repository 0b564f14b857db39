import { useQuery } from '@tanstack/react-query';
import { Archive, LoaderCircle } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { StorageUsage } from '#bridge/diagnostics.ts';
import { errorMessage } from '#page/api/errorMessage.ts';
import { Button } from '#page/components/Button.tsx';
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#page/components/Dialog.tsx';
import { Skeleton } from '#page/components/Skeleton.tsx';
import { useToast } from '#page/components/useToast.tsx';
import { SettingRow } from './SettingRow.tsx';
import { storageSize } from './storageSize.ts';
import { useEngineVersion } from './useEngineVersion.ts';

const READING_TIME = 6000;

type Action = 'clearCache' | 'openLogs' | 'export';

/** What Tesvo keeps on this machine, and what to send when something is wrong with it. */
export function StorageSection() {
  const { t } = useTranslation('settings');
  const toast = useToast();
  const engineVersion = useEngineVersion();
  const usage = useQuery({
    queryKey: ['diagnostics', 'storageUsage'],
    queryFn: () => window.qan.diagnostics.usage(),
    refetchOnMount: 'always',
    retry: false,
  });
  const [running, setRunning] = useState<Action | null>(null);
  const [confirming, setConfirming] = useState(false);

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
  const exportPackage = async () => {
    const saved = await window.qan.diagnostics.export(engineVersion === '—' ? '' : engineVersion);
    if (saved.ok) toast.success(t('common:help.exportDone', { path: saved.path }), READING_TIME);
    else if (!saved.canceled) throw new Error(saved.error);
  };
  const clearCache = async () => {
    await window.qan.diagnostics.clearCache();
    setConfirming(false);
    await usage.refetch();
  };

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
        <Button
          variant="outline"
          size="sm"
          disabled={running !== null}
          onClick={() => void run('export', exportPackage)}
        >
          {running === 'export' ? <LoaderCircle aria-hidden className="animate-spin" /> : <Archive aria-hidden />}
          {t('common:action.export')}
        </Button>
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

interface ClearCacheDialogProps {
  open: boolean;
  /** There is no way out while it runs. */
  clearing: boolean;
  onCancel: () => void;
  onConfirm: () => void;
}

function ClearCacheDialog({ open, clearing, onCancel, onConfirm }: ClearCacheDialogProps) {
  const { t } = useTranslation('common');
  return (
    <Dialog open={open} onOpenChange={next => next || clearing || onCancel()}>
      <DialogContent className="max-w-[440px]" showCloseButton={false}>
        <DialogHeader className="border-b-0 pr-5">
          <DialogTitle>{t('help.clearCacheTitle')}</DialogTitle>
          <DialogDescription>{t('help.clearCacheDesc')}</DialogDescription>
        </DialogHeader>
        <DialogFooter className="justify-end">
          <Button variant="outline" disabled={clearing} onClick={onCancel}>
            {t('action.cancel')}
          </Button>
          <Button disabled={clearing} onClick={onConfirm}>
            {clearing && <LoaderCircle aria-hidden className="animate-spin" />}
            {t('help.clearCacheGo')}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
