const PERIOD_MS = 5000;
const STALL_WARN_MS = 60_000;
const STALL_ABORT_MS = 180_000;
const ABORT_MINUTES = STALL_ABORT_MS / 60_000;

export const STALL_NOTICE = `No response for ${STALL_WARN_MS / 1000} seconds. The upstream may be retrying silently (an invalid key, an inactive plan or rate limiting all look like this) — it stops automatically after ${ABORT_MINUTES} minutes without a response.`;
export const STALL_ERROR = `No response for ${ABORT_MINUTES} minutes, so it was stopped. The upstream is most likely retrying an auth/quota error silently — click "Test" on this source in Agent settings to see the real error.`;

/** Watches a run whose vendor may never answer. */
export function watchForSilence(on: { warn(): void; giveUp(): void }): { heard(): void; stop(): void } {
  let lastHeard = performance.now();
  let hasWarned = false;
  const timer = setInterval(() => {
    const silence = performance.now() - lastHeard;
    if (silence >= STALL_WARN_MS && !hasWarned) {
      hasWarned = true;
      on.warn();
    }
    if (silence < STALL_ABORT_MS) return;
    clearInterval(timer);
    on.giveUp();
  }, PERIOD_MS);
  return { heard: () => void (lastHeard = performance.now()), stop: () => clearInterval(timer) };
}
