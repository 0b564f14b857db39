import { useChartTheme } from '#page/components/charts/useChartTheme.ts';
import { MAX_SERIES } from '../data/foldSeries.ts';

/** The colour of a series or part by its place; what was folded into one stands in grey behind them. */
export function useSeriesColors(palette: 'colors' | 'areaColors' = 'colors'): (place: number) => string {
  const { [palette]: colors, axisTick } = useChartTheme();
  return place => (place < MAX_SERIES ? colors[place % colors.length]! : axisTick);
}
