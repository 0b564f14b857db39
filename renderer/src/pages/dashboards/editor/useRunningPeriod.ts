import { useEffect, useRef } from 'react';
import { defaultPeriodKey, type PeriodKey } from '#common/period.ts';
import { currentPeriods } from '#page/components/period/presetPeriods.ts';

/** Longer ones begin with the month that views open with: in its first days there is hardly anything to see. */
function runningPeriods(today: string): PeriodKey[] {
  const { day, week } = currentPeriods(today);
  const { month, quarter, year } = currentPeriods(`${defaultPeriodKey(today)}-01`);
  return [day, week, month, quarter, year];
}

/**
 * A dashboard that stays open, as on a wall, goes on with the running day, week, month, quarter or year when that is over. Who
 * picks the last quarter or year in the first days of the next one means that one, though longer periods still begin with it.
 */
export function useRunningPeriod(shown: PeriodKey, today: string, setPeriod: (key: PeriodKey) => void) {
  const last = useRef(today);
  const picked = useRef({ shown, day: today });
  useEffect(() => {
    if (picked.current.shown !== shown) picked.current = { shown, day: today };
    const wasRunning = Object.values(currentPeriods(picked.current.day)).includes(shown);
    const place = wasRunning ? runningPeriods(last.current).indexOf(shown) : -1;
    last.current = today;
    const next = runningPeriods(today)[place];
    if (next && next !== shown) setPeriod(next);
  }, [shown, today, setPeriod]);
}
