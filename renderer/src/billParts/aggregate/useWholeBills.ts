import { useMemo } from 'react';
import type { ABill } from '#common/billRecords.ts';
import type { BillRequest } from '#common/billRequests.ts';
import { hadBill } from '#common/hadBill.ts';
import { useGrant } from '#page/api/GrantContext.tsx';
import { useABillsSpan } from '#page/api/useABillsSpan.ts';

/**
 * An account's bills of some months without the filter of `question`, by month, where `bills`, which it has left, don't
 * tell whether there was one before: what a filter leaves may be new in an account that had a bill.
 */
export function useWholeBills(
  accountId: string,
  { includes, toCurrency }: BillRequest,
  bills: readonly ABill[],
  start: string,
  end: string,
): ReadonlyMap<string, ABill> {
  const { rbacAccessId } = useGrant();
  const isPart = !!includes && (includes.dimensions.length > 0 || !!includes.tag);
  const isDoubtful = isPart && bills.some(bill => !hadBill([bill]));
  const everything = { groupBy: 'total', includes: { dimensions: [] }, toCurrency, skipRows: true };
  const { data } = useABillsSpan(accountId, everything, start, end, 'monthly', rbacAccessId, isDoubtful);
  return useMemo(() => new Map(data?.map(bill => [bill.timestamp, bill])), [data]);
}
