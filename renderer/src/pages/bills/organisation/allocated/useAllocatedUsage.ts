import { useState } from 'react';
import { type AllocatedUsageRow, mergeAllocatedUsage, resolveDetailUnitId } from '#common/allocationRows.ts';
import type { MountPoint } from '#common/billRecords.ts';
import { granularityOf } from '#common/segments.ts';
import { askEach } from '#common/askEach.ts';
import { BillsService } from '#page/api/BillsService.ts';
import { useGrant } from '#page/api/GrantContext.tsx';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import { type AllocationScope, periodsOf } from './AllocationScope.ts';
import { useRequestTimestamps } from './RequestTimestamps.ts';

/** An account, or a group of it, in the scope; without an account, all that the scope's cost centre bears. */
interface UsageOwner {
  accountId?: string;
  mountPoint?: MountPoint | null | undefined;
  /** "" for all groups. */
  groupKey?: string;
  /** "onDemand", "subscription", or "" for both. */
  chargeType?: string;
}

/** The charge items behind allocated costs. Over several periods each is one row that knows its periods. */
export function useAllocatedUsage(
  { accountId = '', mountPoint, groupKey = '', chargeType = '' }: UsageOwner,
  scope: AllocationScope,
  enabled = true,
  atOnce?: number,
) {
  const { domainId, unitId, rulesetId, currency } = scope;
  const { rbacAccessId } = useGrant();
  const timestamps = useRequestTimestamps(periodsOf(scope));
  const [done, setDone] = useState(0);

  const detailUnitId = resolveDetailUnitId({ mountPoint }, unitId, domainId);
  const read = useAsyncData<AllocatedUsageRow[]>(
    async ({ signal }) => {
      setDone(0);
      const ask = async (timestamp: string, ended: AbortSignal) => {
        const request = { rulesetId, granularity: granularityOf(timestamp), timestamp, toCurrency: currency };
        const answer = accountId
          ? await BillsService.getUBillUsage(
              domainId,
              detailUnitId,
              { ...request, accountId, groupKey, chargeType, iterateAll: true },
              rbacAccessId,
              ended,
            )
          : await BillsService.getUBillUsageAll(
              domainId,
              detailUnitId,
              { ...request, limit: false, iterateAll: true },
              rbacAccessId,
              ended,
            );
        return (answer.data?.dataPlane?.usage?.usageList ?? []).map(row => ({ month: timestamp, row }));
      };
      const entries = (
        await askEach(timestamps, ask, { signal, onProgress: setDone, ...(atOnce && { atOnce }) })
      ).flat();
      return timestamps.length > 1 ? mergeAllocatedUsage(entries) : entries.map(({ row }) => row);
    },
    // oxlint-disable-next-line react/exhaustive-deps -- how many are asked for at once doesn't change the answer
    [domainId, detailUnitId, accountId, groupKey, chargeType, rulesetId, currency, timestamps, rbacAccessId],
    { enabled: enabled && domainId !== '' && rulesetId !== '', name: ['dbill', 'usage'] },
  );
  return { ...read, done, timestamps };
}
