import type { K8sBill } from '#page/api/K8sService.ts';
import { useHasPrevious } from '#page/billParts/slice/useHasPrevious.ts';
import { useAccountPayments } from './useAccountPayments.ts';

/**
 * Whether a cluster's rows can be compared with the period before. In several periods each row is compared with another
 * one, and the sum of these changes means nothing; those of a month that will get more bills are compared with the whole
 * of the one before.
 */
export function useIsComparable(rows: readonly K8sBill[], accountId: string): boolean {
  const hasPrevious = useHasPrevious(accountId);
  const { timestamp = '' } = rows[0] ?? {};
  const payments = useAccountPayments(accountId, timestamp, timestamp);
  return (
    payments !== null &&
    hasPrevious({ timestamp, payment: payments.get(timestamp) }) &&
    rows.every(row => row.timestamp === timestamp)
  );
}
