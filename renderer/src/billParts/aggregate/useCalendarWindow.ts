import { isWholeMonths, monthEnd, monthStart } from '#common/period.ts';
import { useKeyedState } from '#page/components/useKeyedState.ts';

/**
 * Which days a brief reads: all of its period, or month by month where it shows them in a calendar alone. `keepsMonth`:
 * another period that has the calendar's month, too, leaves it there.
 */
export function useCalendarWindow(start: string, end: string, calendarOnly: boolean, keepsMonth = false) {
  const first = monthStart(start);
  const [chosen, setMonth] = useKeyedState(keepsMonth ? '' : `${start} ${end}`, first);
  const month = chosen >= first && chosen <= end ? chosen : first;
  if (month !== chosen) setMonth(month);
  const isWindow = calendarOnly && start.slice(0, 7) !== end.slice(0, 7);
  return {
    month,
    setMonth,
    isWindow,
    from: isWindow && month > start ? month : start,
    to: isWindow && monthEnd(month) < end ? monthEnd(month) : end,
    /** The period is made of whole months. */
    isWhole: isWholeMonths(start, end),
  };
}
