// A remote engine behind a route may answer little later than a bare client gets it over the same route.
import { rmSync } from 'node:fs';
import type { Socket } from 'node:net';
import { Agent } from 'undici';
import { workspace, type WorkspaceProxy } from '#bridge/workspace.ts';
import { proxyApiRequest } from '#main/engine/apiProxy.ts';
import { connectSsh } from '#main/engine/transport/connectSsh.ts';
import { httpConnectSocket, socksSocketFactory, type SocketFactory } from '#main/engine/transport/sockets.ts';
import { startFakeShell } from '#main/testing/fakeShell.ts';
import { startHttpServer } from '#main/testing/startHttpServer.ts';
import { startConnectProxy, startSocksProxy, startSshServer } from '#main/testing/startProxies.ts';
import { registerWorkspaceIpc } from '#main/workspace/registerWorkspaceIpc.ts';
import type { BenchRow } from '../bench.ts';
import { median } from './support/median.ts';

const account = { username: 'ann', password: 'secret' };
const secrets = { password: account.password };
/**
 * A third of these rounds is left out as warm-up, so 600 are counted.
 */
const ROUNDS = 900;

/** How much longer one takes than the other. They take turns, so that whatever else the machine does meets both. */
async function ratio(one: () => Promise<unknown>, other: () => Promise<unknown>): Promise<number> {
  const times: [number, number][] = [];
  for (let round = 0; round < ROUNDS; round++) {
    const started = performance.now();
    await one();
    const between = performance.now();
    await other();
    // The moment between the two ends one timing and starts the other, so no time is lost or
    // counted twice.
    times.push([between - started, performance.now() - between]);
  }
  // The first rounds warm up.
  const counted = times.slice(ROUNDS / 3);
  // Each side gets its own median before dividing, so a few slow requests on either side hardly
  // matter. Medians of 3 ms and 2.5 ms give 1.2.
  return median(counted.map(([first]) => first)) / median(counted.map(([, second]) => second));
}

/** Nothing but the HTTP client on connections over the route. */
function bareClient(open: SocketFactory, origin: string): () => Promise<unknown> {
  // The origin has to name its port, because URL leaves the port blank when it is the default of
  // the scheme.
  const { hostname, port } = new URL(origin);
  // One agent serves all calls and keeps its connections open, so the route is normally set up
  // during the warm-up and not for each request.
  const client = new Agent({
    connect: (_options, callback) => {
      open(hostname, Number(port)).then(
        stream => callback(null, stream as Socket),
        (error: Error) => callback(error, null),
      );
    },
  });
  // Reading the body to its end is part of the request, and the connection can only be used again
  // after it.
  return async () => (await client.request({ origin, path: '/v1/qan/user', method: 'GET' })).body.json();
}

export async function rows(): Promise<BenchRow[]> {
  const shell = startFakeShell();
  registerWorkspaceIpc();
  // The answer is the same for each request and costs next to nothing to make, so the times show
  // the way there and back.
  const engine = await startHttpServer(() => ({ body: { code: 0, data: { user: { id: '1' } } } }));
  const read = () => proxyApiRequest({ method: 'GET', path: '/v1/qan/user' });
  const servers = {
    http: await startConnectProxy(),
    socks5: await startSocksProxy(),
    ssh: await startSshServer(account),
  };
  const result: BenchRow[] = [];
  try {
    for (const kind of ['http', 'socks5', 'ssh'] as const) {
      const route: WorkspaceProxy = { kind, host: '127.0.0.1', port: servers[kind].port };
      // Only the SSH route carries a user name and a way to sign in. The password travels apart
      // from the route, in the secrets.
      if (kind === 'ssh') Object.assign(route, { username: account.username, sshAuth: 'password' });
      const added = await shell.ask(workspace.add, { name: kind, baseUrl: engine.url, proxy: route }, secrets);
      // read() names no workspace, so the one under test must be active before the rounds begin.
      await shell.ask(workspace.setActive, added.id);
      // The bare client gets an SSH session of its own, so the two sides don't share one
      // connection.
      const session = kind === 'ssh' ? await connectSsh(route, secrets) : undefined;
      const open = session?.open ?? (kind === 'http' ? httpConnectSocket(route, {}) : socksSocketFactory(route, {}));
      const measured = await ratio(read, bareClient(open, engine.url));
      result.push({ name: `a request over ${kind}, to a bare client's`, measured, bar: 1.5, unit: 'x' });
      // This closes only the session opened here for the bare client.
      session?.close();
    }
    // This relies on ssh being the last kind in the loop: its workspace is still the active one,
    // so the next read() has to go over the dropped session.
    servers.ssh.drop();
    // The pause lets the drop reach the client before the clock starts.
    await new Promise(resolve => setTimeout(resolve, 100));
    const started = performance.now();
    const { status } = await read();
    // A quick error would otherwise look like a quick recovery.
    if (status !== 200) throw new Error(`The engine answered ${status}`);
    const measured = performance.now() - started;
    result.push({ name: 'the first request after the SSH session was dropped', measured, bar: 1000, unit: 'ms' });
    return result;
  } finally {
    // The workspaces are removed one after the other while their servers still run, and the
    // servers are stopped after that.
    for (const { id } of await shell.ask(workspace.list)) await shell.ask(workspace.remove, id);
    await Promise.all([engine, ...Object.values(servers)].map(server => server.stop()));
    rmSync(shell.userData, { recursive: true, force: true });
  }
}
