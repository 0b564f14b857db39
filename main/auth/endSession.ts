import { auth, type EngineToken, type SessionEnd } from '#bridge/auth.ts';
import { workspace } from '#bridge/workspace.ts';
import { localEngine } from '../engine/localEngine.ts';
import { reloginShared } from '../engine/sharedEngines.ts';
import { push } from '../handle.ts';
import { getActiveWorkspaceId, getWorkspace } from '../workspace/workspaceStore.ts';
import { notifyBootstrapChanged, resetBootstrapForRetry } from './localSignIn.ts';
import { clearToken, getToken } from './tokenStore.ts';

/**
 * Ends a workspace's session. Engines on this machine are signed in again at once; a remote one needs the user.
 */
export function clearTokenAndNotify(workspaceId = getActiveWorkspaceId(), why: SessionEnd = 'signed-out'): void {
  clearToken(workspaceId);
  if (workspaceId === getActiveWorkspaceId()) push(auth.onTokenCleared, why);
  const type = getWorkspace(workspaceId)?.type;
  if (type === 'shared') {
    reloginShared(workspaceId).catch((error: unknown) => console.error('[shared-engine]', error));
  }
  const { qanPort } = localEngine.getStatus();
  if (type === 'local' && qanPort) {
    resetBootstrapForRetry(qanPort);
    notifyBootstrapChanged();
  }
}

/** Ends the session that the engine refused, unless it has ended or been replaced meanwhile. */
export function endRefusedSession(workspaceId: string, refused: EngineToken | undefined): void {
  if (getToken(workspaceId)?.accessToken !== refused?.accessToken) return;
  clearTokenAndNotify(workspaceId, 'refused');
  // The launcher shows who is signed in.
  push(workspace.onChanged);
}
