/*
 * Shows a calendar in a popover where two clicks choose a range of days. The first click is kept
 * in `pending`; the second goes with it to `finish`, which closes the popover and reports both
 * ends in order. The chosen range itself isn't held here: it comes in as props, so what the
 * trigger shows changes once the parent takes over the new dates.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import {
  CalendarFooter,
  CalendarHeader,
  CalendarTrigger,
  type CellMark,
  DayGrid,
  FooterButton,
} from '../calendarParts.tsx';
import { dayLabel, monthIndexOf, monthOfIndex, monthYearLabel, parseDay } from '../dateLabels.ts';
import { Popover, PopoverContent } from '../Popover.tsx';
import { useToday } from '../useToday.ts';

interface DayRangePickerProps {
  /** YYYY-MM-DD; any other text counts as not set. */
  startValue: string;
  endValue: string;
  /** The earlier day comes first. */
  onChange: (start: string, end: string) => void;
  ariaLabel?: string;
}

/** A range of days, picked by its two ends. */
export function DayRangePicker({ startValue, endValue, onChange, ariaLabel }: DayRangePickerProps) {
  const { t, i18n } = useTranslation('common');
  const start = parseDay(startValue);
  const end = parseDay(endValue);
  const now = useToday();
  const [open, setOpen] = useState(false);
  // Index of the month in view. The 0 is never seen, since `openChanged` sets the month before the
  // calendar shows.
  const [shown, setShown] = useState(0);
  // The end that was clicked first, or null while the next click starts a new range.
  const [pending, setPending] = useState<string | null>(null);
  const view = monthOfIndex(shown);

  // Every opening starts at the month of the start date, or at today's if none is set, and forgets
  // a half-made choice. `finish` leaves `pending` as it is and relies on this reset.
  const openChanged = (next: boolean) => {
    const { year, month } = start ?? parseDay(now)!;
    setShown(monthIndexOf(year, month));
    setPending(null);
    setOpen(next);
  };
  // The ends may be clicked in either order: 05-10 and then 05-03 is reported as 05-03 to 05-10.
  // The same day twice gives a range of one day.
  const finish = (a: string, b: string) => {
    setOpen(false);
    if (a < b) onChange(a, b);
    else onChange(b, a);
  };
  const markOf = (day: string): CellMark => {
    // After the first click the old range loses its marks, so that just the new end stands out.
    if (pending === null ? day === startValue || day === endValue : day === pending) return 'chosen';
    if (pending === null && start && end && startValue < day && day < endValue) return 'between';
    return day === now ? 'current' : 'none';
  };
  const labelOf = ({ year, month, day }: NonNullable<typeof start>) => dayLabel(year, month, day, i18n.language);
  return (
    <div className="min-w-0">
      <Popover open={open} onOpenChange={openChanged}>
        <CalendarTrigger
          label={start && end ? `${labelOf(start)} – ${labelOf(end)}` : t('datePicker.selectDateRange')}
          filled={Boolean(start && end)}
          aria-label={ariaLabel}
        />
        <PopoverContent align="end" className="w-64 p-3">
          <CalendarHeader
            title={monthYearLabel(view.year, view.month, i18n.language)}
            previous={t('datePicker.prevMonth')}
            next={t('datePicker.nextMonth')}
            onStep={step => setShown(shown + step)}
          />
          <DayGrid
            month={view}
            markOf={markOf}
            onPick={day => (pending === null ? setPending(day) : finish(pending, day))}
          />
          <CalendarFooter className="justify-between">
            <span aria-live="polite" className="px-1 text-caption text-muted-foreground">
              {pending === null ? t('datePicker.selectStartDate') : t('datePicker.selectEndDate')}
            </span>
            <FooterButton onClick={() => finish(now, now)}>{t('datePicker.today')}</FooterButton>
          </CalendarFooter>
        </PopoverContent>
      </Popover>
    </div>
  );
}
