/*
 * Lists the resource reports of all channels and lets the user create, edit, send, switch and
 * delete them. Channels are read first and handed to the reading of reports, whose rows each pair
 * a report with its channel. Every write needs both ids, which is why whole rows are passed
 * around. After a deletion, or a save in the editor, the notification lists are read again, and
 * the cards follow from that instead of from a local copy.
 */
import { Plus } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { NotificationService } from '#page/api/NotificationService.ts';
import { qk } from '#page/api/queryKeys.ts';
import { useChannels } from '#page/api/useChannels.ts';
import { useReread } from '#page/api/useReread.ts';
import { type SubscriptionRow, useSubscriptions } from '#page/api/useSubscriptions.ts';
import { Button } from '#page/components/Button.tsx';
import { useReportChanges } from '#page/components/channels/useReportChanges.ts';
import { QueryErrorState } from '#page/components/QueryErrorState.tsx';
import { Skeleton } from '#page/components/Skeleton.tsx';
import { useSave } from '#page/components/useSave.ts';
import { NfModal } from './NfModal.tsx';
import { ReportCard } from './ReportCard.tsx';
import { NF_TYPE } from './resourceReport.ts';

/** The reports on resources that go to channels on a schedule. */
export function ResourceNotifications() {
  const { t } = useTranslation('resource');
  const { channels, ...channelRead } = useChannels();
  // Depends on the channels above, so its data can be missing just because there are none.
  const reportRead = useSubscriptions(channels);
  const reread = useReread();
  // Turning a report on or off has no message for success, while sending has one, since nothing on
  // the card would tell that it went out.
  const changes = useReportChanges({
    turned: () => null,
    turnFailed: t('nf.saveFailed'),
    sent: t('nf.sent'),
    sendFailed: t('nf.sendFailed'),
  });
  // Resolves to something truthy when the deletion went through, which the card's `onDelete`
  // checks before it reads the lists again.
  const { save: remove } = useSave(
    ({ nf, channel }: SubscriptionRow) => NotificationService.deleteNotification(channel.id, nf.id),
    { saved: t('nf.deleted'), failed: t('nf.saveFailed') },
  );
  // Null is closed, an empty object is a new report, and one with `editing` opens that row.
  const [editor, setEditor] = useState<{ editing?: SubscriptionRow } | null>(null);
  // The same channels also carry reports of other types, which are left out here.
  const reports = (reportRead.data ?? []).filter(({ nf }) => nf.type === NF_TYPE);

  const list = () => {
    // The order of these checks counts: loading comes first so that missing data isn't taken for a
    // failure, and failures come before the empty text so that an unread list isn't called empty.
    if (channelRead.loading || reportRead.loading) {
      return [1, 2, 3].map(card => <Skeleton key={card} className="h-[88px] rounded-card" />);
    }
    if (!channelRead.known) return <QueryErrorState error={channelRead.cause} onRetry={channelRead.refresh} />;
    // Without channels there is nothing to read, and that case goes on to the text for no channel
    // below.
    if (channels.length > 0 && !reportRead.data) {
      return <QueryErrorState error={reportRead.cause} onRetry={reportRead.refresh} />;
    }
    if (reports.length === 0) {
      return (
        <p className="py-8 text-center text-balance text-muted-foreground">
          {t(channels.length ? 'nf.noReports' : 'nf.noWebhook')}
        </p>
      );
    }
    return (
      <ul className="flex flex-col gap-3">
        {reports.map(row => (
          <ReportCard
            key={row.nf.id}
            row={row}
            busy={changes.busy.has(row.nf.id)}
            onTurn={on => changes.turn(row, on)}
            onSend={() => changes.send(row)}
            onEdit={() => setEditor({ editing: row })}
            onDelete={() =>
              void changes.whileBusy(row.nf.id, async () => {
                // Runs inside `whileBusy` and waits for the reread, so the card stays disabled
                // until the list is fresh. After a failure there is nothing new to read.
                if (await remove(row)) await reread(qk.notifications.list());
              })
            }
          />
        ))}
      </ul>
    );
  };
  return (
    <div className="flex flex-col gap-3">
      <Button size="sm" className="self-end" disabled={channels.length === 0} onClick={() => setEditor({})}>
        <Plus aria-hidden />
        {t('nf.create')}
      </Button>
      {list()}
      {editor && (
        <NfModal
          editing={editor.editing}
          onClose={() => setEditor(null)}
          onSaved={() => void reread(qk.notifications.list())}
        />
      )}
    </div>
  );
}
