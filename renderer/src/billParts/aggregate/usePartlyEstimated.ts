import type { Metric } from '#common/billRecords.ts';
import { type EstimatedAccount, isPartlyEstimated, isUnestimated } from '#common/estimates.ts';
import { monthBefore } from '#common/period.ts';
import { useGrant } from '#page/api/GrantContext.tsx';
import { useAccountTotals } from '#page/api/useAccountTotals.ts';
import { useToday } from '#page/components/useToday.ts';
import { getDefaultCurrency } from '#page/config/currency.ts';

/**
 * Whether what the current month will have cost lacks one of its accounts. Where bills are entered by hand, that of the
 * month before mostly comes days after its end, and until then only the one before that tells of costs: it is read where
 * nothing else tells.
 */
export function usePartlyEstimated(
  accounts: readonly (EstimatedAccount & { id: string })[] | null | undefined,
  metric: Metric,
): boolean {
  const { isShared } = useGrant();
  const month = monthBefore(useToday().slice(0, 7));
  const isPartial = isPartlyEstimated(accounts, metric);
  const unknown = new Set(accounts?.filter(account => isUnestimated(account, metric)).map(({ id }) => id));
  const { data } = useAccountTotals(
    { granularity: 'monthly', timePeriod: { start: month, end: month } },
    getDefaultCurrency(),
    unknown.size > 0 && !isPartial && !isShared,
  );
  const before = (data ?? []).flatMap(({ vIzoze }) => vIzoze ?? []).filter(({ id }) => unknown.has(id));
  return isPartial || isPartlyEstimated(before, metric);
}
