// The connection pools through which requests reach an engine, one for each workspace.
import { isIP } from 'node:net';
import type { Duplex } from 'node:stream';
import { connect as connectTls } from 'node:tls';
import { isDeepStrictEqual } from 'node:util';
import type { Agent, buildConnector, Dispatcher } from 'undici';
import type { ProxySecrets, Workspace, WorkspaceProxy } from '#bridge/workspace.ts';
import { isProxyActive } from '#common/workspaceRules.ts';
import { trustSystemAuthorities } from '../../systemAuthorities.ts';
import { getSecrets } from '../../workspace/workspaceSecrets.ts';
import { getWorkspace, updateWorkspace } from '../../workspace/workspaceStore.ts';
import { connectSsh, type SshSession } from './connectSsh.ts';
import { RouteRefusedError } from './routeErrors.ts';
import {
  bareHost,
  CONNECT_TIMEOUT_MS,
  httpConnectSocket,
  socksSocketFactory,
  untilRefused,
  type SocketFactory,
} from './sockets.ts';

const AGENT_TIMEOUTS = { headersTimeout: 60_000, bodyTimeout: 60_000 };

interface CachedDispatcher {
  signature: string;
  dispatcher: Promise<Dispatcher>;
  /** The way refused, and nothing more is tried on it. */
  isRefused?: true;
}

const dispatcherCache = new Map<string, CachedDispatcher>();
const sshPool = new Map<string, Promise<SshSession>>();

const configSignature = ({ proxy }: Workspace) => JSON.stringify(proxy ?? null);

/** Lets the HTTP client open its connections over a socket factory, with TLS on top for https. */
function connectorFrom(open: SocketFactory, insecureTLS = false): buildConnector.connector {
  return ({ hostname, port, protocol, servername }, callback) => {
    const isSecure = protocol === 'https:';
    let stream: Duplex | undefined;
    let isSettled = false;
    const settle = (error: Error | null, connection?: Duplex) => {
      if (isSettled) return;
      isSettled = true;
      clearTimeout(timer);
      if (error) {
        stream?.destroy();
        callback(error, null);
      } else callback(null, connection as Parameters<buildConnector.Callback>[1] & object);
    };
    const timer = setTimeout(() => settle(new Error('tunnel connect timeout')), CONNECT_TIMEOUT_MS);
    const mayOpen = isSecure ? trustSystemAuthorities() : Promise.resolve();
    const opening = mayOpen.then(() => open(hostname, Number(port) || (isSecure ? 443 : 80)));
    opening.then(arrived => {
      if (isSettled) {
        arrived.destroy();
        return;
      }
      stream = arrived;
      if (!isSecure) {
        settle(null, arrived);
        return;
      }
      const secure = connectTls({
        socket: arrived,
        // An address isn't announced to the server, but its certificate must name it all the same.
        host: bareHost(hostname),
        servername: isIP(bareHost(hostname)) ? undefined : servername || hostname,
        rejectUnauthorized: !insecureTLS,
        ALPNProtocols: ['http/1.1'],
      });
      secure.once('secureConnect', () => settle(null, secure));
      secure.on('error', settle);
    }, settle);
  };
}

/** Follows redirects and unpacks compressed answers, as a browser would. */
async function newAgent(connect: Agent.Options['connect']): Promise<Dispatcher> {
  const { Agent, interceptors } = await import('undici');
  const agent = new Agent({ ...AGENT_TIMEOUTS, allowH2: false, connect });
  return agent.compose(
    interceptors.decompress({ skipErrorResponses: false }),
    interceptors.redirect({ maxRedirections: 10 }),
  );
}

async function directConnector(rejectUnauthorized: boolean): Promise<buildConnector.connector> {
  const { buildConnector } = await import('undici');
  const connect = buildConnector({ timeout: CONNECT_TIMEOUT_MS, rejectUnauthorized, allowH2: false });
  return (options, callback) => {
    if (options.protocol === 'https:') void trustSystemAuthorities().then(() => connect(options, callback));
    else connect(options, callback);
  };
}

async function dispatcherOver(
  proxy: WorkspaceProxy | undefined,
  secrets: ProxySecrets,
  openSsh: (proxy: WorkspaceProxy) => Promise<SshSession>,
  onRefused: () => void = () => {},
): Promise<Dispatcher> {
  // A route that is switched off still says whether certificates count.
  const insecureTLS = proxy?.insecureTLS;
  if (!proxy || !isProxyActive(proxy)) return newAgent(await directConnector(!insecureTLS));
  if (proxy.kind === 'ssh') return newAgent(connectorFrom((await openSsh(proxy)).open, insecureTLS));
  const open = proxy.kind === 'http' ? httpConnectSocket(proxy, secrets) : socksSocketFactory(proxy, secrets);
  return newAgent(connectorFrom(untilRefused(open, onRefused), insecureTLS));
}

function buildDispatcher(workspace: Workspace, onRefused: () => void): Promise<Dispatcher> {
  // A team's engine runs on this machine; the route leads to its database.
  const proxy = workspace.type === 'remote' ? workspace.proxy : undefined;
  return dispatcherOver(proxy, getSecrets(workspace.id), route => getSsh(workspace.id, route), onRefused);
}

/** The workspace's dispatcher, built anew when its route has changed. */
export function getDispatcher(asked: Workspace): Promise<Dispatcher> {
  // The caller may have taken the workspace before its host key was pinned, so the stored one counts.
  const workspace = getWorkspace(asked.id) ?? asked;
  const signature = configSignature(workspace);
  const cached = dispatcherCache.get(workspace.id);
  if (cached?.signature === signature) return cached.dispatcher;
  if (cached) disposeWorkspaceTransport(workspace.id);
  const entry: CachedDispatcher = {
    signature,
    dispatcher: buildDispatcher(workspace, () => (entry.isRefused = true)),
  };
  dispatcherCache.set(workspace.id, entry);
  entry.dispatcher.catch((error: unknown) => {
    if (error instanceof RouteRefusedError) entry.isRefused = true;
    else if (dispatcherCache.get(workspace.id) === entry) dispatcherCache.delete(workspace.id);
  });
  return entry.dispatcher;
}

/** The user asks again: a way that refused is tried once more. */
export function retryRefusedRoute(workspaceId: string): void {
  if (dispatcherCache.get(workspaceId)?.isRefused) disposeWorkspaceTransport(workspaceId);
}

/** The one SSH session that carries all connections of a workspace's dispatcher. */
function getSsh(workspaceId: string, proxy: WorkspaceProxy): Promise<SshSession> {
  const pooled = sshPool.get(workspaceId);
  if (pooled) return pooled;
  const login = connectSsh(proxy, getSecrets(workspaceId));
  sshPool.set(workspaceId, login);
  const isCurrent = () => sshPool.get(workspaceId) === login;
  login.then(
    session => {
      if (isCurrent()) pinHostKey(workspaceId, proxy, session.fingerprint);
      // Without its session the dispatcher is dead; the next request logs in anew.
      session.onLost(() => isCurrent() && disposeWorkspaceTransport(workspaceId));
    },
    (error: unknown) => !(error instanceof RouteRefusedError) && isCurrent() && sshPool.delete(workspaceId),
  );
  return login;
}

/**
 * Remembers the host key that a stored route met at its first login, so that every later one must meet the same.
 * The connections made so far stay.
 */
export function pinHostKey(workspaceId: string, route: WorkspaceProxy, fingerprint: string | undefined): void {
  const stored = getWorkspace(workspaceId);
  if (!fingerprint || !stored?.proxy || stored.proxy.hostFingerprint || !isDeepStrictEqual(stored.proxy, route)) return;
  try {
    updateWorkspace(workspaceId, { proxy: { ...route, hostFingerprint: fingerprint } });
  } catch (error) {
    console.error('[remote] The host key could not be remembered:', error);
    return;
  }
  const cached = dispatcherCache.get(workspaceId);
  if (cached?.signature === configSignature(stored)) cached.signature = configSignature(getWorkspace(workspaceId)!);
}

export function disposeWorkspaceTransport(workspaceId: string): void {
  const cached = dispatcherCache.get(workspaceId);
  const session = sshPool.get(workspaceId);
  dispatcherCache.delete(workspaceId);
  sshPool.delete(workspaceId);
  // What fails to close is gone already.
  cached?.dispatcher.then(dispatcher => dispatcher.close()).catch(() => {});
  session?.then(opened => opened.close()).catch(() => {});
}

/** A dispatcher for settings that aren't saved yet. */
export interface DraftTransport {
  dispatcher: Dispatcher;
  fingerprint?: string;
  close(): void;
}

export async function createDraftTransport(
  proxy: WorkspaceProxy | undefined,
  secrets: ProxySecrets,
): Promise<DraftTransport> {
  let session: SshSession | undefined;
  const dispatcher = await dispatcherOver(proxy, secrets, async route => (session = await connectSsh(route, secrets)));
  return {
    dispatcher,
    fingerprint: session?.fingerprint,
    close() {
      dispatcher.close().catch(() => {});
      session?.close();
    },
  };
}
