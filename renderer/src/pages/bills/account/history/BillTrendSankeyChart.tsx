import type { ABill, BillIncludes, Metric } from '#common/billRecords.ts';
import { monthEnd } from '#common/period.ts';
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

/** How a range's cost flows through its groups. Months to come have none; the running one stays whole, as some are billed. */
export function BillTrendSankeyChart({ vizoze, end, ...props }: BillTrendSankeyChartProps) {
  const last = monthEnd(useToday());
  return <AccountSankeyChart {...props} end={end > last ? last : end} enabled={vizoze.length > 0} />;
}
