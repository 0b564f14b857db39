import { currentMonth, shiftMonth } from '#common/period.ts';
import type { AccountCoverage, BoundAccount, MonthCoverage } from '#page/api/AllocationService.ts';
import { accountKey } from '../accountKey.ts';

/** The last so many months, the current one at the end. */
export const recentMonths = (range: number, now = currentMonth()): string[] =>
  Array.from({ length: range }, (_, index) => shiftMonth(now, index - range + 1).slice(0, 7));

export type CoverageByMonth = ReadonlyMap<string, MonthCoverage>;

/** Months before the ruleset's first rows say nothing; without any rows all of them are shown. */
export function shownMonths(months: readonly string[], coverage: CoverageByMonth): readonly string[] {
  const first = months.findIndex(month => (coverage.get(month)?.count ?? 0) > 0);
  return first < 0 ? months : months.slice(first);
}

export const cellOf = (coverage: CoverageByMonth, month: string, account: BoundAccount): AccountCoverage | undefined =>
  (coverage.get(month)?.accounts ?? []).find(each => accountKey(each) === accountKey(account));

export const cellPercent = ({ count, unassigned }: AccountCoverage): number =>
  Math.min(100, Math.max(0, ((count - unassigned) / count) * 100));

/** The least covered accounts first; those without a figure in the last month come last. */
export function byCoverage<Account extends BoundAccount>(
  accounts: readonly Account[],
  coverage: CoverageByMonth,
  lastMonth: string,
  nameOf: (account: Account) => string,
): Account[] {
  const rank = (account: Account) => {
    const cell = cellOf(coverage, lastMonth, account);
    return cell?.status === 'ok' && cell.count > 0 ? cellPercent(cell) : 101;
  };
  return accounts.toSorted((one, other) => rank(one) - rank(other) || nameOf(one).localeCompare(nameOf(other)));
}

/** Below the whole, however little is missing, a figure never reads as if nothing were. */
export function cellText(percent: number): string {
  if (percent >= 100 - 0.000001) return '✓';
  if (percent <= 0) return '0%';
  return percent < 1 ? '<1%' : `${Math.floor(percent)}%`;
}
