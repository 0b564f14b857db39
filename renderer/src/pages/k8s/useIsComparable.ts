import type { K8sBill } from '#page/api/K8sService.ts';
import { useHasPrevious } from '#page/billParts/slice/useHasPrevious.ts';
import { useAccountBills } from './useAccountBills.ts';
import { useBeganWithin } from './useBeganWithin.ts';

/**
 * Whether a cluster's rows can be compared with the period before. In several periods each row is compared with another
 * one, and the sum of these changes means nothing; those of a month that will get more bills are compared with the whole
 * of the one before, and those of the account's first month, or the cluster's first whole one, with nothing.
 */
export function useIsComparable(rows: readonly K8sBill[], accountId: string, currency: string): boolean {
  const hasPrevious = useHasPrevious(accountId);
  const { timestamp = '', clusterId = '' } = rows[0] ?? {};
  const billed = useAccountBills(accountId, timestamp, timestamp);
  const isOver =
    billed !== null &&
    hasPrevious({ timestamp, payment: undefined, ...billed.get(timestamp) }) &&
    rows.every(row => row.timestamp === timestamp);
  const began = useBeganWithin({ accountId, clusterId, currency }, isOver ? timestamp : '');
  return isOver && began === false;
}
