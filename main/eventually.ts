import { setTimeout as sleep } from 'node:timers/promises';

const FIRST_PAUSE_MS = 25;

interface Patience {
  /** Gives up after so many milliseconds. */
  within: number;
  /** The longest pause between two looks. Pauses grow with the time already waited, so that little of it is wasted. */
  every?: number;
  signal?: AbortSignal;
}

/** Looks until `check` holds, at least once. Answers false when the time is over, and fails when the signal fires. */
export async function eventually(check: () => boolean | Promise<boolean>, patience: Patience): Promise<boolean> {
  const { within, every = 500, signal } = patience;
  const started = performance.now();
  for (;;) {
    signal?.throwIfAborted();
    if (await check()) return true;
    const waited = performance.now() - started;
    if (waited >= within) return false;
    const pause = Math.min(every, Math.max(FIRST_PAUSE_MS, waited / 8), within - waited);
    await sleep(pause, undefined, { signal });
  }
}
