/*
 * Reads conversations and groups side by side and reads both again when the host tells of a
 * change.
 */
import { useCallback, useEffect } from 'react';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import { useWorkspace } from '#page/app/context/WorkspaceContext.tsx';

/** The conversations of the active workspace, and their groups. */
export function useSessions() {
  // Part of both query names, so each workspace has its own cached lists; empty while none is
  // active.
  const workspaceId = useWorkspace().activeWorkspace?.id ?? '';
  const sessions = useAsyncData(() => window.qan.agent.sessions.list(), [], {
    name: ['agentSessions', workspaceId],
    staleTime: 0,
  });
  const groups = useAsyncData(() => window.qan.agent.groups.list(), [], {
    name: ['agentGroups', workspaceId],
    staleTime: 0,
  });
  const { refresh: readSessions } = sessions;
  const { refresh: readGroups } = groups;
  const refresh = useCallback(() => {
    void readSessions();
    void readGroups();
  }, [readSessions, readGroups]);
  // What the subscription returns serves as the effect's cleanup.
  useEffect(() => window.qan.agent.onSessionsChanged(refresh), [refresh]);
  return { sessions, groups, refresh };
}
