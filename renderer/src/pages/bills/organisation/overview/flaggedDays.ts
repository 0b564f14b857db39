import { byTimestamp } from '#common/byTimestamp.ts';
import type { Metric } from '#common/billRecords.ts';
import type { UBillAnomalyDay } from '#page/api/organisationCalls.ts';

const CHARGE_TYPES = ['onDemand', 'subscription'] as const;

/** The days of a period that an alert is raised for, the latest first. */
export function flaggedDays(
  days: readonly UBillAnomalyDay[],
  metric: Metric,
  start: string,
  end: string,
): UBillAnomalyDay[] {
  return days
    .filter(({ noData, timestamp }) => !noData && timestamp >= start && timestamp <= end)
    .filter(day =>
      CHARGE_TYPES.some(type => {
        const range = day.anomaly?.[metric]?.[type]?.range;
        return range?.isAnomaly && !range.skipped;
      }),
    )
    .toSorted((one, other) => byTimestamp(other, one));
}
