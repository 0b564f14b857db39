export type SyncTone = 'ok' | 'fail' | 'run' | 'none';

/** Engines of other versions have other words for the same states. */
export function syncToneOf(state: string): SyncTone {
  if (/succ|ok|done|complete/i.test(state)) return 'ok';
  if (/fail|error/i.test(state)) return 'fail';
  if (/run|pend|process|progress/i.test(state)) return 'run';
  return 'none';
}
