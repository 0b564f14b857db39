/*
 * Draws placeholder cards in the layout of a bill while it loads. The summary cards sit in the
 * shared SUMMARY_GRID, while the toolbar and the chart have fixed heights that have to match what
 * replaces them.
 */
import { useTranslation } from 'react-i18next';
import { cn } from '#page/components/classNames.ts';
import { Skeleton } from '#page/components/Skeleton.tsx';
import { SUMMARY_GRID } from './summaryGrid.ts';

const CARD = 'rounded-card border border-border bg-card';
const ROWS = Array.from({ length: 12 }, (_, row) => row);

/** Holds the place of a bill: its summary, its chart and its groups. Nothing below moves when it comes. */
export function ExplorerLoading({ withToolbar = false }: { withToolbar?: boolean }) {
  const { t } = useTranslation('bills');
  return (
    <output aria-busy aria-label={t('loading')} className="@container flex flex-col gap-3">
      {withToolbar && <div className={cn(CARD, 'h-[94px] @min-[924px]:h-[50px]')} />}
      <div className={SUMMARY_GRID}>
        <SummaryCard />
        <SummaryCard className="@min-[620px]:col-span-2" />
        <SummaryCard />
      </div>
      <div className={cn(CARD, 'h-[402px] p-4')}>
        <Skeleton className="h-4 w-48" />
      </div>
      <div className={cn(CARD, 'p-4')}>
        <Skeleton className="h-4 w-56 max-w-full" />
        {ROWS.map(row => (
          <div key={row} className="mt-6 flex justify-between gap-6">
            <Skeleton className="w-2/5" />
            <Skeleton className="w-24" />
          </div>
        ))}
      </div>
    </output>
  );
}

/**
 * The middle card spans two columns, so 1 + 2 + 1 fills four; with two columns, dense flow puts
 * the third card beside the first.
 */
function SummaryCard({ className }: { className?: string }) {
  return (
    <div className={cn(CARD, 'p-4', className)}>
      <Skeleton className="w-24" />
      <Skeleton className="mt-3 h-6 w-36 max-w-full" />
    </div>
  );
}
