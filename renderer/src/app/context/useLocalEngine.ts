import type { LocalEngineStatus } from '#bridge/localEngine.ts';
import { useHostState } from '#page/components/useHostState.ts';

/** The state of this machine's engine; none until the host has told it. */
export function useLocalEngine(): LocalEngineStatus | null {
  return useHostState(window.qan.localEngine.getStatus, window.qan.localEngine.onStatusChanged) ?? null;
}
