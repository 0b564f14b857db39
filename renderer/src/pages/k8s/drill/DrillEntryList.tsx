import { ChevronRight } from 'lucide-react';
import type { ReactNode } from 'react';
import { formatCurrency } from '#common/money.ts';
import { cn } from '#page/components/classNames.ts';
import { LongList } from '#page/components/LongList.tsx';
import { MoneyFigures } from '#page/components/money/MoneyFigures.tsx';
import type { DrillEntry } from './drillSteps.ts';

interface DrillEntryListProps {
  entries: readonly DrillEntry[];
  currency: string;
  picked?: string | null;
  /** Absent: nothing follows this column. */
  onPick?: (value: string) => void;
}

const ROW_HEIGHT = 26;
const MIN_BAR = 1.5;

/** The values of a column with their share of it as a bar. */
export function DrillEntryList({ entries, currency, picked, onPick }: DrillEntryListProps) {
  const total = entries.reduce((sum, { payment }) => sum + payment, 0);
  return (
    // The focus ring reaches beyond the text.
    <LongList entries={entries} keyOf={({ value }) => value} rowHeight={ROW_HEIGHT} className="max-h-[312px]">
      {({ value, payment }) => {
        const isPicked = value === picked;
        const content = (
          <EntryContent
            label={value}
            share={total > 0 ? payment / total : 0}
            picked={isPicked}
            amount={formatCurrency(payment, currency)}
          />
        );
        if (!onPick) return <div className="flex h-full">{content}</div>;
        return (
          <button
            type="button"
            aria-pressed={isPicked}
            className="group/entry flex size-full items-center gap-1 text-left focus-visible:-outline-offset-2"
            onClick={() => onPick(value)}
          >
            {content}
            <ChevronRight aria-hidden className="size-3.5 shrink-0 text-muted-foreground" />
          </button>
        );
      }}
    </LongList>
  );
}

interface EntryContentProps {
  label: string;
  share: number;
  picked: boolean;
  amount: string;
}

function EntryContent({ label, share, picked, amount }: EntryContentProps): ReactNode {
  return (
    <span className="relative flex h-full min-w-0 flex-1 items-center gap-2 overflow-hidden rounded-[3px] pr-2 pl-2 text-caption">
      <span
        aria-hidden
        className={cn(
          'absolute inset-y-0 left-0 bg-chart-1/16 transition-colors duration-150 group-hover/entry:bg-chart-1/26',
          picked && 'border-l-2 border-brand bg-chart-1/22',
        )}
        style={{ width: `${Math.min(100, Math.max(MIN_BAR, share * 100))}%` }}
      />
      <span className="relative min-w-0 flex-1 truncate font-medium" title={label}>
        {label}
      </span>
      <span className="tnum relative shrink-0">
        <MoneyFigures text={amount} />
      </span>
    </span>
  );
}
