import { z } from 'zod';
import type { SharedDbProblem } from '#common/sharedDb.ts';
import type { TestResult } from './results.ts';
import { push, request, returns } from './table.ts';

/** Pasted along with an address or a name, blanks around it mean nothing. */
const trimmed = z.string().trim();

const workspaceProxy = z.object({
  kind: z.enum(['none', 'http', 'socks5', 'ssh']),
  /** Absent counts as true. */
  enabled: z.boolean().optional(),
  host: trimmed.optional(),
  /** 0 or absent: 8080 for "http", 1080 for "socks5", 22 for "ssh". */
  port: z.number().optional(),
  username: trimmed.optional(),
  /** Absent counts as "key". */
  sshAuth: z.enum(['key', 'password', 'agent']).optional(),
  /** A leading "~" is the user's home folder. */
  sshKeyPath: trimmed.optional(),
  /** Pinned SSH host key: SHA-256 in lower-case hexadecimal. */
  hostFingerprint: z.string().optional(),
  /** Don't verify the certificates of a remote engine. */
  insecureTLS: z.boolean().optional(),
});
/** The route to a remote engine or to a team's database. */
export type WorkspaceProxy = z.infer<typeof workspaceProxy>;

const proxySecrets = z.object({
  password: z.string().optional(),
  passphrase: z.string().optional(),
  keyContent: z.string().optional(),
});
/** Secrets of a route. In a change an absent member keeps the stored one, an empty one deletes it. */
export type ProxySecrets = z.infer<typeof proxySecrets>;

/** All that the page learns of a workspace's secrets. */
export interface ProxySecretFlags {
  hasPassword: boolean;
  hasPassphrase: boolean;
  hasKeyContent: boolean;
}

// The rules of a valid connection are checked by the handlers, which answer with the failing rule's code.
const sharedDb = z.object({ host: trimmed, port: z.number(), user: trimmed, database: trimmed });
/** A team's PostgreSQL database. */
export type SharedDb = z.infer<typeof sharedDb>;

const sharedDbConnection = sharedDb.extend({ password: z.string() });
export type SharedDbConnection = z.infer<typeof sharedDbConnection>;

/** An engine that the client can work against. */
export interface Workspace {
  /** "local", or a random UUID. */
  id: string;
  name: string;
  type: 'local' | 'remote' | 'shared';
  /** Remote: the engine's address. */
  baseUrl?: string;
  /** Remote: the address of the engine's web console, used by the browser sign-in. */
  consoleUrl?: string;
  /** Remote workspaces are read-only unless this is exactly false. */
  readOnly?: boolean;
  proxy?: WorkspaceProxy;
  /** Shared: the team's database. */
  sharedDb?: SharedDb;
  /** How the page's add dialog made it. */
  preset?: string;
}

// Members that the host doesn't know are stored as they come.
const newWorkspace = z.looseObject({
  name: z.string(),
  baseUrl: trimmed.optional(),
  consoleUrl: trimmed.optional(),
  readOnly: z.boolean().optional(),
  proxy: workspaceProxy.optional(),
});
export type NewWorkspace = z.infer<typeof newWorkspace>;

const workspacePatch = newWorkspace.partial().extend({ sharedDb: sharedDb.optional() });
export type WorkspacePatch = z.infer<typeof workspacePatch>;

const newSharedWorkspace = z.object({
  name: z.string(),
  conn: sharedDbConnection,
  proxy: workspaceProxy.optional(),
  secrets: proxySecrets.optional(),
});
export type NewSharedWorkspace = z.infer<typeof newSharedWorkspace>;

const sharedWorkspaceChange = z.object({
  conn: sharedDb,
  /** A new database password; absent keeps the stored one. */
  password: z.string().optional(),
  name: z.string().optional(),
  proxy: workspaceProxy.optional(),
  secrets: proxySecrets.optional(),
});
export type SharedWorkspaceChange = z.infer<typeof sharedWorkspaceChange>;

export interface SharedEngineStatus {
  id: string;
  phase: 'idle' | 'starting' | 'signing-in' | 'ready' | 'error';
  /** Number of the start attempt, 1 to 4. */
  attempt?: number;
  stage?: 'connecting' | 'initializing' | 'waiting-lock' | 'api-ready';
  /** "notShared", "missingIdentity", "missingDbPassword", "passwordChanged", or a text. */
  error?: string;
}

/** The engine's own record of its signed-in user. */
export interface EngineUser {
  id: string;
  email?: string;
  fullName?: string;
  avatar?: string;
  language?: string;
  [field: string]: unknown;
}

export interface WorkspaceMeta {
  user: EngineUser | null;
  /** There is no usable session. */
  needsLogin?: boolean;
  error?: string;
}

export type WebLoginResult = { ok: true } | { ok: false; canceled?: true; error?: string };

const id = z.string();

export const workspace = {
  list: request('workspace:list', [], returns<Workspace[]>()),
  /** The selected workspace's id; empty when none is. */
  getActive: request('workspace:get-active', [], returns<string>()),
  getLastUsed: request('workspace:get-last-used', [], returns<string>()),
  /** An empty id deselects. False: unknown, or overtaken by a later selection. */
  setActive: request('workspace:set-active', [id], returns<boolean>()),
  add: request('workspace:add', [newWorkspace, proxySecrets.optional()], returns<Workspace>()),
  /** Secrets of its route that were typed along; the stored ones stay where the route is the same. */
  update: request('workspace:update', [id, workspacePatch, proxySecrets.optional()], returns()),
  /** The removed id, or null when nothing was removed. */
  remove: request('workspace:remove', [id], returns<string | null>()),
  webLogin: request('workspace:web-login', [id], returns<WebLoginResult>()),
  cancelWebLogin: request('workspace:cancel-web-login', [id], returns()),
  remoteLogout: request('workspace:remote-logout', [id], returns()),
  /** Ids of the workspaces that hold an engine session. */
  sessions: request('workspace:sessions', [], returns<string[]>()),
  /** Arguments: address, workspace whose route to use. */
  testConnection: request('workspace:test-connection', [trimmed, id.optional()], returns<TestResult>()),
  testDraftConnection: request(
    'workspace:test-draft-connection',
    [trimmed, workspaceProxy.optional(), proxySecrets.optional(), id.optional()],
    returns<TestResult>(),
  ),
  testSharedConnection: request(
    'workspace:test-shared-connection',
    [
      sharedDb,
      workspaceProxy.optional(),
      proxySecrets.optional(),
      z.object({ workspaceId: id.optional(), password: z.string().optional() }).optional(),
    ],
    returns<TestResult>(),
  ),
  fetchMeta: request('workspace:fetch-meta', [id], returns<WorkspaceMeta>()),
  setProxySecrets: request('workspace:set-proxy-secrets', [id, proxySecrets], returns()),
  proxyFlags: request('workspace:proxy-flags', [id], returns<ProxySecretFlags>()),
  testProxy: request('workspace:test-proxy', [id], returns<TestResult>()),
  addShared: request(
    'workspace:add-shared',
    [newSharedWorkspace],
    returns<{ workspace: Workspace; error?: undefined } | { workspace?: undefined; error: SharedDbProblem }>(),
  ),
  updateShared: request('workspace:update-shared', [id, sharedWorkspaceChange], returns<{ error?: SharedDbProblem }>()),
  configureSharedProxy: request(
    'workspace:configure-shared-proxy',
    [id, workspaceProxy, proxySecrets.optional()],
    returns(),
  ),
  sharedStatus: request('workspace:shared-status', [id], returns<SharedEngineStatus>()),
  sharedWaitReady: request('workspace:shared-wait-ready', [id], returns<SharedEngineStatus>()),
  /** With a sign-in password that the user entered. */
  sharedRetry: request('workspace:shared-retry', [id, z.string().optional()], returns()),
  sharedCancel: request('workspace:shared-cancel', [id], returns()),
  onSharedStatus: push<SharedEngineStatus>('workspace:shared-status-changed'),
  onChanged: push('workspace:changed'),
};
