import type { Workspace } from '#bridge/workspace.ts';
import { getActiveWorkspaceId, getWorkspace, LOCAL_WORKSPACE } from '../workspace/workspaceStore.ts';
import { normalizeBase } from './fetchApi.ts';
import { localEngine } from './localEngine.ts';
import { getSharedPort } from './sharedEngines.ts';

export type EngineBase = { baseUrl: string; error?: undefined } | { baseUrl?: undefined; error: string };

/** Where a workspace's engine answers, or why it doesn't. */
export function resolveBase(workspace: Workspace): EngineBase {
  const onThisMachine = (port: number | null | undefined, error: string): EngineBase =>
    port ? { baseUrl: `http://127.0.0.1:${port}` } : { error };
  switch (workspace.type) {
    case 'remote':
      return workspace.baseUrl
        ? { baseUrl: normalizeBase(workspace.baseUrl) }
        : { error: 'Remote workspace has no address configured' };
    case 'shared':
      return onThisMachine(getSharedPort(workspace.id), 'The shared team engine is not ready yet');
    case 'local':
      // The status names a port only while the engine runs.
      return onThisMachine(localEngine.getStatus().qanPort, 'The local engine is not ready yet');
  }
}

/**
 * The selected workspace, or that of the id, and where its engine answers. Take it once, at the start of an operation:
 * the user may select another workspace while it waits.
 */
export function resolveTarget(id = getActiveWorkspaceId()): { workspace: Workspace } & EngineBase {
  const workspace = getWorkspace(id);
  return workspace
    ? { workspace, ...resolveBase(workspace) }
    : { workspace: LOCAL_WORKSPACE, error: 'Select a workspace' };
}
