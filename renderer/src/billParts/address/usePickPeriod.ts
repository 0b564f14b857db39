import { useCallback } from 'react';
import { defaultPeriodKey, type PeriodKey } from '#common/period.ts';
import { useToday } from '#page/components/useToday.ts';
import { periodParams } from './periodParams.ts';
import { usePatchParams } from './usePatchParams.ts';

/**
 * How a period is written that the user picks to look at. The running month isn't, once views open with it: a view that
 * stays open goes on to the next one, also after a look at an earlier month. A month that is over stays.
 */
export function pickedPeriod(key: PeriodKey, today: string) {
  const isRunning = key === today.slice(0, 7) && key === defaultPeriodKey(today);
  return { ...periodParams(key), ...(isRunning && { month: null }) };
}

/** Shows the view for another period. */
export function usePickPeriod(): (key: PeriodKey) => void {
  const patch = usePatchParams();
  const today = useToday();
  return useCallback(key => patch(pickedPeriod(key, today)), [patch, today]);
}
