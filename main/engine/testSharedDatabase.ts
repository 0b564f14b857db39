import type { TestResult } from '#bridge/results.ts';
import type { ProxySecrets, SharedDb, WorkspaceProxy } from '#bridge/workspace.ts';
import { validateSharedDbConnection } from '#common/sharedDb.ts';
import { startDbTunnel, type DbTunnel } from './transport/startDbTunnel.ts';

const LIMIT_MS = 8000;

/** PostgreSQL's own codes for what the user can mend. */
const PROBLEMS: Record<string, string> = {
  '28P01': 'authentication',
  '28000': 'authentication',
  '3D000': 'database',
  '42501': 'permission',
};

/** The page only learns what kind of failure it was. */
const noteFailure = (error: unknown) => console.warn('[shared-engine] The database could not be reached:', error);

/** Signs in to a team's database over the given route. */
export async function testSharedDatabase(
  connection: SharedDb,
  password: string,
  proxy: WorkspaceProxy | undefined,
  secrets: ProxySecrets,
): Promise<TestResult> {
  if (validateSharedDbConnection({ ...connection, password })) return { ok: false, error: 'invalid' };
  let tunnel: DbTunnel;
  try {
    tunnel = await startDbTunnel(connection, proxy, secrets);
  } catch (error) {
    noteFailure(error);
    return { ok: false, error: 'route' };
  }
  try {
    await query(tunnel.port, connection, password);
    return { ok: true, fingerprint: tunnel.fingerprint };
  } catch (error) {
    noteFailure(error);
    return { ok: false, error: PROBLEMS[(error as { code?: string }).code ?? ''] ?? 'connection' };
  } finally {
    await tunnel.close();
  }
}

/** As the engine connects: with TLS where the server offers it, without a look at its certificate. */
async function query(port: number, { user, database }: SharedDb, password: string): Promise<void> {
  const { Client } = await import('pg');
  const attempt = async (ssl: false | { rejectUnauthorized: false }) => {
    const client = new Client({
      host: '127.0.0.1',
      port,
      user,
      password,
      database: database || undefined,
      ssl,
      connectionTimeoutMillis: LIMIT_MS,
      query_timeout: LIMIT_MS,
      application_name: 'tesvo-connection-test',
    });
    // A connection that breaks while it closes is no news.
    client.on('error', () => {});
    try {
      await client.connect();
      await client.query('SELECT 1');
    } finally {
      await client.end().catch(() => {});
    }
  };
  try {
    await attempt({ rejectUnauthorized: false });
  } catch (error) {
    if (!(error as Error).message.includes('does not support SSL')) throw error;
    await attempt(false);
  }
}
