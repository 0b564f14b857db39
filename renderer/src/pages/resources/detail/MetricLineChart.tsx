/*
 * Draws one or several series over shared timestamps as a line chart, with an optional title and a
 * tooltip. Each timestamp becomes one point that holds the values of all series in their order.
 * The index in that order ties a line, its colour and its row in the tooltip together, so all of
 * them must go through `series` in the same order. The measured width changes nothing but the room
 * for the value axis.
 */
import { CartesianGrid, Line, LineChart, ResponsiveContainer, Tooltip, XAxis } from 'recharts';
import { AXIS_TICK_FONT_SIZE } from '#page/components/charts/chartTheme.ts';
import { Swatch, TooltipBox } from '#page/components/charts/TooltipBox.tsx';
import { tooltipLayer } from '#page/components/charts/tooltipLayer.ts';
import { ValueAxis } from '#page/components/charts/ValueAxis.tsx';
import { useChartTheme } from '#page/components/charts/useChartTheme.ts';
import { useOverflowMode } from '#page/components/useOverflowMode.ts';
import { compactNum, type LineSeries, timeLabel } from './trendPoints.ts';

interface MetricLineChartProps {
  /** Timestamps. */
  xAxisData: readonly string[];
  /**
   * Each `data` runs parallel to `xAxisData`: a shorter one is filled up with null, and values
   * beyond the last timestamp are dropped.
   */
  series: readonly LineSeries[];
  unit?: string | undefined;
  title?: string | undefined;
}

/** The width in pixels from which the axis has its full width. */
const WIDE = 420;

/** The course of a metric. */
export function MetricLineChart({ xAxisData, series, unit, title }: MetricLineChartProps) {
  const theme = useChartTheme('inventory');
  const { colors, grid, axisTick } = theme;
  const { ref, compact } = useOverflowMode(WIDE);
  // With two timestamps and the data [1, 2] and [undefined, 20] the points hold [1, null] and [2,
  // 20]. Undefined has to become null here, because the tooltip tests for null alone and would
  // print the word "undefined" otherwise.
  const points = xAxisData.map((timestamp, index) => ({
    time: timeLabel(timestamp),
    values: series.map(({ data }) => data[index] ?? null),
  }));
  const tick = { fontSize: AXIS_TICK_FONT_SIZE, fill: axisTick };
  // Colours start over when there are more series than colours: with five of them, index 5 gets
  // colour 0 again. Lines and tooltip share this function, so a swatch matches its line.
  const colorOf = (index: number) => colors[index % colors.length]!;
  return (
    <div ref={ref} className="w-full min-w-0">
      {title && (
        <div className="mb-1 text-caption font-semibold text-muted-foreground">
          {unit ? `${title} (${unit})` : title}
        </div>
      )}
      <ResponsiveContainer width="100%" height={180}>
        <LineChart data={points} margin={{ top: 6, right: 8, bottom: 0, left: 0 }}>
          <CartesianGrid vertical={false} stroke={grid} strokeDasharray="3 3" />
          <XAxis dataKey="time" tick={tick} tickLine={false} axisLine={{ stroke: grid }} minTickGap={40} />
          <ValueAxis theme={theme} width={compact ? 30 : 44} formatValue={compactNum} />
          <Tooltip
            {...tooltipLayer}
            cursor={{ stroke: grid }}
            content={<PointTooltip series={series} unit={unit} colorOf={colorOf} />}
          />
          {series.map(({ name }, index) => (
            <Line
              key={index}
              type="monotone"
              name={name}
              dataKey={point => point.values[index]}
              stroke={colorOf(index)}
              strokeWidth={1.5}
              dot={false}
              // Several resources needn't be measured at the same moments.
              connectNulls={series.length > 1}
              isAnimationActive={false}
            />
          ))}
        </LineChart>
      </ResponsiveContainer>
    </div>
  );
}

interface PointTooltipProps {
  series: readonly LineSeries[];
  unit: string | undefined;
  colorOf: (index: number) => string;
  /**
   * Optional because the chart creates the element without them; recharts hands both in when it
   * renders the tooltip.
   */
  active?: boolean;
  payload?: readonly { payload: { time: string; values: readonly (number | null)[] } }[];
}

function PointTooltip({ series, unit, colorOf, active, payload }: PointTooltipProps) {
  // All lines draw from the same point object, so the first entry already has the values of every
  // series.
  const point = payload?.[0]?.payload;
  if (!active || !point) return null;
  return (
    <TooltipBox heading={point.time}>
      {series.map(({ name }, index) => (
        <div key={index} className="flex items-center gap-2">
          <Swatch color={colorOf(index)} />
          <span className="flex-1 text-muted-foreground">{name}</span>
          <span className="tnum pl-3 font-medium">
            {point.values[index] === null ? '—' : `${point.values[index]}${unit ? ` ${unit}` : ''}`}
          </span>
        </div>
      ))}
    </TooltipBox>
  );
}
