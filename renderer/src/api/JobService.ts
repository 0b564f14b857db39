/*
 * Starts, lists, cancels and retries the engine's background jobs, and classifies a job by its
 * state or type. The start methods pass on only the engine's answer to the request; progress has
 * to be read afterwards through the lists or `getAsyncJob`. The predicates work on the plain
 * strings of those answers, so types and states unknown here are tolerated.
 */
import { pathTo } from '#common/pathTo.ts';
import type { List, TimePeriod } from '#common/billRecords.ts';
import { filled, query, read, remove, withQuery, write } from './engineCalls.ts';

/** The engine may send others. */
export const JOB_TYPES = [
  'SyncAll',
  'SyncBills',
  'SyncAccumulatedBills',
  'ExportBills',
  'SyncResource',
  'CleanOverdue',
  'QanAction',
  'delete_account',
  'purge_bills',
  'vtag_apply',
] as const;
/**
 * Derived from the array, so a new entry there extends the union. Without `as const` this would be
 * just `string`.
 */
export type JobType = (typeof JOB_TYPES)[number];

export interface JobAccount {
  id: string;
  name: string;
  type?: string;
}

export interface JobStep {
  index: number;
  name: string;
  state: string;
  output?: List<string>;
  startedAt?: string;
  elapsedSec?: number;
}

/** Work that the engine does in the background. Any field may be missing in a list. */
export interface AsyncJob {
  id: string;
  type: string;
  state: string;
  accountList?: List<JobAccount>;
  /** Only in the list of the latest syncs. */
  accountId?: string;
  /** "user", or anything else for the system. */
  invokedRole?: string;
  createdAt?: string;
  updatedAt?: string;
  /** Like "1h2m3s", each part optional. */
  elapsed?: string;
  progress?: { done: number; total: number } | null;
  error?: string;
  stepList?: List<JobStep>;
}

export interface JobListRequest {
  /** Pages count from 1. */
  paginator: { page: number; pageSize: number };
  /**
   * The `jobStateList`, `jobTypeList` and `accountList` of the answer have matching types for
   * these three.
   */
  filters: { accountId?: string; jobState?: string; jobType?: string };
}

export interface JobListAnswer {
  jobList?: List<AsyncJob>;
  total?: number;
  jobStateList?: List<string>;
  jobTypeList?: List<string>;
  accountList?: List<JobAccount>;
}

const ACTIVE_STATES = new Set(['running', 'pending', 'created']);

export function isJobActive(state?: string): boolean {
  // "Running" is lowered to "running" and matches. A missing state becomes an empty string, which
  // isn't in the set, so the job counts as inactive.
  return ACTIVE_STATES.has(state?.toLowerCase() ?? '');
}

/**
 * `satisfies` catches a misspelt type at compile time, while the set stays one of strings, so that
 * `has` accepts types outside `JobType`.
 */
const BILL_SYNCS = new Set<string>(['SyncBills', 'SyncAll', 'SyncAccumulatedBills'] satisfies JobType[]);

export const syncsBills = ({ type }: AsyncJob): boolean => BILL_SYNCS.has(type);

/**
 * Tests only the beginning, in any case: "Success" and "succeeded" both pass, "unsuccessful" and a
 * missing state don't.
 */
export const hasJobSucceeded = (state?: string) => /^succe/i.test(state ?? '');

/**
 * One pattern for every job that goes through `filled`, single or in a list; a change here reaches
 * `getAsyncJob`, `listAsyncJobs` and `recentJobs`.
 */
const JOB = { stepList: [{ index: 0 }], progress: { done: 0, total: 0 } };

export const JobService = {
  getAsyncJob: (jobId: string) => filled(read<{ job?: AsyncJob | null }>(pathTo`/v1/qan/job/${jobId}`), { job: JOB }),
  listAsyncJobs: (req: JobListRequest) =>
    filled(query<JobListAnswer>('/v1/qan/job', req), { total: 0, jobList: [JOB] }),
  /** The period is in months. */
  syncBills: (req: {
    accountIds: string[];
    timePeriod: TimePeriod;
    persistFullTimeRange: boolean;
    granularity: 'monthly';
    exportBills: boolean;
  }) => write('/v1/qan/job/sync-bills', req),
  syncResources: (req: { accountIds: string[] }) => write('/v1/qan/job/sync-resources', req),
  syncAll: (req: { accountIds: string[]; persistFullTimeRange: boolean }) => write('/v1/qan/job/sync-all', req),
  exportBills: (req: { accountIds: string[]; timePeriod: TimePeriod; granularity: 'monthly' }) =>
    write('/v1/qan/job/export-bills', req),
  /** Removes old jobs, though the engine offers it as a read: a read-only workspace doesn't refuse it. */
  cleanOverdue: (overdueInDays: number) =>
    read(withQuery('/v1/qan/job/clean-overdue', { overdueInDays: String(overdueInDays) })),
  cancelJob: (jobId: string) => write(pathTo`/v1/qan/job/${jobId}/cancel`),
  recentJobs: () =>
    filled(read<{ active?: List<AsyncJob>; recent?: List<AsyncJob> }>('/v1/qan/job/recent'), {
      active: [JOB],
      recent: [JOB],
    }),
  retryJob: (jobId: string) => write(pathTo`/v1/qan/job/${jobId}/retry`),
  removeJob: (jobId: string) => remove(pathTo`/v1/qan/job/${jobId}`),
  // `||` turns an empty string into undefined, so '' and an omitted argument lead to the same
  // request. These jobs don't pass through `filled`: fields the engine leaves out stay missing.
  latestSyncAccount: (accountId?: string, jobType?: string) =>
    read<{ jobList?: List<AsyncJob> }>(
      withQuery('/v1/qan/job/latest-sync', { accountId: accountId || undefined, jobType: jobType || undefined }),
    ),
  // Gives one job or null, so an account without such a job has to be expected.
  getAccountSyncState: (accountId: string) =>
    read<{ latestBillsJob?: AsyncJob | null }>(withQuery('/v1/qan/job/account-state', { accountId })),
};
