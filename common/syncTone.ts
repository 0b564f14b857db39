export type SyncTone = 'ok' | 'fail' | 'run' | 'none';

/**
 * Engines of other versions have other words for the same states. A job that still waits for its turn counts as running: it must
 * not be started again.
 */
export function syncToneOf(state = ''): SyncTone {
  if (/succ|ok|done|complete/i.test(state)) return 'ok';
  if (/fail|error/i.test(state)) return 'fail';
  if (/creat|run|pend|process|progress/i.test(state)) return 'run';
  return 'none';
}
