import type { SharedWorkspaceChange } from '#bridge/workspace.ts';
import { validateSharedDbConnection, type SharedDbProblem } from '#common/sharedDb.ts';
import { ensureShared, stopShared } from '../engine/sharedEngines.ts';
import { broadcast } from './selectWorkspace.ts';
import { getSecrets, getSharedSecret, removeSharedSecret, setSecrets, setSharedSecret } from './workspaceSecrets.ts';
import { getActiveWorkspaceId, getWorkspace, updateWorkspace } from './workspaceStore.ts';

/** Changes where and how a team's database is reached. Its engine stops for that; a failed change is taken back. */
export async function updateSharedConnection(
  id: string,
  input: SharedWorkspaceChange,
): Promise<{ error?: SharedDbProblem }> {
  const workspace = getWorkspace(id);
  if (workspace?.type !== 'shared' || !workspace.sharedDb) throw new Error('Not a shared workspace');
  const { host, port, database } = workspace.sharedDb;
  const isSameDatabase = input.conn.host === host && input.conn.port === port && input.conn.database === database;
  const password = getSharedSecret('db', id) ?? '';
  const login = getSharedSecret('login', id);
  const secrets = getSecrets(id);
  const problem = validateSharedDbConnection({ ...input.conn, password: input.password ?? password });
  if (problem) return { error: problem };

  await stopShared(id);
  try {
    if (input.password !== undefined) setSharedSecret('db', id, input.password);
    if (input.secrets) setSecrets(id, input.secrets);
    // It belongs to the account in the old database; the one in the new may well have the usual password.
    if (!isSameDatabase) removeSharedSecret('login', id);
    updateWorkspace(id, {
      sharedDb: input.conn,
      ...(input.name === undefined ? {} : { name: input.name }),
      ...(input.proxy === undefined ? {} : { proxy: input.proxy }),
    });
  } catch (error) {
    if (input.password !== undefined) setSharedSecret('db', id, password);
    if (login !== null) setSharedSecret('login', id, login);
    setSecrets(id, { password: '', passphrase: '', keyContent: '', ...secrets });
    throw error;
  } finally {
    if (getActiveWorkspaceId() === id) ensureShared(id);
    broadcast();
  }
  return {};
}
