import { type AsyncJob, isJobActive } from '#page/api/JobService.ts';

export type SyncTone = 'ok' | 'fail' | 'run' | 'none';

/** The colour of each tone's dot. */
export const TONE_DOT: Record<SyncTone, string> = {
  ok: 'bg-success',
  fail: 'bg-destructive',
  run: 'bg-[#dd6b20]',
  none: 'bg-muted-foreground',
};

/** Message keys. */
export const TONE_TEXT: Record<SyncTone, string> = {
  ok: 'bills:overview.syncOk',
  fail: 'bills:overview.syncFailed',
  run: 'bills:overview.syncRunning',
  none: 'bills:overview.syncNever',
};

/** Engines of other versions have other words for the same states. */
export function syncToneOf(state: string): SyncTone {
  if (/succ|ok|done|complete/i.test(state)) return 'ok';
  if (/fail|error/i.test(state)) return 'fail';
  if (/run|pend|process|progress/i.test(state)) return 'run';
  return 'none';
}

/** A job that still waits for its turn counts as running: it must not be started again. */
export function jobTone(job?: AsyncJob | null): SyncTone {
  return isJobActive(job?.state) ? 'run' : syncToneOf(job?.state ?? '');
}
