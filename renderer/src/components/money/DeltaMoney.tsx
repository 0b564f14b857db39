import { EPSILON, formatCurrency } from '#common/money.ts';
import { cn } from '../classNames.ts';
import { moneyText } from './moneyText.ts';

export interface DeltaMoneyProps {
  curr: number;
  prev: number;
  currency: string;
  /** Stands on its own rather than under an amount. */
  box?: boolean;
  compactAmounts?: boolean;
}

/** A change within tables and cards: what costs more is red, what costs less green. */
export function DeltaMoney({ curr, prev, currency, box = false, compactAmounts = false }: DeltaMoneyProps) {
  const change = curr - prev;
  if (!Number.isFinite(change) || Math.abs(change) < EPSILON) return null;
  const rose = change > 0;
  return (
    <span
      title={formatCurrency(change, currency)}
      className={cn(
        'tnum text-[11px] whitespace-nowrap',
        rose ? 'text-rise' : 'text-fall',
        // Copied with the amount above it, it would make a text of both, which no spreadsheet adds up.
        box ? 'font-semibold' : 'font-medium select-none',
      )}
    >
      <span aria-hidden className="mr-[3px] text-[8px]">
        {rose ? '▲' : '▼'}
      </span>
      {moneyText(Math.abs(change), currency, compactAmounts)}
    </span>
  );
}
