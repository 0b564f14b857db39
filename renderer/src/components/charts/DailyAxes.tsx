import { CartesianGrid, XAxis, YAxis } from 'recharts';
import { AXIS_TICK_FONT_SIZE, type ChartTheme, TIME_AXIS_TICKS } from './chartTheme.ts';
import { formatAxisCurrency } from './formatAxisCurrency.ts';

export const DAILY_MARGIN = { top: 8, right: 8, bottom: 8, left: 0 };

/** Grid and axes of the daily charts. */
export function DailyAxes({ theme: { grid, axisTick }, currency }: { theme: ChartTheme; currency: string }) {
  const tick = { fontSize: AXIS_TICK_FONT_SIZE, fill: axisTick };
  return (
    <>
      <CartesianGrid vertical={false} stroke={grid} strokeDasharray="3 3" />
      <XAxis dataKey="day" {...TIME_AXIS_TICKS} tick={tick} tickLine={false} axisLine={{ stroke: grid }} />
      <YAxis
        width={56}
        tick={tick}
        tickLine={false}
        axisLine={false}
        tickFormatter={(amount: number) => formatAxisCurrency(amount, currency)}
      />
    </>
  );
}
