import type { ABill, BillIncludes, Metric } from '#common/billRecords.ts';
import { AccountSankeyChart } from '#page/components/charts/AccountSankeyChart.tsx';
import { useToday } from '#page/components/useToday.ts';

interface BillTrendSankeyChartProps {
  metric: Metric;
  accountId: string;
  vizoze: readonly ABill[];
  start: string;
  end: string;
  groupBy: string;
  currency: string;
  billIncludes: BillIncludes;
}

/** How a range's cost flows through its groups, up to today. */
export function BillTrendSankeyChart({ vizoze, end, ...props }: BillTrendSankeyChartProps) {
  const asOf = useToday();
  return <AccountSankeyChart {...props} end={end > asOf ? asOf : end} enabled={vizoze.length > 0} />;
}
