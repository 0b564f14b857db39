import { createContext, useContext } from 'react';
import { useTranslation } from 'react-i18next';
import { errorMessage } from '#page/api/errorMessage.ts';
import { NotificationService } from '#page/api/NotificationService.ts';
import type { NotificationChannel } from '#page/api/notificationRecords.ts';
import { qk } from '#page/api/queryKeys.ts';
import { useReread } from '#page/api/useReread.ts';
import { useBusyIds } from '#page/components/useBusyIds.ts';
import { useSave } from '#page/components/useSave.ts';
import { useToast } from '#page/components/useToast.tsx';

const SWITCHES = {
  enabled: { on: NotificationService.enableWebhook, off: NotificationService.disableWebhook },
  notify: { on: NotificationService.enableWebhookNotify, off: NotificationService.disableWebhookNotify },
};
type ChannelSwitch = keyof typeof SWITCHES;

export interface ChannelActions {
  toggling: ReadonlySet<string>;
  testing: ReadonlySet<string>;
  toggle: (channel: NotificationChannel, which: ChannelSwitch, on: boolean) => void;
  test: (channel: NotificationChannel) => void;
}

/** For the cells of the list, which must stay the same while a row is at work: the focus is in them. */
export const ChannelActionsContext = createContext<ChannelActions | null>(null);

/** What a row of the channel list does at once. */
export const useChannelActions = () => useContext(ChannelActionsContext)!;

export function useMakeChannelActions(): ChannelActions {
  const { t } = useTranslation('notification');
  const toast = useToast();
  const reread = useReread();
  const { busy: toggling, whileBusy: whileToggling } = useBusyIds();
  const { busy: testing, whileBusy: whileTesting } = useBusyIds();

  const { save: turn } = useSave(
    (id: string, which: ChannelSwitch, on: boolean) => SWITCHES[which][on ? 'on' : 'off'](id),
    { saved: (_, _id, _which, on) => t(on ? 'enableSuccess' : 'disableSuccess'), failed: t('toggleFailed') },
  );
  const toggle: ChannelActions['toggle'] = ({ id }, which, on) =>
    // The switch shows what is listed, so it stays locked until the list tells the new state.
    void whileToggling(id, async () => {
      if (await turn(id, which, on)) await reread(qk.channels.list());
    });

  /** The host writes to the robot itself: the engine has no part in it. */
  async function send({ type, url = '', secret = '' }: NotificationChannel) {
    const message = { title: t('testTitle'), message: t('testMessage') };
    try {
      const result = await window.qan.notification.testWebhook({ type, url, secret, ...message });
      if (result.ok) toast.success(t('testSuccess'));
      else toast.error(t('testFailedWith', { error: result.error }));
    } catch (error) {
      toast.error(errorMessage(error) || t('testFailed'));
    }
  }
  const test: ChannelActions['test'] = channel => void whileTesting(channel.id, () => send(channel));

  return { toggling, testing, toggle, test };
}
