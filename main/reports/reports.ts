import type { ReportMeta, ReportParams, ReportView } from '#bridge/reports.ts';
import { ownGroupBy } from '#common/billFilters.ts';
import type { Overview } from '#common/overview/overviewRecords.ts';
import { currentMonth, monthStart, parsePeriod, shiftMonth, today } from '#common/period.ts';
import { latestSync, type QanRequest, type SyncMark } from './engineReads.ts';
import { keyOf, loadSnapshot, safeWorkspaceId, type Snapshot, snapshotFolder, writeReportFile } from './reportFiles.ts';

const FIRST_WATCH = 60_000;
const WATCH_EVERY = 15 * 60_000;

interface ReportsNeeds {
  /** Asks the engine of a workspace, also when the user has opened another one meanwhile. */
  requestIn: (workspaceId: string) => QanRequest;
  /** Where the snapshots lie. */
  folder: string;
  activeWorkspaceId: () => string;
  /** Waits until the engine has nothing to do for the user. */
  untilQuiet: () => Promise<void>;
  /** Tells every window that there are new figures. */
  notify: () => void;
}

interface ListedAccount {
  id: string;
  name: string;
  defaultGroupBy?: string;
}

const view = ({ meta, overview }: Snapshot, stale: boolean, latestSyncAt: string | undefined): ReportView => ({
  meta,
  overview,
  stale,
  ...(latestSyncAt && { latestSyncAt }),
});

/** Cost briefs that are kept, one folder for each account and view, and the watcher that keeps this month's current. */
export class Reports {
  readonly #needs: ReportsNeeds;
  #watching = false;

  constructor(needs: ReportsNeeds) {
    this.#needs = needs;
  }

  async open(params: ReportParams): Promise<ReportView> {
    const place = this.#placeOf(params);
    const [stored, sync] = await Promise.all([
      loadSnapshot(place.folder, params),
      latestSync(place.request, params.accountId),
    ]);
    const rebuild = async (before?: ReportMeta) => view(await build(params, before, place), false, sync.at);
    if (!stored) return rebuild();

    const { overview } = stored;
    const byOtherTag = params.groupBy.startsWith('tag::') && overview.topResourcesScope !== params.groupBy;
    if (!overview.topResources || byOtherTag) {
      try {
        return await rebuild(stored.meta);
      } catch (error) {
        console.warn('[report] detail upgrade unavailable', error);
      }
    }
    const meta = { ...stored.meta, openedAt: Date.now() };
    await writeReportFile(place.folder, 'meta.json', meta);

    const { end } = parsePeriod(params.period);
    const stale = end >= shiftMonth(monthStart(today()), -1) && isNewer(sync, meta);
    // A rolling period moves on by itself.
    if (end !== meta.end || (stale && (meta.isDefault || meta.kind === 'last'))) return rebuild(meta);
    return view({ meta, overview }, stale, sync.at);
  }

  async refresh(params: ReportParams): Promise<ReportView> {
    const place = this.#placeOf(params);
    const stored = await loadSnapshot(place.folder, params);
    const built = await build(params, stored?.meta, place);
    return view(built, false, built.meta.syncAt);
  }

  /** Starts the watcher; answers the way to stop it. */
  start(): () => void {
    const run = () => void this.watch();
    const first = setTimeout(run, FIRST_WATCH).unref();
    const next = setInterval(run, WATCH_EVERY).unref();
    return () => {
      clearTimeout(first);
      clearInterval(next);
    };
  }

  /** Builds this month's brief of every account that was synced since. */
  async watch(): Promise<void> {
    const { activeWorkspaceId, untilQuiet, requestIn, notify } = this.#needs;
    const workspaceId = activeWorkspaceId();
    if (this.#watching || !workspaceId) return;
    this.#watching = true;
    const ask = requestIn(workspaceId);
    const request: QanRequest = async (...question) => {
      await untilQuiet();
      return ask(...question);
    };
    try {
      const answer = await request<{ accountList?: ListedAccount[] | null } | null>('GET', '/v1/qan/prov/account');
      for (const account of answer?.accountList ?? []) {
        if (activeWorkspaceId() !== workspaceId) return;
        const groupBy = ownGroupBy(account) || 'service';
        const params: ReportParams = {
          accountId: account.id,
          accountName: account.name,
          period: currentMonth(),
          groupBy,
          toCurrency: '',
          defaultGroupBy: groupBy,
        };
        const place = { ...this.#placeOf(params, workspaceId), request };
        const stored = await loadSnapshot(place.folder, params);
        const sync = await latestSync(request, account.id);
        if (!sync.at || sync.running || stored?.meta.syncAt === sync.at) continue;
        await build(params, stored?.meta, place);
        notify();
      }
    } catch (error) {
      console.warn('[report] watcher', error);
    } finally {
      this.#watching = false;
    }
  }

  /** Takes the workspace once: what is read from one never lands in another's folder. */
  #placeOf(params: ReportParams, workspaceId = this.#needs.activeWorkspaceId()): Place {
    return {
      workspaceId,
      folder: snapshotFolder(this.#needs.folder, workspaceId, params.accountId, keyOf(params)),
      request: this.#needs.requestIn(workspaceId),
    };
  }
}

/** Where a brief lies, and whom to ask for it. */
interface Place {
  workspaceId: string;
  folder: string;
  request: QanRequest;
}

async function build(
  params: ReportParams,
  before: ReportMeta | undefined,
  { workspaceId, folder, request }: Place,
): Promise<Snapshot> {
  const { accountId, groupBy, toCurrency } = params;
  // Loaded with the first brief: most starts need none, and its formats alone hold 6 MB.
  const [{ computeOverview }, { fetchOverviewRaw }] = await Promise.all([
    import('#common/overview/computeOverview.ts'),
    import('./fetchOverviewRaw.ts'),
  ]);
  const [sync, raw] = await Promise.all([
    latestSync(request, accountId),
    fetchOverviewRaw(request, accountId, params.period, { groupBy, toCurrency }),
  ]);
  const overview = computeOverview(raw);
  const meta = describe(params, overview.meta, { workspaceId, before, syncAt: sync.at });
  await writeReportFile(folder, 'overview.json', overview);
  await writeReportFile(folder, 'meta.json', meta);
  return { meta, overview };
}

const isNewer = ({ at, running }: SyncMark, { syncAt }: ReportMeta) => at !== '' && !running && at !== syncAt;

interface Circumstances {
  workspaceId: string;
  /** The description of the brief that this one replaces. */
  before: ReportMeta | undefined;
  syncAt: string;
}

/** The description that is kept beside a brief's figures. */
function describe(
  params: ReportParams,
  brief: Overview['meta'],
  { workspaceId, before, syncAt }: Circumstances,
): ReportMeta {
  const { accountId, toCurrency, accountName = before?.accountName } = params;
  const groupBy = params.groupBy || 'service';
  const now = Date.now();
  return {
    id: keyOf(params),
    workspaceId: safeWorkspaceId(workspaceId),
    accountId,
    ...(accountName !== undefined && { accountName }),
    period: brief.period,
    kind: brief.kind,
    year: brief.end.slice(0, 4),
    end: brief.end,
    groupBy,
    toCurrency,
    isDefault: brief.kind === 'month' && groupBy === (params.defaultGroupBy || 'service') && toCurrency === '',
    ...(before?.name !== undefined && { name: before.name }),
    createdAt: before?.createdAt ?? now,
    updatedAt: now,
    openedAt: before?.openedAt ?? now,
    ...(syncAt && { syncAt }),
  };
}
