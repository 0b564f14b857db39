import type { Granularity } from '#common/billRecords.ts';
import { useRead } from '#page/api/useRead.ts';
import type { UsageDetailSelection } from './UsageDetailModel.ts';
import { type UsageDetailRequest, usageDetailOptions } from './usageDetailOptions.ts';

/** The usage behind a group of a bill. */
export function useUsageDetail(
  accountId: string,
  request: UsageDetailRequest,
  start: string,
  end: string,
  granularity: Granularity,
  rbacAccessId?: string,
  enabled = true,
  selection?: UsageDetailSelection,
) {
  return useRead(usageDetailOptions(accountId, request, start, end, granularity, rbacAccessId, selection), enabled);
}
