import type {
  AnomalySummary,
  Metric,
  OnDemandAlgoParams,
  RawAnomalySummary,
  SubscriptionAlgoParams,
} from '#common/billRecords.ts';
import { currencyOf } from '#common/money.ts';
import type { ChargeType } from './anomalyRange.ts';

/** What the engine judges by where nobody has chosen anything else. */
export const DEFAULT_ALGO_ON_DEMAND: OnDemandAlgoParams = {
  enabled: true,
  windowSize: 7,
  newNormalDays: 7,
  alpha: 0.8,
  beta: 0.1,
  gamma: 0.1,
  confidenceLevel: 0.95,
  seasonLen: 7,
  sensitivity: 100,
  allowDecrease: false,
  minThreshold: 10,
  minIncreaseThreshold: 30,
  useSubscriptionAlgo: false,
};

export const DEFAULT_ALGO_SUBSCRIPTION: SubscriptionAlgoParams = {
  enabled: true,
  trendSensitivity: 100,
  windowSize: 90,
  allowNegative: false,
  max: 0,
};

/** Of parameters that somebody has set, an engine may leave out those that are 0: these are no defaults. */
const thresholdsOf = (params: Partial<OnDemandAlgoParams> | null | undefined) =>
  params?.sensitivity ? { minThreshold: 0, minIncreaseThreshold: 0 } : {};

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
      algoParams: {
        ...DEFAULT_ALGO_ON_DEMAND,
        ...thresholdsOf(raw?.onDemand?.algoParams),
        ...raw?.onDemand?.algoParams,
      },
    },
    subscription: {
      ...counts(raw?.subscription),
      algoParams: { ...DEFAULT_ALGO_SUBSCRIPTION, ...raw?.subscription?.algoParams },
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
