import { ResponsiveContainer, Tooltip, Treemap } from 'recharts';
import { ChartTooltip } from '#page/components/charts/ChartTooltip.tsx';
import { tooltipLayer } from '#page/components/charts/tooltipLayer.ts';
import { useChartTheme } from '#page/components/charts/useChartTheme.ts';
import type { CategoryChartProps } from './PanelPie.tsx';
import { TreemapCell } from './TreemapCell.tsx';
import { useSeriesColors } from './useSeriesColors.ts';

/** The parts as areas. */
export function PanelTreemap({ categories, formatValue }: CategoryChartProps) {
  const { panelBg } = useChartTheme();
  const colorAt = useSeriesColors('areaColors');
  const cells = categories
    .filter(({ value }) => value > 0)
    .map(({ name, value }, place) => ({ name, size: value, fill: colorAt(place) }));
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
