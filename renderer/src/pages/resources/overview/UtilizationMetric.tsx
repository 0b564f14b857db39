/*
 * Draws a labelled percentage with a bar beneath it, where the number, the bar's width and the
 * warning colour all come from the same clamped value.
 */
import { percentText } from '#common/percentText.ts';
import { cn } from '#page/components/classNames.ts';
import { clampPercent } from '../clampPercent.ts';

interface UtilizationMetricProps {
  label: string;
  /** Percent. */
  value: number;
  /** Little use is what needs a look, not much of it. */
  low: boolean;
}

export function UtilizationMetric({ label, value, low }: UtilizationMetricProps) {
  const shown = clampPercent(value);
  // The thresholds differ at their edges: with `low`, 19.9 warns and 20 does not; otherwise 80
  // already warns and 79.9 does not.
  const warning = low ? shown < 20 : shown >= 80;
  return (
    <span className="block min-w-0 flex-1">
      <span className="flex justify-between gap-2">
        <span className="truncate text-caption text-muted-foreground">{label}</span>
        <span className={cn('tnum text-caption font-medium', warning && 'text-warning')}>{percentText(shown)}</span>
      </span>
      <span className="mt-1 block h-1 overflow-hidden rounded-full bg-foreground/8">
        <span
          className={cn('block h-full rounded-full', warning ? 'bg-warning' : 'bg-chart-1')}
          style={{ width: `${shown}%` }}
        />
      </span>
    </span>
  );
}
