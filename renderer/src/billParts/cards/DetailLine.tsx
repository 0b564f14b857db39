/*
 * Lays out one part of an opened row, with the name and an optional second line on the left and
 * the amount on the right, and joins quantities into a short text.
 */
import type { ReactNode } from 'react';
import { numberText } from '#common/numberText.ts';
import { BriefMoney } from '#page/components/money/BriefMoney.tsx';

interface DetailLineProps {
  name: ReactNode;
  /** Below the name. */
  sub?: ReactNode;
  amount: number;
  currency: string;
}

/** One line of an open row. */
export function DetailLine({ name, sub, amount, currency }: DetailLineProps) {
  return (
    <div className="flex justify-between gap-3 py-1">
      <div className="min-w-0">
        <div className="wrap-anywhere">{name}</div>
        {sub && <div className="tnum text-muted-foreground">{sub}</div>}
      </div>
      <BriefMoney amount={amount} currency={currency} />
    </div>
  );
}

/** "35,480.23 Hrs · 12 GB", from the quantities that are any. */
export function quantityText(quantities: Iterable<readonly [unit: string, quantity: number]>): string {
  // Zero and negative quantities drop out, and trim removes the space before an empty unit: Hrs 2,
  // GB 0 and an empty unit with 3 give "2 Hrs · 3".
  return Array.from(quantities)
    .filter(([, quantity]) => quantity > 0)
    .map(([unit, quantity]) => `${numberText(quantity)} ${unit}`.trim())
    .join(' · ');
}
