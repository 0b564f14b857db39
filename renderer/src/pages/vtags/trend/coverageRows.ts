import type { VTagCoverage } from '#page/api/VtService.ts';

export interface CoverageRow<Account> {
  account: Account;
  supported: boolean;
  /** The covered share of each month that has costs, in percent. */
  percents: ReadonlyMap<string, number>;
}

/** The covered share of some costs, in percent; undefined without any. A refund can make the part larger than the whole. */
export const coveredPercent = ({ assigned, total }: { assigned: number; total: number }): number | undefined =>
  total > 0 ? Math.min(100, Math.max(0, (assigned / total) * 100)) : undefined;

export function coverageRow<Account>(account: Account, answer: VTagCoverage | null | undefined): CoverageRow<Account> {
  return {
    account,
    supported: answer?.supported ?? false,
    percents: new Map(
      (answer?.coverage?.months ?? []).flatMap(month => {
        const percent = coveredPercent(month);
        return percent === undefined ? [] : [[month.month, percent] as const];
      }),
    ),
  };
}

/** The months from the first that any account has costs in. */
export function trimMonths(months: readonly string[], rows: readonly CoverageRow<unknown>[]): string[] {
  const first = months.findIndex(month => rows.some(({ percents }) => percents.has(month)));
  return first < 0 ? [] : months.slice(first);
}

/**
 * The least covered first, then those without costs in the last month, then those that can't be told. A month that has only
 * begun may have no costs at all yet: the one before tells.
 */
export function leastCoveredFirst<Account>(
  rows: readonly CoverageRow<Account>[],
  months: readonly string[],
): CoverageRow<Account>[] {
  const last = months.findLast(month => rows.some(({ percents }) => percents.has(month))) ?? '';
  const rank = ({ supported, percents }: CoverageRow<Account>) => (supported ? (percents.get(last) ?? 200) : 300);
  return rows.toSorted((one, other) => rank(one) - rank(other));
}
