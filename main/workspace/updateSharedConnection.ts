import { isDeepStrictEqual } from 'node:util';
import type { SharedWorkspaceChange, WorkspaceProxy } from '#bridge/workspace.ts';
import { validateSharedDbConnection, type SharedDbProblem } from '#common/sharedDb.ts';
import { isProxyActive } from '#common/workspaceRules.ts';
import { changeShared } from '../engine/sharedEngines.ts';
import { changeWorkspace, secretsFor } from './changeWorkspace.ts';
import { broadcast } from './selectWorkspace.ts';
import { getWorkspace } from './workspaceStore.ts';

/** What a tunnel is built from: editors name the defaults that a stored route leaves out, and may not know its pin yet. */
function usedRoute(route: WorkspaceProxy | undefined, pin?: string) {
  if (!route || !isProxyActive(route)) return undefined;
  const { kind, host, port, username, sshAuth = 'key', sshKeyPath, hostFingerprint = pin } = route;
  return [kind, host, port, username, ...(kind === 'ssh' ? [sshAuth, sshKeyPath, hostFingerprint] : [])];
}

/** Changes where and how a team's database is reached. Its engine stops for that; a failed change is taken back. */
export async function updateSharedConnection(
  id: string,
  { conn, password, name, proxy, secrets }: SharedWorkspaceChange,
): Promise<{ error?: SharedDbProblem }> {
  const workspace = getWorkspace(id);
  if (workspace?.type !== 'shared' || !workspace.sharedDb) throw new Error('Not a shared workspace');
  const patch = { sharedDb: conn, ...(name !== undefined && { name }), ...(proxy && { proxy }) };
  const typed = { route: secrets, database: password };
  const { database } = secretsFor(workspace, { ...workspace, ...patch }, typed);
  const problem = validateSharedDbConnection({ ...conn, password: database });
  if (problem) return { error: problem };

  const change = () => changeWorkspace(id, patch, typed);
  const isSameRoute =
    !proxy || isDeepStrictEqual(usedRoute(proxy, workspace.proxy?.hostFingerprint), usedRoute(workspace.proxy));
  const isTyped = password !== undefined || Object.keys(secrets ?? {}).length > 0;
  try {
    // A new name alone interrupts nothing that the engine is doing.
    if (isSameRoute && !isTyped && isDeepStrictEqual(conn, workspace.sharedDb)) change();
    else await changeShared(id, change);
  } finally {
    broadcast();
  }
  return {};
}
