// Real proxies for tests. They connect from 127.0.0.2, so that a server can tell a proxied connection, and they know
// the host "engine.test", which nobody else does.
import { createServer as createHttpServer } from 'node:http';
import { connect, createServer, type AddressInfo, type Server, type Socket } from 'node:net';
import ssh2 from 'ssh2';
import { listen } from './listen.ts';

export const PROXY_ADDRESS = '127.0.0.2';
const resolve = (host: string) => (host === 'engine.test' ? '127.0.0.1' : host);

/**
 * Binds the sender's address for IPv4 and names alone; an IPv6 target can't be reached from an
 * IPv4 address.
 */
const reach = (host: string, port: number) =>
  connect({ host: resolve(host), port, localAddress: host.includes(':') ? undefined : PROXY_ADDRESS });

export interface TestProxy {
  port: number;
  /** What it was asked to connect to, as it was asked. */
  targets: string[];
  /** Logins that it refused. */
  refusals: number;
  /** Ends every connection; the proxy goes on listening. */
  drop(): void;
  stop(): Promise<void>;
}

/**
 * Listens and keeps the set of open sockets, without which `drop` could not reach them. The
 * handlers of the proxies go on changing the returned object: they raise its `refusals` and fill
 * the `targets` array passed in.
 */
async function serve(server: Server, targets: string[]): Promise<TestProxy> {
  const sockets = new Set<Socket>();
  server.on('connection', socket => {
    sockets.add(socket);
    // Without a listener for errors, a connection reset by the other side would bring down the
    // test process.
    socket.on('close', () => sockets.delete(socket)).on('error', () => {});
  });
  const port = await listen(server);
  const drop = () => {
    for (const socket of sockets) socket.destroy();
  };
  return {
    port,
    targets,
    refusals: 0,
    drop,
    stop: () =>
      new Promise(stopped => {
        // Refuses new connections first, then ends the open ones; the callback waits for the last
        // of them.
        server.close(() => stopped());
        drop();
      }),
  };
}

const tie = (one: Socket, other: Socket) => {
  // `pipe` passes on data and a regular end, but not an error or a sudden close. The listeners
  // below carry those across, so neither socket outlives the other.
  one.pipe(other).pipe(one);
  one.on('error', () => other.destroy()).on('close', () => other.destroy());
  other.on('error', () => one.destroy()).on('close', () => one.destroy());
};

export interface Account {
  username: string;
  password: string;
}

export async function startConnectProxy(account?: Account): Promise<TestProxy> {
  const targets: string[] = [];
  // Answers ordinary requests with 405, as this proxy only builds tunnels.
  const server = createHttpServer((_request, response) => response.writeHead(405).end());
  server.on('connect', ({ url = '', headers }, client: Socket) => {
    // For the account a with password b, "a:b" becomes "YTpi". Without an account this stays
    // undefined and the login check is skipped.
    const credentials = account && Buffer.from(`${account.username}:${account.password}`).toString('base64');
    if (credentials && headers['proxy-authorization'] !== `Basic ${credentials}`) {
      // `running` is assigned below, once the server listens; this handler runs later, when a
      // client asks.
      running.refusals++;
      client.end('HTTP/1.1 407 Proxy Authentication Required\r\n\r\n');
      return;
    }
    targets.push(url);
    // Parsed as a URL to split host and port. "[::1]:443" gives "[::1]", whose brackets are cut
    // off next. Port 80 is the default for http and comes out empty, hence the 80 put in its
    // place.
    const { hostname, port } = new URL(`http://${url}`);
    const upstream = reach(hostname.replace(/^\[|\]$/g, ''), Number(port) || 80);
    // Success is told only once the target is connected. When it can't be reached, the client is
    // closed without an answer.
    upstream.once('connect', () => {
      client.write('HTTP/1.1 200 Connection established\r\n\r\n');
      tie(client, upstream);
    });
    upstream.on('error', () => client.destroy());
  });
  const running = await serve(server, targets);
  return running;
}

export async function startSocksProxy(account?: Account): Promise<TestProxy> {
  const targets: string[] = [];
  const server = createServer(client => {
    const reader = client[Symbol.asyncIterator]();
    let pending = Buffer.alloc(0);
    // Answers exactly `count` bytes, however TCP has cut them. After a chunk of five bytes,
    // `take(2)` leaves three in `pending` for the next call.
    const take = async (count: number) => {
      while (pending.length < count) {
        const { value, done } = (await reader.next()) as { value: Buffer; done?: boolean };
        if (done) throw new Error('gone');
        pending = Buffer.concat([pending, value]);
      }
      const taken = pending.subarray(0, count);
      pending = pending.subarray(count);
      return taken;
    };
    const talk = async () => {
      // The inner `take` runs first and reads version and count, the outer one that many methods:
      // from 5, 1, 0 it gets the single method 0.
      const methods = await take((await take(2))[1]!);
      // In SOCKS5, 2 stands for user name and password, 0 for no login.
      const method = account ? 2 : 0;
      if (!methods.includes(method)) return client.end(Buffer.from([5, 0xff]));
      client.write(Buffer.from([5, method]));
      if (account) {
        // A version byte precedes the length of the name, but not that of the password, so two
        // bytes are read here and one below.
        const username = (await take((await take(2))[1]!)).toString();
        const password = (await take((await take(1))[0]!)).toString();
        const isRight = username === account.username && password === account.password;
        client.write(Buffer.from([1, isRight ? 0 : 1]));
        if (!isRight) {
          running.refusals++;
          return client.end();
        }
      }
      const type = (await take(4))[3];
      const host =
        type === 1 ? (await take(4)).join('.') : type === 3 ? (await take((await take(1))[0]!)).toString() : '::1';
      // The 16 bytes of an IPv6 address are read only to get to the port behind them; the target
      // is taken as ::1 whatever they say.
      if (type === 4) await take(16);
      const port = (await take(2)).readUInt16BE();
      targets.push(`${host}:${port}`);
      const upstream = reach(host, port);
      // The second byte tells the outcome: 5 for a refused connection, which stands for every
      // failure here, and 0 below for success.
      upstream.once('error', () => client.end(Buffer.from([5, 5, 0, 1, 0, 0, 0, 0, 0, 0])));
      upstream.once('connect', () => {
        client.write(Buffer.from([5, 0, 0, 1, 0, 0, 0, 0, 0, 0]));
        upstream.on('data', data => client.write(data)).on('close', () => client.destroy());
        client.on('close', () => upstream.destroy());
        // The client's data keeps coming through the iterator that served the handshake, so it is
        // written on by hand instead of piped.
        void (async () => {
          for (;;) {
            const { value, done } = (await reader.next()) as { value: Buffer; done?: boolean };
            if (done) break;
            upstream.write(value);
          }
        })().catch(() => upstream.destroy());
      });
      return undefined;
    };
    // A client that leaves in the middle of the handshake makes `take` throw and ends up here.
    talk().catch(() => client.destroy());
  });
  const running = await serve(server, targets);
  return running;
}

export interface TestSshServer extends TestProxy {
  /** Logins so far. */
  logins: number;
  /** Later logins get no channel: administratively prohibited. */
  refusesChannels: boolean;
}

/** `asksFor`: the one way in which it takes the password. */
export async function startSshServer(
  account: Account,
  port = 0,
  hostKey = newHostKey(),
  asksFor: 'password' | 'keyboard-interactive' = 'password',
): Promise<TestSshServer> {
  const targets: string[] = [];
  const clients = new Set<ssh2.Connection>();
  const server = new ssh2.Server({ hostKeys: [hostKey] }, client => {
    clients.add(client);
    client.on('error', () => {});
    client.on('close', () => clients.delete(client));
    client.on('authentication', login => {
      const decide = (password: string | undefined) => {
        if (password === account.password && login.username === account.username) return login.accept();
        proxy.refusals++;
        return login.reject([asksFor]);
      };
      // A client may first try another method. It is told which one to use, and this doesn't count
      // as a refusal.
      if (login.method !== asksFor) login.reject([asksFor]);
      else if (login.method === 'password') decide(login.password);
      else if (login.method === 'keyboard-interactive')
        login.prompt([{ prompt: 'Password: ', echo: false }], ([answer]) => decide(answer));
    });
    // The types don't know it.
    (client as unknown as Socket).setNoDelay(true);
    client.on('ready', () => proxy.logins++);
    // Without a listener the server refuses for good.
    if (proxy.refusesChannels) return;
    client.on('tcpip', (accept, reject, { destIP, destPort }) => {
      targets.push(`${destIP}:${destPort}`);
      const upstream = reach(destIP, destPort);
      upstream.once('error', reject);
      upstream.once('connect', () => {
        // Until the target is connected, an error rejects the channel. Once it is accepted there
        // is nothing left to reject, and `tie` deals with errors.
        upstream.off('error', reject);
        tie(accept() as unknown as Socket, upstream);
      });
    });
  });
  await new Promise<void>(listening => server.listen(port, '127.0.0.1', listening));
  const drop = () => {
    // Ends the whole SSH connection, and with it the channels it carries.
    for (const client of clients) client.end();
  };
  const proxy: TestSshServer = {
    port: (server.address() as AddressInfo).port,
    targets,
    refusals: 0,
    logins: 0,
    refusesChannels: false,
    drop,
    stop: () =>
      new Promise(stopped => {
        server.close(() => stopped());
        drop();
      }),
  };
  return proxy;
}

/** Of every 300 Ed25519 keys that the library makes it can't read one again. */
export const newHostKey = (): string => ssh2.utils.generateKeyPairSync('ecdsa', { bits: 256 }).private;
