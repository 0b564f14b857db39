import { RefreshCw } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { ProvAccount } from '#common/accountRecords.ts';
import { monthBefore, monthEnd } from '#common/period.ts';
import { providerHas } from '#common/providerFeatures.ts';
import { useProvAccount } from '#page/api/useProvAccount.ts';
import { useAccountLackingBills } from '#page/billParts/aggregate/useAccountLackingBills.ts';
import { useBillsToCome } from '#page/billParts/aggregate/useBillsToCome.ts';
import { Button } from '#page/components/Button.tsx';
import { cn } from '#page/components/classNames.ts';
import { longMonth } from '#page/components/longDates.ts';
import { useCurrentMonth } from '#page/components/useToday.ts';
import { AccountLock } from './lock/AccountLock.tsx';
import { BillLockTable } from './lock/BillLockTable.tsx';

/** Keeps what is stored of an account's bills from being written over by the next sync. */
export function LockSection({ account }: { account: ProvAccount }) {
  const { t, i18n } = useTranslation('bills');
  const { refreshing, refresh } = useProvAccount(account.id);
  const thisMonth = useCurrentMonth();
  const lastMonth = monthBefore(thisMonth);
  const end = monthEnd(lastMonth);
  const isLate = useBillsToCome([account], end).length > 0;
  // Since its sync has stopped, nothing comes by itself.
  const isCut = useAccountLackingBills(account.id, { start: `${lastMonth}-01`, end }).accounts.length > 0;
  // Some close a month before the holidays at its end.
  const incomplete = [
    ...(isLate || isCut ? [lastMonth] : []),
    ...(account.billLockMonthly?.includes(thisMonth) ? [thisMonth] : []),
  ];
  return (
    <div className="flex flex-col gap-3">
      <AccountLock account={account} />
      <section className="rounded-card border border-border bg-card">
        <div className="flex items-start gap-3 border-b border-rule px-4 py-3">
          <div className="min-w-0 flex-1">
            <h2 className="text-title font-semibold">{t('management.lockBill')}</h2>
            <p className="text-caption text-muted-foreground">{t('management.lockBillDesc')}</p>
            {/* Days that were billed while it was locked don't come by themselves: the month would go on looking cheap. */}
            {!providerHas('unsynced', account.type) && (
              <p className="text-caption text-muted-foreground">{t('management.unlockedPast')}</p>
            )}
            {incomplete.map(each => (
              <p key={each} className="text-caption text-warning-ink">
                {t('management.lockLate', { month: longMonth(each, i18n.language) })}
              </p>
            ))}
          </div>
          <Button variant="ghost" size="sm" disabled={refreshing} onClick={() => void refresh()}>
            <RefreshCw aria-hidden className={cn(refreshing && 'motion-safe:animate-spin')} />
            {t('management.refresh')}
          </Button>
        </div>
        <BillLockTable accountId={account.id} lockedMonths={account.billLockMonthly ?? []} />
      </section>
    </div>
  );
}
