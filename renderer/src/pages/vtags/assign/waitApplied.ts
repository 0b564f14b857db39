import { readAccountGroups } from '../useVTagGroups.ts';

export type ApplyOutcome = { state: 'ok' | 'timeout' } | { state: 'failed'; error: string };

const TIMEOUT_MS = 60_000;
const PAUSE_MS = 1000;

/** Waits until the engine has written some groups into all months' bills. */
export async function waitApplied(
  keyId: string,
  accountId: string,
  groupIds: readonly string[],
  timeoutMs = TIMEOUT_MS,
): Promise<ApplyOutcome> {
  if (groupIds.length === 0) return { state: 'ok' };
  const deadline = performance.now() + timeoutMs;
  while (true) {
    const written = (await readAccountGroups(keyId, accountId)).filter(({ groupId }) => groupIds.includes(groupId));
    const failed = written.find(({ status }) => status === 'Failed');
    if (failed) return { state: 'failed', error: failed.error ?? '' };
    if (!written.some(({ status }) => status === 'Updating')) return { state: 'ok' };
    if (performance.now() > deadline) return { state: 'timeout' };
    await new Promise(resolve => setTimeout(resolve, PAUSE_MS));
  }
}
