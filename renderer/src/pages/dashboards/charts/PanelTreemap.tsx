import { ResponsiveContainer, Tooltip, Treemap } from 'recharts';
import { ChartTooltip } from '#page/components/charts/ChartTooltip.tsx';
import { tooltipLayer } from '#page/components/charts/tooltipLayer.ts';
import { useChartTheme } from '#page/components/charts/useChartTheme.ts';
import { MAX_SERIES } from '../data/foldSeries.ts';
import type { CategoryChartProps } from './PanelPie.tsx';
import { TreemapCell } from './TreemapCell.tsx';

/** The parts as areas. */
export function PanelTreemap({ categories, formatValue }: CategoryChartProps) {
  const { areaColors, axisTick, panelBg } = useChartTheme();
  const cells = categories
    .filter(({ value }) => value > 0)
    .map(({ name, value }, place) => {
      // What was folded into one is grey, as in the other charts.
      const fill = place < MAX_SERIES ? areaColors[place % areaColors.length]! : axisTick;
      return { name, size: value, fill };
    });
  return (
    <ResponsiveContainer width="100%" height="100%">
      <Treemap
        data={cells}
        dataKey="size"
        nameKey="name"
        isAnimationActive={false}
        content={<TreemapCell border={panelBg} formatValue={formatValue} />}
      >
        <Tooltip {...tooltipLayer} content={<ChartTooltip formatValue={formatValue} />} />
      </Treemap>
    </ResponsiveContainer>
  );
}
