import { percentText } from '#common/percentText.ts';
import { Swatch } from '#page/components/charts/TooltipBox.tsx';
import type { Category } from '../data/foldSeries.ts';

interface CategoryLegendProps {
  categories: readonly Category[];
  total: number;
  colorAt: (place: number) => string;
  formatValue: (value: number) => string;
}

/** The parts of a ring with their amounts and shares. */
export function CategoryLegend({ categories, total, colorAt, formatValue }: CategoryLegendProps) {
  return (
    <ul className="flex max-h-1/2 w-full shrink-0 flex-col gap-1 overflow-y-auto py-1 pr-1 text-caption @min-[360px]:max-h-full @min-[360px]:w-[44%] @min-[360px]:max-w-[260px]">
      {categories.map(({ name, value }, place) => (
        <li key={place} className="flex items-baseline gap-2">
          <Swatch color={colorAt(place)} />
          <span className="min-w-0 flex-1 truncate" title={name}>
            {name}
          </span>
          <span className="tnum text-right leading-4">
            {formatValue(value)}
            <span className="block text-[11px] text-muted-foreground">
              {percentText(total > 0 ? (value / total) * 100 : 0)}
            </span>
          </span>
        </li>
      ))}
    </ul>
  );
}
