import { useMemo } from 'react';
import { NotificationService } from './NotificationService.ts';
import type { NotificationChannel, ReportSubscription } from './notificationRecords.ts';
import { qk } from './queryKeys.ts';
import { useAsyncData } from './useAsyncData.ts';

/** A report and the channel that gets it. */
export interface SubscriptionRow {
  nf: ReportSubscription;
  channel: NotificationChannel;
}

/** The reports of all channels. One channel that can't be read fails them all: a part would look like the whole. */
export function useSubscriptions(channels: readonly NotificationChannel[]) {
  const ids = channels.map(({ id }) => id);
  const load = async () => {
    const answers = await Promise.all(ids.map(id => NotificationService.listNotification(id)));
    return answers.map(({ data }) => data?.notificationList ?? []);
  };
  const { data: lists, ...read } = useAsyncData(load, [ids], {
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
