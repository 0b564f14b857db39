import { Check } from 'lucide-react';
import { cn } from '../classNames.ts';
import { cellText } from './coverageCells.ts';

const look = 'tnum grid h-7 place-items-center rounded-[5px] text-caption font-medium';

interface CoverageMonthProps {
  /** Undefined: there was nothing to cover. */
  percent: number | undefined;
  hint: string;
  onClick: () => void;
}

/** How much of a month's costs is covered: one cell of a row of months, and the way to what is left. */
export function CoverageMonth({ percent, hint, onClick }: CoverageMonthProps) {
  if (percent === undefined)
    return <span title={hint} className={cn(look, 'border border-dashed border-muted-foreground/40')} />;
  const text = cellText(percent);
  return (
    <button
      type="button"
      title={hint}
      aria-label={hint}
      className={cn(
        look,
        'transition-[filter] duration-150 hover:brightness-115',
        text === '✓' && 'bg-info/20 text-info',
        text === '0%' && 'bg-destructive/14 text-destructive',
        text !== '✓' && text !== '0%' && 'bg-warning/14 text-warning',
      )}
      onClick={onClick}
    >
      {text === '✓' ? <Check aria-hidden className="size-3.5" /> : text}
    </button>
  );
}

export function FailedCoverageMonth({ hint }: { hint: string }) {
  return (
    <span title={hint} className={cn(look, 'border border-dashed border-destructive text-destructive')}>
      {'!'}
    </span>
  );
}
