/*
 * Keeps jobs as records that do no work, and derives their state, progress and step output from
 * the time since they were created. `startJob` writes the steps and the duration; `stateAt` then
 * decides the state for both `shownJob` and `hasSucceeded`. Nothing here updates a record as time
 * passes, so the same record shows the same at the same moment.
 */
import type { Queries } from '../database.ts';
import { addRecord, findRecord, type JobRecord, type Stored, workspace } from '../records.ts';

export type JobState = 'created' | 'running' | 'success' | 'failed' | 'canceled';

export type ShownJob = ReturnType<typeof shownJob>;

const firstSecond = 1000;

/** How a job stands at a moment, worked out from when it began. */
export function shownJob(
  job: Stored<'job'>,
  accounts: ReadonlyMap<string, { name: string; type: string }>,
  now: number,
) {
  const { type, accounts: accountIds, invokedRole, steps, error = '', canceledAfter } = job.data;
  const began = Date.parse(job.createdAt);
  // A canceled job's clock stops at its cancellation: 9 seconds canceled after 4000 ms stay at 4
  // seconds elapsed.
  const length = Math.min(job.data.seconds * 1000, canceledAfter ?? Infinity);
  const passed = Math.min(now - began, length);
  const state = stateAt(job.data, now - began);
  // Counts each step once per account, and at least once without accounts. Two accounts and three
  // steps make 6; a 9-second job has done 3 of them after 4.5 seconds. Until success it is held at
  // 5, so a failed job never looks complete.
  const total = Math.max(accountIds.length, 1) * steps.length;
  return {
    id: job.id,
    type,
    state,
    accountList: accountIds.map(id => ({ id, name: accounts.get(id)?.name ?? id, type: accounts.get(id)?.type ?? '' })),
    invokedRole,
    createdAt: job.createdAt,
    updatedAt: new Date(began + passed).toISOString(),
    elapsed: elapsedText(Math.floor(passed / 1000)),
    error: state === 'failed' ? error : '',
    progress: {
      done: state === 'success' ? total : Math.min(total - 1, Math.floor((passed / (job.data.seconds * 1000)) * total)),
      total,
    },
    stepList: steps.map((name, index) => shownStep(job.data, { name, index, state, began, passed })),
  };
}

export const hasSucceeded = ({ data, createdAt }: Stored<'job'>) =>
  stateAt(data, Date.now() - Date.parse(createdAt)) === 'success';

function stateAt({ seconds, error, canceledAfter = Infinity }: JobRecord, passed: number): JobState {
  // Cancellation is tested first and so outranks success and failure. An error shows only once the
  // full duration has passed; until then the job looks like any other.
  if (passed >= canceledAfter) return 'canceled';
  if (passed < firstSecond) return 'created';
  if (passed < seconds * 1000) return 'running';
  return error ? 'failed' : 'success';
}

function shownStep(
  job: JobRecord,
  {
    name,
    index,
    state,
    began,
    passed,
  }: { name: string; index: number; state: JobState; began: number; passed: number },
) {
  const length = (job.seconds * 1000) / job.steps.length;
  const start = index * length;
  // A failure belongs to the last step: the earlier ones still finish, and the last never does,
  // although its time is up.
  const finished = passed >= start + length && !(state === 'failed' && index === job.steps.length - 1);
  // A step under way takes the job's state, except in the first second, when the job is still
  // 'created' but its step already runs. Steps not reached stay 'created', even in a canceled job.
  const stepState = finished ? 'success' : passed > start ? (state === 'created' ? 'running' : state) : 'created';
  const lines = passed > start ? [`${name}: ${job.accounts.length || 1} account(s)`] : [];
  if (finished) lines.push('Done');
  if (stepState === 'failed' && job.error) lines.push(job.error);
  return {
    index,
    name,
    state: stepState,
    output: lines,
    startedAt: passed > start ? new Date(began + start).toISOString() : '',
    elapsedSec: Math.round(Math.max(0, Math.min(passed - start, length)) / 100) / 10,
  };
}

function elapsedText(seconds: number): string {
  const parts = [
    [Math.floor(seconds / 3600), 'h'],
    [Math.floor(seconds / 60) % 60, 'm'],
    [seconds % 60, 's'],
  ] as const;
  // Zero parts are dropped: 3725 gives 1h2m5s, 3600 just 1h.
  return parts.flatMap(([count, unit]) => (count > 0 ? [`${count}${unit}`] : [])).join('') || '0s';
}

export const jobSteps: Record<string, string[]> = {
  SyncBills: ['Check credentials', 'Read bills', 'Write bills'],
  SyncAll: ['Check credentials', 'Read bills', 'Read resources', 'Write bills'],
  SyncResource: ['Check credentials', 'Read resources'],
  ExportBills: ['Read bills', 'Write files'],
  delete_account: ['Remove rules and shares', 'Remove bills'],
  purge_bills: ['Remove bills'],
  vtag_apply: ['Write tags into bills'],
};

/** Begins a job that takes some seconds, more for more accounts. It belongs to whom its accounts belong. */
export async function startJob(
  queries: Queries,
  type: string,
  accounts: string[],
  { invokedRole = 'user', ...rest }: Partial<JobRecord> = {},
): Promise<Stored<'job'>> {
  const steps = jobSteps[type] ?? ['Work'];
  // `rest` comes last, so a caller can replace the steps or the duration, which is otherwise 9
  // seconds for two accounts.
  const job = { type, accounts, invokedRole, steps, seconds: 5 + accounts.length * 2, ...rest };
  // Only the first account decides the owner; without one, or if it is not found, the job belongs
  // to the workspace.
  const { owner = workspace } = (await findRecord(queries, 'account', accounts[0] ?? '')) ?? {};
  return addRecord(queries, 'job', job, { owner });
}
