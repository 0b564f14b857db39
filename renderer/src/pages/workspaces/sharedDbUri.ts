import type { SharedDbConnection } from '#bridge/workspace.ts';
import { type SharedDbProblem, validateSharedDbConnection } from '#common/sharedDb.ts';
import { SUPABASE_DATABASE_DOMAIN, SUPABASE_POOLER_DOMAIN } from '#page/config/settings.ts';

export interface SharedDbUriFault {
  error: 'invalid' | 'protocol' | SharedDbProblem;
}

/** Reads a pasted PostgreSQL connection string. */
export function parseSharedDbUri(text: string): SharedDbConnection | SharedDbUriFault {
  const connection = read(text.trim());
  if ('error' in connection) return connection;
  const error = validateSharedDbConnection(connection);
  return error ? { error } : connection;
}

function read(text: string): SharedDbConnection | SharedDbUriFault {
  const url = URL.parse(text);
  if (!url) return { error: 'invalid' };
  if (!['postgresql:', 'postgres:'].includes(url.protocol)) return { error: 'protocol' };
  try {
    return {
      host: url.hostname,
      port: Number(url.port || 5432),
      user: decodeURIComponent(url.username),
      password: decodeURIComponent(url.password),
      database: decodeURIComponent(url.pathname.replace(/^\//, '')) || 'postgres',
    };
  } catch {
    // A percent sign that escapes nothing.
    return { error: 'invalid' };
  }
}

/** What to know before working through an address of Supabase; none for any other. */
export function supabaseHint({
  host,
  port,
}: Pick<SharedDbConnection, 'host' | 'port'>): 'ok' | 'transaction' | 'direct' | null {
  if (host.endsWith(`.${SUPABASE_POOLER_DOMAIN}`)) return port === 6543 ? 'transaction' : 'ok';
  const project = host.endsWith(`.${SUPABASE_DATABASE_DOMAIN}`) && host.slice(0, -SUPABASE_DATABASE_DOMAIN.length - 1);
  return project && /^db\.[a-z0-9]+$/.test(project) ? 'direct' : null;
}
