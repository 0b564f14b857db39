import { currentMonth } from '#common/period.ts';
import { round } from '#common/round.ts';

/** What something came to in one month or day. */
export interface Fact {
  name: string;
  period: string;
  /** Absent: there is no bill of it. */
  curr: number | undefined;
  /** What it will come to, where the period isn't over. */
  est?: number | undefined;
}

type Row = (number | null)[];

/** Quantities may be small, and have their price. */
function sumOf(values: readonly number[]): number | null {
  if (values.length === 0) return null;
  const sum = values.reduce((total, value) => total + value, 0);
  return round(sum, Math.abs(sum) < 1 ? 5 : 2);
}

/**
 * A table with a column for each month or day, of which the first is there to compare with, and one for the sum of the others,
 * since a model that adds up by itself makes mistakes. If it `isEstimated`, what is expected stands beside what isn't over.
 */
export function tableOf(periods: readonly string[], isEstimated: boolean) {
  const isOpen = (period: string) => isEstimated && period.length === 7 && period >= currentMonth();
  const spans = [...periods.map(period => [period]), ...(periods.length > 2 ? [periods.slice(1)] : [])];
  const columns = spans.flatMap(span => {
    const label = [...new Set([span[0], span.at(-1)])].join(' to ');
    const expected = ({ period, curr, est }: Fact) => (isOpen(period) && est ? est : curr);
    return [
      { label, span, tell: ({ curr }: Fact) => curr },
      ...(span.some(isOpen) ? [{ label: `${label} expected`, span, tell: expected }] : []),
    ];
  });

  const row = (facts: readonly Fact[]): Row => {
    const byPeriod = Map.groupBy(facts, ({ period }) => period);
    return columns.map(({ span, tell }) =>
      sumOf(span.flatMap(period => (byPeriod.get(period) ?? []).flatMap(fact => tell(fact) ?? []))),
    );
  };

  return {
    columns: columns.map(({ label }) => label),
    row,
    /** A row for each name: the largest, and the others in one. */
    rows(facts: readonly Fact[], top: number): Record<string, Row> {
      const sizeOf = (cells: Row) => Math.max(...cells.map(cell => Math.abs(cell ?? 0)));
      const named = Array.from(
        Map.groupBy(facts, ({ name }) => name),
        ([name, own]) => ({ name, own, cells: row(own) }),
      ).sort((one, other) => sizeOf(other.cells) - sizeOf(one.cells));
      const others = named.slice(top);
      return Object.fromEntries([
        ...named.slice(0, top).map(({ name, cells }) => [name, cells]),
        ...(others.length > 0 ? [[`${others.length} others`, row(others.flatMap(({ own }) => own))]] : []),
      ]) as Record<string, Row>;
    },
  };
}
