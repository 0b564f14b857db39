/*
 * Starts, lists, cancels, retries and deletes the jobs that callers order for their accounts. A
 * sync loads the charges before its job is recorded, so the job that the client then watches
 * stands for work that is done already. Stored jobs pass through shownJobs, which works out their
 * present state against the clock and puts the latest first; the searches for a latest job rely on
 * that order. Changes go through ownJob, while two of the reading routes also look at jobs on
 * shared accounts.
 */
import { z } from 'zod';
import { ownAccount, ownAccounts, ownerOf, ownRecord, ownRecords, type Caller } from '../access.ts';
import { writeBillFiles } from '../billFiles.ts';
import { syncCharges } from '../sync/syncCharges.ts';
import type { Queries } from '../database.ts';
import { isMonth } from '../days.ts';
import { hasExpired, refusedSync } from '../sync/expiredSecret.ts';
import { jobSteps, shownJob, startJob, type ShownJob } from '../sync/jobs.ts';
import { changeRecord, findRecord, listRecords, removeRecords, type Stored } from '../records.ts';
import { conflict, route, type Route } from '../router.ts';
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
 * With prefault a missing paginator or filters is parsed as an empty object, so the inner defaults
 * still apply: page 1, 20 rows and empty filters.
 */
const listBody = z.object({
  paginator: z
    .object({ page: z.number().int().min(1).default(1), pageSize: z.number().int().min(1).max(200).default(20) })
    .prefault({}),
  filters: z.object({ accountId: text, jobState: text, jobType: text }).prefault({}),
});

/**
 * The other states count as ended. Deleting and retrying need an ended job, cancelling an active
 * one.
 */
const isActive = ({ state }: ShownJob) => state === 'created' || state === 'running';
/** After a cancelled job the one before it tells how fresh the bills are. */
const syncsBills = ({ type, state }: ShownJob) => ['SyncAll', 'SyncBills'].includes(type) && state !== 'canceled';

/** Jobs that delete. They begin at once, and cancelling them doesn't bring anything back. */
const removes = ({ type }: ShownJob) => ['delete_account', 'purge_bills'].includes(type);

/** Work that takes its time: syncs, exports, removals. */
export const jobs: Route[] = [
  route('GET', '/v1/qan/job/recent', {}, async call => {
    const all = await jobsFor(call);
    return { active: all.filter(isActive), recent: all.filter(job => !isActive(job)).slice(0, 30) };
  }),

  route('POST', '/v1/qan/job', { body: listBody }, async call => {
    const { paginator, filters } = call.body;
    const all = await jobsFor(call);
    // An empty filter lets all jobs through, and those that are set must all match.
    const found = all.filter(
      job =>
        (!filters.accountId || job.accountList.some(({ id }) => id === filters.accountId)) &&
        (!filters.jobState || job.state === filters.jobState) &&
        (!filters.jobType || job.type === filters.jobType),
    );
    // The choices for the filters come from all jobs rather than from the found ones, so picking
    // one state doesn't remove the others from the menu. Accounts are made unique by their id. The
    // steps are dropped from the list, and the route for a single job still returns them.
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
    const latest = new Map<string, { accountId: string; id: string; type: string; state: string; updatedAt: string }>();
    // Jobs come latest first, so the first one seen for an account is kept and older ones are
    // skipped. One job over two accounts can be the latest for one of them and outdated for the
    // other.
    for (const job of await jobsInSight(call)) {
      // A job type that is asked for is matched as it is, cancelled jobs included. Only without
      // one does the choice fall to uncancelled syncs of bills.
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
    return latest ? { latestBillsJob: latest } : {};
  }),

  route(
    'GET',
    '/v1/qan/job/clean-overdue',
    { query: z.object({ overdueInDays: z.coerce.number().int().min(1) }) },
    async call => {
      // Age is counted from created_at, which a retry sets anew, so a retried job starts its days
      // again. Only the caller's own jobs are deleted.
      await call.engine.database.rows(sql`
        delete from records where kind = 'job' and owner = ${ownerOf(call)}
          and created_at < now() - make_interval(days => ${call.query.overdueInDays}::int)`);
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
      // All accounts are checked before anything is written, so a single refusal fails the whole
      // order.
      const ordered = await Promise.all(call.body.accountIds.map(id => ownAccount(call, id)));
      // Like the daily sync, this leaves out the account whose credentials have expired.
      const accounts = type === 'ExportBills' ? ordered : ordered.filter(account => !hasExpired(account));
      // When the credentials of all ordered accounts have expired, a job is still recorded, with
      // the outcome of a refused sync, so that the client has an id to follow. An order that names
      // no accounts doesn't end here but goes on to an ordinary job.
      if (accounts.length === 0 && ordered.length > 0) {
        return { jobId: (await startJob(call.engine.database, type, call.body.accountIds, refusedSync)).id };
      }
      const accountIds = accounts.map(({ id }) => id);
      if (type === 'SyncBills' || type === 'SyncAll') {
        const { database, today } = await call.engine.ready();
        // Cuts the day down to its month, so 2030-04-17 gives 2030-04 as both start and end.
        const month = today.slice(0, 7);
        // Accounts are synced one after the other, and before startJob: if one fails, no job is
        // recorded, though the charges of earlier accounts may be written already.
        for (const account of accounts) {
          await syncCharges(database, account, call.body.timePeriod ?? { start: month, end: month });
        }
      }
      const job = await startJob(call.engine.database, type, accountIds);
      if (type === 'ExportBills' || call.body.exportBills) {
        // The files are dated to the moment the job will be shown as finished. A job created at
        // 10:00:00 that takes 8 seconds gives 10:00:08.
        const end = new Date(Date.parse(job.createdAt) + job.data.seconds * 1000);
        await writeBillFiles(call.engine.database, accountIds, end);
      }
      return { jobId: job.id };
    }),
  ),

  route('GET', '/v1/qan/job/:jobId', {}, async call => ({ job: await ownJob(call) })),

  route('DELETE', '/v1/qan/job/:jobId', {}, async call => {
    const job = await ownJob(call);
    if (isActive(job)) throw conflict('A job that still runs cannot be deleted');
    await removeRecords(call.engine.database, 'job', [job.id]);
  }),

  route('POST', '/v1/qan/job/:jobId/cancel', {}, async call => {
    const job = await ownJob(call);
    if (!isActive(job)) throw conflict('The job has ended already');
    if (removes(job)) throw conflict('What is being deleted can no longer be saved');
    // Stored as milliseconds since the job was created, not as a time of day: cancelling 3 seconds
    // after the start gives 3000.
    await changeRecord(call.engine.database, 'job', job.id, { canceledAfter: Date.now() - Date.parse(job.createdAt) });
  }),

  route('POST', '/v1/qan/job/:jobId/retry', {}, async call => {
    const job = await ownJob(call);
    if (isActive(job)) throw conflict('The job still runs');
    const { database } = call.engine;
    // An account may have been removed since the job ran. It is then simply not found, and doesn't
    // count as expired.
    const accounts = await Promise.all(job.accountList.map(({ id }) => findRecord(database, 'account', id)));
    // The same job starts anew. It succeeds now, unless an account's credentials are still expired.
    const again = accounts.some(account => account && hasExpired(account))
      ? refusedSync
      : { seconds: 8, steps: jobSteps[job.type] };
    // The minus operators bind tighter than ||, so the old error and cancellation are removed
    // first and the new outcome is merged in after them. created_at has to move to now because the
    // course of a job is counted from it. The id stays, so a client can go on watching the same
    // job.
    await database.rows(sql`
      update records set created_at = now(), updated_at = now(),
        data = data - 'error' - 'canceledAfter' || ${JSON.stringify(again)}::jsonb
      where kind = 'job' and id = ${job.id}`);
  }),
];

/** The caller's jobs, the latest first. */
const jobsFor = async (call: Caller): Promise<ShownJob[]> =>
  shownJobs(call.engine.database, await ownRecords(call, 'job'));

/** What jobs did with the caller's accounts and with shared ones, the latest first. */
async function jobsInSight(call: Caller): Promise<ShownJob[]> {
  const { database } = call.engine;
  const [own, shared, jobs] = await Promise.all([
    ownAccounts(call),
    sharedAccounts(call),
    listRecords(database, 'job'),
  ]);
  // Accounts out of the caller's sight are cut from each job, so that a job over several owners'
  // accounts doesn't reveal the others. A job may be left with an empty list, and then matches no
  // account in the routes above.
  const inSight = new Set([...own, ...shared.map(({ account }) => account)].map(({ id }) => id));
  return (await shownJobs(database, jobs)).map(job => ({
    ...job,
    accountList: job.accountList.filter(({ id }) => inSight.has(id)),
  }));
}

async function ownJob(call: Caller & { params: { jobId: string } }): Promise<ShownJob> {
  const job = await ownRecord(call, 'job', call.params.jobId, 'Job');
  // One job goes in and one comes out, so the first entry exists.
  return (await shownJobs(call.engine.database, [job]))[0]!;
}

async function shownJobs(queries: Queries, jobs: Stored<'job'>[]): Promise<ShownJob[]> {
  const known = await Promise.all([listRecords(queries, 'formerAccount'), listRecords(queries, 'account')]);
  // Later entries of a map win, so for an id in both lists the present account replaces the former
  // one. Former accounts are included so that old jobs can still name them.
  const accounts = new Map(known.flat().map(({ id, data }) => [id, { name: data.name, type: data.type }]));
  // Read once, so that all jobs of an answer are judged at the same moment.
  const now = Date.now();
  return jobs.map(job => shownJob(job, accounts, now)).sort((one, other) => (one.createdAt < other.createdAt ? 1 : -1));
}
