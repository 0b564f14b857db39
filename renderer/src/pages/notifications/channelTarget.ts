import type { NotificationChannel } from '#page/api/notificationRecords.ts';
import { isEmailType } from '#page/config/channelKinds.ts';
import { maskWebhookUrl } from '#page/components/channels/maskWebhookUrl.ts';

/** Where a channel leads, as far as a list may show it. */
export const channelTarget = ({ type, url, emailProps }: NotificationChannel): string =>
  isEmailType(type) ? (emailProps?.to ?? '') : maskWebhookUrl(url);

/** Everything that a search may find a channel by, which a list needn't show. */
export const channelSearchText = ({ type, name, id, url, emailProps }: NotificationChannel, kind: string): string =>
  [name, id, isEmailType(type) ? emailProps?.to : url, kind].join(' ');
