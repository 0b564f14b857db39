import type { AsyncJob } from '#page/api/JobService.ts';

type SyncTone = 'ok' | 'fail' | 'run' | 'none';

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

/**
 * Engines of other versions have other words for the same states. A job that still waits for its turn counts as running: it must
 * not be started again.
 */
export function jobTone(job?: AsyncJob | null): SyncTone {
  const state = job?.state ?? '';
  if (/succ|ok|done|complete/i.test(state)) return 'ok';
  if (/fail|error/i.test(state)) return 'fail';
  if (/creat|run|pend|process|progress/i.test(state)) return 'run';
  return 'none';
}
