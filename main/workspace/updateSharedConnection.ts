import type { SharedWorkspaceChange } from '#bridge/workspace.ts';
import { validateSharedDbConnection, type SharedDbProblem } from '#common/sharedDb.ts';
import { changeShared } from '../engine/sharedEngines.ts';
import { changeWorkspace, secretsFor } from './changeWorkspace.ts';
import { broadcast } from './selectWorkspace.ts';
import { getWorkspace } from './workspaceStore.ts';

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

  try {
    await changeShared(id, () => changeWorkspace(id, patch, typed));
  } finally {
    broadcast();
  }
  return {};
}
