import { workspace as channels } from '#bridge/workspace.ts';
import { LOCAL_WORKSPACE_ID } from '#common/workspaceRules.ts';
import { tryAnew } from '../engine/apiProxy.ts';
import { localEngine } from '../engine/localEngine.ts';
import { ensureShared, stopShared } from '../engine/sharedEngines.ts';
import { push } from '../handle.ts';
import { getActiveWorkspaceId, getWorkspace, setActiveWorkspaceId } from './workspaceStore.ts';

/** Counts the selections: one that was overtaken while it waited does nothing more. */
let selectionVersion = 0;

export const broadcast = (): void => push(channels.onChanged);

/** Stops a team's engine while nobody waits for that. */
export function stopSharedInBackground(id: string): void {
  stopShared(id).catch((error: unknown) => console.error('[shared-engine]', error));
}

/** Selects a workspace, or none with an empty id, and lets the engines on this machine follow. */
export async function selectWorkspace(id: string): Promise<boolean> {
  if (id && !getWorkspace(id)) return false;
  const version = ++selectionVersion;
  const isLatest = () => version === selectionVersion;
  if (id === LOCAL_WORKSPACE_ID && getActiveWorkspaceId() !== id) await localEngine.prepareLocalEngineSelection();
  if (!isLatest()) return false;

  const previous = getActiveWorkspaceId();
  if (setActiveWorkspaceId(id)) {
    if (previous && previous !== id) stopSharedInBackground(previous);
    localEngine.reconcileLocalEngineAccess().catch((error: unknown) => console.error('[local-engine]', error));
    if (getWorkspace(id)?.type === 'shared') ensureShared(id);
    tryAnew(id);
    broadcast();
    return true;
  }
  broadcast();
  return false;
}
