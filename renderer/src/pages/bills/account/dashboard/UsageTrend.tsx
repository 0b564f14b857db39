import { Line, LineChart, ResponsiveContainer, Tooltip } from 'recharts';
import { round } from '#common/round.ts';
import { ChartTooltip } from '#page/components/charts/ChartTooltip.tsx';
import { CHART_MOTION } from '#page/components/charts/chartTheme.ts';
import { loneDot } from '#page/components/charts/loneDot.tsx';
import { tooltipLayer } from '#page/components/charts/tooltipLayer.ts';
import { useChartTheme } from '#page/components/charts/useChartTheme.ts';
import { BUCKET_MARGIN, BucketAxes } from './BucketAxes.tsx';
import type { UsageSeries } from '#page/billParts/charts/serviceSeries.ts';

interface UsageTrendProps {
  item: UsageSeries;
  timestamps: readonly string[];
}

/** How much of one charge item was used from day to day or month to month. */
export function UsageTrend({ item: { data, unit }, timestamps }: UsageTrendProps) {
  const theme = useChartTheme();
  const color = theme.colors[1 % theme.colors.length]!;
  return (
    <ResponsiveContainer width="100%" height="100%">
      <LineChart data={timestamps.map((timestamp, index) => ({ timestamp, used: data[index] }))} margin={BUCKET_MARGIN}>
        <BucketAxes theme={theme} />
        <Tooltip
          {...tooltipLayer}
          cursor={{ stroke: theme.grid }}
          content={<ChartTooltip formatValue={value => `${round(value, 4)} ${unit}`.trimEnd()} />}
        />
        <Line
          type="monotone"
          dataKey="used"
          name={unit || 'usage'}
          stroke={color}
          strokeWidth={2}
          dot={loneDot}
          activeDot={{ r: 3 }}
          {...CHART_MOTION}
        />
      </LineChart>
    </ResponsiveContainer>
  );
}
