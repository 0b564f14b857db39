import { changeStored } from './changeStored.ts';
import { NotificationService } from './NotificationService.ts';
import type { ReportFields, ReportSubscription } from './notificationRecords.ts';
import type { SubscriptionRow } from './useSubscriptions.ts';

/** Changes a part of a report, which the engine only takes whole. */
export const changeReport = (
  { nf, channel }: SubscriptionRow,
  change: (stored: ReportSubscription) => ReportFields,
  write: (fields: ReportFields) => Promise<unknown> = fields =>
    NotificationService.updateNotification(channel.id, nf.id, fields),
) =>
  changeStored(
    ['report', nf.id],
    async () =>
      (await NotificationService.listNotification(channel.id)).data?.notificationList?.find(({ id }) => id === nf.id),
    change,
    write,
  );
