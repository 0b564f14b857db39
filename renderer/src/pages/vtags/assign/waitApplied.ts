import type { VTagMappingGroup } from '#page/api/VtService.ts';
import { readAccountGroups } from '../useVTagGroups.ts';

interface ApplyOutcome {
  state: 'ok' | 'timeout' | 'failed';
  error: string;
  /** All of the account's, as they were then. */
  groups: readonly VTagMappingGroup[];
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
    const groups = await readAccountGroups(keyId, accountId);
    const written = groups.filter(isMeant);
    const failed = written.find(({ status }) => status === 'Failed');
    if (failed) return { state: 'failed', error: failed.error ?? '', groups };
    if (!written.some(({ status }) => status === 'Updating')) return { state: 'ok', error: '', groups };
    if (performance.now() > deadline) return { state: 'timeout', error: '', groups };
    await new Promise(resolve => setTimeout(resolve, PAUSE_MS));
  }
}
