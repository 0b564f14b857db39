import { useUserId } from './AuthContext.tsx';
import { useWorkspace } from './WorkspaceContext.tsx';

/** Whose data the page shows: the workspace's id, a blank and the user's. Empty until the workspace is known. */
export function useDataOwner(): string {
  const { activeId } = useWorkspace();
  const userId = useUserId();
  return activeId && `${activeId} ${userId}`;
}
