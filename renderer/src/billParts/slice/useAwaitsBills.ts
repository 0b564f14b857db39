import { useCallback } from 'react';
import type { TimePeriod } from '#common/billRecords.ts';
import { type AccountAmounts, expectsMore } from '#common/estimates.ts';
import { isWholeMonths } from '#common/period.ts';
import { useToday } from '#page/components/useToday.ts';
import { useHasPrevious } from './useHasPrevious.ts';

/**
 * Whether several accounts' bills of a period are still to come in part: neither today is all billed yet, nor a month that
 * lacks some account's last days, nor yesterday while one of the accounts has none of it.
 */
export function useAwaitsBills() {
  const today = useToday();
  const hasPrevious = useHasPrevious();
  return useCallback(
    ({ start, end }: TimePeriod, accounts?: readonly Pick<AccountAmounts, 'noData' | 'payment'>[] | null): boolean =>
      end >= today ||
      (isWholeMonths(start, end) && !hasPrevious({ timestamp: end.slice(0, 7) })) ||
      (accounts ?? []).some(account => account.noData && expectsMore(account)),
    [today, hasPrevious],
  );
}
