import { createContext, useContext } from 'react';
import { useTranslation } from 'react-i18next';
import { NotificationService } from '#page/api/NotificationService.ts';
import { qk } from '#page/api/queryKeys.ts';
import { useReread } from '#page/api/useReread.ts';
import { useBusyIds } from '#page/components/useBusyIds.ts';
import { useSave } from '#page/components/useSave.ts';
import type { SubscriptionRow } from '#page/api/useSubscriptions.ts';

export interface ReportActions {
  busy: ReadonlySet<string>;
  /** Some channel is switched on. */
  canSend: boolean;
  toggle: (row: SubscriptionRow, on: boolean) => void;
  sendNow: (row: SubscriptionRow) => void;
  edit: (row: SubscriptionRow) => void;
  remove: (row: SubscriptionRow) => void;
}

/** For the cells of the table, which must stay the same while a row is at work: the focus is in them. */
export const ReportActionsContext = createContext<ReportActions | null>(null);
export const useReportActions = () => useContext(ReportActionsContext)!;

/** What a row does at once; opening something is the owner's part. */
export function useMakeReportActions(canSend: boolean, open: Pick<ReportActions, 'edit' | 'remove'>): ReportActions {
  const { t } = useTranslation('notification');
  const reread = useReread();
  const { busy, whileBusy } = useBusyIds();
  const { save: turn } = useSave(
    ({ nf, channel }: SubscriptionRow, on: boolean) =>
      on
        ? NotificationService.enableNotification(channel.id, nf.id)
        : NotificationService.disableNotification(channel.id, nf.id),
    { saved: (_, _row, on) => t(on ? 'enableSuccess' : 'disableSuccess'), failed: t('toggleFailed') },
  );
  const { save: send } = useSave(
    ({ nf, channel }: SubscriptionRow) => NotificationService.sendNotification(channel.id, nf.id),
    { saved: t('sendSuccess'), failed: t('sendFailed') },
  );
  return {
    ...open,
    busy,
    canSend,
    // The switch shows what is listed, so it stays locked until the list tells the new state.
    toggle: (row, on) =>
      void whileBusy(row.nf.id, async () => {
        if (await turn(row, on)) await reread(qk.notifications.list());
      }),
    sendNow: row => void whileBusy(row.nf.id, () => send(row)),
  };
}
