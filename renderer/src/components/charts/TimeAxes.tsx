import { CartesianGrid, XAxis } from 'recharts';
import { AXIS_TICK_FONT_SIZE, type ChartTheme, TIME_AXIS_TICKS } from './chartTheme.ts';
import { ValueAxis, type ValueAxisProps } from './ValueAxis.tsx';

export interface TimeAxesProps {
  theme: ChartTheme;
  /** The field of a point that names its day or month. */
  dataKey: string;
  formatValue: ValueAxisProps['formatValue'];
  /** Absent: a day or month is shown as it is named. */
  formatTime?: ((time: string) => string) | undefined;
  /** What the values have at least, in pixels. */
  valueWidth?: number;
}

/** Short texts may stand closer together. */
const SHORT_TICK_GAP = 12;

/** Grid and axes of a chart over days or months. */
export function TimeAxes({ theme, dataKey, formatValue, formatTime, valueWidth }: TimeAxesProps) {
  const { grid, axisTick } = theme;
  const tick = { fontSize: AXIS_TICK_FONT_SIZE, fill: axisTick };
  return (
    <>
      <CartesianGrid vertical={false} stroke={grid} strokeDasharray="3 3" />
      <XAxis
        dataKey={dataKey}
        {...TIME_AXIS_TICKS}
        {...(formatTime && { tickFormatter: formatTime, minTickGap: SHORT_TICK_GAP })}
        tick={tick}
        tickLine={false}
        axisLine={{ stroke: grid }}
      />
      <ValueAxis theme={theme} formatValue={formatValue} width={valueWidth} />
    </>
  );
}
