import { Line, LineChart, ResponsiveContainer, Tooltip, YAxis } from 'recharts';
import { percentText } from '#common/percentText.ts';
import { ChartTooltip } from '#page/components/charts/ChartTooltip.tsx';
import { CHART_MOTION } from '#page/components/charts/chartTheme.ts';
import { loneDot } from '#page/components/charts/loneDot.tsx';
import { tooltipLayer } from '#page/components/charts/tooltipLayer.ts';
import { useChartTheme } from '#page/components/charts/useChartTheme.ts';
import type { UsageItem } from '../data/usageModel.ts';
import { fmtNum } from './axisLabels.ts';

/** The last quantity of a charge item, its change and its course. */
export function UsageItemCard({ item: { name, unit, rows }, place }: { item: UsageItem; place: number }) {
  const { colors, grid } = useChartTheme();
  const title = unit ? `${name} (${unit})` : name;
  const [before = 0, last = 0] = [0, 0, ...rows.flatMap(({ value }) => value ?? [])].slice(-2);
  const change = changeText(last, before);
  return (
    <li className="flex min-w-0 flex-col rounded-control border border-rule px-3 pt-2 pb-1">
      <h4 className="truncate text-caption text-muted-foreground" title={title}>
        {title}
      </h4>
      <p className="tnum flex items-baseline gap-2">
        <span className="text-[16px] font-semibold">{fmtNum(last)}</span>
        {change && <span className="text-[11px] text-muted-foreground">{change}</span>}
      </p>
      <div className="min-h-0 flex-1">
        <ResponsiveContainer width="100%" height="100%">
          <LineChart data={rows} margin={{ top: 4, right: 4, bottom: 0, left: 0 }}>
            {/* The course matters here, not how far it is from nothing. */}
            <YAxis hide domain={['dataMin', 'dataMax']} />
            <Tooltip
              {...tooltipLayer}
              cursor={{ stroke: grid }}
              content={<ChartTooltip hideName formatValue={value => `${fmtNum(value)} ${unit}`.trimEnd()} />}
            />
            <Line
              type="monotone"
              dataKey="value"
              stroke={colors[place % colors.length]}
              strokeWidth={1.75}
              dot={loneDot}
              {...CHART_MOTION}
            />
          </LineChart>
        </ResponsiveContainer>
      </div>
    </li>
  );
}

/** Neither good nor bad: nothing is said of changes below half a percent, or where there was nothing before. */
export function changeText(value: number, previous: number): string | null {
  const percent = ((value - previous) / Math.abs(previous)) * 100;
  if (previous === 0 || Math.abs(percent) < 0.5) return null;
  return `${percent > 0 ? '▲' : '▼'} ${percentText(Math.abs(percent))}`;
}
