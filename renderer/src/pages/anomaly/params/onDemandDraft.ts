import type { OnDemandAlgoParams } from '#common/billRecords.ts';

/** What a user may tune of the on-demand parameters, as the editors hold it. */
export interface OnDemandDraft {
  sensitivity: number;
  newNormalDays: number;
  minIncreaseThreshold: string;
}

/** The number that a field's text reads; 0 without one. */
export const numberOf = (text: string) => Number.parseFloat(text) || 0;

const daysOf = ({ newNormalDays }: OnDemandAlgoParams) => newNormalDays || 7;

export const onDemandDraft = (stored: OnDemandAlgoParams): OnDemandDraft => ({
  sensitivity: stored.sensitivity,
  newNormalDays: daysOf(stored),
  minIncreaseThreshold: String(stored.minIncreaseThreshold),
});

/** What isn't tuned stays as it is stored, but for three switches that the editors have no control for. */
export const onDemandParams = (stored: OnDemandAlgoParams, draft: OnDemandDraft): OnDemandAlgoParams => ({
  ...stored,
  enabled: true,
  newNormalDays: draft.newNormalDays,
  sensitivity: draft.sensitivity,
  allowDecrease: false,
  useSubscriptionAlgo: false,
  minIncreaseThreshold: numberOf(draft.minIncreaseThreshold),
});

/** Whether saving would change anything. */
export function isOnDemandDirty(stored: OnDemandAlgoParams, draft: OnDemandDraft): boolean {
  return (
    draft.sensitivity !== stored.sensitivity ||
    draft.newNormalDays !== daysOf(stored) ||
    numberOf(draft.minIncreaseThreshold) !== stored.minIncreaseThreshold ||
    stored.allowDecrease ||
    stored.useSubscriptionAlgo
  );
}
