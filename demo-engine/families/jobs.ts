/*
 * Starts, lists, cancels, retries and removes jobs, and reads bills or writes their files within
 * the request that orders it. What a job looks like is worked out on reading: shownJobs passes
 * each stored record to shownJob along with the present time. Its lists come latest first, and the
 * code here relies on that wherever it takes the first match as the latest. Bills are read before
 * their job is made, because the job carries the notes about them. Removal goes through
 * takeOffList, which hides those jobs that must still tell of an account's last sync.
 */
import { z } from 'zod';
import type { TimePeriod } from '#common/billRecords.ts';
import { ownAccount, ownAccounts, ownRecord, ownRecords, type Caller } from '../access.ts';
import { writeBillFiles } from '../billFiles.ts';
import { postedOf } from '../bills/breakdown.ts';
import { syncCharges } from '../bills/syncCharges.ts';
import type { Queries } from '../database.ts';
import { isMonth, listMonths } from '../days.ts';
import type { Engine } from '../engine.ts';
import { hasExpired, refusedSync } from '../expiredSecret.ts';
import { jobSteps, shownJob, startJob, type ShownJob } from '../jobs.ts';
import { changeRecord, findRecord, listRecords, removeRecords, type Stored } from '../records.ts';
import { conflict, notFound, route, type Route } from '../router.ts';
import { postUntilToday } from '../sample/fill.ts';
import { tellOfCharges } from '../sendings/tellOfCharges.ts';
import { sql } from '../sql.ts';
import { text } from './inputs.ts';
import { sharedAccounts } from './allBills.ts';
import { pageOf } from './tables.ts';

const jobOrder = z.object({
  accountIds: z.array(z.string()).default([]),
  /** By default the current month. */
  timePeriod: z.object({ start: z.string().refine(isMonth), end: z.string().refine(isMonth) }).nullish(),
  /** After a sync of bills their files are written, too. */
  exportBills: z.boolean().default(false),
});

/**
 * With prefault the empty object still runs through the schema, so a request without a paginator
 * gets page 1 with 20 jobs. A plain default would hand out the empty object without the inner
 * defaults.
 */
const listBody = z.object({
  paginator: z
    .object({ page: z.number().int().min(1).default(1), pageSize: z.number().int().min(1).max(200).default(20) })
    .prefault({}),
  filters: z.object({ accountId: text, jobState: text, jobType: text }).prefault({}),
});

/**
 * Any state but these two counts as ended: such a job can be deleted or retried, but not
 * cancelled.
 */
const isActive = ({ state }: ShownJob) => state === 'created' || state === 'running';
/**
 * Takes the type alone, since an order has to know this before there is a job.
 */
const readsBills = (type: string) => type === 'SyncAll' || type === 'SyncBills';
/** After a cancelled job the one before it tells how fresh the bills are. */
const syncsBills = ({ type, state }: ShownJob) => readsBills(type) && state !== 'canceled';

/** Jobs that delete. They begin at once, and cancelling them doesn't bring anything back. */
const removes = ({ type }: ShownJob) => ['delete_account', 'purge_bills'].includes(type);

/** Work that takes its time: syncs, exports, removals. */
export const jobs: Route[] = [
  route('GET', '/v1/qan/job/recent', {}, async call => {
    const [all, accounts] = await Promise.all([jobsFor(call), ownAccounts(call)]);
    const failing = failingSyncs(all, accounts);
    // The index counts ended jobs only, as the active ones are gone by then. Of 50 ended jobs the
    // first 30 are told, and also the one in place 41 if it is a failing sync.
    const recent = all.filter(job => !isActive(job)).filter((job, index) => index < 30 || failing.has(job.id));
    return { active: all.filter(isActive), recent };
  }),

  route('POST', '/v1/qan/job', { body: listBody }, async call => {
    const { paginator, filters } = call.body;
    const all = await jobsFor(call);
    // An empty filter lets every job pass. Those that are given must all match.
    const found = all.filter(
      job =>
        (!filters.accountId || job.accountList.some(({ id }) => id === filters.accountId)) &&
        (!filters.jobState || job.state === filters.jobState) &&
        (!filters.jobType || job.type === filters.jobType),
    );
    // The total counts what was found before paging. States, types and accounts come from all jobs
    // instead, so the choices on offer don't shrink once a filter is set.
    return {
      jobList: pageOf(found, paginator).map(({ stepList: _steps, ...job }) => job),
      total: found.length,
      jobStateList: [...new Set(all.map(({ state }) => state))],
      jobTypeList: [...new Set(all.map(({ type }) => type))],
      accountList: [
        ...new Map(all.flatMap(({ accountList }) => accountList).map(account => [account.id, account])).values(),
      ],
    };
  }),

  route('GET', '/v1/qan/job/latest-sync', { query: z.object({ accountId: text, jobType: text }) }, async call => {
    const { query } = call;
    // Jobs come latest first, so the first one met for an account is its latest, and later ones
    // are passed over. One job can be the latest of several accounts.
    const latest = new Map<string, { accountId: string; id: string; type: string; state: string; updatedAt: string }>();
    for (const job of await jobsInSight(call)) {
      // When a type is asked for, its cancelled jobs count, too. Without one, only syncs of bills
      // that weren't cancelled do.
      if (query.jobType ? job.type !== query.jobType : !syncsBills(job)) continue;
      for (const { id: accountId } of job.accountList) {
        if (latest.has(accountId) || (query.accountId && query.accountId !== accountId)) continue;
        latest.set(accountId, { accountId, id: job.id, type: job.type, state: job.state, updatedAt: job.updatedAt });
      }
    }
    return { jobList: [...latest.values()] };
  }),

  route('GET', '/v1/qan/job/account-state', { query: z.object({ accountId: z.string() }) }, async call => {
    const { accountId } = call.query;
    const all = await jobsInSight(call);
    const latest = all.find(job => syncsBills(job) && job.accountList.some(({ id }) => id === accountId));
    // An account without such a sync gets an empty object, not an error.
    return latest ? { latestBillsJob: latest } : {};
  }),

  route(
    'GET',
    '/v1/qan/job/clean-overdue',
    { query: z.object({ overdueInDays: z.coerce.number().int().min(1) }) },
    async call => {
      // A day has 86,400,000 ms. With 7 days, a job made 8 days ago is chosen and one made 6 days
      // ago isn't.
      const newest = Date.now() - call.query.overdueInDays * 86_400_000;
      // Failing syncs are exempt however old they are, so that cleaning up doesn't hide that an
      // account no longer syncs.
      const failing = failingSyncs(...(await Promise.all([jobsFor(call), ownAccounts(call)])));
      await takeOffList(call, job => Date.parse(job.createdAt) < newest && !failing.has(job.id));
    },
  ),

  ...(
    [
      ['sync-bills', 'SyncBills'],
      ['sync-all', 'SyncAll'],
      ['sync-resources', 'SyncResource'],
      ['export-bills', 'ExportBills'],
    ] as const
  ).map(([path, type]) =>
    route('POST', `/v1/qan/job/${path}`, { body: jobOrder }, async call => {
      // If ownAccount rejects for one id, the whole order fails here, before any job is started or
      // bill read.
      const ordered = await Promise.all(call.body.accountIds.map(id => ownAccount(call, id)));
      // An export reads nothing from the providers, so expired credentials don't hold it back.
      const refused = type === 'ExportBills' ? [] : ordered.filter(hasExpired);
      const accounts = ordered.filter(account => !refused.includes(account));
      if (refused.length > 0) {
        // Accounts with expired credentials get a job of their own. Of three accounts with one
        // expired, that one goes into a refused job and the other two are synced as ordered.
        const failed = await startJob(
          call.engine.database,
          type,
          refused.map(({ id }) => id),
          refusedSync,
        );
        // The refused job is the answer only if no account is left. Otherwise the caller gets the
        // id of the job that goes on.
        if (accounts.length === 0) return { jobId: failed.id };
      }
      const accountIds = accounts.map(({ id }) => id);
      // Has to come before startJob, which stores the notes. If reading throws, this job is never
      // made.
      const notes = readsBills(type) ? await readBills(call.engine, accounts, call.body.timePeriod) : [];
      const job = await startJob(call.engine.database, type, accountIds, { notes });
      if (type === 'ExportBills' || call.body.exportBills) {
        // The moment at which the job will be done by its own length: one of 8 seconds ends 8
        // seconds after its creation, though the files are written now.
        const end = new Date(Date.parse(job.createdAt) + job.data.seconds * 1000);
        const { timePeriod } = call.body;
        const months = timePeriod ? listMonths(timePeriod.start, timePeriod.end) : [];
        await writeBillFiles(call.engine.database, { accountIds, months, day: call.engine.today(), end });
      }
      return { jobId: job.id };
    }),
  ),

  route('GET', '/v1/qan/job/:jobId', {}, async call => ({ job: await ownJob(call) })),

  route('DELETE', '/v1/qan/job/:jobId', {}, async call => {
    const job = await ownJob(call);
    if (isActive(job)) throw conflict('A job that still runs cannot be deleted');
    // Not a plain removal: if this is the last sync of an account, the job is only hidden.
    await takeOffList(call, ({ id }) => id === job.id);
  }),

  route('POST', '/v1/qan/job/:jobId/cancel', {}, async call => {
    const job = await ownJob(call);
    if (!isActive(job)) throw conflict('The job has ended already');
    if (removes(job)) throw conflict('What is being deleted can no longer be saved');
    // Stored is the time from creation to cancelling in milliseconds, 3000 after three seconds.
    // Bills that a sync brought were read before its job existed, so cancelling doesn't undo them.
    await changeRecord(call.engine.database, 'job', job.id, { canceledAfter: Date.now() - Date.parse(job.createdAt) });
  }),

  route('POST', '/v1/qan/job/:jobId/retry', {}, async call => {
    const job = await ownJob(call);
    if (isActive(job)) throw conflict('The job still runs');
    const { database } = call.engine;
    // Accounts deleted since then come back as undefined and are dropped. A job that never had
    // accounts passes the check below and can be retried.
    const found = await Promise.all(job.accountList.map(({ id }) => findRecord(database, 'account', id)));
    const accounts = found.filter(account => account !== undefined);
    // There is nothing left that could succeed.
    if (found.length > 0 && accounts.length === 0) throw notFound('Account');
    // The same job starts anew. It succeeds now, unless an account's credentials are still expired.
    const isRefused = accounts.some(hasExpired);
    // No period is passed, so a retry reads the current month. One expired account is enough to
    // refuse the whole job here, while a new order splits such accounts off.
    const notes = !isRefused && readsBills(job.type) ? await readBills(call.engine, accounts) : [];
    const again = isRefused ? refusedSync : { seconds: 8, steps: jobSteps[job.type], notes };
    // The old error and cancellation are taken out before the new fields are merged in, so what
    // the merge brings stays. The new created_at restarts the job's clock and moves it to the top
    // of the lists.
    await database.rows(sql`
      update records set created_at = now(), updated_at = now(),
        data = data - 'error' - 'canceledAfter' || ${JSON.stringify(again)}::jsonb
      where kind = 'job' and id = ${job.id}`);
  }),
];

/** The syncs since whose failure accounts have had no other: that one doesn't sync is told until it does, whatever has ended since. */
function failingSyncs(jobs: readonly ShownJob[], accounts: readonly { id: string }[]): Set<string> {
  // Needs the jobs latest first. An account that was never synced yields undefined and drops out
  // below.
  const latest = accounts.map(({ id }) =>
    jobs.find(job => syncsBills(job) && job.accountList.some(account => account.id === id)),
  );
  // A failed sync followed by an export still counts, as does one followed by a cancelled sync.
  // One followed by a sync that is running or has succeeded doesn't.
  return new Set(latest.flatMap(job => (job?.state === 'failed' ? [job.id] : [])));
}

/** Brings what the providers have charged, by default of the current month. Returns what a job tells of months left alone. */
async function readBills(
  engine: Engine,
  accounts: readonly Stored<'account'>[],
  timePeriod?: TimePeriod | null,
): Promise<string[]> {
  const { database, today } = await engine.ready();
  const month = today.slice(0, 7);
  // Days that came while an account was locked, or wasn't synced by itself.
  await postUntilToday(
    database,
    today,
    accounts.map(({ id }) => id),
  );
  const notes: string[] = [];
  // Accounts are synced one after another, so the notes keep their order.
  for (const account of accounts) {
    const locked = await syncCharges(database, account, timePeriod ?? { start: month, end: month });
    if (locked.length > 0) notes.push(`${account.data.name}: left alone, since locked: ${locked.join(', ')}`);
    const posted = await postedOf(database, account.number, today);
    // Without posted bills this is an empty string. No month sorts before it, so no note is made.
    const first = posted?.since.slice(0, 7) ?? '';
    // Only a period that was asked for can start too early: one from January, with bills since
    // March, gets the note.
    if (timePeriod && timePeriod.start < first) notes.push(`${account.data.name}: no bills before ${first}`);
  }
  // Called once after all accounts, not for each.
  tellOfCharges(engine);
  return notes;
}

/** The caller's jobs, the latest first. */
const jobsFor = async (call: Caller): Promise<ShownJob[]> =>
  shownJobs(
    call.engine.database,
    (await ownRecords(call, 'job')).filter(({ data }) => !data.unlisted),
  );

/** Deletes jobs. The last sync of each account stays out of sight: without it the account would seem never to have been synced. */
async function takeOffList(call: Caller, isChosen: (job: Stored<'job'>) => boolean): Promise<void> {
  const { database } = call.engine;
  const own = await ownRecords(call, 'job');
  const last = new Map<string, string>();
  // Looks at all of the caller's jobs, hidden ones included, since a hidden one may still be the
  // last sync.
  for (const job of await shownJobs(database, own)) {
    // One that still runs may be cancelled.
    if (isActive(job) || job.state === 'canceled' || !job.type.startsWith('Sync')) continue;
    for (const { id } of job.accountList) {
      // Kept apart by account and type: an account can have a last SyncBills and a last
      // SyncResource, and both stay. The first job met is the latest.
      const key = `${id} ${job.type}`;
      if (!last.has(key)) last.set(key, job.id);
    }
  }
  const kept = new Set(last.values());
  // Hidden jobs are chosen again each time, so that one goes for good once a newer sync has taken
  // its place.
  const chosen = own.filter(job => job.data.unlisted || isChosen(job));
  // The first list holds chosen jobs that are the last sync of at least one account, the second
  // those that can go.
  const [staying, going] = [true, false].map(stays => chosen.filter(({ id }) => kept.has(id) === stays));
  await removeRecords(
    database,
    'job',
    going!.map(({ id }) => id),
  );
  for (const { id } of staying!) await changeRecord(database, 'job', id, { unlisted: true });
}

/** What jobs did with the caller's accounts and with shared ones, the latest first. */
async function jobsInSight(call: Caller): Promise<ShownJob[]> {
  const { database } = call.engine;
  const [own, shared, jobs] = await Promise.all([
    ownAccounts(call),
    sharedAccounts(call),
    listRecords(database, 'job'),
  ]);
  // Jobs of all owners were read, so each account list is cut down to what the caller may see. A
  // job can end up with an empty list; both callers go by the accounts in it and so pass over such
  // a job. Hidden jobs count here, which keeps the last sync known after its removal from the
  // list.
  const inSight = new Set([...own, ...shared.map(({ account }) => account)].map(({ id }) => id));
  return (await shownJobs(database, jobs)).map(job => ({
    ...job,
    accountList: job.accountList.filter(({ id }) => inSight.has(id)),
  }));
}

async function ownJob(call: Caller & { params: { jobId: string } }): Promise<ShownJob> {
  const job = await ownRecord(call, 'job', call.params.jobId, 'Job');
  // A hidden job answers just like one that doesn't exist.
  if (job.data.unlisted) throw notFound('Job');
  return (await shownJobs(call.engine.database, [job]))[0]!;
}

async function shownJobs(queries: Queries, jobs: Stored<'job'>[]): Promise<ShownJob[]> {
  // Former accounts are read as well, so that jobs of deleted accounts still show a name. They
  // come first, and later entries win in the map: if an id is in both, the present account counts.
  const known = await Promise.all([listRecords(queries, 'formerAccount'), listRecords(queries, 'account')]);
  const accounts = new Map(known.flat().map(({ id, data }) => [id, { name: data.name, type: data.type }]));
  // Taken once, so that all jobs of a list are judged at the same moment.
  const now = Date.now();
  return jobs.map(job => shownJob(job, accounts, now)).sort((one, other) => (one.createdAt < other.createdAt ? 1 : -1));
}
