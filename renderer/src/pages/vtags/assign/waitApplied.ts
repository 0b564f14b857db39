import type { VTagMappingGroup } from '#page/api/VtService.ts';
import { readAccountGroups } from '../useVTagGroups.ts';

interface ApplyOutcome {
  state: 'ok' | 'timeout' | 'failed';
  error: string;
}

const TIMEOUT_MS = 60_000;
const PAUSE_MS = 1000;

/** Waits until the engine has written the groups that are meant into all months' bills. */
export async function waitApplied(
  keyId: string,
  accountId: string,
  isMeant: (group: VTagMappingGroup) => boolean,
  timeoutMs = TIMEOUT_MS,
): Promise<ApplyOutcome> {
  const deadline = performance.now() + timeoutMs;
  while (true) {
    const written = (await readAccountGroups(keyId, accountId)).filter(isMeant);
    const failed = written.find(({ status }) => status === 'Failed');
    if (failed) return { state: 'failed', error: failed.error ?? '' };
    if (!written.some(({ status }) => status === 'Updating')) return { state: 'ok', error: '' };
    if (performance.now() > deadline) return { state: 'timeout', error: '' };
    await new Promise(resolve => setTimeout(resolve, PAUSE_MS));
  }
}
