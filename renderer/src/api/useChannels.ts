import { NotificationService } from './NotificationService.ts';
import type { NotificationChannel } from './notificationRecords.ts';
import { qk } from './queryKeys.ts';
import { type AsyncData, useAsyncData } from './useAsyncData.ts';

const NONE: readonly NotificationChannel[] = [];

export interface Channels extends Omit<AsyncData<unknown>, 'data'> {
  /** Empty until they are read: `cause` tells whether that failed. */
  channels: readonly NotificationChannel[];
  /** They were read at least once. */
  known: boolean;
}

/** Every notification channel, those that are switched off included. */
export function useChannels(): Channels {
  const { data, ...read } = useAsyncData(() => NotificationService.listWebhook(), [], { name: qk.channels.list() });
  return { ...read, channels: data?.data?.webhookList ?? NONE, known: data !== null };
}

/** What a form offers: those that are switched on, and the one that is chosen already. */
export const offeredChannels = (channels: readonly NotificationChannel[], chosen: string | undefined) =>
  channels.filter(({ id, enabled }) => enabled || id === chosen);
