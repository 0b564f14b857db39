import { FileText, Folder, Globe, type LucideIcon, Plus } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ProvAccount } from '#common/accountRecords.ts';
import { useBillExports } from '#page/api/useBillExports.ts';
import { Button } from '#page/components/Button.tsx';
import { cn } from '#page/components/classNames.ts';
import { LoadingState } from '#page/components/LoadingState.tsx';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import { QueryErrorState } from '#page/components/QueryErrorState.tsx';
import { RefreshStatus } from '#page/components/RefreshStatus.tsx';
import { ScopeSwitcherButton } from '#page/components/ScopeSwitcherButton.tsx';
import { useOverflowMode } from '#page/components/useOverflowMode.ts';
import { AttachBucketModal } from './AttachBucketModal.tsx';
import { BillExportFilesPanel } from './BillExportFilesPanel.tsx';
import { BucketSelectorTile } from './BucketSelectorTile.tsx';

interface BillExportAccountResultPanelProps {
  account: ProvAccount;
  /** Stands in the place of the scope button. */
  accountSlot?: ReactNode;
}

/** The buckets of one account, and what lies in the selected one. */
export function BillExportAccountResultPanel({ account, accountSlot }: BillExportAccountResultPanelProps) {
  const { t } = useTranslation('bills');
  const { ref, compact } = useOverflowMode(640);
  const list = useBillExports(account.id);
  const [selectedId, setSelectedId] = useState('');
  const [attachOpen, setAttachOpen] = useState(false);
  // A bucket that was just attached is selected as soon as the list holds it.
  const selected = list.exports.find(({ id }) => id === selectedId) ?? list.exports[0];
  const attachText = t('billExport.attachBucket');
  return (
    <div ref={ref} className="@container flex flex-col gap-3">
      <div className={cn('flex items-center justify-between gap-3', !compact && 'flex-wrap')}>
        {accountSlot ?? (
          <ScopeSwitcherButton
            logo={<ProviderLogo type={account.type} />}
            name={account.name || account.id}
            subtitle={account.id}
          />
        )}
        <Button
          size={compact ? 'icon' : 'default'}
          aria-label={attachText}
          title={compact ? attachText : undefined}
          onClick={() => setAttachOpen(true)}
        >
          <Plus aria-hidden />
          {!compact && attachText}
        </Button>
      </div>
      {list.cause && !list.known ? (
        <QueryErrorState error={list.cause} onRetry={list.refresh} />
      ) : (
        <>
          {Boolean(list.cause) && (
            <div className="rounded-card border border-border bg-card px-4 py-3">
              <RefreshStatus error={list.cause} onRetry={list.refresh} />
            </div>
          )}
          <div className="grid gap-3 @min-[560px]:grid-cols-2 @min-[960px]:grid-cols-4">
            <BucketSelectorTile
              account={account}
              exports={list.exports}
              selected={selected}
              loading={list.loading}
              onSelect={setSelectedId}
            />
            <DetailTile Icon={Globe} label={t('billExport.region')} value={selected?.region} />
            <DetailTile
              Icon={Folder}
              label={t('billExport.folderName')}
              value={selected && `${selected.folderName ?? ''}/${account.id}`}
            />
            <DetailTile Icon={FileText} label={t('billExport.prefix')} value={selected?.filePrefix} />
          </div>
          {list.loading ? (
            <LoadingState label={t('loading')} />
          ) : (
            <BillExportFilesPanel accountId={account.id} item={selected} />
          )}
        </>
      )}
      {attachOpen && (
        <AttachBucketModal account={account} onClose={() => setAttachOpen(false)} onAttached={setSelectedId} />
      )}
    </div>
  );
}

function DetailTile({ Icon, label, value }: { Icon: LucideIcon; label: string; value: string | undefined }) {
  return (
    <div className="flex min-w-0 flex-col justify-center gap-1 rounded-card border border-border bg-card px-4 py-3">
      <span className="flex items-center gap-1.5 text-caption text-muted-foreground">
        <Icon aria-hidden className="size-3.5 shrink-0" />
        {label}
      </span>
      <span className="truncate font-semibold" title={value}>
        {value || '—'}
      </span>
    </div>
  );
}
