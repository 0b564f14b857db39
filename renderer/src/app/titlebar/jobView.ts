import type { TFunction } from 'i18next';
import type { AsyncJob } from '#page/api/JobService.ts';

/** What the job does, and to which accounts; those after the first `most` are only counted. */
export function jobLabel({ type, accountList }: AsyncJob, t: TFunction, most = Infinity): string {
  const names = (accountList ?? []).map(({ id, name }) => name || id);
  const action = t(`sync:type.${type}`, { defaultValue: type });
  if (names.length === 0) return action;
  const others = names.length > most ? ` +${names.length - most}` : '';
  return `${action} · ${names.slice(0, most).join(', ')}${others}`;
}

/** Jobs that did the same with the same result as one, about all their accounts: every account has its daily sync. */
export function alike(jobs: readonly AsyncJob[]): AsyncJob[] {
  const groups = Map.groupBy(jobs, ({ type, state, error }) => JSON.stringify([type, state, error]));
  return [...groups.values()].map(group => {
    const accounts = new Map(group.flatMap(job => job.accountList ?? []).map(account => [account.id, account]));
    return { ...group[0]!, accountList: [...accounts.values()] };
  });
}

export const hasFailed = ({ state }: AsyncJob) => state === 'failed';

/** The engine repeats the jobs whose ids begin with "r"; of the others, a sync can be started anew. */
export const isRepeatable = ({ id }: AsyncJob) => id.startsWith('r');

export function canRetry(job: AsyncJob): boolean {
  return hasFailed(job) && (isRepeatable(job) || ['SyncAll', 'SyncBills'].includes(job.type));
}
