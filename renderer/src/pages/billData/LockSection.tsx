import { RefreshCw } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { ProvAccount } from '#common/accountRecords.ts';
import { useProvAccount } from '#page/api/useProvAccount.ts';
import { Button } from '#page/components/Button.tsx';
import { cn } from '#page/components/classNames.ts';
import { AccountLock } from './lock/AccountLock.tsx';
import { BillLockTable } from './lock/BillLockTable.tsx';

/** Keeps what is stored of an account's bills from being written over by the next sync. */
export function LockSection({ account }: { account: ProvAccount }) {
  const { t } = useTranslation('bills');
  const { refreshing, refresh } = useProvAccount(account.id);
  return (
    <div className="flex flex-col gap-3">
      <AccountLock account={account} />
      <section className="rounded-card border border-border bg-card">
        <div className="flex items-start gap-3 border-b border-rule px-4 py-3">
          <div className="min-w-0 flex-1">
            <h2 className="text-title font-semibold">{t('management.lockBill')}</h2>
            <p className="text-caption text-muted-foreground">{t('management.lockBillDesc')}</p>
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
