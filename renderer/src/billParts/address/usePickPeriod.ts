import { useCallback } from 'react';
import type { PeriodKey } from '#common/period.ts';
import { periodParams } from './periodParams.ts';
import { usePatchParams } from './usePatchParams.ts';

/** Shows the view for another period. */
export function usePickPeriod(): (key: PeriodKey) => void {
  const patch = usePatchParams();
  return useCallback(key => patch(periodParams(key)), [patch]);
}
