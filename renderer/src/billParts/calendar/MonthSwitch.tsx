/*
 * Shows a month's name between two buttons that ask for the month before or after. The component
 * keeps no month itself: onChange reports the shifted one, and the display moves once the caller
 * passes it back.
 */
import { ChevronLeft, ChevronRight } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { monthStart, shiftMonth } from '#common/period.ts';
import { IconButton } from '#page/components/IconButton.tsx';
import { longMonth } from '#page/components/longDates.ts';

interface MonthSwitchProps {
  /** Any day of the month shown. */
  month: string;
  /** The days that the calendar covers. */
  start: string;
  /**
   * Its month is the last that can be reached: with 2025-03-20, "next" is disabled from 2025-03-01
   * on.
   */
  end: string;
  onChange: (month: string) => void;
}

/** Steps through the months of a calendar. */
export function MonthSwitch({ month, start, end, onChange }: MonthSwitchProps) {
  const { t, i18n } = useTranslation('bills');
  return (
    <div className="flex items-center">
      <IconButton
        label={t('subscriptionCalendar.previous')}
        disabled={month <= monthStart(start)}
        onClick={() => onChange(shiftMonth(month, -1))}
      >
        <ChevronLeft aria-hidden />
      </IconButton>
      <span aria-live="polite" className="tnum min-w-24 text-center whitespace-nowrap">
        {longMonth(month, i18n.language)}
      </span>
      <IconButton
        label={t('subscriptionCalendar.next')}
        disabled={month >= monthStart(end)}
        onClick={() => onChange(shiftMonth(month, 1))}
      >
        <ChevronRight aria-hidden />
      </IconButton>
    </div>
  );
}
