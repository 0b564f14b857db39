import { OTHER_COLOR, SERIES_COLORS } from './aiUsageColors.ts';

export interface RankedDonut {
  slices: { name: string; value: number }[];
  /** One for each slice. */
  colors: string[];
}

const SMALLEST = 1e-6;

/** The slices of a ranking, largest first, and one for what `total` holds beyond them. */
export function rankedDonut(
  items: readonly (readonly [label: string, value: number])[],
  total: number,
  otherLabel: string,
): RankedDonut {
  const slices = items.filter(([, value]) => value > 0).map(([label, value]) => ({ name: label || '—', value }));
  const colors = SERIES_COLORS.slice(0, slices.length);
  const remainder = total - slices.reduce((sum, { value }) => sum + value, 0);
  if (remainder > SMALLEST) {
    slices.push({ name: otherLabel, value: remainder });
    colors.push(OTHER_COLOR);
  }
  return { slices, colors };
}
