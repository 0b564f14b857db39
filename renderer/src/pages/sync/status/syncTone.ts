import { type SyncTone, syncToneOf } from '#common/syncTone.ts';
import type { AsyncJob } from '#page/api/JobService.ts';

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

export const jobTone = (job?: AsyncJob | null): SyncTone => syncToneOf(job?.state);
