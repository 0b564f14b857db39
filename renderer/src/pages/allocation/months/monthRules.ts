import type { List } from '#common/billRecords.ts';
import type { MonthCoverage, RulesetMonth } from '#page/api/AllocationService.ts';

/** The months of a ruleset that have something of their own. */
export interface MonthsState {
  list?: List<RulesetMonth>;
}

const recordOf = ({ list }: MonthsState, month: string) => (list ?? []).find(record => record.month === month);

/** The general allocation, an empty month, is never locked. */
export const isLocked = (state: MonthsState, month: string): boolean =>
  month !== '' && recordOf(state, month)?.locked === true;

export const isException = (state: MonthsState, month: string): boolean =>
  month !== '' && recordOf(state, month)?.custom === true;

/** How much of a month is allocated, in percent; undefined where the engine can't tell or there is nothing. */
export function coveredPercent(coverage: MonthCoverage | undefined): number | undefined {
  if (!coverage || coverage.status === 'error' || coverage.status === 'partial' || coverage.count <= 0)
    return undefined;
  return ((coverage.count - coverage.unassigned) / coverage.count) * 100;
}
