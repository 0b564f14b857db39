import type { VTagCoverage } from '#page/api/VtService.ts';

export interface CoverageRow<Account> {
  account: Account;
  supported: boolean;
  /** The covered share of each month that has costs, in percent. */
  percents: ReadonlyMap<string, number>;
}

export function coverageRow<Account>(account: Account, answer: VTagCoverage | null | undefined): CoverageRow<Account> {
  const months = (answer?.coverage?.months ?? []).filter(({ total }) => total > 0);
  return {
    account,
    supported: answer?.supported ?? false,
    percents: new Map(months.map(({ month, assigned, total }) => [month, (assigned / total) * 100])),
  };
}

/** The months from the first that any account has costs in. */
export function trimMonths(months: readonly string[], rows: readonly CoverageRow<unknown>[]): string[] {
  const first = months.findIndex(month => rows.some(({ percents }) => percents.has(month)));
  return first < 0 ? [] : months.slice(first);
}

/** The least covered first, then those without costs in the last month, then those that can't be told. */
export function leastCoveredFirst<Account>(
  rows: readonly CoverageRow<Account>[],
  lastMonth: string,
): CoverageRow<Account>[] {
  const rank = ({ supported, percents }: CoverageRow<Account>) => (supported ? (percents.get(lastMonth) ?? 200) : 300);
  return rows.toSorted((one, other) => rank(one) - rank(other));
}
