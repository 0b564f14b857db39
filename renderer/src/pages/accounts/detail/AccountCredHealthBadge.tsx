import { useQuery } from '@tanstack/react-query';
import { Check, type LucideIcon, TriangleAlert, X } from 'lucide-react';
import type { ProvAccount } from '#common/accountRecords.ts';
import { AccountService } from '#page/api/AccountService.ts';
import { errorMessage } from '#page/api/errorMessage.ts';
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
  if (!health) return <Trouble Icon={TriangleAlert} text={errorMessage(error) || 'internal error'} />;
  if (health.code === 'UNSUPPORTED') {
    return (
      <span className="text-muted-foreground" title={health.message}>
        {'—'}
      </span>
    );
  }
  if (health.code !== 'OK') return <Trouble Icon={X} text={health.message || health.code} />;
  return (
    <span title={health.message} className="inline-flex h-5 items-center">
      <Check aria-hidden className="size-4 text-success" />
      <span className="sr-only">{health.message}</span>
    </span>
  );
}

function Trouble({ Icon, text }: { Icon: LucideIcon; text: string }) {
  return (
    <span title={text} className="flex h-5 items-center gap-1.5 text-destructive">
      <Icon aria-hidden className="size-4 shrink-0" />
      <span className="truncate">{text}</span>
    </span>
  );
}
