import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { pad, today } from '#common/period.ts';
import { CalendarCell, CalendarFooter, CalendarHeader, CalendarTrigger, FooterButton } from './calendarParts.tsx';
import { cn } from './classNames.ts';
import {
  dayLabel,
  daysInMonth,
  leadingBlanks,
  monthIndexOf,
  monthOfIndex,
  monthText,
  monthYearLabel,
  parseDay,
  weekdayLabels,
} from './dateLabels.ts';
import { Popover, PopoverContent } from './Popover.tsx';

export interface DayPickerProps {
  /** YYYY-MM-DD, or empty. */
  value: string | null | undefined;
  onChange: (day: string) => void;
  className?: string;
  ariaLabel?: string;
}

export function DayPicker({ value, onChange, className, ariaLabel }: DayPickerProps) {
  const { t, i18n } = useTranslation('common');
  const language = i18n.language;
  const chosen = parseDay(value);
  const now = today();
  const [open, setOpen] = useState(false);
  const [shown, setShown] = useState(() => {
    const { year, month } = chosen ?? parseDay(now)!;
    return monthIndexOf(year, month);
  });
  const view = monthOfIndex(shown);

  const openChanged = (next: boolean) => {
    if (next && chosen) setShown(monthIndexOf(chosen.year, chosen.month));
    setOpen(next);
  };
  const pick = (day: string) => {
    onChange(day);
    setOpen(false);
  };
  return (
    <div className={cn('min-w-0', className)}>
      <Popover open={open} onOpenChange={openChanged}>
        <CalendarTrigger
          label={chosen ? dayLabel(chosen.year, chosen.month, chosen.day, language) : t('datePicker.selectDate')}
          filled={chosen !== null}
          aria-label={ariaLabel}
        />
        <PopoverContent className="w-64 p-3">
          <CalendarHeader
            title={monthYearLabel(view.year, view.month, language)}
            previous={t('datePicker.prevMonth')}
            next={t('datePicker.nextMonth')}
            onStep={step => setShown(shown + step)}
          />
          <div className="grid grid-cols-7 gap-0.5">
            {weekdayLabels(language).map(weekday => (
              <span key={weekday} className="pb-1 text-center text-[11px] text-muted-foreground">
                {weekday}
              </span>
            ))}
            {Array.from({ length: daysInMonth(view.year, view.month) }, (_, index) => {
              const day = index + 1;
              const date = `${monthText(view)}-${pad(day)}`;
              const mark = date === value ? 'chosen' : date === now ? 'current' : 'none';
              return (
                <CalendarCell
                  key={day}
                  mark={mark}
                  aria-label={dayLabel(view.year, view.month, day, language)}
                  style={day === 1 ? { gridColumnStart: leadingBlanks(view.year, view.month) + 1 } : undefined}
                  onClick={() => pick(date)}
                >
                  {day}
                </CalendarCell>
              );
            })}
          </div>
          <CalendarFooter className="justify-center">
            <FooterButton onClick={() => pick(today())}>{t('datePicker.today')}</FooterButton>
          </CalendarFooter>
        </PopoverContent>
      </Popover>
    </div>
  );
}
