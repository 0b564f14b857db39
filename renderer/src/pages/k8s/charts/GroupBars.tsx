/*
 * Draws one column for each bar, with names along the horizontal axis and amounts of money along
 * the vertical one. Order and colours are settled by the caller; nothing is sorted or cut here.
 * The colour travels inside the data, and the shape of the column reads it back from there.
 */
import {
  Bar,
  BarChart,
  type BarShapeProps,
  CartesianGrid,
  Rectangle,
  ResponsiveContainer,
  Tooltip,
  XAxis,
} from 'recharts';
import { formatCurrency } from '#common/money.ts';
import { ChartTooltip } from '#page/components/charts/ChartTooltip.tsx';
import { AXIS_TICK_FONT_SIZE, CHART_MOTION } from '#page/components/charts/chartTheme.ts';
import { formatAxisCurrency } from '#page/components/charts/axisTexts.ts';
import { SLANTED_NAMES } from '#page/components/charts/slantedNames.ts';
import { tooltipLayer } from '#page/components/charts/tooltipLayer.ts';
import { ValueAxis } from '#page/components/charts/ValueAxis.tsx';
import { useChartTheme } from '#page/components/charts/useChartTheme.ts';

interface GroupBar {
  name: string;
  value: number;
  /**
   * Belongs to the single bar, not to the chart, so that spare capacity can keep a colour of its
   * own.
   */
  color: string;
}

/** A column for each group. */
export function GroupBars({ bars, currency }: { bars: readonly GroupBar[]; currency: string }) {
  const theme = useChartTheme();
  const { grid, axisTick, cursorFill } = theme;
  const tick = { fontSize: AXIS_TICK_FONT_SIZE, fill: axisTick };
  return (
    <ResponsiveContainer width="100%" height="100%">
      <BarChart data={[...bars]} margin={{ top: 8, right: 8, bottom: 0, left: 0 }}>
        <CartesianGrid vertical={false} stroke={grid} strokeDasharray="3 3" />
        <XAxis dataKey="name" {...SLANTED_NAMES} tick={tick} tickLine={false} axisLine={{ stroke: grid }} />
        <ValueAxis theme={theme} formatValue={(amount, step) => formatAxisCurrency(amount, currency, step)} />
        <Tooltip
          {...tooltipLayer}
          cursor={{ fill: cursorFill, stroke: 'none', radius: 6 }}
          content={<ChartTooltip hideName formatValue={value => formatCurrency(value, currency)} />}
        />
        <Bar dataKey="value" maxBarSize={44} radius={[5, 5, 0, 0]} shape={GroupColumn} {...CHART_MOTION} />
      </BarChart>
    </ResponsiveContainer>
  );
}

/**
 * Recharts hands the shape its data entry as `payload`, typed too loosely to show the colour,
 * hence the cast. The fill comes after the spread, or that of the props would win. Being a
 * constant below its user is no problem: it is read when the chart renders, after the module has
 * loaded.
 */
const GroupColumn = (props: BarShapeProps) => <Rectangle {...props} fill={(props.payload as GroupBar).color} />;
