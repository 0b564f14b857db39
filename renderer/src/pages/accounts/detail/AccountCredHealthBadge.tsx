import { useQuery } from '@tanstack/react-query';
import { Check, type LucideIcon, TriangleAlert, X } from 'lucide-react';
import type { ProvAccount } from '#common/accountRecords.ts';
import { AccountService } from '#page/api/AccountService.ts';
import { errorMessage } from '#page/api/errorMessage.ts';
import { cn } from '#page/components/classNames.ts';
import { Spinner } from '#page/components/Spinner.tsx';

/** Whether the stored credentials still work. */
export function AccountCredHealthBadge({ account: { id } }: { account: ProvAccount }) {
  const { data, error, isLoading } = useQuery({
    queryKey: ['CheckAccountCredHealth', id],
    queryFn: () => AccountService.checkAccountCredHealth(id),
  });
  if (isLoading) {
    return (
      <span aria-busy className="flex h-5 items-center">
        <Spinner className="size-4 text-muted-foreground" />
      </span>
    );
  }
  const health = error ? undefined : data?.data?.health;
  if (!health) {
    return <Mark Icon={TriangleAlert} look="text-destructive" text={errorMessage(error) || 'internal error'} />;
  }
  if (health.code === 'UNSUPPORTED') {
    return (
      <span className="text-muted-foreground" title={health.message}>
        {'—'}
      </span>
    );
  }
  return health.code === 'OK' ? (
    <Mark Icon={Check} look="text-success" text={health.message} />
  ) : (
    <Mark Icon={X} look="text-destructive" text={health.message} />
  );
}

function Mark({ Icon, look, text }: { Icon: LucideIcon; look: string; text: string | undefined }) {
  return (
    <span title={text} className="inline-flex h-5 items-center">
      <Icon aria-hidden className={cn('size-4', look)} />
      <span className="sr-only">{text}</span>
    </span>
  );
}
