import type { AnomalySubscription } from '#page/api/anomalySubscription.ts';

type Channel = AnomalySubscription['webhook'];

/** The recipient of an e-mail channel. */
export function recipientOf(webhook: Channel): string {
  const to = webhook?.emailProps?.to;
  return Array.isArray(to) ? to.join(', ') : (to ?? '');
}

export const channelNameOf = (webhook: Channel) => webhook?.name || recipientOf(webhook) || webhook?.id || '—';
