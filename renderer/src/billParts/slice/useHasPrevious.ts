import { useCallback } from 'react';
import type { ABill } from '#common/billRecords.ts';
import { expectsMore } from '#common/estimates.ts';
import { monthBefore } from '#common/period.ts';
import { useToday } from '#page/components/useToday.ts';
import { useLateAccounts } from './useLateAccounts.ts';

/** The payment tells whether the engine expects more of a month that is over, as of an account whose sync has stopped. */
export type ComparedBill = Pick<ABill, 'span' | 'timestamp' | 'isFirst'> & { payment: ABill['payment'] | undefined };

/**
 * Whether a bill can be compared with the one before it. A part of a month can't: it is the sum of days that were each
 * compared with another day. Nor can a month that will get more bills, or today, which the engine compares with the whole
 * of the one before, nor an account's first bill. `accountId`: whose bill it is; absent for one of several accounts.
 */
export function useHasPrevious(accountId?: string) {
  const today = useToday();
  const late = useLateAccounts();
  const isLate = !late || (accountId === undefined ? late.size > 0 : late.has(accountId));
  return useCallback(
    ({ span, timestamp, payment, isFirst }: ComparedBill): boolean => {
      const isOver = timestamp < today.slice(0, timestamp.length) && !expectsMore({ payment });
      return !span && !isFirst && isOver && !(isLate && timestamp === monthBefore(today.slice(0, 7)));
    },
    [today, isLate],
  );
}
