import { useCallback } from 'react';
import type { PBill } from '#common/billRecords.ts';
import { parsePeriod } from '#common/period.ts';
import { useAwaitsBills } from '#page/billParts/slice/useAwaitsBills.ts';

/**
 * Whether a bill of several accounts can be compared with the one before it: neither a part of a month can, nor one that
 * lacks an account's bill, such as one that nobody has entered yet.
 */
export function useIsComparable() {
  const awaitsBills = useAwaitsBills();
  return useCallback(
    ({ span, timestamp, vIzoze }: PBill): boolean => !span && !awaitsBills(parsePeriod(timestamp), vIzoze),
    [awaitsBills],
  );
}
