import { useTranslation } from 'react-i18next';
import { NotificationService } from '#page/api/NotificationService.ts';
import type { NotificationChannel, NotifyPayload } from '#page/api/notificationRecords.ts';
import { useChannels } from '#page/api/useChannels.ts';
import { useBusyIds } from '#page/components/useBusyIds.ts';
import { useKeyedState } from '#page/components/useKeyedState.ts';
import { useSave } from '#page/components/useSave.ts';

export interface NotifyChannels {
  /** Those that are switched off included. */
  webhooks: readonly NotificationChannel[];
  /** There is nothing to choose from, as far as is known. */
  disabled: boolean;
  /** The same, for certain. */
  none: boolean;
  /** Why the channels are unknown. */
  failure: string | null;
  retry: () => Promise<boolean>;
  sending: ReadonlySet<string>;
  /** Where the last sending went well. */
  sentId: string;
  send: (channel: NotificationChannel) => Promise<void>;
}

/** Sends a view, with the figures that its user sees, to a channel of their choice. */
export const useNotifyChannels = (payload: NotifyPayload, rbacAccessId: string): NotifyChannels =>
  useSending(JSON.stringify([payload, rbacAccessId]), webhookId =>
    NotificationService.notifyViaWebhook({ webhookId, payload, rbacAccessId }),
  );

/** Sends something to a channel of the user's choice. `subject` tells it apart: another one hasn't been sent yet. */
export function useSending(subject: string, write: (channelId: string) => Promise<unknown>): NotifyChannels {
  const { t } = useTranslation('notification');
  const { channels, known, error, refresh } = useChannels();
  const { busy: sending, whileBusy } = useBusyIds();
  const [sentId, setSentId] = useKeyedState(subject, '');
  const { save } = useSave(({ id }: NotificationChannel) => write(id), {
    saved: (_, { name }) => t('notifySent', { name }),
    failed: t('notifyFailed'),
  });
  const send = async (channel: NotificationChannel) => {
    setSentId('');
    await whileBusy(channel.id, async () => {
      if (await save(channel)) setSentId(channel.id);
    });
  };
  const failure = known ? null : error;
  return {
    webhooks: channels,
    disabled: channels.length === 0 && !failure,
    none: known && channels.length === 0,
    failure,
    retry: refresh,
    sending,
    sentId,
    send,
  };
}
