/*
 * Draws a stacked column chart of groups, where each series is a charge item. The highest ranked
 * items get a series of their own, and the rest share one more. Bars, tooltip and legend rely on
 * the same series order, since a bar finds its values by position and not by name.
 */
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { Bar, BarChart, CartesianGrid, ResponsiveContainer, Tooltip, XAxis } from 'recharts';
import { formatCurrency } from '#common/money.ts';
import { formatAxisNumber } from '#page/components/charts/axisTexts.ts';
import { ChartTooltip } from '#page/components/charts/ChartTooltip.tsx';
import { AXIS_TICK_FONT_SIZE, CHART_MOTION } from '#page/components/charts/chartTheme.ts';
import { SeriesLegend } from '#page/components/charts/SeriesLegend.tsx';
import { StackPart } from '#page/components/charts/StackPart.tsx';
import { tooltipLayer } from '#page/components/charts/tooltipLayer.ts';
import { ValueAxis } from '#page/components/charts/ValueAxis.tsx';
import { useChartTheme } from '#page/components/charts/useChartTheme.ts';
import type { ChargeItemShares } from './ChargeItemPie.tsx';
import { chargeItemBars, MAX_SERIES } from './chartGroups.ts';
import { SLANTED_NAMES } from '#page/components/charts/slantedNames.ts';

/** A column for each group, stacked by charge item. */
export function ChargeItemBars({ groups, ranked, currency }: ChargeItemShares) {
  const { t } = useTranslation('bills');
  const theme = useChartTheme();
  const { colors, grid, axisTick, cursorFill } = theme;
  // Recomputed only when groups or ranked is a new array, so callers should keep both stable
  // between renders.
  const bars = useMemo(() => chargeItemBars(groups, ranked), [groups, ranked]);
  // Position here has to agree with the position in each bar's values: the third name reads
  // values.2.
  const names = ranked.slice(0, MAX_SERIES).map(({ name }) => name);
  // Colours repeat when they run out: with 8 of them, index 8 would take the first again.
  const series = names.map((name, index) => ({ name, color: colors[index % colors.length]! }));
  // Often the largest part, which must not look like one of the others.
  if (ranked.length > MAX_SERIES) series.push({ name: t('charts.others'), color: axisTick });

  const tick = { fontSize: AXIS_TICK_FONT_SIZE, fill: axisTick };
  // The sign offset stacks negative amounts, such as credits, below the axis instead of
  // subtracting them from the positive stack. Series are keyed by index because an item may bear
  // the same name as the one for the others.
  return (
    <div className="flex h-full min-h-0 flex-col gap-2">
      <div className="min-h-0 flex-1">
        <ResponsiveContainer width="100%" height="100%">
          <BarChart data={bars} stackOffset="sign" margin={{ top: 8, right: 8, bottom: 0, left: 0 }}>
            <CartesianGrid vertical={false} stroke={grid} strokeDasharray="3 3" />
            <XAxis dataKey="name" {...SLANTED_NAMES} tick={tick} tickLine={false} axisLine={{ stroke: grid }} />
            <ValueAxis theme={theme} formatValue={formatAxisNumber} />
            <Tooltip
              {...tooltipLayer}
              cursor={{ fill: cursorFill, stroke: 'none' }}
              content={<ChartTooltip formatValue={value => formatCurrency(value, currency)} />}
            />
            {series.map(({ name, color }, index) => (
              <Bar
                key={index}
                dataKey={`values.${index}`}
                name={name}
                fill={color}
                stackId="group"
                shape={StackPart}
                maxBarSize={56}
                {...CHART_MOTION}
              />
            ))}
          </BarChart>
        </ResponsiveContainer>
      </div>
      <SeriesLegend series={series} className="max-h-14" />
    </div>
  );
}
