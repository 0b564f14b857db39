import { Lock, LockOpen } from 'lucide-react';
import { AccountService } from '#page/api/AccountService.ts';
import { BareButton } from '#page/components/BareButton.tsx';
import { cn } from '#page/components/classNames.ts';
import { useLock } from './useLock.ts';

interface MonthCellProps {
  accountId: string;
  /** YYYY-MM. */
  month: string;
  label: string;
  locked: boolean;
}

/** Locks the bill of one month, or opens it again. */
export function MonthCell({ accountId, month, label, locked: stored }: MonthCellProps) {
  const { locked, setLocked, changing } = useLock(accountId, stored, lock =>
    lock ? AccountService.lockBill(accountId, month) : AccountService.unlockBill(accountId, month),
  );
  const Icon = locked ? Lock : LockOpen;
  return (
    <BareButton
      aria-pressed={locked}
      disabled={changing}
      className={cn(
        'flex h-11 items-center gap-2 rounded-control border px-3 font-medium transition-colors duration-150',
        'disabled:opacity-50 [&_svg]:size-4',
        locked
          ? 'border-destructive/30 bg-destructive/8 text-destructive-ink hover:bg-destructive/14'
          : 'border-border text-foreground hover:bg-accent [&_svg]:text-muted-foreground',
      )}
      onClick={() => void setLocked(!locked)}
    >
      <Icon aria-hidden />
      {label}
    </BareButton>
  );
}
