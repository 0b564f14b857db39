/*
 * Shows in one button how the bill syncs of several accounts stand, and starts syncs for one or
 * all of them. A request that the engine accepts puts its accounts into `since`; while that map
 * has entries, the active jobs are read to learn which accounts are still pending. A second read
 * brings the latest job of each account, from which the rows, their dots and the summary are made.
 * Polling for both stops when nothing runs any more.
 */
import { useQuery } from '@tanstack/react-query';
import { useId, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { formatDateTime, formatRelativeTime } from '#common/time.ts';
import { JobService } from '#page/api/JobService.ts';
import { recentJobsQuery } from '#page/api/recentJobsQuery.ts';
import { requireQuerySuccess } from '#page/api/requireQuerySuccess.ts';
import { useRead } from '#page/api/useRead.ts';
import { useOwnAccounts } from '#page/api/useOwnAccounts.ts';
import { cn } from '#page/components/classNames.ts';
import { DropdownMenuItem, DropdownMenuSeparator } from '#page/components/DropdownMenu.tsx';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import { Spinner } from '#page/components/Spinner.tsx';
import { useSave } from '#page/components/useSave.ts';
import { type ActiveAccounts, type FleetRow, fleetRows, pendingAccounts } from './fleetSync.ts';
import { SyncItem, SyncMenu } from './SyncMenu.tsx';
import { syncMonth } from './syncMonth.ts';
import { jobTone, TONE_DOT } from './syncTone.ts';

/**
 * The fields that a query's result and its inner state have in common, so that activeAccounts can
 * serve the render and the polling interval alike.
 */
interface RecentRead {
  data: Awaited<ReturnType<typeof recentJobsQuery.queryFn>> | undefined;
  dataUpdatedAt: number;
}

interface PBillSyncButtonProps {
  /** YYYY-MM: what the sync of one account fetches. */
  month: string;
  /** Absent: all accounts. */
  accountIds?: readonly string[] | undefined;
}

/**
 * Null until there is an answer, which is different from an answer without active jobs. Jobs for
 * [a1, a2] and [a2] give the set {a1, a2}. `at` is in milliseconds, like the times in `since`.
 */
const activeAccounts = ({ data, dataUpdatedAt }: RecentRead): ActiveAccounts | null =>
  data
    ? {
        at: dataUpdatedAt,
        ids: new Set((data.data?.active ?? []).flatMap(job => (job.accountList ?? []).map(({ id }) => id))),
      }
    : null;

const JOBS_POLL_MS = 4000;
const ACTIVE_POLL_MS = 3000;
const WARNING_DOT = 'bg-warning';

/** How fresh the accounts in view are, and the ways to newer bills. */
export function PBillSyncButton({ month, accountIds }: PBillSyncButtonProps) {
  const { t } = useTranslation('bills');
  // Part of the query key below, so each mounted button keeps its own reading.
  const id = useId();
  // Account id to the time at which its sync request went through, in milliseconds.
  const [since, setSince] = useState<ReadonlyMap<string, number>>(new Map());
  const accounts = useOwnAccounts();
  // The task centre reads the same.
  const active = useQuery({
    ...recentJobsQuery,
    enabled: since.size > 0,
    // Returning false stops the polling. The answer is taken from the query's state, as `active`
    // isn't assigned yet when this first runs.
    refetchInterval: ({ state }) => pendingAccounts(since, activeAccounts(state)).size > 0 && ACTIVE_POLL_MS,
  });
  // Accounts that are done are dropped from `since` during render: with a1 and a2 followed and
  // only a2 pending, a2 remains. The sizes are then equal, which ends the repeated rendering.
  const pending = pendingAccounts(since, activeAccounts(active));
  // Later jobs of the same accounts may be others than syncs.
  if (pending.size < since.size) setSince(new Map([...since].filter(([each]) => pending.has(each))));
  const latest = useRead({
    queryKey: [id, 'latest'],
    // The fallback to [] matters, because TanStack Query doesn't accept undefined as data.
    queryFn: async () => requireQuerySuccess(await JobService.latestSyncAccount()).data?.jobList ?? [],
    // Goes on while a followed account is pending or a row's latest job runs, so jobs started
    // elsewhere are watched as well.
    refetchInterval: ({ state: { data } }) =>
      (pending.size > 0 || rowsOf(data).some(({ job }) => jobTone(job) === 'run')) && JOBS_POLL_MS,
  });
  // A function declaration, because the interval above calls it before this line is reached. Lists
  // that aren't there yet count as empty.
  function rowsOf(jobs: Parameters<typeof fleetRows>[1] | null | undefined) {
    return fleetRows(accounts.data?.data?.accountList ?? [], jobs ?? [], accountIds);
  }
  const rows = rowsOf(latest.data);

  const texts = { saved: t('overview.syncRunning'), failed: t('overview.syncFailed') };
  // Takes the accounts but no month, unlike the sync of a single account.
  const { save: syncAll, saving: allSyncing } = useSave(
    (ids: string[]) => JobService.syncAll({ accountIds: ids, persistFullTimeRange: false }),
    texts,
  );
  const { save: syncOne } = useSave((accountId: string) => syncMonth(accountId, month), texts);
  // Accounts whose own request is still on its way. Kept by id, since several rows can be started
  // one after another without waiting.
  const [asked, setAsked] = useState<ReadonlySet<string>>(new Set());
  // A row spins from the click to the job's end: first by `asked` or `allSyncing`, then by
  // `pending`, then by the job's own state.
  const isRunning = ({ account, job }: FleetRow) =>
    allSyncing || asked.has(account.id) || pending.has(account.id) || jobTone(job) === 'run';
  // Asking again for an account replaces its earlier time, as a later entry wins in a Map.
  const follow = (ids: readonly string[]) => {
    const now = Date.now();
    setSince(before => new Map([...before, ...ids.map(each => [each, now] as const)]));
  };
  // `follow` comes before the removal from `asked`, so the account passes from one to the other
  // without looking idle in between. A refused request isn't followed, and its row can be clicked
  // again.
  const syncAccount = async (accountId: string) => {
    if (asked.has(accountId)) return;
    setAsked(before => new Set([...before, accountId]));
    if (await syncOne(accountId)) follow([accountId]);
    setAsked(before => new Set([...before].filter(each => each !== accountId)));
  };
  // Covers the accounts in view, not those that `accountIds` leaves out, and does nothing while a
  // request is under way or no rows exist.
  const syncEverything = async () => {
    const ids = rows.map(({ account }) => account.id);
    if (!allSyncing && ids.length && (await syncAll(ids))) follow(ids);
  };

  const running = allSyncing || pending.size > 0 || rows.some(({ job }) => jobTone(job) === 'run');
  const never = rows.filter(({ job }) => !job).length;
  // The order is the priority. Running hides the rest; an error or missing data comes before any
  // judgement of the rows, which would be made of empty lists. With one failed account and one
  // never synced, the failure is what the text names.
  function status(): { dot: string; text: string } {
    if (running) return { dot: TONE_DOT.run, text: t('overview.syncRunning') };
    const failure = accounts.error ?? latest.error;
    if (failure || !latest.data || !accounts.data) return { dot: TONE_DOT.none, text: failure ?? t('loading') };
    if (rows.some(({ job }) => jobTone(job) === 'fail')) return { dot: WARNING_DOT, text: t('overview.syncFailed') };
    if (never) return { dot: WARNING_DOT, text: t('pbill.fleetNeverSyncedCount', { count: never }) };
    return { dot: TONE_DOT.ok, text: t('pbill.fleetSyncedAll') };
  }
  const { dot, text } = status();
  return (
    <SyncMenu
      name={t('pbill.fleetSync')}
      dot={dot}
      state={text}
      running={running}
      refreshing={latest.refreshing}
      onRefresh={() => void latest.refresh()}
      className="w-80"
    >
      <SyncItem
        label={t('pbill.fleetSyncAll')}
        running={allSyncing}
        disabled={allSyncing || rows.length === 0}
        onSync={() => void syncEverything()}
      />
      <DropdownMenuSeparator className="-mx-2" />
      <div className="-mx-1 max-h-72 overflow-y-auto px-1">
        {rows.map(row => (
          <AccountRow
            key={row.account.id}
            row={row}
            running={isRunning(row)}
            onSync={() => void syncAccount(row.account.id)}
          />
        ))}
      </div>
    </SyncMenu>
  );
}

/**
 * The time of the last job stays visible during a new sync; just the dot gives way to a spinner.
 * `running` comes from the parent, since it includes requests that the job doesn't show yet.
 */
function AccountRow({ row, running, onSync }: { row: FleetRow; running: boolean; onSync: () => void }) {
  const { t, i18n } = useTranslation('bills');
  const { account, job } = row;
  // An empty name falls back to the id too.
  const name = account.name || account.id;
  return (
    <div className="flex items-center gap-2.5 py-1 pl-1">
      <ProviderLogo type={account.type} />
      <div className="min-w-0 flex-1 leading-[18px]">
        <div title={name} className="truncate">
          {name}
        </div>
        <div className="flex items-center gap-1.5 text-caption text-muted-foreground">
          {running ? (
            <Spinner className="size-3" />
          ) : (
            <span aria-hidden className={cn('size-1.5 rounded-full', TONE_DOT[jobTone(job)])} />
          )}
          {job?.updatedAt ? (
            <span title={formatDateTime(job.updatedAt)}>{formatRelativeTime(job.updatedAt, i18n.language)}</span>
          ) : (
            t('pbill.fleetNeverSynced')
          )}
        </div>
      </div>
      <DropdownMenuItem
        className="min-h-7 px-2 py-0 text-caption text-muted-foreground"
        aria-label={`${t('overview.syncNow')} · ${name}`}
        disabled={running}
        onSelect={event => {
          // Keeps the menu open, so that the row's spinner can be seen.
          event.preventDefault();
          onSync();
        }}
      >
        {t('overview.syncNow')}
      </DropdownMenuItem>
    </div>
  );
}
