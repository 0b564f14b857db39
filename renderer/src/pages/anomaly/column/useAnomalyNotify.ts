import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { errorMessage } from '#page/api/errorMessage.ts';
import type { NotificationChannel } from '#page/api/notificationRecords.ts';
import { useChannels } from '#page/api/useChannels.ts';
import { toldApart } from '#page/components/channels/channelTarget.ts';
import { useToast } from '#page/components/useToast.tsx';

/** Sends something to a channel, and keeps what the list of channels shows of that. */
export function useAnomalyNotify(onSend: (channelId: string) => Promise<unknown>) {
  const { t } = useTranslation('notification');
  const toast = useToast();
  const { channels } = useChannels();
  const [sendingId, setSendingId] = useState<string>();
  const [sentId, setSentId] = useState<string>();
  const send = async ({ id, name }: NotificationChannel) => {
    setSendingId(id);
    setSentId(undefined);
    try {
      await onSend(id);
      setSentId(id);
      toast.success(t('notifySent', { name }));
    } catch (error) {
      toast.error(errorMessage(error) || t('notifyFailed'));
    } finally {
      setSendingId(undefined);
    }
  };
  return { webhooks: toldApart(channels), noChannels: channels.length === 0, sendingId, sentId, send };
}
