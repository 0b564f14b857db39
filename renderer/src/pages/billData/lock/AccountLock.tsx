import { Lock, LockOpen } from 'lucide-react';
import { useId } from 'react';
import { useTranslation } from 'react-i18next';
import type { ProvAccount } from '#common/accountRecords.ts';
import { AccountService } from '#page/api/AccountService.ts';
import { Badge } from '#page/components/Badge.tsx';
import { cn } from '#page/components/classNames.ts';
import { Switch } from '#page/components/Switch.tsx';
import { useLock } from './useLock.ts';

/** Locks the bills of all months. */
export function AccountLock({ account: { id, locked: stored = false } }: { account: ProvAccount }) {
  const { t } = useTranslation('bills');
  const label = useId();
  const { locked, setLocked, changing } = useLock(id, stored, lock =>
    lock ? AccountService.lockAccount(id) : AccountService.unlockAccount(id),
  );
  const Icon = locked ? Lock : LockOpen;
  return (
    <section
      className={cn(
        'flex items-center gap-3 rounded-card border px-4 py-3',
        locked ? 'border-destructive/30 bg-destructive/6' : 'border-border bg-card',
      )}
    >
      <Icon aria-hidden className={cn('size-5 shrink-0', locked ? 'text-destructive' : 'text-muted-foreground')} />
      <div className="min-w-0 flex-1">
        <div className="flex items-center gap-2">
          <h2 id={label} className="text-title font-semibold">
            {t('management.lockAccount')}
          </h2>
          <Badge variant={locked ? 'destructive' : 'secondary'}>
            {t(locked ? 'management.statusLocked' : 'management.statusUnlocked')}
          </Badge>
        </div>
        <p className="text-caption text-muted-foreground">{t('management.lockAccountDesc')}</p>
      </div>
      <Switch
        aria-labelledby={label}
        checked={locked}
        disabled={changing}
        onCheckedChange={lock => void setLocked(lock)}
      />
    </section>
  );
}
