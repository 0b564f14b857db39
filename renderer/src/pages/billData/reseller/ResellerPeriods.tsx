import { Plus } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ProvAccount } from '#common/accountRecords.ts';
import { qk } from '#page/api/queryKeys.ts';
import { type ResellerPeriod, ResellerService } from '#page/api/ResellerService.ts';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import { Button } from '#page/components/Button.tsx';
import { EditDeleteMenu } from '#page/components/EditDeleteMenu.tsx';
import { LoadingState } from '#page/components/LoadingState.tsx';
import { RefreshStatus } from '#page/components/RefreshStatus.tsx';
import { StatePanel } from '#page/components/StatePanel.tsx';
import { CoverageTimeline } from './CoverageTimeline.tsx';
import { DeleteResellerModal } from './DeleteResellerModal.tsx';
import { factorText } from './factorText.ts';
import { periodTint } from './periodTint.ts';
import { ResellerFormModal } from './ResellerFormModal.tsx';
import { ResellerSwitch } from './ResellerSwitch.tsx';

type OpenDialog = { kind: 'add' } | { kind: 'edit' | 'delete'; period: ResellerPeriod };

/** For which days the reseller sells at which price, and which months that covers. */
export function ResellerPeriods({ account }: { account: ProvAccount }) {
  const { t } = useTranslation('bills');
  const read = useAsyncData(
    async () => (await ResellerService.listResellers(account.id)).data?.resellerList ?? [],
    [account.id],
    { name: qk.reseller.list(), enabled: account.id !== '' },
  );
  const [dialog, setDialog] = useState<OpenDialog | null>(null);
  const close = () => setDialog(null);

  const body = () => {
    if (read.loading) return <LoadingState variant="inline" label={t('loading')} />;
    if (!read.data) {
      const title = read.error || t('management.saveFailed');
      return <StatePanel variant="inline" kind="error" title={title} onRetry={read.refresh} />;
    }
    return (
      <>
        {read.cause !== null && <RefreshStatus error={read.cause} onRetry={read.refresh} />}
        {read.data.length === 0 ? (
          <div className="rounded-card border border-dashed border-border px-6 py-8 text-center">
            <p className="font-medium">{t('reseller.periods.emptyTitle')}</p>
            <p className="text-muted-foreground">{t('reseller.periods.emptyDesc')}</p>
          </div>
        ) : (
          <>
            <CoverageTimeline periods={read.data} />
            <ul className="-mx-4 -mb-4 border-t border-rule">
              {read.data.map((period, index) => (
                <PeriodRow
                  key={period.id}
                  period={period}
                  tint={periodTint(index)}
                  onEdit={() => setDialog({ kind: 'edit', period })}
                  onDelete={() => setDialog({ kind: 'delete', period })}
                />
              ))}
            </ul>
          </>
        )}
      </>
    );
  };
  return (
    <section className="rounded-card border border-border bg-card">
      <div className="flex flex-wrap items-center justify-between gap-x-4 gap-y-2 border-b border-rule px-4 py-2.5">
        <div className="min-w-0">
          <h2 className="text-title font-semibold">{t('reseller.override.title')}</h2>
          <p className="text-caption text-muted-foreground">{t('reseller.periods.rule')}</p>
        </div>
        <Button variant="outline" size="sm" onClick={() => setDialog({ kind: 'add' })}>
          <Plus aria-hidden />
          {t('reseller.periods.add')}
        </Button>
      </div>
      <div className="flex flex-col gap-4 p-4">{body()}</div>
      {dialog?.kind === 'delete' && <DeleteResellerModal reseller={dialog.period} onClose={close} />}
      {dialog && dialog.kind !== 'delete' && (
        <ResellerFormModal
          accountId={account.id}
          reseller={dialog.kind === 'edit' ? dialog.period : null}
          onClose={close}
        />
      )}
    </section>
  );
}

interface PeriodRowProps {
  period: ResellerPeriod;
  tint: string;
  onEdit: () => void;
  onDelete: () => void;
}

function PeriodRow({ period, tint, onEdit, onDelete }: PeriodRowProps) {
  const { t } = useTranslation('bills');
  const { enabled, duration, desc } = period;
  return (
    <li className="flex h-10 items-center gap-3 border-t border-rule pr-2 pl-4 first:border-t-0">
      <ResellerSwitch reseller={period} />
      <span
        aria-hidden
        className="size-2.5 shrink-0 rounded-[3px] border border-muted-foreground"
        style={enabled ? { backgroundColor: tint, borderColor: tint } : undefined}
      />
      <span className="tnum w-14 shrink-0 font-medium">{factorText(period)}</span>
      <span className="tnum shrink-0">{`${duration.start} → ${duration.end}`}</span>
      <span title={desc} className="min-w-0 flex-1 truncate text-muted-foreground">
        {desc}
      </span>
      <EditDeleteMenu
        editLabel={t('reseller.override.editTitle')}
        deleteLabel={t('reseller.override.deleteTitle')}
        onEdit={onEdit}
        onDelete={onDelete}
      />
    </li>
  );
}
