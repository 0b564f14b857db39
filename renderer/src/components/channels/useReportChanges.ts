import { NotificationService } from '#page/api/NotificationService.ts';
import { qk } from '#page/api/queryKeys.ts';
import { useReread } from '#page/api/useReread.ts';
import type { SubscriptionRow } from '#page/api/useSubscriptions.ts';
import { useBusyIds } from '../useBusyIds.ts';
import { useSave } from '../useSave.ts';

interface ReportTexts {
  /** None where the switch itself tells enough. */
  turned: (on: boolean) => string | null;
  turnFailed: string;
  sent: string;
  sendFailed: string;
}

/** What a scheduled report does at once. It stays busy until the lists tell its new state, which its switch shows. */
export function useReportChanges({ turned, turnFailed, sent, sendFailed }: ReportTexts) {
  const reread = useReread();
  const { busy, whileBusy } = useBusyIds();
  const { save: turn } = useSave(
    ({ nf, channel }: SubscriptionRow, on: boolean) =>
      on
        ? NotificationService.enableNotification(channel.id, nf.id)
        : NotificationService.disableNotification(channel.id, nf.id),
    { saved: (_, _row, on) => turned(on), failed: turnFailed },
  );
  const { save: send } = useSave(
    ({ nf, channel }: SubscriptionRow) => NotificationService.sendNotification(channel.id, nf.id),
    { saved: sent, failed: sendFailed },
  );
  return {
    busy,
    whileBusy,
    turn: (row: SubscriptionRow, on: boolean) =>
      void whileBusy(row.nf.id, async () => {
        if (await turn(row, on)) await reread(qk.notifications.list());
      }),
    send: (row: SubscriptionRow) => void whileBusy(row.nf.id, () => send(row)),
  };
}
