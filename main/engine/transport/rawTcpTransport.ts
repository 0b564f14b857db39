import type { Duplex } from 'node:stream';
import type { TestResult } from '#bridge/results.ts';
import type { ProxySecrets, WorkspaceProxy } from '#bridge/workspace.ts';
import { isProxyActive } from '#common/workspaceRules.ts';
import { connectSsh } from './connectSsh.ts';
import { ReconnectingTcp } from './reconnectingTcp.ts';
import { explainFailure, type RouteRefusedError } from './routeErrors.ts';
import {
  boundedSocketFactory,
  directSocket,
  httpConnectSocket,
  socksSocketFactory,
  untilRefused,
  type SocketFactory,
} from './sockets.ts';

/** Connections to a database over a workspace's route. */
export interface RawTcpTransport {
  connect(host: string, port: number): Promise<Duplex>;
  close(): void;
  /** Of an SSH route: the pinned host key, else the one that the first session saw. */
  readonly fingerprint?: string;
}

/** `onRefused`: the way refuses, and nothing more is tried on it. */
export function createRawTcpTransport(
  proxy: WorkspaceProxy | undefined,
  secrets: ProxySecrets,
  onRefused: (error: RouteRefusedError) => void = () => {},
): RawTcpTransport {
  const withoutSession = (connect: SocketFactory): RawTcpTransport => ({ connect, close: () => {} });
  if (!proxy || !isProxyActive(proxy)) return withoutSession(directSocket);
  if (proxy.kind !== 'ssh') {
    const open = proxy.kind === 'http' ? httpConnectSocket(proxy, secrets) : socksSocketFactory(proxy, secrets);
    return withoutSession(untilRefused(boundedSocketFactory(open), onRefused));
  }

  // Whoever logs in again must meet the same host key.
  let fingerprint = proxy.hostFingerprint;
  const tcp = new ReconnectingTcp(async () => {
    const session = await connectSsh({ ...proxy, hostFingerprint: fingerprint }, secrets);
    fingerprint ??= session.fingerprint;
    return { ...session, open: boundedSocketFactory(session.open) };
  }, onRefused);
  return {
    connect: (host, port) => tcp.connect(host, port),
    close: () => tcp.close(),
    get fingerprint() {
      return fingerprint;
    },
  };
}

/** Opens one connection over the route and closes it. */
export async function testRawTcpConnection(
  proxy: WorkspaceProxy | undefined,
  secrets: ProxySecrets,
  host: string,
  port: number,
): Promise<TestResult> {
  const transport = createRawTcpTransport(proxy, secrets);
  try {
    const connection = await transport.connect(host, port);
    connection.destroy();
    return { ok: true, fingerprint: transport.fingerprint };
  } catch (error) {
    return { ok: false, error: explainFailure(error) };
  } finally {
    transport.close();
  }
}
