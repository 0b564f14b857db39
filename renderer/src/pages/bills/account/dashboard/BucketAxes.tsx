import { formatAxisNumber } from '#page/components/charts/axisTexts.ts';
import type { ChartTheme } from '#page/components/charts/chartTheme.ts';
import { TimeAxes } from '#page/components/charts/TimeAxes.tsx';

export const BUCKET_MARGIN = { top: 8, right: 14, bottom: 8, left: 0 };

/** Grid and axes of a service's charts. */
export function BucketAxes({ theme }: { theme: ChartTheme }) {
  return <TimeAxes theme={theme} dataKey="timestamp" formatValue={formatAxisNumber} />;
}
