import { CartesianGrid, XAxis, YAxis } from 'recharts';
import { AXIS_TICK_FONT_SIZE, type ChartTheme, TIME_AXIS_TICKS } from './chartTheme.ts';

interface TimeAxesProps {
  theme: ChartTheme;
  /** The field of a point that names its day or month. */
  dataKey: string;
  formatValue: (value: number) => string;
  /** What the values' texts need, in pixels. */
  valueWidth?: number;
}

/** Grid and axes of a chart over days or months. */
export function TimeAxes({ theme: { grid, axisTick }, dataKey, formatValue, valueWidth = 56 }: TimeAxesProps) {
  const tick = { fontSize: AXIS_TICK_FONT_SIZE, fill: axisTick };
  return (
    <>
      <CartesianGrid vertical={false} stroke={grid} strokeDasharray="3 3" />
      <XAxis dataKey={dataKey} {...TIME_AXIS_TICKS} tick={tick} tickLine={false} axisLine={{ stroke: grid }} />
      <YAxis width={valueWidth} tick={tick} tickLine={false} axisLine={false} tickFormatter={formatValue} />
    </>
  );
}
