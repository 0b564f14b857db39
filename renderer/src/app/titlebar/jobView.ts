import type { TFunction } from 'i18next';
import type { AsyncJob } from '#page/api/JobService.ts';

/** What the job does, and to which accounts. */
export function jobLabel({ type, accountList }: AsyncJob, t: TFunction): string {
  const accounts = accountList?.map(({ id, name }) => name || id).join(', ');
  const action = t(`sync:type.${type}`, { defaultValue: type });
  return accounts ? `${action} · ${accounts}` : action;
}

export const hasFailed = ({ state }: AsyncJob) => state === 'failed';

/** The engine repeats the jobs whose ids begin with "r"; of the others, a sync can be started anew. */
export const isRepeatable = ({ id }: AsyncJob) => id.startsWith('r');

export function canRetry(job: AsyncJob): boolean {
  return hasFailed(job) && (isRepeatable(job) || ['SyncAll', 'SyncBills'].includes(job.type));
}
