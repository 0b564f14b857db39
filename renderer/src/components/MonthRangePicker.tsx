/*
 * Lets the user choose a range of months with two clicks in a year's grid, or with one click on a
 * preset that ends at the current month. Months are turned into running indexes, so that order,
 * distance and ranges across years are plain arithmetic, and back into text for the caller. The
 * first click is held here as pending; the caller hears nothing until the range is complete.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import {
  CalendarFooter,
  CalendarHeader,
  CalendarTrigger,
  type CellMark,
  FooterButton,
  MonthGrid,
} from './calendarParts.tsx';
import { cn } from './classNames.ts';
import { monthIndexOf, monthOfIndex, monthText, monthYearLabel, parseMonth } from './dateLabels.ts';
import { Popover, PopoverContent } from './Popover.tsx';
import { useCurrentMonth } from './useToday.ts';

export interface MonthRangePickerProps {
  /** YYYY-MM, or empty. */
  startValue: string | null | undefined;
  endValue: string | null | undefined;
  /** The earlier month comes first. */
  onChange: (start: string, end: string) => void;
  className?: string;
  ariaLabel?: string;
}

/**
 * Lengths that include the current month: 3 in June gives April to June, since the start is now -
 * 3 + 1.
 */
const PRESET_MONTHS = [3, 6, 12];

const indexOf = (value: string | null | undefined) => {
  const month = parseMonth(value);
  // An empty month stays null. Callers compare with null rather than test for truth, because an
  // index could be 0.
  return month && monthIndexOf(month.year, month.month);
};

export function MonthRangePicker({ startValue, endValue, onChange, className, ariaLabel }: MonthRangePickerProps) {
  const { t, i18n } = useTranslation('common');
  const start = indexOf(startValue);
  const end = indexOf(endValue);
  const now = indexOf(useCurrentMonth())!;
  const [open, setOpen] = useState(false);
  // Opens at the range's end, or at the current year when there is no end.
  const [year, setYear] = useState(() => monthOfIndex(end ?? now).year);
  // Index of the first month clicked while the second is awaited; null when no choice is under
  // way.
  const [pending, setPending] = useState<number | null>(null);

  const openChanged = (next: boolean) => {
    // Closing or opening drops a half-made choice, so the next click is a first one again.
    setPending(null);
    if (next) setYear(monthOfIndex(end ?? now).year);
    setOpen(next);
  };
  const finish = (from: number, to: number) => {
    // The clicks may come in either order: June and then March is reported as March to June. The
    // same month twice gives a range of one month.
    onChange(monthText(monthOfIndex(Math.min(from, to))), monthText(monthOfIndex(Math.max(from, to))));
    // The popover does not report a close that comes from code, so the handler is called directly;
    // it also clears the pending month.
    openChanged(false);
  };
  const markOf = (index: number): CellMark => {
    // While a choice is under way only its first month is marked, and the old range disappears
    // from the grid.
    if (pending === null ? index === start || index === end : index === pending) return 'chosen';
    // Both ends are left out, as they were already marked above.
    if (pending === null && start !== null && end !== null && start < index && index < end) return 'between';
    return index === now ? 'current' : 'none';
  };
  const labelOf = (index: number) => {
    const month = monthOfIndex(index);
    return monthYearLabel(month.year, month.month, i18n.language);
  };
  // With only one end set, the trigger shows the prompt as if nothing were chosen.
  const complete = start !== null && end !== null;
  return (
    <div className={cn('min-w-0', className)}>
      <Popover open={open} onOpenChange={openChanged}>
        <CalendarTrigger
          label={complete ? `${labelOf(start)} – ${labelOf(end)}` : t('datePicker.selectMonthRange')}
          filled={complete}
          aria-label={ariaLabel}
        />
        <PopoverContent className="w-72 p-3">
          <CalendarHeader
            title={year}
            previous={t('monthPicker.prevYear')}
            next={t('monthPicker.nextYear')}
            onStep={step => setYear(year + step)}
          />
          <MonthGrid
            markOf={month => markOf(monthIndexOf(year, month))}
            onPick={month => {
              const index = monthIndexOf(year, month);
              // The first click only remembers its month; the second completes the range. Stepping
              // to another year in between keeps the pending index, so a range can span years.
              if (pending === null) setPending(index);
              else finish(pending, index);
            }}
          />
          <CalendarFooter className="flex-col items-stretch gap-1.5">
            <span aria-live="polite" className="px-1 text-caption text-muted-foreground">
              {pending === null ? t('datePicker.selectStartMonth') : t('datePicker.selectEndMonth')}
            </span>
            <div className="flex flex-wrap gap-1">
              {PRESET_MONTHS.map(months => (
                <FooterButton
                  key={months}
                  className="flex-auto bg-secondary px-1 text-[11px] whitespace-nowrap text-muted-on-shell"
                  onClick={() => finish(now - months + 1, now)}
                >
                  {t('datePicker.lastNMonths', { count: months })}
                </FooterButton>
              ))}
            </div>
          </CalendarFooter>
        </PopoverContent>
      </Popover>
    </div>
  );
}
