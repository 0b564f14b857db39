import type { AnomalySubscription } from '#page/api/anomalySubscription.ts';
import { filterTexts } from '#page/app/context/agent/filterTexts.ts';

type Channel = AnomalySubscription['webhook'];

/** The recipient of an e-mail channel. */
export function recipientOf(webhook: Channel): string {
  const to = webhook?.emailProps?.to;
  return Array.isArray(to) ? to.join(', ') : (to ?? '');
}

export const channelNameOf = (webhook: Channel) => webhook?.name || recipientOf(webhook) || webhook?.id || '—';

/** Which part of the bill is watched; empty for the whole. Several subscriptions of an account may differ in nothing else. */
export const partOf = ({ includes }: Pick<AnomalySubscription, 'includes'>): string =>
  filterTexts({ filterDimensions: includes?.dimensions ?? [], filterTags: includes?.tag ?? null }).join(' · ');
