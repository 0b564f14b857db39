import { Check, Plus, Unlink } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { useNavigate } from 'react-router';
import type { ProvAccount } from '#common/accountRecords.ts';
import type { BillExportConfig } from '#page/api/BillExportService.ts';
import { qk } from '#page/api/queryKeys.ts';
import { useBillExports } from '#page/api/useBillExports.ts';
import { useReread } from '#page/api/useReread.ts';
import { Badge } from '#page/components/Badge.tsx';
import { Button } from '#page/components/Button.tsx';
import { cn } from '#page/components/classNames.ts';
import { Dialog, DialogBody, DialogContent, DialogHeader, DialogTitle } from '#page/components/Dialog.tsx';
import { LoadingState } from '#page/components/LoadingState.tsx';
import { QueryErrorState } from '#page/components/QueryErrorState.tsx';
import { useOverflowMode } from '#page/components/useOverflowMode.ts';
import { useSave } from '#page/components/useSave.ts';
import { WorkButton } from '#page/components/WorkButton.tsx';
import { changeExport } from './changeExport.ts';
import { exportDraft } from './exportDraft.ts';
import { ExportIdentity } from './ExportIdentity.tsx';
import { ReadAgainButton } from './ReadAgainButton.tsx';

interface AttachBucketModalProps {
  account: ProvAccount;
  onClose: () => void;
  onAttached: (exportId: string) => void;
}

/** Every bucket of the workspace, to have an account's raw bills written there or no longer. */
export function AttachBucketModal({ account, onClose, onAttached }: AttachBucketModalProps) {
  const { t } = useTranslation('bills');
  const navigate = useNavigate();
  const { ref, compact } = useOverflowMode(440);
  const list = useBillExports('');
  const reread = useReread();
  function body() {
    if (list.loading) return <LoadingState variant="table" label={t('loading')} />;
    if (list.cause && !list.known) return <QueryErrorState error={list.cause} onRetry={list.refresh} />;
    if (list.exports.length === 0) {
      return (
        <div className="flex flex-col items-center gap-4 px-4 py-6 text-center">
          <p className="text-balance text-muted-foreground">{t('billExport.attachEmpty')}</p>
          <Button onClick={() => void navigate('/bill-exports')}>
            <Plus aria-hidden />
            {t('billExport.addStorage')}
          </Button>
        </div>
      );
    }
    return (
      <div className="flex flex-col gap-2">
        {list.exports.map(config => (
          <BucketRow key={config.id} config={config} account={account} compact={compact} onAttached={onAttached} />
        ))}
      </div>
    );
  }
  return (
    <Dialog open onOpenChange={next => !next && onClose()}>
      <DialogContent className="max-w-[560px]" aria-describedby={undefined}>
        <DialogHeader className="flex items-center justify-between gap-3 py-2.5">
          <DialogTitle>{t('billExport.attachTitle')}</DialogTitle>
          <ReadAgainButton
            list={list}
            disabled={list.loading || list.refreshing}
            onDone={() => void reread(qk.billExport.list(account.id))}
          />
        </DialogHeader>
        <DialogBody>
          <div ref={ref}>{body()}</div>
        </DialogBody>
      </DialogContent>
    </Dialog>
  );
}

interface BucketRowProps extends Omit<AttachBucketModalProps, 'onClose'> {
  config: BillExportConfig;
  compact: boolean;
}

function BucketRow({ config, account, compact, onAttached }: BucketRowProps) {
  const { t } = useTranslation('bills');
  const reread = useReread();
  const attached = config.accountIds?.includes(account.id) ?? false;
  const { save: setLink, saving } = useSave(
    async (attach: boolean) => {
      const before = exportDraft(config);
      const others = before.accountIds.filter(id => id !== account.id);
      await changeExport(config.id, before, { ...before, accountIds: attach ? [...others, account.id] : others });
      if (attach) onAttached(config.id);
      await reread(qk.billExport.list());
      return attach;
    },
    {
      saved: attach => t(attach ? 'billExport.attached' : 'billExport.detached'),
      failed: t('billExport.saveFailed'),
    },
  );
  const action = t(attached ? 'billExport.detach' : 'billExport.attach');
  return (
    <div
      className={cn(
        'flex items-center justify-between gap-3 rounded-card border border-border px-3 py-2.5',
        attached && 'border-brand/35 bg-brand/4',
      )}
    >
      <ExportIdentity
        exportItem={config}
        second={`${config.bucket} · ${config.region}`}
        mark={
          attached && (
            <Badge variant="success">
              <Check aria-hidden />
              {t('billExport.alreadyAttached')}
            </Badge>
          )
        }
      />
      <WorkButton
        variant="outline"
        size="sm"
        Icon={attached ? Unlink : Plus}
        working={saving}
        disabled={saving}
        aria-label={action}
        title={compact ? action : undefined}
        onClick={() => void setLink(!attached)}
      >
        {!compact && (saving ? t('billExport.saving') : action)}
      </WorkButton>
    </div>
  );
}
