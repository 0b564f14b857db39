/*
 * Draws the grids of months, quarters and years from which a period is chosen. Each grid builds
 * its period keys, asks `currentPeriods` which one today belongs to, and hands both to `Cell`.
 * `Cell` compares its key with the value, blocks what starts after today, and passes the key to
 * `onPick` on a click. The dot for the current period is shared with other views of the picker.
 */
import type { ReactNode } from 'react';
import { pad, parsePeriod, type PeriodKey } from '#common/period.ts';
import { cn } from '../classNames.ts';
import { useShortMonth } from '../useShortMonth.ts';
import { currentPeriods } from './presetPeriods.ts';
import { useToday } from '../useToday.ts';

/** Marks what today belongs to. */
export function Now({ className }: { className?: string }) {
  return <span aria-hidden className={cn('size-1.5 shrink-0 rounded-full bg-brand', className)} />;
}

export interface PeriodCellsProps {
  value: PeriodKey;
  onPick: (key: PeriodKey) => void;
}

interface CellProps extends PeriodCellsProps {
  /**
   * The key that the cell stands for, such as `2025-05`, `2025-Q2` or `2025`.
   */
  period: PeriodKey;
  /**
   * The key, of the same kind as the cell's, that today falls in.
   */
  current: PeriodKey;
  children: ReactNode;
}

/** One period of the grid; those that haven't begun can't be chosen. */
function Cell({ period, current, value, onPick, children }: CellProps) {
  // The value's key is normalised first, so the range 2025-04-01~2025-04-30 marks the cell of
  // 2025-04.
  const chosen = parsePeriod(value).key === period;
  const now = useToday();
  return (
    <button
      type="button"
      aria-pressed={chosen}
      disabled={parsePeriod(period).start > now}
      className={cn(
        'tnum relative grid min-h-12 place-content-center rounded-control bg-secondary text-center hover:bg-accent',
        'disabled:border disabled:border-dashed disabled:border-border disabled:bg-transparent disabled:text-muted-foreground',
        chosen && 'bg-brand font-medium text-brand-foreground hover:bg-brand',
      )}
      onClick={() => onPick(period)}
    >
      {children}
      {period === current && <Now className={cn('absolute top-1.5 right-1.5', chosen && 'bg-brand-foreground')} />}
    </button>
  );
}

/**
 * Padded to two digits, as month keys and dates need it: `05`, not `5`.
 */
const TWELVE = Array.from({ length: 12 }, (_, index) => pad(index + 1));

export function MonthCells({ year, ...props }: PeriodCellsProps & { year: string }) {
  const shortMonth = useShortMonth();
  // This key includes the year, so the dot appears in the grid of the current year and in no
  // other.
  const { month: current } = currentPeriods(useToday());
  return (
    <div className="grid grid-cols-4 gap-1.5">
      {TWELVE.map(month => (
        <Cell key={month} period={`${year}-${month}`} current={current} {...props}>
          {shortMonth(`${year}-${month}-01`)}
        </Cell>
      ))}
    </div>
  );
}

export function QuarterCells({ year, ...props }: PeriodCellsProps & { year: string }) {
  const shortMonth = useShortMonth();
  const { quarter: current } = currentPeriods(useToday());
  return (
    <div className="grid grid-cols-2 gap-1.5">
      {['Q1', 'Q2', 'Q3', 'Q4'].map(quarter => {
        const period = `${year}-${quarter}`;
        // The parsed bounds give the months under the title: 2025-Q2 runs from April to June.
        const { start, end } = parsePeriod(period);
        return (
          <Cell key={quarter} period={period} current={current} {...props}>
            {quarter}
            <span className="text-[11px] leading-4 font-normal opacity-70">
              {`${shortMonth(start)}–${shortMonth(end)}`}
            </span>
          </Cell>
        );
      })}
    </div>
  );
}

/** How many years before the current one are on offer. */
const YEARS_BACK = 7;

export function YearCells(props: PeriodCellsProps) {
  const { year: current } = currentPeriods(useToday());
  // In 2025 the first year is 2018. The list has one entry more than `YEARS_BACK`, so that it ends
  // with the current year.
  const first = Number(current) - YEARS_BACK;
  return (
    <div className="grid grid-cols-4 gap-1.5">
      {Array.from({ length: YEARS_BACK + 1 }, (_, index) => String(first + index)).map(year => (
        <Cell key={year} period={year} current={current} {...props}>
          {year}
        </Cell>
      ))}
    </div>
  );
}
