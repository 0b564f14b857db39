import type { UtilMetric } from '#common/inventoryRecords.ts';
import { cn } from '#page/components/classNames.ts';
import { clampPercent } from '../clampPercent.ts';
import { NoFact } from './NoFact.tsx';

const HIGH = 80;

/** How much of something is used, as a small bar. */
export function PctRow({ label, util }: { label: string; util: UtilMetric | undefined }) {
  const value = util?.p95 ?? util?.avg ?? 0;
  const length = clampPercent(value);
  return (
    <span className="flex items-center gap-2 leading-4">
      <span className="w-7 text-[10px] tracking-[0.04em] text-muted-foreground uppercase">{label}</span>
      {util?.available ? (
        <>
          <span className="h-1 w-9 overflow-hidden rounded-full bg-foreground/8">
            <span
              className={cn('block h-full rounded-full', length >= HIGH ? 'bg-orange' : 'bg-chart-1')}
              style={{ width: `${length}%` }}
            />
          </span>
          <span className="tnum text-caption">{`${value.toFixed(2)}%`}</span>
        </>
      ) : (
        <NoFact />
      )}
    </span>
  );
}
