import { useMemo } from 'react';
import { errorKind } from './errorKind.ts';
import { NotificationService } from './NotificationService.ts';
import type { NotificationChannel, ReportSubscription } from './notificationRecords.ts';
import { qk } from './queryKeys.ts';
import { useAsyncData } from './useAsyncData.ts';

/** A report and the channel that gets it. */
export interface SubscriptionRow {
  nf: ReportSubscription;
  channel: NotificationChannel;
}

async function reportsOf(channelId: string): Promise<readonly ReportSubscription[]> {
  try {
    return (await NotificationService.listNotification(channelId)).data?.notificationList ?? [];
  } catch (error) {
    // A colleague who deletes a channel deletes its reports.
    if (errorKind(error) === 'not-found') return [];
    throw error;
  }
}

/** The reports of all channels. One channel that can't be read fails them all: a part would look like the whole. */
export function useSubscriptions(channels: readonly NotificationChannel[]) {
  const ids = channels.map(({ id }) => id);
  const { data: lists, ...read } = useAsyncData(() => Promise.all(ids.map(reportsOf)), [ids], {
    name: qk.notifications.list(),
    enabled: channels.length > 0,
  });
  const data = useMemo(
    (): SubscriptionRow[] | null =>
      lists && channels.flatMap((channel, index) => (lists[index] ?? []).map(nf => ({ nf, channel }))),
    [lists, channels],
  );
  return { ...read, data };
}
