/*
 * Turns stored subscription parameters into the draft that the editors hold, and a draft back into
 * parameters. Only `max` changes its form on the way: it is text in the draft and a number in the
 * parameters. The dirty check uses the same way back, so it compares numbers and not spellings.
 */
import type { SubscriptionAlgoParams } from '#common/billRecords.ts';
import { numberOf } from './onDemandDraft.ts';

/** What a user may tune of the subscription parameters, as the editors hold it. */
export interface SubscriptionDraft {
  trendSensitivity: number;
  max: string;
  allowNegative: boolean;
  windowSize: number;
}

export const subscriptionDraft = (stored: SubscriptionAlgoParams): SubscriptionDraft => ({
  trendSensitivity: stored.trendSensitivity,
  max: String(stored.max),
  allowNegative: stored.allowNegative,
  windowSize: stored.windowSize,
});

/**
 * `enabled` comes out true whatever was stored, and the dirty check doesn't compare it.
 */
export const subscriptionParams = ({ max, ...draft }: SubscriptionDraft): SubscriptionAlgoParams => ({
  enabled: true,
  trendSensitivity: draft.trendSensitivity,
  windowSize: draft.windowSize,
  allowNegative: draft.allowNegative,
  max: numberOf(max),
});

/** Whether saving would change anything. */
export function isSubscriptionDirty(stored: SubscriptionAlgoParams, draft: SubscriptionDraft): boolean {
  const next = subscriptionParams(draft);
  return (['trendSensitivity', 'max', 'allowNegative', 'windowSize'] as const).some(
    name => next[name] !== stored[name],
  );
}
