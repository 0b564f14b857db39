import type { Metric } from '#common/billRecords.ts';
import { byTimestamp } from '#common/byTimestamp.ts';
import { type ChargeType, isAnomalyFlagged } from '../days/anomalyRange.ts';
import type { AnomalyEntry } from '../days/buildAnomalyExtData.ts';

/** Flagged days first, then, if wanted, all others with data; the newest first in each part. */
export function anomalyRows(
  entries: readonly AnomalyEntry[],
  chargeType: ChargeType,
  billType: Metric,
  showAll: boolean,
): AnomalyEntry[] {
  const days = entries.filter(({ bill }) => !bill.noData).toSorted((one, other) => byTimestamp(other.bill, one.bill));
  const isFlagged = ({ anomaly }: AnomalyEntry) => isAnomalyFlagged(anomaly, chargeType, billType);
  const flagged = days.filter(isFlagged);
  return showAll ? [...flagged, ...days.filter(entry => !isFlagged(entry))] : flagged;
}
