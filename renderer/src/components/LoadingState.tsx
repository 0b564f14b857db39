/*
 * Stands in for content that is loading, either as a line of text with an icon or as grey shapes
 * that resemble what will come. Both forms are an output element marked busy, and the shapes are
 * hidden from screen readers, which get the text instead.
 */
import { Hourglass } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { cn } from './classNames.ts';
import { Skeleton } from './Skeleton.tsx';

export type LoadingVariant = 'section' | 'table' | 'inline' | 'anomaly';

interface LoadingStateProps {
  label?: string;
  variant?: LoadingVariant;
  className?: string;
}

const card = 'rounded-card border border-border bg-card p-4';
const ROWS = [1, 2, 3];
/**
 * Percentages of the chart's height. They also serve as React keys, so no two may be equal.
 */
const BAR_HEIGHTS = [45, 68, 50, 82, 61, 44, 58];

function Rows() {
  return (
    <>
      <Skeleton className="h-4 w-40 max-w-full" />
      {ROWS.map(row => (
        <div key={row} className="mt-5 grid grid-cols-[1fr_2fr_1fr] gap-4">
          <Skeleton />
          <Skeleton />
          <Skeleton />
        </div>
      ))}
    </>
  );
}

/**
 * Takes its own card frame, as it stands beside the rows and not within them.
 */
function BarChart() {
  return (
    <div className={card}>
      <Skeleton className="h-4 w-32 max-w-full" />
      <div className="mt-4 flex h-36 items-end gap-3">
        {BAR_HEIGHTS.map(height => (
          <Skeleton key={height} className="h-auto flex-1" style={{ height: `${height}%` }} />
        ))}
      </div>
    </div>
  );
}

export function LoadingState({ label, variant = 'section', className }: LoadingStateProps) {
  const { t } = useTranslation('common');
  // An empty label is kept as it is; only a missing one falls back to the general text.
  const text = label ?? t('state.loading');
  // The inline form returns early, as it shows its text openly and needs no shapes.
  if (variant === 'inline') {
    return (
      <output aria-busy className={cn('flex items-center gap-2 text-body text-muted-foreground', className)}>
        <Hourglass aria-hidden className="size-4 shrink-0" />
        {text}
      </output>
    );
  }
  return (
    <output aria-busy aria-label={text} className={cn('block w-full', className)}>
      <span className="sr-only">{text}</span>
      <div aria-hidden>
        {variant === 'anomaly' && (
          <div className="mb-3 grid gap-3 md:grid-cols-2">
            <BarChart />
            <BarChart />
          </div>
        )}
        <div className={variant === 'table' ? 'p-4' : card}>
          <Rows />
        </div>
      </div>
    </output>
  );
}
