/*
 * Lists the values of a column as toggle buttons, each with a bar behind its text that shows its
 * share of the column's total. The entries are drawn in the order in which they arrive. A click
 * reports the key alone; whether that chooses the value or takes it back is decided by the caller.
 */
import type { Metric } from '#common/billRecords.ts';
import { formatCurrency } from '#common/money.ts';
import { percentText } from '#common/percentText.ts';
import { cn } from '#page/components/classNames.ts';
import { LongList } from '#page/components/LongList.tsx';
import { MoneyCell } from '#page/components/table/MoneyCell.tsx';
import type { DrillEntry } from './drillRows.ts';

interface DrillEntriesProps {
  entries: readonly DrillEntry[];
  total: number;
  picked: string | null;
  metric: Metric;
  currency: string;
  onPick: (key: string) => void;
}

/**
 * Goes with the list's maximum height: 312px is 12 rows of 26. Entry fills the height that it is
 * given.
 */
const ROW_HEIGHT = 26;
/**
 * The least width of a bar in percent, so that tiny and negative shares still leave a mark.
 */
const MIN_BAR = 1.5;

/** The values of a column, the largest first, with their share of the column. */
export function DrillEntries(props: DrillEntriesProps) {
  return (
    // The pills and the focus ring reach beyond the text.
    <LongList
      entries={props.entries}
      keyOf={({ key }) => key}
      rowHeight={ROW_HEIGHT}
      className="-mx-px max-h-[312px] px-px"
    >
      {entry => <Entry {...props} entry={entry} />}
    </LongList>
  );
}

function Entry({ entry, total, picked, metric, currency, onPick }: DrillEntriesProps & { entry: DrillEntry }) {
  const { key, label, cost } = entry;
  // A total of 0 or less gives no meaningful share, so all entries then show 0. Costs of 12 and -2
  // come to 10 and give shares of 120 and -20: the figures show these as they are, while the bars
  // stop at 100 and 1.5 percent.
  const share = total > 0 ? (cost / total) * 100 : 0;
  const isPicked = key === picked;
  return (
    <button
      type="button"
      aria-pressed={isPicked}
      className="group/entry relative flex size-full items-center gap-2 overflow-hidden rounded-[3px] pr-[9px] pl-2 text-left text-caption focus-visible:-outline-offset-2"
      onClick={() => onPick(key)}
    >
      <span
        aria-hidden
        className={cn(
          'absolute inset-y-0 left-0 bg-chart-1/16 transition-colors duration-150 group-hover/entry:bg-chart-1/26',
          isPicked && 'border-l-2 border-brand bg-chart-1/22',
        )}
        style={{ width: `${Math.min(100, Math.max(MIN_BAR, share))}%` }}
      />
      <span className="relative min-w-0 flex-1 truncate font-medium" title={label}>
        {label}
      </span>
      <span
        className={cn('tnum relative shrink-0 text-[11px]', isPicked ? 'text-foreground/82' : 'text-muted-on-shell')}
      >
        {percentText(share)}
      </span>
      <span className="relative min-w-[72px] shrink-0 text-right">
        {metric === 'payment' ? (
          <MoneyCell value={cost} currency={currency} pill />
        ) : (
          <span className="tnum">{formatCurrency(cost, currency)}</span>
        )}
      </span>
    </button>
  );
}
