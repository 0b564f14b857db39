/*
 * Draws amounts over days or months, as stacked columns or as one line for each series, with a
 * legend below. Series and values are matched by position only: the series at place 2 reads
 * `values[2]` of each row. What isn't named in the props goes on to the axes, while the tooltip
 * formats its amounts in full with `currency`.
 */
import { Bar, ComposedChart, Line, ResponsiveContainer, Tooltip } from 'recharts';
import { formatCurrency } from '#common/money.ts';
import { ChartTooltip } from './ChartTooltip.tsx';
import { CHART_MOTION } from './chartTheme.ts';
import { loneDot } from './loneDot.tsx';
import { SeriesLegend } from './SeriesLegend.tsx';
import { StackPart } from './StackPart.tsx';
import { TimeAxes, type TimeAxesProps } from './TimeAxes.tsx';
import { tooltipLayer } from './tooltipLayer.ts';
import { useChartTheme } from './useChartTheme.ts';

export interface StackedTrendRow {
  /** A day or month. */
  period: string;
  /** One for each series, by its place: a name may be anything. */
  values: readonly (number | undefined)[];
}

interface StackedTrendProps extends Pick<TimeAxesProps, 'formatValue' | 'formatTime'> {
  /**
   * The order counts: it is that of each row's `values`, of the stack and of the legend.
   */
  series: readonly { name: string; color: string }[];
  rows: readonly StackedTrendRow[];
  currency: string;
  /** Each series as a line of its own. */
  asLines?: boolean;
}

/** Periods as columns of their largest parts. */
export function StackedTrend({ series, rows, currency, asLines = false, ...axes }: StackedTrendProps) {
  const theme = useChartTheme();
  // With the stack offset "sign", negative values pile up below zero instead of shortening the
  // column: 10, -4 and 5 reach up to 15 and down to -4.
  return (
    <div className="flex h-full min-h-0 flex-col gap-2">
      <div className="min-h-0 flex-1">
        <ResponsiveContainer width="100%" height="100%">
          <ComposedChart data={[...rows]} stackOffset="sign" margin={{ top: 8, right: 8, bottom: 0, left: 0 }}>
            <TimeAxes theme={theme} dataKey="period" {...axes} />
            <Tooltip
              {...tooltipLayer}
              cursor={asLines ? { stroke: theme.grid } : { fill: theme.cursorFill, stroke: 'none', radius: 6 }}
              content={<ChartTooltip formatValue={value => formatCurrency(value, currency)} />}
            />
            {series.map(({ name, color }, place) => {
              const id = String(place);
              // A function rather than a field name, so that series with equal names stay apart.
              const valueOf = ({ values }: StackedTrendRow) => values[place];
              // Bars share one `stackId`, which puts them on top of each other; lines have none
              // and each starts from zero. Only the last series gets round upper corners, as it is
              // the last one stacked.
              return asLines ? (
                <Line
                  key={id}
                  type="monotone"
                  dataKey={valueOf}
                  name={name}
                  stroke={color}
                  strokeWidth={2}
                  dot={loneDot}
                  activeDot={{ r: 3 }}
                  {...CHART_MOTION}
                />
              ) : (
                <Bar
                  key={id}
                  dataKey={valueOf}
                  name={name}
                  fill={color}
                  stackId="parts"
                  shape={StackPart}
                  maxBarSize={40}
                  radius={place === series.length - 1 ? [5, 5, 0, 0] : 0}
                  {...CHART_MOTION}
                />
              );
            })}
          </ComposedChart>
        </ResponsiveContainer>
      </div>
      <SeriesLegend series={series} className="max-h-14" />
    </div>
  );
}
