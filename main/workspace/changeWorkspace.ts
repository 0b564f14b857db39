import { isDeepStrictEqual } from 'node:util';
import type { ProxySecrets, SharedDb, Workspace, WorkspacePatch, WorkspaceProxy } from '#bridge/workspace.ts';
import { databaseOwner, routeOwner } from '#common/secretOwner.ts';
import { disposeWorkspaceTransport } from '../engine/transport/dispatchers.ts';
import {
  getSecrets,
  getSharedSecret,
  replaceSecrets,
  setOrRemoveSharedSecret,
  withSecrets,
} from './workspaceSecrets.ts';
import { getWorkspace, updateWorkspace } from './workspaceStore.ts';

/** What the user has typed; what is absent is taken from the store. */
export interface TypedSecrets {
  route?: ProxySecrets | undefined;
  database?: string | undefined;
}

interface Places {
  proxy?: WorkspaceProxy | undefined;
  sharedDb?: SharedDb | undefined;
}

/** With what to log in at the given places: what was typed, and of what a workspace has stored only what belongs there. */
export function secretsFor(
  workspace: Workspace | undefined,
  { proxy, sharedDb }: Places,
  typed: TypedSecrets = {},
): { route: ProxySecrets; database: string } {
  const isSameRoute = workspace && routeOwner(workspace.proxy) === routeOwner(proxy);
  const isSameDatabase =
    workspace?.sharedDb &&
    sharedDb &&
    databaseOwner(workspace.sharedDb, workspace.proxy) === databaseOwner(sharedDb, proxy);
  return {
    route: usedSecrets(proxy, withSecrets(isSameRoute ? getSecrets(workspace.id) : {}, typed.route)),
    database: typed.database ?? ((isSameDatabase && getSharedSecret('db', workspace.id)) || ''),
  };
}

/** Only those with which the route logs in: nobody could see the others, or take them out. */
export function usedSecrets(route: WorkspaceProxy | undefined, secrets: ProxySecrets): ProxySecrets {
  const { password, keyContent, passphrase } = secrets;
  const { kind = 'none', sshAuth = 'key' } = route ?? {};
  if (kind === 'none' || (kind === 'ssh' && sshAuth === 'agent')) return {};
  return withSecrets({}, kind === 'ssh' && sshAuth === 'key' ? { keyContent, passphrase } : { password });
}

/** The account with which the user signs in to a team's engine lives in its database. */
const accountOwner = ({ sharedDb, proxy }: Places) =>
  sharedDb && databaseOwner({ ...sharedDb, user: sharedDb.database }, proxy);

/** Changes a workspace together with its secrets, or nothing at all. Those that belong elsewhere from now on go. */
export function changeWorkspace(id: string, patch: WorkspacePatch, typed: TypedSecrets = {}): void {
  const before = getWorkspace(id);
  if (!before) return;
  const after: Places = { ...before, ...patch };
  const stored = { route: getSecrets(id), db: getSharedSecret('db', id), login: getSharedSecret('login', id) };
  const next = secretsFor(before, after, typed);
  // What can't be read today is left alone, unless it would get to another.
  const isOtherRoute = routeOwner(before.proxy) !== routeOwner(after.proxy);
  const hasNewSecrets = isOtherRoute || !isDeepStrictEqual(next.route, stored.route);
  try {
    if (hasNewSecrets) replaceSecrets(id, next.route);
    if (next.database !== (stored.db ?? '')) setOrRemoveSharedSecret('db', id, next.database);
    if (accountOwner(before) !== accountOwner(after)) setOrRemoveSharedSecret('login', id, null);
    updateWorkspace(id, patch);
  } catch (error) {
    if (hasNewSecrets) replaceSecrets(id, stored.route);
    setOrRemoveSharedSecret('db', id, stored.db);
    setOrRemoveSharedSecret('login', id, stored.login);
    throw error;
  }
  // The next request logs in with them.
  if (hasNewSecrets) disposeWorkspaceTransport(id);
}
