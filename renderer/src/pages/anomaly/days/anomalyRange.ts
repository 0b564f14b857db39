import type { AnomalyRange, AnomalyResult, Metric, OnDemandAlgoParams } from '#common/billRecords.ts';

export type ChargeType = 'onDemand' | 'subscription';

export function getAnomalyRange(result: AnomalyResult, chargeType: ChargeType, billType: Metric): AnomalyRange {
  return result[billType === 'payment' ? 'payment' : 'invoice'][chargeType].range;
}

export function isAnomalyFlagged(result: AnomalyResult, chargeType: ChargeType, billType: Metric): boolean {
  return getAnomalyRange(result, chargeType, billType).isAnomaly;
}

export type IgnoredReason = 'min' | 'minIncrease' | 'decrease' | 'other';

/** Message keys, namespace "bills". */
export const IGNORED_REASON_KEY: Record<IgnoredReason, string> = {
  min: 'anomaly.tipIgnoredMin',
  minIncrease: 'anomaly.tipIgnoredMinIncrease',
  decrease: 'anomaly.tipIgnoredDecrease',
  other: 'anomaly.tipIgnored',
};

/** Why a day above its band raised no alert. */
export function getIgnoredReason(
  { curr, prev }: Pick<AnomalyRange, 'curr' | 'prev'>,
  chargeType: ChargeType,
  params: OnDemandAlgoParams,
): IgnoredReason {
  if (chargeType !== 'onDemand' || params.useSubscriptionAlgo) return 'other';
  if (curr <= params.minThreshold) return 'min';
  const increase = Math.round((curr - prev) * 100) / 100;
  if (increase > 0 && increase < params.minIncreaseThreshold) return 'minIncrease';
  if (!params.allowDecrease && curr < prev) return 'decrease';
  return 'other';
}
