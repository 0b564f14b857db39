import { useCallback } from 'react';
import type { PBill } from '#common/billRecords.ts';
import { hadBill } from '#common/hadBill.ts';
import { parsePeriod } from '#common/period.ts';
import { useAwaitsBills } from '#page/billParts/slice/useAwaitsBills.ts';

/**
 * Whether a bill of several accounts can be compared with the one before it: neither a part of a month can, nor one that
 * lacks an account's bill, such as one that nobody has entered yet, nor the first month that has any.
 */
export function useIsComparable() {
  const awaitsBills = useAwaitsBills();
  return useCallback(
    (bill: PBill): boolean => {
      const { span, timestamp, vIzoze } = bill;
      const isFirst = timestamp.length === 7 && !hadBill([bill]);
      return !span && !isFirst && !awaitsBills(parsePeriod(timestamp), vIzoze);
    },
    [awaitsBills],
  );
}
