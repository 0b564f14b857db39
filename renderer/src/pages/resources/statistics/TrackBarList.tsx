import { cn } from '#page/components/classNames.ts';

export interface BarEntry {
  label: string;
  /** A count. */
  value: number;
  /** What the table is filtered by, where it isn't the label. */
  fv?: string;
}

interface TrackBarListProps {
  rows: readonly BarEntry[];
  max: number;
  color: string | undefined;
  clickable: boolean;
  activeValue: string | null;
  onPick: (entry: BarEntry) => void;
}

const SHORTEST = 2;

/** Counts as bars; the chosen one stands out. */
export function TrackBarList({ rows, max, color, clickable, activeValue, onPick }: TrackBarListProps) {
  return (
    <ul className="flex grow flex-col gap-0.5">
      {rows.map(row => {
        const value = row.fv ?? row.label;
        const active = activeValue === value;
        const length = Math.max(SHORTEST, (row.value / (max || 1)) * 100);
        return (
          <li key={value}>
            <button
              type="button"
              disabled={!clickable}
              aria-pressed={clickable ? active : undefined}
              title={clickable ? value : undefined}
              className={cn(
                'flex h-[26px] w-full items-center gap-3 rounded-control px-2 text-left enabled:hover:bg-accent/55',
                active && 'bg-accent',
              )}
              onClick={() => onPick(row)}
            >
              <span className="w-36 shrink-0 truncate text-caption text-muted-foreground">{row.label}</span>
              <span className="h-2 flex-1 overflow-hidden rounded-full bg-foreground/6">
                <span
                  className={cn('block h-full rounded-full', activeValue !== null && !active && 'opacity-30')}
                  style={{ width: `${length}%`, background: color }}
                />
              </span>
              <span className={cn('tnum w-12 shrink-0 text-right', active ? 'font-bold' : 'font-medium')}>
                {row.value}
              </span>
            </button>
          </li>
        );
      })}
    </ul>
  );
}
