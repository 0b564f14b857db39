import { useTranslation } from 'react-i18next';
import { Skeleton } from '#page/components/Skeleton.tsx';
import { WeekGrid } from './WeekGrid.tsx';

interface CalendarLoadingProps {
  /** Any day of the month. */
  month: string;
}

/** Holds the place of a month's days. Nothing below moves when they come. */
export function CalendarLoading({ month }: CalendarLoadingProps) {
  const { t } = useTranslation('bills');
  return (
    <output aria-busy aria-label={t('loading')} className="flex flex-1">
      <WeekGrid month={month} renderDay={() => <Skeleton className="h-auto min-h-[34px]" />} />
    </output>
  );
}
