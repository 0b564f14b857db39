/*
 * Hands the host's update state and its change event to useHostState for components.
 */
import type { UpdateState } from '#bridge/updates.ts';
import { useHostState } from '#page/components/useHostState.ts';

export function useDesktopUpdate(): UpdateState | undefined {
  return useHostState(window.qan.updates.state, window.qan.updates.onChanged);
}
