import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Client } from 'pg';
import { getEngineDataDir, getPostgresCredentials } from './postgresCredentials.ts';

const PORT_LINE = 3;

/** Lets `work` talk to a database of the local engine's running server, as its superuser. */
export async function queryLocalDatabase<T>(database: string, work: (client: Client) => Promise<T>): Promise<T> {
  const port = Number(readFileSync(join(getEngineDataDir(), 'postmaster.pid'), 'utf8').split('\n')[PORT_LINE]);
  const pg = await import('pg');
  const client = new pg.default.Client({ host: '127.0.0.1', port, database, ...getPostgresCredentials() });
  // A connection that breaks while it closes is no news.
  client.on('error', () => {});
  try {
    await client.connect();
    return await work(client);
  } finally {
    await client.end().catch(() => {});
  }
}
