import { useId } from 'react';
import { Area, AreaChart, ResponsiveContainer, Tooltip } from 'recharts';
import { formatCurrency } from '#common/money.ts';
import { AreaGradient } from '#page/components/charts/AreaGradient.tsx';
import { ChartTooltip } from '#page/components/charts/ChartTooltip.tsx';
import { CHART_MOTION } from '#page/components/charts/chartTheme.ts';
import { loneDot } from '#page/components/charts/loneDot.tsx';
import { tooltipLayer } from '#page/components/charts/tooltipLayer.ts';
import { useChartTheme } from '#page/components/charts/useChartTheme.ts';
import { BUCKET_MARGIN, BucketAxes } from './BucketAxes.tsx';
import type { BillSeries } from '#page/billParts/charts/serviceSeries.ts';

interface PaymentTrendProps {
  data: BillSeries['chartData'];
  series: BillSeries['series'];
  currency: string;
}

/** What a service's charge items cost from day to day or month to month. */
export function PaymentTrend({ data, series, currency }: PaymentTrendProps) {
  const theme = useChartTheme();
  const gradient = useId();
  const colorAt = (index: number) => theme.colors[index % theme.colors.length]!;
  return (
    <ResponsiveContainer width="100%" height="100%">
      <AreaChart data={data} margin={BUCKET_MARGIN}>
        <defs>
          {series.map((_, index) => (
            <AreaGradient key={index} id={`${gradient}${index}`} color={colorAt(index)} from={0.35} to={0.03} />
          ))}
        </defs>
        <BucketAxes theme={theme} />
        <Tooltip
          {...tooltipLayer}
          cursor={{ stroke: theme.grid }}
          content={<ChartTooltip formatValue={value => formatCurrency(value, currency)} />}
        />
        {series.map(({ name }, index) => (
          <Area
            key={index}
            type="monotone"
            dataKey={`values.${index}`}
            name={name}
            stroke={colorAt(index)}
            strokeWidth={2}
            fill={`url(#${gradient}${index})`}
            dot={loneDot}
            activeDot={{ r: 3 }}
            {...CHART_MOTION}
          />
        ))}
      </AreaChart>
    </ResponsiveContainer>
  );
}
