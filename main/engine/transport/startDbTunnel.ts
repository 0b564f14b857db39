import { createServer, type Socket } from 'node:net';
import type { Duplex } from 'node:stream';
import type { ProxySecrets, SharedDb, WorkspaceProxy } from '#bridge/workspace.ts';
import { createRawTcpTransport } from './rawTcpTransport.ts';
import type { RouteRefusedError } from './routeErrors.ts';

const UPSTREAM_WITHIN_MS = 60_000;

/** A port on this machine behind which a distant database answers. */
export interface DbTunnel {
  /** "127.0.0.1:port" */
  address: string;
  port: number;
  fingerprint?: string;
  close(): Promise<void>;
}

export async function startDbTunnel(
  database: Pick<SharedDb, 'host' | 'port'>,
  proxy: WorkspaceProxy | undefined,
  secrets: ProxySecrets,
  onRefused?: (error: RouteRefusedError) => void,
): Promise<DbTunnel> {
  const transport = createRawTcpTransport(proxy, secrets, onRefused);
  const open = new Set<Duplex>();
  let isClosed = false;
  let isInterrupted = false;

  const track = (stream: Duplex) => {
    open.add(stream);
    stream.once('close', () => open.delete(stream));
    // Errors end in a close, which the other side hears.
    stream.on('error', () => {});
  };
  const forward = async (local: Socket) => {
    track(local);
    local.pause();
    local.setTimeout(UPSTREAM_WITHIN_MS, () => local.destroy(new Error('database tunnel idle timeout')));
    let upstream: Duplex;
    try {
      upstream = await transport.connect(database.host, database.port);
    } catch (error) {
      if (!isInterrupted && !isClosed) console.warn('[shared-engine] The database is out of reach:', error);
      isInterrupted = true;
      local.destroy();
      return;
    }
    isInterrupted = false;
    track(upstream);
    if (isClosed || local.destroyed) {
      upstream.destroy();
      return;
    }
    local.setTimeout(0);
    local.once('close', () => upstream.destroy());
    upstream.once('close', () => local.destroy());
    local.pipe(upstream).pipe(local);
  };

  const server = createServer(local => void forward(local));
  try {
    const probe = await transport.connect(database.host, database.port);
    probe.on('error', () => {});
    probe.destroy();
    await new Promise<void>((resolve, reject) => {
      server.once('error', reject);
      server.listen(0, '127.0.0.1', resolve);
    });
    const address = server.address();
    if (!address || typeof address === 'string') throw new Error('Could not start database tunnel');
    const { port } = address;
    let closing: Promise<void> | undefined;
    return {
      address: `127.0.0.1:${port}`,
      port,
      fingerprint: transport.fingerprint,
      close() {
        isClosed = true;
        closing ??= new Promise(resolve => server.close(() => resolve()));
        for (const stream of open) stream.destroy();
        transport.close();
        return closing;
      },
    };
  } catch (error) {
    server.close();
    transport.close();
    throw error;
  }
}
