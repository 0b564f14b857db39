import { CartesianGrid, XAxis, YAxis } from 'recharts';
import { formatCompactNumber } from '#common/money.ts';
import { AXIS_TICK_FONT_SIZE, type ChartTheme, TIME_AXIS_TICKS } from '#page/components/charts/chartTheme.ts';

export const BUCKET_MARGIN = { top: 8, right: 14, bottom: 8, left: 0 };

/** Grid and axes of a chart over days or months. */
export function BucketAxes({ theme: { grid, axisTick } }: { theme: ChartTheme }) {
  const tick = { fontSize: AXIS_TICK_FONT_SIZE, fill: axisTick };
  return (
    <>
      <CartesianGrid vertical={false} stroke={grid} strokeDasharray="3 3" />
      <XAxis dataKey="timestamp" {...TIME_AXIS_TICKS} tick={tick} tickLine={false} axisLine={{ stroke: grid }} />
      <YAxis width={58} tick={tick} tickLine={false} axisLine={false} tickFormatter={formatCompactNumber} />
    </>
  );
}
