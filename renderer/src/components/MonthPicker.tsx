/*
 * Lets the user choose one month from a popover that shows a year at a time. The chosen month
 * belongs to the caller and comes in as text; only the open state and the year on view are kept
 * here. A pick reports the month as text and closes the popover.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { CalendarFooter, CalendarHeader, CalendarTrigger, FooterButton, MonthGrid } from './calendarParts.tsx';
import { cn } from './classNames.ts';
import { monthText, monthYearLabel, parseMonth } from './dateLabels.ts';
import { Popover, PopoverContent } from './Popover.tsx';
import { useCurrentMonth } from './useToday.ts';

export interface MonthPickerProps {
  /** YYYY-MM, or empty. */
  value: string | null | undefined;
  onChange: (month: string) => void;
  className?: string;
  ariaLabel?: string;
  disabled?: boolean;
}

export function MonthPicker({ value, onChange, className, ariaLabel, disabled = false }: MonthPickerProps) {
  const { t, i18n } = useTranslation('common');
  // Null when the value is empty; the trigger then shows the prompt and counts as unfilled.
  const chosen = parseMonth(value);
  const now = useCurrentMonth();
  const [open, setOpen] = useState(false);
  const thisYear = parseMonth(now)!.year;
  // A month decades away stands for "always": nobody steps through all years from there.
  const firstYear = chosen && Math.abs(chosen.year - thisYear) < 20 ? chosen.year : thisYear;
  // With 2025 as the current year, a value in 2010 opens at 2010, but one in 1970 is 55 years off
  // and opens at 2025.
  const [year, setYear] = useState(firstYear);

  const openChanged = (next: boolean) => {
    // Each opening starts from the value again, so years stepped through last time are dropped and
    // a value changed meanwhile is followed.
    if (next) setYear(firstYear);
    setOpen(next);
  };
  const pick = (month: string) => {
    onChange(month);
    setOpen(false);
  };
  return (
    <div className={cn('min-w-0', className)}>
      <Popover open={open} onOpenChange={openChanged}>
        <CalendarTrigger
          label={chosen ? monthYearLabel(chosen.year, chosen.month, i18n.language) : t('monthPicker.select')}
          filled={chosen !== null}
          aria-label={ariaLabel}
          disabled={disabled}
        />
        <PopoverContent className="w-64 p-3">
          <CalendarHeader
            title={year}
            previous={t('monthPicker.prevYear')}
            next={t('monthPicker.nextYear')}
            onStep={step => setYear(year + step)}
          />
          <MonthGrid
            markOf={month => {
              // Cells are compared as text, so the value must be written exactly as monthText
              // writes it.
              const cell = monthText({ year, month });
              // Tested before the current month, so a month that is both is marked as chosen.
              if (cell === value) return 'chosen';
              return cell === now ? 'current' : 'none';
            }}
            onPick={month => pick(monthText({ year, month }))}
          />
          <CalendarFooter className="justify-center">
            <FooterButton onClick={() => pick(now)}>{t('monthPicker.thisMonth')}</FooterButton>
          </CalendarFooter>
        </PopoverContent>
      </Popover>
    </div>
  );
}
