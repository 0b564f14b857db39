import { execFileSync, spawn } from 'node:child_process';
import { randomInt } from 'node:crypto';
import { once } from 'node:events';
import { appendFileSync, chmodSync, cpSync, mkdtempSync, rmSync } from 'node:fs';
import { createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import pg from 'pg';

export type TestPostgres = {
  port: number;
  user: string;
  password: string;
  /** What is to be kept of its folder is taken when it has ended. */
  stop: (keep?: (data: string) => void) => Promise<void>;
};

/** The launchers that the client uses, too: they find PostgreSQL on this machine and run it for root as another user. */
const programs = join(import.meta.dirname, `../../resources/engine/linux-${process.arch}/postgres/bin`);

/** A PostgreSQL server of its own in a temporary folder, on a free port; empty, or with a copy of a cluster. */
export async function startPostgres(cluster?: string): Promise<TestPostgres> {
  const folder = mkdtempSync(join(tmpdir(), 'demo-engine-postgres-'));
  const data = join(folder, 'data');
  const env = { PATH: process.env['PATH'], LC_ALL: 'C.UTF-8' };
  const initialise = [
    '-D',
    data,
    '--username=postgres',
    '--auth=trust',
    '--encoding=UTF8',
    '--wal-segsize=1',
    '--no-sync',
  ];
  if (cluster) copyCluster(cluster, data);
  else {
    execFileSync(join(programs, 'initdb'), initialise, { env, stdio: 'ignore' });
    // What a test has written needn't outlive the machine's fall.
    appendFileSync(join(data, 'postgresql.conf'), 'fsync = off\nwal_recycle = off\n');
  }
  // Only now: while the database is made, another program could take the port.
  const port = await freePort();
  const settings = { port, listen_addresses: '127.0.0.1', unix_socket_directories: '' };
  const server = spawn(
    join(programs, 'postgres'),
    ['-D', data, ...Object.entries(settings).flatMap(([name, value]) => ['-c', `${name}=${value}`])],
    { env, stdio: 'ignore' },
  );
  const ended = new Promise<void>(resolve => server.once('exit', () => resolve()));
  await untilReady(port);

  return {
    port,
    user: 'postgres',
    password: '',
    async stop(keep) {
      // SIGINT is PostgreSQL's fast shutdown: it doesn't wait for clients to leave.
      server.kill('SIGINT');
      await ended;
      keep?.(data);
      rmSync(folder, { recursive: true, force: true });
    },
  };
}

export function copyCluster(from: string, to: string): void {
  cpSync(from, to, { recursive: true });
  // PostgreSQL takes no folder that others can read.
  chmodSync(to, 0o700);
}

/**
 * Below those that the system gives to outgoing connections: one of these could take the port before the program that it is
 * for listens there.
 */
export async function freePort(): Promise<number> {
  const port = randomInt(10_000, 32_768);
  const server = createServer().listen(port, '127.0.0.1');
  const isFree = await once(server, 'listening').then(
    () => true,
    () => false,
  );
  server.close();
  return isFree ? port : freePort();
}

async function untilReady(port: number): Promise<void> {
  for (let attempt = 0; ; attempt++) {
    const client = new pg.Client({ host: '127.0.0.1', port, user: 'postgres', database: 'postgres' });
    client.on('error', () => {});
    try {
      await client.connect();
      return;
    } catch (error) {
      if (attempt > 400) throw error;
      await new Promise(resolve => setTimeout(resolve, 50));
    } finally {
      await client.end().catch(() => {});
    }
  }
}
