import type { NotificationChannel } from '#page/api/notificationRecords.ts';
import { isEmailType } from '../../config/channelKinds.ts';
import { maskWebhookUrl } from './maskWebhookUrl.ts';

/** Where a channel leads, as far as a list may show it. */
export const channelTarget = ({ type, url, emailProps }: NotificationChannel): string =>
  isEmailType(type) ? (emailProps?.to ?? '') : maskWebhookUrl(url);

/**
 * The channels as they are shown to choose from. Behind a name that several have stands where each leads: what is sent to
 * the wrong one can't be taken back.
 */
export function toldApart(channels: readonly NotificationChannel[]): NotificationChannel[] {
  const alike = Map.groupBy(channels, ({ name }) => name.trim());
  return channels.map(channel => {
    const { id, name } = channel;
    return alike.get(name.trim())!.length > 1
      ? { ...channel, name: `${name} (${channelTarget(channel) || id})` }
      : channel;
  });
}
