// Byte streams to a host and port: direct, or through a proxy.
import { request } from 'node:http';
import { connect, type Socket } from 'node:net';
import type { Duplex } from 'node:stream';
import type { ProxySecrets, WorkspaceProxy } from '#bridge/workspace.ts';
import { ROUTE_PORTS } from '#common/workspaceRules.ts';
import { RouteRefusedError } from './routeErrors.ts';

/** Making one connection, every handshake included. */
export const CONNECT_TIMEOUT_MS = 12_000;

export type SocketFactory = (host: string, port: number) => Promise<Duplex>;

/** An IPv6 address without the brackets that it has in URLs: sockets and resolvers want it bare. */
export const bareHost = (host: string): string => host.replace(/^\[(.*)\]$/, '$1');

/** "host:port", with the brackets that an IPv6 address needs there. */
export const hostAndPort = (host: string, port: number): string => {
  const bare = bareHost(host);
  return bare.includes(':') ? `[${bare}]:${port}` : `${bare}:${port}`;
};

/** Limits how long a stream may take to arrive; one that arrives later is destroyed. */
function arriveInTime(arriving: Promise<Duplex>, message: string): Promise<Duplex> {
  return new Promise((resolve, reject) => {
    let isLate = false;
    const timer = setTimeout(() => {
      isLate = true;
      reject(new Error(message));
    }, CONNECT_TIMEOUT_MS);
    arriving
      .then(stream => (isLate ? void stream.destroy() : resolve(stream)), reject)
      .finally(() => clearTimeout(timer));
  });
}

export const boundedSocketFactory =
  (open: SocketFactory): SocketFactory =>
  (host, port) =>
    arriveInTime(open(host, port), 'database tunnel connect timeout');

/**
 * A socket factory that opens nothing more once the way has refused, and tells `onRefused` the first time. All others
 * wait for the first connection, so that a wrong password isn't sent several times at once.
 */
export function untilRefused(open: SocketFactory, onRefused: (error: RouteRefusedError) => void): SocketFactory {
  let refusal: RouteRefusedError | undefined;
  let first: Promise<unknown> | undefined;
  const note = (error: unknown) => {
    if (refusal || !(error instanceof RouteRefusedError)) return;
    refusal = error;
    onRefused(error);
  };
  return async (host, port) => {
    // Not without the condition: even `await undefined` pauses, so that several calls at once would each be the first.
    if (first) await first;
    if (refusal) throw refusal;
    const connection = open(host, port);
    const noted = connection.catch(note);
    first ??= noted;
    return connection;
  };
}

export function directSocket(host: string, port: number): Promise<Socket> {
  return new Promise((resolve, reject) => {
    const socket = connect({ host: bareHost(host), port });
    socket.setTimeout(CONNECT_TIMEOUT_MS, () => socket.destroy(new Error('database connect timeout')));
    socket.once('error', reject);
    socket.once('connect', () => {
      socket.setTimeout(0);
      socket.off('error', reject);
      resolve(socket);
    });
  });
}

/** Through an HTTP proxy's CONNECT. */
export function httpConnectSocket(proxy: WorkspaceProxy, secrets: ProxySecrets): SocketFactory {
  const { host = '', port, username } = proxy;
  const credentials = Buffer.from(`${username}:${secrets.password}`).toString('base64');
  const authorization = username && secrets.password ? { 'Proxy-Authorization': `Basic ${credentials}` } : {};

  return (targetHost, targetPort) =>
    new Promise((resolve, reject) => {
      const target = hostAndPort(targetHost, targetPort);
      const handshake = request({
        host: bareHost(host),
        port: port || ROUTE_PORTS.http,
        method: 'CONNECT',
        path: target,
        headers: { Host: target, ...authorization },
        agent: false,
      });
      const timer = setTimeout(() => handshake.destroy(new Error('proxy connect timeout')), CONNECT_TIMEOUT_MS);
      handshake.once('close', () => clearTimeout(timer));
      handshake.once('error', reject);
      handshake.once('connect', ({ statusCode }, socket, head) => {
        clearTimeout(timer);
        if (statusCode !== 200) {
          socket.destroy();
          reject(
            statusCode === 407
              ? new RouteRefusedError('The proxy refused the login (HTTP 407). Check its user name and password.')
              : new Error(`The proxy does not connect to ${target} (HTTP ${statusCode}).`),
          );
          return;
        }
        if (head.length > 0) socket.unshift(head);
        resolve(socket);
      });
      handshake.end();
    });
}

/** Through a SOCKS5 proxy, which also resolves the host's name. It has no time limit of its own. */
export function socksSocketFactory(proxy: WorkspaceProxy, secrets: ProxySecrets): SocketFactory {
  return async (host, port) => {
    const { SocksClient } = await import('socks');
    const connecting = SocksClient.createConnection({
      command: 'connect',
      proxy: {
        type: 5,
        host: bareHost(proxy.host || '127.0.0.1'),
        port: proxy.port || ROUTE_PORTS.socks5,
        ...(proxy.username ? { userId: proxy.username } : {}),
        ...(secrets.password ? { password: secrets.password } : {}),
      },
      destination: { host: bareHost(host), port },
    });
    const { socket } = await connecting.catch((error: Error) => {
      // The library tells its failures apart by their texts alone.
      if (!/authentication/i.test(error.message)) throw error;
      throw new RouteRefusedError('The SOCKS proxy refused the login. Check its user name and password.', {
        cause: error,
      });
    });
    return socket;
  };
}
