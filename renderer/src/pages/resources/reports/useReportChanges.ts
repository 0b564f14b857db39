/*
 * Gives a report's card its two immediate actions, turning and sending, along with the set of busy
 * ids. Both run under `whileBusy` with the report's id, so one report at work doesn't hold up the
 * others. Neither returns a promise to the caller: outcomes are told through the messages given to
 * `useSave`.
 */
import { useTranslation } from 'react-i18next';
import { NotificationService } from '#page/api/NotificationService.ts';
import { qk } from '#page/api/queryKeys.ts';
import { useReread } from '#page/api/useReread.ts';
import type { SubscriptionRow } from '#page/api/useSubscriptions.ts';
import { useBusyIds } from '#page/components/useBusyIds.ts';
import { useSave } from '#page/components/useSave.ts';

/** What a report's card does at once. The report stays busy until the lists tell its new state. */
export function useReportChanges() {
  const { t } = useTranslation('resource');
  const reread = useReread();
  const { busy, whileBusy } = useBusyIds();
  // One action for both directions, as the engine has separate calls for on and off.
  const { save: turn } = useSave(
    ({ nf, channel }: SubscriptionRow, on: boolean) =>
      on
        ? NotificationService.enableNotification(channel.id, nf.id)
        : NotificationService.disableNotification(channel.id, nf.id),
    { saved: () => null, failed: t('nf.saveFailed') },
  );
  const { save: send } = useSave(
    ({ nf, channel }: SubscriptionRow) => NotificationService.sendNotification(channel.id, nf.id),
    { saved: t('nf.sent'), failed: t('nf.sendFailed') },
  );
  return {
    busy,
    // The reread is awaited inside `whileBusy`; without that, the card would be free again while
    // it still shows the old state.
    turn: (row: SubscriptionRow, on: boolean) =>
      void whileBusy(row.nf.id, async () => {
        if (await turn(row, on)) await reread(qk.notifications.list());
      }),
    // Sending leaves the lists as they are, so nothing is read again.
    send: (row: SubscriptionRow) => void whileBusy(row.nf.id, () => send(row)),
  };
}
