import { createHmac } from 'node:crypto';
import type { SharedDb } from '#bridge/workspace.ts';
import { settings } from '../settings.ts';

/** What an engine on a team's database is told on top of the usual. */
export function sharedEngineEnv({ database }: Pick<SharedDb, 'database'>, ownerEmail: string): Record<string, string> {
  const parameters = ['sslmode=prefer', 'TimeZone=Asia/Shanghai', 'search_path=qan', `dbname=${database}`];
  // The engine opens the database twice: for itself, and for the one that creates its tables.
  const databases = [0, 1].flatMap(index => [
    ...parameters.map((value, place) => [`RK_POSTGRES_0_DATABASE_${index}_PARAMS_${place}`, value]),
    [`RK_POSTGRES_0_DATABASE_${index}_AUTOCREATE`, 'false'],
  ]);
  return {
    ...(Object.fromEntries(databases) as Record<string, string>),
    // Every member of the team brings an engine of their own.
    RK_POSTGRES_0_DATABASE_0_MAXOPENCONN: '3',
    RK_POSTGRES_0_DATABASE_0_MAXIDLECONN: '1',
    RK_CONFIG_0_CONTENT_SHAREDDB_ENABLED: 'true',
    RK_CONFIG_0_CONTENT_SHAREDDB_OWNEREMAIL: ownerEmail,
  };
}

/** The same on every machine of the user, so that a new one can sign in without asking. */
export function deriveSharedPassword(identity: string): string {
  const digest = createHmac('sha256', settings.sharedPasswordSalt)
    .update(identity.trim().toLowerCase())
    .digest('base64url');
  return `Mb${digest.slice(0, 24)}1a`;
}
