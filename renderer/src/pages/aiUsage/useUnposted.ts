import { useCallback } from 'react';
import { listUnposted } from '#page/api/billSpans.ts';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import type { useUsagePeriod } from './useUsagePeriod.ts';

/** Whether accounts have posted nothing at a point of the time axis; without any, whether none of all has. */
export type IsUnposted = (key: string, accountIds?: readonly string[]) => boolean;

/** For which points of the time axis accounts have posted nothing: for all until it is known. */
export function useUnposted(
  accountIds: readonly string[],
  { start, end, granularity }: ReturnType<typeof useUsagePeriod>,
  rbacAccessId?: string,
): IsUnposted {
  const load = async () =>
    new Map(
      await Promise.all(
        accountIds.map(async id => [id, await listUnposted(id, start, end, granularity, rbacAccessId)] as const),
      ),
    );
  const { data } = useAsyncData(load, [accountIds, start, end, granularity, rbacAccessId], {
    name: ['aiUsageUnposted'],
    enabled: accountIds.length > 0,
  });
  return useCallback<IsUnposted>(
    (key, ids = []) => [...(ids.length > 0 ? ids : (data?.keys() ?? []))].every(id => data?.get(id)?.has(key) ?? true),
    [data],
  );
}
