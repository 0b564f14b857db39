import { round } from '#common/round.ts';
import type { PanelChartModel, PanelRow } from './PanelChartModel.ts';

/** Of a chart, beside what is folded into one. */
export const MAX_SERIES = 8;

export interface Category {
  name: string;
  value: number;
}

type Model = Pick<PanelChartModel, 'rows' | 'series'>;

const sum = (values: readonly (number | undefined)[]) => values.reduce<number>((total, value = 0) => total + value, 0);
const totalOf = (rows: readonly PanelRow[], place: number) => sum(rows.map(({ values }) => values[place] ?? 0));

/** What each series comes to, largest first; the small ones become one. */
export function toCategories({ rows, series }: Model, othersLabel: string): Category[] {
  const categories = series
    .map((name, place) => ({ name, value: round(totalOf(rows, place), 6) }))
    .filter(({ value }) => round(value) !== 0)
    .sort((one, other) => other.value - one.value);
  if (categories.length <= MAX_SERIES) return categories;
  const others = round(sum(categories.slice(MAX_SERIES).map(({ value }) => value)), 6);
  return [...categories.slice(0, MAX_SERIES), ...(round(others) === 0 ? [] : [{ name: othersLabel, value: others }])];
}

/** As many series as a chart over time can show; the small ones become one, which comes last. */
export function capSeries(model: Model, othersLabel: string): Model {
  const { rows, series } = model;
  if (series.length <= MAX_SERIES) return model;
  const places = series
    .map((_, place) => ({ place, total: totalOf(rows, place) }))
    .sort((one, other) => other.total - one.total)
    .map(({ place }) => place);
  const kept = places.slice(0, MAX_SERIES);
  const folded = places.slice(MAX_SERIES);
  const pick = ({ values }: PanelRow, from: readonly number[]) => from.map(place => values[place]);
  const together = (values: (number | undefined)[]) =>
    values.every(value => value === undefined) ? undefined : round(sum(values), 6);
  return {
    series: [...kept.map(place => series[place]!), othersLabel],
    rows: rows.map(row => ({
      timestamp: row.timestamp,
      values: [...pick(row, kept), together(pick(row, folded))],
    })),
  };
}
