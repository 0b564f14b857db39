import { ChevronLeft, ChevronRight } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { monthStart, shiftMonth } from '#common/period.ts';
import { cn } from '#page/components/classNames.ts';
import { longMonth } from './longDates.ts';

interface MonthSwitchProps {
  /** Any day of the month shown. */
  month: string;
  /** The days that the calendar covers. */
  start: string;
  end: string;
  onChange: (month: string) => void;
}

const button = cn(
  'flex size-7 items-center justify-center rounded-control text-muted-foreground transition-colors duration-150',
  'hover:bg-accent hover:text-foreground disabled:pointer-events-none disabled:opacity-40 [&_svg]:size-4',
);

/** Steps through the months of a calendar. */
export function MonthSwitch({ month, start, end, onChange }: MonthSwitchProps) {
  const { t, i18n } = useTranslation('bills');
  return (
    <div className="flex items-center">
      <button
        type="button"
        className={button}
        aria-label={t('subscriptionCalendar.previous')}
        disabled={month <= monthStart(start)}
        onClick={() => onChange(shiftMonth(month, -1))}
      >
        <ChevronLeft aria-hidden />
      </button>
      <span aria-live="polite" className="min-w-24 text-center whitespace-nowrap">
        {longMonth(month, i18n.language)}
      </span>
      <button
        type="button"
        className={button}
        aria-label={t('subscriptionCalendar.next')}
        disabled={month >= monthStart(end)}
        onClick={() => onChange(shiftMonth(month, 1))}
      >
        <ChevronRight aria-hidden />
      </button>
    </div>
  );
}
