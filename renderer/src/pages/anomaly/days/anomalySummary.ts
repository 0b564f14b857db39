import type { AnomalySummary, Metric, RawAnomalySummary } from '#common/billRecords.ts';
import { defaultParams } from '#common/defaultParams.ts';
import { currencyOf } from '#common/money.ts';
import type { ChargeType } from './anomalyRange.ts';

/** Fills in what the engine left out. */
export function normalizeAnomalySummary(raw?: RawAnomalySummary | null): AnomalySummary {
  const counts = (part: RawAnomalySummary[ChargeType]) => ({
    anomalyCountPayment: part?.anomalyCountPayment ?? 0,
    anomalyCountInvoice: part?.anomalyCountInvoice ?? 0,
  });
  return {
    currency: currencyOf(raw),
    onDemand: {
      ...counts(raw?.onDemand),
      algoParams: { ...defaultParams.onDemand, ...raw?.onDemand?.algoParams },
    },
    subscription: {
      ...counts(raw?.subscription),
      algoParams: { ...defaultParams.subscription, ...raw?.subscription?.algoParams },
    },
  };
}

/** Thresholds are amounts in the scope's own currency; in another one nothing can be measured by them. */
export function withoutThresholds({ currency, onDemand, subscription }: AnomalySummary): AnomalySummary {
  const use = { ...onDemand.algoParams, minThreshold: 0, minIncreaseThreshold: 0 };
  return {
    currency,
    onDemand: { ...onDemand, algoParams: use },
    subscription: { ...subscription, algoParams: { ...subscription.algoParams, max: 0 } },
  };
}

/** How many days the engine has flagged. */
export function anomalyCountFor(summary: AnomalySummary, chargeType: ChargeType, billType: Metric): number {
  const { anomalyCountPayment, anomalyCountInvoice } = summary[chargeType];
  return billType === 'payment' ? anomalyCountPayment : anomalyCountInvoice;
}
