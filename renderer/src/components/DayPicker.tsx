import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { CalendarFooter, CalendarHeader, CalendarTrigger, DayGrid, FooterButton } from './calendarParts.tsx';
import { dayLabel, monthIndexOf, monthOfIndex, monthYearLabel, parseDay } from './dateLabels.ts';
import { Popover, PopoverContent } from './Popover.tsx';
import { useToday } from './useToday.ts';

export interface DayPickerProps {
  /** YYYY-MM-DD, or empty. */
  value: string | null | undefined;
  onChange: (day: string) => void;
  ariaLabel?: string;
}

export function DayPicker({ value, onChange, ariaLabel }: DayPickerProps) {
  const { t, i18n } = useTranslation('common');
  const language = i18n.language;
  const chosen = parseDay(value);
  const now = useToday();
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
    <div className="min-w-0">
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
          <DayGrid
            month={view}
            markOf={day => (day === value ? 'chosen' : day === now ? 'current' : 'none')}
            onPick={pick}
          />
          <CalendarFooter className="justify-center">
            <FooterButton onClick={() => pick(now)}>{t('datePicker.today')}</FooterButton>
          </CalendarFooter>
        </PopoverContent>
      </Popover>
    </div>
  );
}
