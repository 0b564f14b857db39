import { monthBefore, monthEnd } from '#common/period.ts';
import type { K8sScope } from '#page/api/useK8sBills.ts';
import { useK8sTrend } from '#page/api/useK8sTrend.ts';

/**
 * Whether a cluster's costs begin only within the month before this one, of which it thus has a part. Null until it is known;
 * false of days, and where no days are kept of that time.
 */
export function useBeganWithin(scope: K8sScope, period: string): boolean | null {
  const isAsked = period.length === 7;
  const before = isAsked ? `${monthBefore(period)}-01` : '';
  // Of one that only rests on some days there are earlier costs.
  const from = isAsked ? `${monthBefore(before)}-01` : '';
  const span = { granularity: 'daily', from, to: isAsked ? monthEnd(before) : '' } as const;
  const { data, loading } = useK8sTrend(scope, span, isAsked);
  if (loading) return null;
  const first = data?.find(({ total, gross }) => total || gross);
  return first !== undefined && first.timestamp > before;
}
