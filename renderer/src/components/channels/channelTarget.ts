import type { NotificationChannel } from '#page/api/notificationRecords.ts';
import { isEmailType } from '../../config/channelKinds.ts';
import { maskWebhookUrl } from './maskWebhookUrl.ts';

/** Where a channel leads, as far as a list may show it. */
export const channelTarget = ({ type, url, emailProps }: NotificationChannel): string =>
  isEmailType(type) ? (emailProps?.to ?? '') : maskWebhookUrl(url);
