/*
 * Picks one metric's current and estimated amounts out of a bill and hands them to PayableCard,
 * which does the drawing.
 */
import type { ReactNode } from 'react';
import type { ABill, Metric } from '#common/billRecords.ts';
import { PayableCard } from './PayableCard.tsx';

interface PaymentDueCardProps {
  abill: ABill;
  metric?: Metric;
  /** What the total is made of. */
  composition?: ReactNode;
  showEstimate?: boolean;
  compactAmounts?: boolean;
}

/** What one bill comes to. */
export function PaymentDueCard({
  abill,
  metric = 'payment',
  composition,
  showEstimate = false,
  compactAmounts = false,
}: PaymentDueCardProps) {
  const { curr, est } = abill[metric];
  // A bill without data passes null and not its total, so that "nothing posted" isn't read as a
  // cost of zero. The estimate is held back unless it is asked for.
  return (
    <PayableCard
      metric={metric}
      total={abill.noData ? null : curr.total}
      currency={abill.currency}
      compactAmounts={compactAmounts}
      estimate={showEstimate ? est : undefined}
      composition={composition}
    />
  );
}
