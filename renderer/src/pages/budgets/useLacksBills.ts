import { useCallback } from 'react';
import { expectsMore } from '#common/estimates.ts';
import { parsePeriod } from '#common/period.ts';
import { useAwaitsBills } from '#page/billParts/slice/useAwaitsBills.ts';
import { useLateAccounts, useStoppedAccounts } from '#page/billParts/slice/useLateAccounts.ts';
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
  const isKnown = useLateAccounts() !== null;
  const stopped = useStoppedAccounts();
  return useCallback(
    (payments: readonly ActualPayment[]): boolean =>
      payments.some(({ date, accounts, isWithdrawn }) => {
        if (isWithdrawn) return true;
        const month = date.slice(0, 7);
        if (month < now) return isKnown && awaitsBills(parsePeriod(month), accounts);
        return (
          month === now &&
          accounts.some(({ id = '', accountId = id, payment }) => stopped?.has(accountId) && expectsMore({ payment }))
        );
      }),
    [now, awaitsBills, isKnown, stopped],
  );
}
