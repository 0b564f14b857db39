/*
 * Shows how the latest bill sync of one account went and lets the user start another or change the
 * schedule. A sync goes from the request to a fresh read of the account's state, and from there
 * the job's own state drives the display. While the request is on its way a local flag stands for
 * the job that isn't known yet. The schedule opens in a dialog next to the menu.
 */
import { Clock } from 'lucide-react';
import { useId, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ProvAccount } from '#common/accountRecords.ts';
import { formatDateTime, formatRelativeTime } from '#common/time.ts';
import { JobService } from '#page/api/JobService.ts';
import { requireQuerySuccess } from '#page/api/requireQuerySuccess.ts';
import { useRead } from '#page/api/useRead.ts';
import { cronPresetLabel } from '#page/components/cronPresetLabel.ts';
import { Dialog, DialogBody, DialogContent, DialogHeader, DialogTitle } from '#page/components/Dialog.tsx';
import { DropdownMenuSeparator } from '#page/components/DropdownMenu.tsx';
import { useSave } from '#page/components/useSave.ts';
import { AccountCronSection } from './AccountCronSection.tsx';
import { AutomationRow } from './AutomationRow.tsx';
import { SyncItem, SyncMenu } from './SyncMenu.tsx';
import { syncMonth } from './syncMonth.ts';
import { jobTone, TONE_DOT, TONE_TEXT } from './syncTone.ts';

const POLL_MS = 4000;

interface SyncStatusButtonProps {
  account: Pick<ProvAccount, 'id' | 'cronSpec'>;
  /** YYYY-MM: what "sync now" fetches. */
  month: string;
  /** The bill is seen through a grant. */
  readOnly: boolean;
}

/** How the latest sync of an account's bill went, and the ways to a newer one. */
export function SyncStatusButton({ account: { id, cronSpec }, month, readOnly }: SyncStatusButtonProps) {
  const { t, i18n } = useTranslation('bills');
  // Known here because the polling depends on it.
  const [open, setOpen] = useState(false);
  const [scheduling, setScheduling] = useState(false);
  const [requesting, setRequesting] = useState(false);
  // The key holds the account's id, so a change of account starts a new read instead of showing
  // the other one's state.
  const state = useRead({
    queryKey: [useId(), id],
    queryFn: async () => requireQuerySuccess(await JobService.getAccountSyncState(id)),
    // Polls while the menu is open and the job runs. With the menu closed, the state stays as last
    // read until something else refreshes it.
    refetchInterval: ({ state: { data } }) => open && jobTone(data?.data?.latestBillsJob) === 'run' && POLL_MS,
  });
  const job = state.data?.data?.latestBillsJob;
  // The request counts as running at once, whatever the last job's state was: after a failed job,
  // the button turns from 'fail' to 'run' on the click.
  const tone = requesting ? 'run' : jobTone(job);
  const running = tone === 'run';
  // An account whose state isn't known has not therefore never been synced.
  const unknown = state.data || running ? null : (state.error ?? t('loading'));
  // An error or the loading text takes the place of the tone's words, which would otherwise claim
  // a result for a job that hasn't been read.
  const stateText = unknown ?? t(TONE_TEXT[tone]);

  const { save: requestSync } = useSave(() => syncMonth(id, month), {
    saved: t('overview.syncRunning'),
    failed: t('overview.syncFailed'),
  });
  const syncNow = async () => {
    // `running` includes the request itself, so a second click sends nothing. The check for a
    // read-only bill repeats what the disabled item already prevents.
    if (readOnly || running) return;
    setRequesting(true);
    // Until the new job is known, the last one's state would be shown as this one's.
    if (await requestSync()) await state.refresh();
    // Cleared after the refresh, so that the new job's state takes over directly. A failed request
    // skips the refresh, and the last known state returns.
    setRequesting(false);
  };

  // The dialog is a sibling of the menu, not its child: the menu's content goes away when it
  // closes, and would take the dialog with it.
  return (
    <>
      <SyncMenu
        name={t('overview.syncStatus')}
        dot={TONE_DOT[tone]}
        state={stateText}
        running={running}
        refreshing={state.refreshing}
        onRefresh={() => void state.refresh()}
        onOpenChange={setOpen}
        className="w-72"
      >
        <div className="pb-1 pl-6.5 text-caption text-muted-foreground">
          {job?.updatedAt ? (
            <span title={formatDateTime(job.updatedAt)}>
              {t('overview.lastSync', { time: formatRelativeTime(job.updatedAt, i18n.language) })}
            </span>
          ) : (
            unknown === null && t('overview.syncNever')
          )}
        </div>
        <DropdownMenuSeparator className="-mx-2" />
        <AutomationRow
          icon={Clock}
          label={t('overview.scheduledSync')}
          on={cronSpec?.enabled ?? false}
          detail={cronSpec?.enabled ? cronPresetLabel(cronSpec.spec) : t('overview.automationOff')}
          onClick={() => setScheduling(true)}
        />
        <SyncItem
          label={t('overview.syncNow')}
          running={running}
          disabled={readOnly || running}
          onSync={() => void syncNow()}
        />
      </SyncMenu>
      <Dialog open={scheduling} onOpenChange={setScheduling}>
        <DialogContent className="max-w-[640px]" aria-describedby={undefined}>
          <DialogHeader>
            <DialogTitle>{t('overview.scheduledSync')}</DialogTitle>
          </DialogHeader>
          <DialogBody>
            <AccountCronSection account={{ id, cronSpec }} />
          </DialogBody>
        </DialogContent>
      </Dialog>
    </>
  );
}
