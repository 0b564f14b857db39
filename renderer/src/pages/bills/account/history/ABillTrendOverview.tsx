import type { ReactNode } from 'react';
import type { ABill, Metric } from '#common/billRecords.ts';
import type { RangeEstimate } from '#common/estimates.ts';
import { PayableCard } from '../cards/PayableCard.tsx';

interface ABillTrendOverviewProps {
  vizoze: readonly ABill[];
  metric: Metric;
  currency: string;
  estimate: RangeEstimate | null;
  /** What the total is made of. */
  composition: ReactNode;
}

/** What a whole range came to. */
export function ABillTrendOverview({ vizoze, metric, ...props }: ABillTrendOverviewProps) {
  const posted = vizoze.filter(({ noData }) => !noData);
  const total = posted.length ? posted.reduce((sum, bill) => sum + (bill[metric]?.curr?.total ?? 0), 0) : null;
  return <PayableCard {...props} metric={metric} total={total} compactAmounts />;
}
