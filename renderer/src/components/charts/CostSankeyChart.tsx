import type { ABill, BillIncludes, Metric } from '#common/billRecords.ts';
import { AccountSankeyChart } from './AccountSankeyChart.tsx';

interface CostSankeyChartProps {
  metric?: Metric;
  accountId: string;
  abill: ABill;
  groupBy: string;
  currency: string;
  billIncludes: BillIncludes;
}

/** The cost flow over the time that a loaded bill covers. */
export function CostSankeyChart({ abill, ...props }: CostSankeyChartProps) {
  const { start, end } = abill.span ?? { start: abill.timestamp, end: abill.timestamp };
  return <AccountSankeyChart {...props} start={start} end={end} />;
}
