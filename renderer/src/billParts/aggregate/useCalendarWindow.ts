import { isWholeMonths, monthEnd, monthStart } from '#common/period.ts';
import { useKeyedState } from '#page/components/useKeyedState.ts';

/** Which days a brief reads: all of its period, or month by month where it shows them in a calendar alone. */
export function useCalendarWindow(start: string, end: string, calendarOnly: boolean) {
  const [month, setMonth] = useKeyedState(`${start} ${end}`, monthStart(start));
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
