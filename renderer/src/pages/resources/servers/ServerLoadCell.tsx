import type { UtilMetric } from '#common/inventoryRecords.ts';
import { percentText } from '#common/percentText.ts';
import { cn } from '#page/components/classNames.ts';
import { NoFact } from '../cells/NoFact.tsx';
import { clampPercent } from '../clampPercent.ts';
import { OVER } from '../statistics/utilisationSeries.ts';

interface ServerLoadCellProps {
  util: UtilMetric | undefined;
  /** Which end of the scale needs a look. */
  dir: 'low' | 'high';
}

const LOOK = {
  bad: { bar: 'bg-destructive', text: 'font-semibold text-destructive-ink' },
  warn: { bar: 'bg-warning', text: 'font-medium text-warning-ink' },
  plain: { bar: 'bg-chart-1', text: 'text-muted-foreground' },
};

/** How much of a server is used, as a small bar and a number. */
export function ServerLoadCell({ util, dir }: ServerLoadCellProps) {
  if (!util?.available) return <NoFact />;
  const value = util.p95 ?? util.avg ?? 0;
  const length = clampPercent(value);
  const look =
    LOOK[dir === 'low' ? (length < OVER ? 'warn' : 'plain') : length >= 80 ? 'bad' : length >= 60 ? 'warn' : 'plain'];
  return (
    <span className="flex items-center gap-2">
      <span className="h-1 w-9 shrink-0 overflow-hidden rounded-full bg-foreground/8">
        <span className={cn('block h-full rounded-full', look.bar)} style={{ width: `${length}%` }} />
      </span>
      <span className={cn('tnum', look.text)}>{percentText(value)}</span>
    </span>
  );
}
