import { useEffect, useEffectEvent, useRef } from 'react';
import type { SessionMeta } from '#bridge/agent.ts';
import type { AsyncData } from '#page/api/useAsyncData.ts';
import { useWorkspace } from '#page/app/context/WorkspaceContext.tsx';

/** Leaves a conversation that has been deleted in another tab: it takes no question any more. */
export function useLeaveDeleted(
  sessions: AsyncData<SessionMeta[]>,
  activeId: string | null,
  onLeave: () => void,
): void {
  const { data, refreshing, error } = sessions;
  const isListed = data?.some(({ id }) => id === activeId);
  // Without a workspace the list holds the conversations of none.
  const isKnown = useWorkspace().activeWorkspace !== undefined && data !== null && !refreshing && !error;
  // A new one isn't listed yet; the one that the page opens with should be.
  const stored = useRef(activeId);
  const leave = useEffectEvent(onLeave);
  useEffect(() => {
    if (isListed) stored.current = activeId;
    else if (isKnown && activeId && stored.current === activeId) leave();
  }, [isListed, isKnown, activeId]);
}
