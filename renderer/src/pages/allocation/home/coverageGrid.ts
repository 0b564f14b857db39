import type { AccountCoverage, BoundAccount, MonthCoverage } from '#page/api/AllocationService.ts';
import { accountKey } from '../accountKey.ts';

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
