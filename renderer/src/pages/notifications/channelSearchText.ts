import type { NotificationChannel } from '#page/api/notificationRecords.ts';
import { isEmailType } from '#page/config/channelKinds.ts';

/** Everything that a search may find a channel by, which a list needn't show. */
export const channelSearchText = ({ type, name, id, url, emailProps }: NotificationChannel, kind: string): string =>
  [name, id, isEmailType(type) ? emailProps?.to : url, kind].join(' ');
