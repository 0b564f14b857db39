import { useCallback } from 'react';
import type { TimePeriod } from '#common/billRecords.ts';
import { type AccountAmounts, isAwaited } from '#common/estimates.ts';
import { isWholeMonths, monthBefore } from '#common/period.ts';
import { useToday } from '#page/components/useToday.ts';
import { useLateAccounts } from './useLateAccounts.ts';

/** Of an organisation's bill one account may be several parts, whose ids aren't the account's. */
export type AwaitedAccount = Pick<AccountAmounts, 'noData' | 'isUnentered' | 'payment'> & {
  id?: string;
  accountId?: string;
};

/**
 * Whether several accounts' bills of a period are still to come in part: neither today is all billed yet, nor a month that
 * lacks one of the accounts' last days or all of its bill, nor yesterday while one of them lacks costs of it.
 */
export function useAwaitsBills() {
  const today = useToday();
  const late = useLateAccounts();
  return useCallback(
    ({ start, end }: TimePeriod, accounts: readonly AwaitedAccount[] | null | undefined): boolean => {
      const isLastMonth = isWholeMonths(start, end) && end.slice(0, 7) === monthBefore(today.slice(0, 7));
      const isLate = ({ id = '', accountId = id }: AwaitedAccount) => !late || late.has(accountId);
      return end >= today || (accounts ?? []).some(account => (isLastMonth && isLate(account)) || isAwaited(account));
    },
    [today, late],
  );
}
