import type { UpdateState } from '#bridge/updates.ts';

/** An update is on offer. A download or an installer that failed leaves it there. */
export function isUpdateActive({ phase, error }: UpdateState): boolean {
  return ['available', 'downloading', 'ready'].includes(phase) || (phase === 'error' && error !== 'check');
}

/** Rounded down: all of it has come only when the update is ready. */
export function downloadedPercent({ progress = 0 }: UpdateState): number {
  return Math.floor(progress * 100);
}

/** Key of the line that tells where the update stands. */
export function updateMessage(state: UpdateState): string {
  if (state.phase === 'error') return 'updates.failed';
  if (state.phase === 'checking') return 'updates.checking';
  if (state.phase === 'ready') return 'updates.ready';
  if (isUpdateActive(state)) return 'updates.available';
  return state.checkedAt ? 'updates.current' : 'updates.hint';
}
