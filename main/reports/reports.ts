import type { ReportMeta, ReportParams, ReportView } from '#bridge/reports.ts';
import { ownGroupBy } from '#common/billFilters.ts';
import type { Overview } from '#common/overview/overviewRecords.ts';
import { oneAfterAnother } from '#common/oneAfterAnother.ts';
import { currentMonth, monthStart, parsePeriod, shiftMonth, today } from '#common/period.ts';
import { latestSync, latestSyncTimes, type QanRequest, type SyncMark } from './engineReads.ts';
import { type BackgroundReads, inBackground } from './inBackground.ts';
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
  /** Tells every window that a snapshot has changed. */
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
  /** What is being done in each folder, one thing after the other: a brief is two files that must belong together. */
  readonly #inOrder = oneAfterAnother();
  #watching = false;
  /** What the watcher builds. */
  #inBackground: (BackgroundReads & { folder: string }) | undefined;
  #hasEnded = false;
  #isPaused = false;
  /** Comes last in the next run, so that one account that always fails holds up no other. */
  #failedAccount = '';

  constructor(needs: ReportsNeeds) {
    this.#needs = needs;
  }

  async open(params: ReportParams): Promise<ReportView> {
    const workspaceId = this.#needs.activeWorkspaceId();
    const folder = this.#awaitedFolderOf(params, workspaceId);
    const [stored, sync] = await Promise.all([
      // What is being built needn't be built once more.
      this.#inOrder(() => loadSnapshot(folder, params), folder),
      latestSync(this.#needs.requestIn(workspaceId), params.accountId),
    ]);
    const rebuild = async (before?: ReportMeta) => view(await this.#build(params, before, workspaceId), false, sync.at);
    if (!stored) return rebuild();

    const { topResources, topResourcesScope } = stored.overview;
    const byOtherTag = params.groupBy.startsWith('tag::') && topResourcesScope !== params.groupBy;
    if (!topResources || byOtherTag) {
      try {
        return await rebuild(stored.meta);
      } catch (error) {
        console.warn('[report] detail upgrade unavailable', error);
      }
    }
    // A build may have ended meanwhile: its brief keeps its own description, also when it is of another view.
    const { meta, overview } = await this.#inOrder(async () => {
      const current = await loadSnapshot(folder, params);
      if (!current) return stored;
      const stamped = { ...current, meta: { ...current.meta, openedAt: Date.now() } };
      await writeReportFile(folder, 'meta.json', stamped.meta);
      return stamped;
    }, folder);

    const period = parsePeriod(params.period);
    // A rolling period moves on by itself.
    const moved = period.kind === 'last' && period.end !== meta.end;
    const stale = period.end >= shiftMonth(monthStart(today()), -1) && isNewer(sync, meta);
    if (moved || (stale && (meta.isDefault || meta.kind === 'last'))) return rebuild(meta);
    return view({ meta, overview }, stale, sync.at);
  }

  async refresh(params: ReportParams): Promise<ReportView> {
    const workspaceId = this.#needs.activeWorkspaceId();
    const stored = await loadSnapshot(this.#awaitedFolderOf(params, workspaceId), params);
    const built = await this.#build(params, stored?.meta, workspaceId);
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
      this.#hasEnded = true;
      this.pause();
    };
  }

  /** Before the computer sleeps: the watcher leaves what nobody waits for to its next run. */
  pause(): void {
    this.#isPaused = true;
    this.#inBackground?.end();
  }

  /** Builds this month's brief of every account that was synced since. */
  async watch(): Promise<void> {
    const { activeWorkspaceId, untilQuiet } = this.#needs;
    const workspaceId = activeWorkspaceId();
    if (this.#watching || !workspaceId) return;
    this.#watching = true;
    this.#isPaused = false;
    const readQuietly = () => inBackground(this.#needs.requestIn(workspaceId), untilQuiet);
    const { request } = readQuietly();
    let current = '';
    try {
      const answer = await request<{ accountList?: ListedAccount[] | null } | null>('GET', '/v1/qan/prov/account');
      const accounts = (answer?.accountList ?? []).toSorted(
        (one, other) => Number(one.id === this.#failedAccount) - Number(other.id === this.#failedAccount),
      );
      const syncTimes = await latestSyncTimes(request);
      for (const account of accounts) {
        const { id, name } = account;
        if (activeWorkspaceId() !== workspaceId || this.#isPaused) return;
        current = id;
        const groupBy = ownGroupBy(account) || 'service';
        const params: ReportParams = {
          accountId: id,
          accountName: name,
          period: currentMonth(),
          groupBy,
          toCurrency: '',
          defaultGroupBy: groupBy,
        };
        const folder = this.#folderOf(params, workspaceId);
        const stored = await loadSnapshot(folder, params);
        if (stored?.meta.syncAt && stored.meta.syncAt === syncTimes.get(id)) continue;
        const sync = await latestSync(request, id);
        if (!sync.at || sync.running || stored?.meta.syncAt === sync.at) continue;
        this.#inBackground = { ...readQuietly(), folder };
        await this.#build(params, stored?.meta, workspaceId, this.#inBackground.request);
      }
      this.#failedAccount = '';
    } catch (error) {
      if (this.#isPaused) return;
      this.#failedAccount = current;
      console.warn('[report] watcher', error);
    } finally {
      this.#watching = false;
      this.#inBackground?.end();
      this.#inBackground = undefined;
    }
  }

  #folderOf(params: ReportParams, workspaceId: string): string {
    return snapshotFolder(this.#needs.folder, workspaceId, params.accountId, keyOf(params));
  }

  /**
   * The folder of a brief that the user waits for. If it is already being built in the background, that is hurried up.
   */
  #awaitedFolderOf(params: ReportParams, workspaceId: string): string {
    const folder = this.#folderOf(params, workspaceId);
    if (this.#inBackground?.folder === folder) this.#inBackground.hurry();
    return folder;
  }

  /** Takes the workspace once: what is read from one never lands in another's folder. */
  #build(
    params: ReportParams,
    before: ReportMeta | undefined,
    workspaceId: string,
    request = this.#needs.requestIn(workspaceId),
  ): Promise<Snapshot> {
    const { activeWorkspaceId, notify } = this.#needs;
    const folder = this.#folderOf(params, workspaceId);
    return this.#inOrder(async () => {
      const { accountId, groupBy, toCurrency } = params;
      const requireWorkspace = () => {
        // Reads that broke off may have left gaps.
        if (this.#hasEnded) throw new Error('The program ends');
        if (activeWorkspaceId() !== workspaceId) throw new Error('Another workspace was opened in the meantime');
      };
      // Loaded with the first brief: most starts need none, and its formats alone hold 6 MB.
      const [{ computeOverview }, { fetchOverviewRaw }] = await Promise.all([
        import('#common/overview/computeOverview.ts'),
        import('./fetchOverviewRaw.ts'),
      ]);
      requireWorkspace();
      const [sync, raw] = await Promise.all([
        latestSync(request, accountId),
        fetchOverviewRaw(request, accountId, params.period, { groupBy, toCurrency }),
      ]);
      requireWorkspace();
      const overview = computeOverview(raw);
      const meta = describe(params, overview.meta, { workspaceId, before, syncAt: sync.at });
      await writeReportFile(folder, 'overview.json', overview);
      await writeReportFile(folder, 'meta.json', meta);
      notify();
      return { meta, overview };
    }, folder);
  }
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
