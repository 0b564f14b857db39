import { NotificationService } from '#page/api/NotificationService.ts';
import type { ReportFields, ReportSubscription } from '#page/api/notificationRecords.ts';

const listOf = async (channelId: string): Promise<readonly ReportSubscription[]> =>
  (await NotificationService.listNotification(channelId)).data?.notificationList ?? [];

/**
 * The engine can't move a report to another channel: a new one takes its place. A failure leaves the old one alone, so
 * that trying again sends nothing twice.
 */
export async function moveReport(
  old: { channelId: string; nf: ReportSubscription },
  channelId: string,
  fields: ReportFields,
): Promise<void> {
  const before = new Set((await listOf(channelId)).map(({ id }) => id));
  // The engine doesn't say which one it has made.
  const findCopy = async () =>
    (await listOf(channelId)).find(
      ({ id, name, type }) => !before.has(id) && name === fields.name && type === fields.type,
    );
  let copy: ReportSubscription | undefined;
  try {
    await NotificationService.createNotification(channelId, fields);
    copy = await findCopy();
    if (copy && !old.nf.enabled) await NotificationService.disableNotification(channelId, copy.id);
    await NotificationService.deleteNotification(old.channelId, old.nf.id);
  } catch (error) {
    // The deletion may have worked although its answer was lost. Then the copy is the only report left and stays.
    const oldIsThere = (await listOf(old.channelId)).some(({ id }) => id === old.nf.id);
    if (!oldIsThere) return;
    copy ??= await findCopy();
    if (copy) await NotificationService.deleteNotification(channelId, copy.id);
    throw error;
  }
}
