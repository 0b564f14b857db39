import { NotificationService } from '#page/api/NotificationService.ts';
import type { ReportFields } from '#page/api/notificationRecords.ts';
import { idsOf, useMakeOnce } from '../useMakeOnce.ts';

/** Makes a report that a channel gets on a schedule. */
export function useMakeReport() {
  return useMakeOnce({
    findAlike: async ({ channelId, fields: { name, type } }: { channelId: string; fields: ReportFields }) =>
      idsOf(
        (await NotificationService.listNotification(channelId)).data?.notificationList,
        each => each.name === name && each.type === type,
      ),
    make: ({ channelId, fields }) => NotificationService.createNotification(channelId, fields),
    remove: (id, { channelId }) => NotificationService.deleteNotification(channelId, id),
  });
}
