import { useAuth } from '#page/app/context/AuthContext.tsx';
import { useLocalEngine } from '#page/app/context/useLocalEngine.ts';
import { useWorkspace } from '#page/app/context/WorkspaceContext.tsx';

export type Standing = 'starting' | 'failed' | 'signed-out' | 'ready';

/** Whether one can work in the active workspace, or what keeps one from it. */
export function useStanding(): Standing {
  const { isAuthenticated, isLoading, bootstrapState } = useAuth();
  const { activeWorkspace } = useWorkspace();
  const account = bootstrapState?.status;
  // It can end by itself long after it had started: nothing there works until it runs again.
  const engine = useLocalEngine();
  const phase = activeWorkspace?.type === 'local' ? engine?.phase : undefined;

  if (isLoading || account === 'waiting_engine' || account === 'running' || phase === 'starting') return 'starting';
  if (account === 'error' || phase === 'error') return 'failed';
  return isAuthenticated ? 'ready' : 'signed-out';
}
