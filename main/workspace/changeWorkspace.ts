import { isDeepStrictEqual } from 'node:util';
import type { ProxySecrets, SharedDb, Workspace, WorkspacePatch, WorkspaceProxy } from '#bridge/workspace.ts';
import { databaseOwner, routeOwner, sessionOwner } from '#common/secretOwner.ts';
import { disposeWorkspaceTransport } from '../engine/transport/dispatchers.ts';
import { forgetReports } from '../reports/reportFiles.ts';
import {
  getSecrets,
  getSharedSecret,
  replaceSecrets,
  setOrRemoveSharedSecret,
  type SharedSecret,
  withSecrets,
} from './workspaceSecrets.ts';
import { getWorkspace, updateWorkspace } from './workspaceStore.ts';

/** What the user has typed; what is absent is taken from the store. */
export interface TypedSecrets {
  route?: ProxySecrets | undefined;
  database?: string | undefined;
}

interface Places {
  baseUrl?: string | undefined;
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
  const isSameDatabase = workspace?.sharedDb && passwordOwner(workspace) === passwordOwner({ proxy, sharedDb });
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

const passwordOwner = ({ sharedDb, proxy }: Places) => sharedDb && databaseOwner(sharedDb, proxy);

/** The account with which the user signs in to a team's engine lives in its database. */
const accountOwner = ({ sharedDb, proxy }: Places) =>
  sharedDb && databaseOwner({ ...sharedDb, user: sharedDb.database }, proxy);

/** What becomes of one stored secret, and how to take that back. */
function replacement<Secret>(from: Secret, to: Secret, isForAnother: boolean, write: (secret: Secret) => void) {
  // What can't be read today is left alone, unless it would get to another.
  const isNeeded = isForAnother || !isDeepStrictEqual(from, to);
  return { isNeeded, make: () => write(to), takeBack: () => write(from) };
}

/** Changes a workspace together with its secrets, or nothing at all. Those that belong elsewhere from now on go. */
export function changeWorkspace(id: string, patch: WorkspacePatch, typed: TypedSecrets = {}): void {
  const before = getWorkspace(id);
  if (!before) return;
  const after: Places = { ...before, ...patch };
  const next = secretsFor(before, after, typed);
  const isOther = (ownerOf: (places: Places) => string | undefined) => ownerOf(before) !== ownerOf(after);
  const shared = (kind: SharedSecret, to: string, isForAnother: boolean) =>
    replacement(getSharedSecret(kind, id) ?? '', to, isForAnother, secret => setOrRemoveSharedSecret(kind, id, secret));

  const isOtherRoute = isOther(({ proxy }) => routeOwner(proxy));
  const route = replacement(getSecrets(id), next.route, isOtherRoute, secrets => replaceSecrets(id, secrets));
  const changes = [route, shared('db', next.database, isOther(passwordOwner))];
  if (isOther(accountOwner)) changes.push(shared('login', '', true));
  const needed = changes.filter(({ isNeeded }) => isNeeded);
  try {
    for (const change of needed) change.make();
    updateWorkspace(id, patch);
  } catch (error) {
    for (const change of needed) change.takeBack();
    throw error;
  }
  if (isOther(accountOwner) || isOther(sessionOwner)) void forgetReports(id);
  // The next request logs in with them.
  if (route.isNeeded) disposeWorkspaceTransport(id);
}
