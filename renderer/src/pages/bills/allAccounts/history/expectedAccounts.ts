import type { ABill, Metric, PBill } from '#common/billRecords.ts';

/** The months to come whose estimate lacks an account that has cost something so far. */
export function partialForecasts(
  buckets: readonly PBill[],
  reference: readonly ABill[],
  metric: Metric,
  month: string,
): Set<string> {
  const expected = new Set(
    reference.filter(account => !account.noData && (account[metric]?.curr?.total ?? 0) > 0).map(({ id }) => id),
  );
  return new Set(
    buckets
      .filter(({ timestamp }) => timestamp.length === 7 && timestamp > month)
      .filter(({ vIzoze }) => {
        const known = (vIzoze ?? []).filter(account => !account.noData || (account[metric]?.est?.total ?? 0) > 0);
        return !expected.isSubsetOf(new Set(known.map(({ id }) => id)));
      })
      .map(({ timestamp }) => timestamp),
  );
}
