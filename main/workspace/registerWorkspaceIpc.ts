/*
 * Connects the workspace channels to the stores, engines and routes behind them, and keeps a
 * workspace's record, secrets, sign-in and transport in step. Changes to a stored address, route
 * or database go through changeWorkspace, which saves record and secrets together; the handlers
 * here then end sessions and broadcast. Tests of unsaved settings combine typed secrets with
 * stored ones through secretsFor and save nothing. A new workspace gets its record first, because
 * its secrets are filed under the id that the store gives it.
 */
import type { TestResult } from '#bridge/results.ts';
import {
  workspace as channels,
  type NewSharedWorkspace,
  type ProxySecrets,
  type Workspace,
  type WorkspaceProxy,
} from '#bridge/workspace.ts';
import { sessionOwner } from '#common/secretOwner.ts';
import { validateSharedDbConnection, type SharedDbProblem } from '#common/sharedDb.ts';
import { cancelWebLogin, webLogin } from '../auth/browserSignIn.ts';
import { clearTokenAndNotify } from '../auth/endSession.ts';
import { clearToken, getToken } from '../auth/tokenStore.ts';
import { tryAnew } from '../engine/apiProxy.ts';
import { changeShared, getSharedStatus, retryShared, stopShared, waitSharedReady } from '../engine/sharedEngines.ts';
import { testSharedDatabase } from '../engine/testSharedDatabase.ts';
import {
  createDraftTransport,
  disposeWorkspaceTransport,
  type DraftTransport,
} from '../engine/transport/dispatchers.ts';
import { testRawTcpConnection } from '../engine/transport/rawTcpTransport.ts';
import { explainFailure } from '../engine/transport/routeErrors.ts';
import { handle } from '../handle.ts';
import { forgetReports } from '../reports/reportFiles.ts';
import { removeSecret } from '../secretFiles.ts';
import { changeWorkspace, secretsFor, usedSecrets } from './changeWorkspace.ts';
import { dispatcherFor, fetchWorkspaceMeta, testConnection, testCorlaPage } from './remoteEngine.ts';
import { broadcast, selectWorkspace, stopSharedInBackground } from './selectWorkspace.ts';
import { updateSharedConnection } from './updateSharedConnection.ts';
import {
  clearSecrets,
  clearSharedSecrets,
  getSecrets,
  secretFlags,
  setSecrets,
  setSharedSecret,
} from './workspaceSecrets.ts';
import {
  addSharedWorkspace,
  addWorkspace,
  getActiveWorkspaceId,
  getLastUsedWorkspaceId,
  getWorkspace,
  listWorkspaces,
  removeWorkspace,
  setActiveWorkspaceId,
} from './workspaceStore.ts';

/**
 * Answered when a test names a workspace that is unknown or of another type, before any stored
 * secret is looked up for it.
 */
const INVALID: TestResult = { ok: false, error: 'invalid' };
const failed = (error: unknown): TestResult => ({ ok: false, error: explainFailure(error) });

/** A file that earlier versions wrote. */
const clearOldCredentials = (id: string) => removeSecret(`credentials-${id}`);

function endSession(id: string): void {
  if (id === getActiveWorkspaceId()) clearTokenAndNotify(id);
  else clearToken(id);
}

export function registerWorkspaceIpc(): void {
  try {
    for (const { id, type } of listWorkspaces()) if (type === 'remote') clearOldCredentials(id);
  } catch (error) {
    // A failure ends the loop but not the registration: the handlers below are still installed,
    // and files not reached are tried again when this next runs.
    console.warn('[workspace] Credentials of an earlier version stay:', error);
  }

  handle(channels, {
    list: () => listWorkspaces(),
    getActive: () => getActiveWorkspaceId(),
    getLastUsed: () => getLastUsedWorkspaceId(),
    setActive: id => selectWorkspace(id),
    add(input, secrets) {
      const added = addWorkspace(input);
      // Secrets that the route doesn't log in with are dropped. For kind "ssh" without sshAuth,
      // "key" is assumed, so keyContent and passphrase are kept and a typed password is not.
      return withItsSecrets(added, () => secrets && setSecrets(added.id, usedSecrets(input.proxy, secrets)));
    },
    update(id, patch, secrets) {
      // Reads the store anew at each call, so the second call sees the patched workspace. For an
      // unknown id both calls get the same empty places, and no session ends.
      const owner = () => sessionOwner(getWorkspace(id) ?? {});
      const before = owner();
      changeWorkspace(id, patch, { route: secrets });
      // The token and a sign-in under way belong to the former owner. If changeWorkspace throws,
      // this isn't reached and the session stays.
      if (owner() !== before) {
        cancelWebLogin(id);
        endSession(id);
      }
      broadcast();
    },
    remove: removeWithEverything,
    async webLogin(id) {
      tryAnew(id);
      const result = await webLogin(id);
      if (result.ok) broadcast();
      return result;
    },
    cancelWebLogin: id => cancelWebLogin(id),
    remoteLogout(id) {
      if (getWorkspace(id)) endSession(id);
      broadcast();
    },
    // Goes by the stored tokens alone; the engines aren't asked whether they still take them.
    sessions: () => listWorkspaces().flatMap(({ id }) => (getToken(id) ? [id] : [])),
    async testConnection(address, workspaceId) {
      if (workspaceId) tryAnew(workspaceId);
      // Without an id the dispatcher is a direct one. testConnection turns its own errors into
      // results, so `failed` is only for a route that can't be built.
      return dispatcherFor(workspaceId).then(dispatcher => testConnection(address, dispatcher), failed);
    },
    testDraftConnection,
    async testSharedConnection(connection, proxy, secrets, { workspaceId, password } = {}) {
      const workspace = workspaceId ? getWorkspace(workspaceId) : undefined;
      if (workspaceId && workspace?.type !== 'shared') return INVALID;
      const typed = { route: secrets, database: password };
      // The stored password stands in only while the database has the same owner and none was
      // typed. An empty typed password counts as typed and is tested as it is.
      const { route, database } = secretsFor(workspace, { proxy, sharedDb: connection }, typed);
      return testSharedDatabase(connection, database, proxy, route);
    },
    async fetchMeta(id) {
      tryAnew(id);
      const meta = await fetchWorkspaceMeta(id);
      // fetchWorkspaceMeta may just have cleared a refused token, so the list of sessions can be
      // out of date.
      if (meta.needsLogin) broadcast();
      return meta;
    },
    setProxySecrets(id, secrets) {
      // Otherwise secrets could be filed under an id without a record, and removal, which starts
      // from the record, would not clear them.
      if (!getWorkspace(id)) throw new Error('workspace not found');
      setSecrets(id, secrets);
      // The next request logs in with them.
      disposeWorkspaceTransport(id);
    },
    proxyFlags: id => secretFlags(getWorkspace(id)?.id ?? ''),
    async testProxy(id) {
      const workspace = getWorkspace(id);
      // A team's workspace is tested up to its database's host and port, the others by asking the
      // engine at their address.
      if (workspace?.type === 'shared' && workspace.sharedDb) {
        const { host, port } = workspace.sharedDb;
        return testRawTcpConnection(workspace.proxy, getSecrets(id), host, port);
      }
      const address = workspace?.baseUrl;
      if (!address) return { ok: false, error: 'Workspace has no address configured' };
      // Drops the transport in use, so that the test has to set up the route again with what is
      // stored now.
      disposeWorkspaceTransport(id);
      return dispatcherFor(id).then(dispatcher => testConnection(address, dispatcher), failed);
    },
    addShared,
    updateShared: (id, input) => updateSharedConnection(id, input),
    configureSharedProxy,
    sharedStatus: id => getSharedStatus(id),
    async sharedRetry(id, loginPassword) {
      if (id !== getActiveWorkspaceId() || getWorkspace(id)?.type !== 'shared') return;
      // Stored before the retry starts; an absent or empty password leaves the stored one alone.
      if (loginPassword) setSharedSecret('login', id, loginPassword);
      await retryShared(id);
    },
    sharedCancel(id) {
      if (getWorkspace(id)?.type !== 'shared') return;
      if (id === getActiveWorkspaceId()) {
        // Clears only the selection of this run. The last used id stays in the file, since the
        // store saves no empty one.
        setActiveWorkspaceId('');
        broadcast();
      }
      stopSharedInBackground(id);
    },
    sharedWaitReady(id) {
      const isActive = id === getActiveWorkspaceId() && getWorkspace(id)?.type === 'shared';
      // For a workspace that isn't selected the present status is answered at once, without
      // waiting.
      return isActive ? waitSharedReady(id) : getSharedStatus(id);
    },
  });
}

/** A workspace whose secrets can't be kept is taken back. */
function withItsSecrets(added: Workspace, store: () => void): Workspace {
  try {
    store();
  } catch (error) {
    // Both kinds of secrets are cleared because storing may have failed halfway: addShared writes
    // the database password before the route's secrets.
    removeWorkspace(added.id);
    clearSharedSecrets(added.id);
    clearSecrets(added.id);
    throw error;
  }
  broadcast();
  return added;
}

async function removeWithEverything(id: string): Promise<string | null> {
  // The record goes first. If the shortened list can't be saved, this throws while secrets and
  // token are still in place. For the local workspace or an unknown id it gives null, and nothing
  // is cleared.
  const removed = removeWorkspace(id);
  if (removed) {
    cancelWebLogin(removed);
    // Awaited, so the secrets go only after the attempt to stop the engine has ended. A failed
    // stop is logged and doesn't hold up the rest.
    await stopShared(removed).catch((error: unknown) => console.error('[shared-engine]', error));
    clearSharedSecrets(removed);
    clearToken(removed);
    clearOldCredentials(removed);
    clearSecrets(removed);
    disposeWorkspaceTransport(removed);
    await forgetReports(removed);
  }
  broadcast();
  return removed;
}

/** Whether an engine and its console's sign-in page can be reached with settings that aren't saved yet. */
async function testDraftConnection(
  address: string,
  proxy?: WorkspaceProxy,
  secrets?: ProxySecrets,
  workspaceId?: string,
): Promise<TestResult> {
  const workspace = workspaceId ? getWorkspace(workspaceId) : undefined;
  if (workspaceId && workspace?.type !== 'remote') return INVALID;
  let transport: DraftTransport | undefined;
  try {
    // Stored secrets fill in for untyped ones only if the draft route has the same owner as the
    // stored one; without a workspace only typed ones count.
    transport = await createDraftTransport(proxy, secretsFor(workspace, { proxy }, { route: secrets }).route);
    const result = await testConnection(address, transport.dispatcher);
    if (!result.ok) return result;
    const hasConsole = await testCorlaPage(address, transport.dispatcher);
    return hasConsole
      ? { ok: true, fingerprint: transport.fingerprint }
      : { ok: false, error: 'corla-login-unavailable' };
  } catch (error) {
    return failed(error);
  } finally {
    // Runs after the early return too; the transport is undefined if creating it failed.
    transport?.close();
  }
}

function addShared({
  name,
  conn,
  proxy,
  secrets,
}: NewSharedWorkspace):
  | { workspace: Workspace; error?: undefined }
  | { workspace?: undefined; error: SharedDbProblem } {
  const problem = validateSharedDbConnection(conn);
  if (problem) return { error: problem };
  // Splits the password off, so that it goes to the secret files and not into the workspace's
  // record.
  const { password, ...database } = conn;
  const added = addSharedWorkspace(name, database, proxy);
  withItsSecrets(added, () => {
    setSharedSecret('db', added.id, password);
    if (secrets) setSecrets(added.id, usedSecrets(proxy, secrets));
  });
  return { workspace: added };
}

async function configureSharedProxy(id: string, proxy: WorkspaceProxy, secrets?: ProxySecrets): Promise<void> {
  if (getWorkspace(id)?.type !== 'shared') throw new Error('Not a shared workspace');
  // The change is handed over as a callback, so changeShared decides when it runs. Without typed
  // secrets the stored ones remain only if the route's owner is the same.
  await changeShared(id, () => changeWorkspace(id, { proxy }, { route: secrets }));
  broadcast();
}
