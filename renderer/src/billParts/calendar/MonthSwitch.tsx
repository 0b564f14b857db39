import { ChevronLeft, ChevronRight } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { monthStart, shiftMonth } from '#common/period.ts';
import { cn } from '#page/components/classNames.ts';
import { IconButton } from '#page/components/IconButton.tsx';
import { longMonth } from '#page/components/longDates.ts';

interface MonthSwitchProps {
  /** Any day of the month shown. */
  month: string;
  /** The days that the calendar covers. */
  start: string;
  end: string;
  /** Names the month as 2026-05. */
  numeric?: boolean;
  onChange: (month: string) => void;
}

/** Steps through the months of a calendar. */
export function MonthSwitch({ month, start, end, numeric = false, onChange }: MonthSwitchProps) {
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
      <span aria-live="polite" className={cn('tnum text-center whitespace-nowrap', numeric ? 'min-w-16' : 'min-w-24')}>
        {numeric ? month.slice(0, 7) : longMonth(month, i18n.language)}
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
