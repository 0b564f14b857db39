import { useTranslation } from 'react-i18next';
import { cn } from '#page/components/classNames.ts';
import { Skeleton } from '#page/components/Skeleton.tsx';
import { WeekGrid } from './WeekGrid.tsx';

interface CalendarLoadingProps {
  /** Any day of the month. */
  month: string;
  /** Low cells. */
  compact?: boolean;
}

/** Holds the place of a month's days. Nothing below moves when they come. */
export function CalendarLoading({ month, compact = false }: CalendarLoadingProps) {
  const { t } = useTranslation('bills');
  return (
    <output aria-busy aria-label={t('loading')} className="flex flex-1">
      <WeekGrid
        month={month}
        renderDay={() => <Skeleton className={cn('h-auto', compact ? 'min-h-[34px]' : 'min-h-12')} />}
      />
    </output>
  );
}
