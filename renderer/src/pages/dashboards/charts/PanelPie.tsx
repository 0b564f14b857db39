import { RingChart } from '#page/components/charts/RingChart.tsx';
import type { Category } from '../data/foldSeries.ts';
import type { PanelChartModel } from '../data/PanelChartModel.ts';
import { CategoryLegend } from './CategoryLegend.tsx';
import { useSeriesColors } from './useSeriesColors.ts';

export interface CategoryChartProps {
  /** Largest first. */
  categories: readonly Category[];
  model: Pick<PanelChartModel, 'currency' | 'usageMode'>;
  formatValue: (value: number) => string;
}

/** A ring around its total, with a legend. */
export function PanelPie({ categories, model, formatValue }: CategoryChartProps) {
  const colorAt = useSeriesColors();
  const total = categories.reduce((sum, { value }) => sum + value, 0);
  const slices = categories
    .map((category, place) => ({ ...category, fill: colorAt(place) }))
    .filter(({ value }) => value > 0);
  return (
    <div className="@container h-full">
      {/* Beside each other only where amounts have room. */}
      <div className="flex h-full flex-col items-center gap-x-3 gap-y-1 @min-[360px]:flex-row">
        <div className="min-h-0 w-full min-w-0 flex-1 @min-[360px]:h-full">
          <RingChart
            rings={[{ slices, inner: 58, outer: 82, gap: 1.5, cornerRadius: 3, outline: 2 }]}
            total={total}
            currency={model.currency}
            formatValue={model.usageMode ? formatValue : undefined}
          />
        </div>
        <CategoryLegend categories={categories} total={total} colorAt={colorAt} formatValue={formatValue} />
      </div>
    </div>
  );
}
