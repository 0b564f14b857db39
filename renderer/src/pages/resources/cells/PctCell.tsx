/*
 * Draws a usage figure as a bar with its percentage beside it, or a dash when it isn't measured.
 */
import type { UtilMetric } from '#common/inventoryRecords.ts';
import { percentText } from '#common/percentText.ts';
import { cn } from '#page/components/classNames.ts';
import { clampPercent } from '../clampPercent.ts';
import { NoFact } from './NoFact.tsx';

/**
 * Inclusive: a bar at exactly 80 is already orange.
 */
const HIGH = 80;

/** How much of something is used, as a small bar and a number. */
export function PctCell({ util }: { util: UtilMetric | undefined }) {
  if (!util?.available) return <NoFact />;
  // The 95th percentile goes before the average; an available figure with neither counts as 0.
  const value = util.p95 ?? util.avg ?? 0;
  // Only the bar is clamped: 130 fills it to 100%, while the text is still made from 130.
  const length = clampPercent(value);
  return (
    <span className="flex items-center gap-2 leading-3.5">
      <span className="h-1 w-9 overflow-hidden rounded-full bg-foreground/8">
        <span
          className={cn('block h-full rounded-full', length >= HIGH ? 'bg-orange-fill' : 'bg-chart-1')}
          style={{ width: `${length}%` }}
        />
      </span>
      <span className="tnum text-caption">{percentText(value)}</span>
    </span>
  );
}
