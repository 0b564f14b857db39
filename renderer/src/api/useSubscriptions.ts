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
  const load = async (): Promise<SubscriptionRow[]> => {
    const lists = await Promise.all(channels.map(({ id }) => NotificationService.listNotification(id)));
    return channels.flatMap((channel, index) =>
      (lists[index]?.data?.notificationList ?? []).map(nf => ({ nf, channel })),
    );
  };
  return useAsyncData(load, [channels], {
    queryKey: qk.notifications.list(channels.map(({ id }) => id).join(',')),
    enabled: channels.length > 0,
  });
}
