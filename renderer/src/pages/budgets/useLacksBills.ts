import { useCallback } from 'react';
import { expectsMore } from '#common/estimates.ts';
import { parsePeriod } from '#common/period.ts';
import { useAwaitsBills } from '#page/billParts/slice/useAwaitsBills.ts';
import { useLateAccounts, useSilentAccounts } from '#page/billParts/slice/useLateAccounts.ts';
import { useCurrentMonth } from '#page/components/useToday.ts';
import type { ActualPayment } from './spending.ts';

/**
 * Whether bills are missing from some months' payments, so that more was spent than is known: those of a month that is over,
 * of an account whose sync stopped within the running one, or of one that is no longer shared.
 */
export function useLacksBills() {
  const now = useCurrentMonth();
  const awaitsBills = useAwaitsBills();
  // Until it is known whose bills are late, all would pass for it.
  const silent = useSilentAccounts();
  const isKnown = useLateAccounts() !== null && silent !== null;
  return useCallback(
    (payments: readonly ActualPayment[]): boolean =>
      payments.some(({ date, accounts, isWithdrawn }) => {
        if (isWithdrawn) return true;
        const month = date.slice(0, 7);
        const awaited = accounts.filter(expectsMore);
        if (month === now) return awaited.some(({ id = '', accountId = id }) => silent?.stopped.has(accountId));
        if (month > now || !isKnown) return false;
        // The first month after an account was closed has no bill either.
        const open = accounts.filter(({ id = '', accountId = id }) => !silent.closed.has(accountId));
        return awaitsBills(parsePeriod(month), [...awaited, ...open]);
      }),
    [now, awaitsBills, isKnown, silent],
  );
}
