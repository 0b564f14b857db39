/*
 * Draws the difference between two amounts as a badge, or nothing when there is no difference
 * worth showing. The sign and the arrow come from the direction of the change, the figure from
 * moneyText.
 */
import { TrendingDown, TrendingUp } from 'lucide-react';
import { EPSILON, formatCurrency } from '#common/money.ts';
import { Badge } from '../Badge.tsx';
import type { DeltaMoneyProps } from './DeltaMoney.tsx';
import { moneyText } from './moneyText.ts';

type DeltaBadgeProps = Pick<DeltaMoneyProps, 'curr' | 'prev' | 'currency' | 'compactAmounts'>;

/** A change in the head of a brief. */
export function DeltaBadge({ curr, prev, currency, compactAmounts = false }: DeltaBadgeProps) {
  const change = curr - prev;
  // NaN in either amount makes the change NaN, so a missing one draws nothing.
  if (!Number.isFinite(change) || Math.abs(change) < EPSILON) return null;
  const rose = change > 0;
  const Trend = rose ? TrendingUp : TrendingDown;
  return (
    <Badge variant={rose ? 'destructive' : 'success'} title={formatCurrency(change, currency)} className="tnum">
      <Trend aria-hidden />
      {(rose ? '+' : '−') + moneyText(Math.abs(change), currency, compactAmounts)}
    </Badge>
  );
}
