import { listUnposted } from '#page/api/billSpans.ts';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import type { useUsagePeriod } from './useUsagePeriod.ts';

/** The points of the time axis for which none of the accounts has posted anything; null until it is known. */
export function useUnposted(
  accountIds: readonly string[],
  { start, end, granularity }: ReturnType<typeof useUsagePeriod>,
  rbacAccessId?: string,
): ReadonlySet<string> | null {
  const load = async () => {
    const [first, ...others] = await Promise.all(
      accountIds.map(id => listUnposted(id, start, end, granularity, rbacAccessId)),
    );
    return others.reduce((both, unposted) => both.intersection(unposted), first!);
  };
  return useAsyncData(load, [accountIds, start, end, granularity, rbacAccessId], {
    name: ['aiUsageUnposted'],
    enabled: accountIds.length > 0,
  }).data;
}
