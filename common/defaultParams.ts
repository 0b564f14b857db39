import type { OnDemandAlgoParams, SubscriptionAlgoParams } from './billRecords.ts';

/** By what days are judged as unusual where nobody has chosen anything else. */
export const defaultParams: { onDemand: OnDemandAlgoParams; subscription: SubscriptionAlgoParams } = {
  onDemand: {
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
  },
  subscription: { enabled: true, trendSensitivity: 100, windowSize: 90, allowNegative: false, max: 0 },
};
