import { randomBytes } from 'node:crypto';
import { join } from 'node:path';
import { isThere } from '../../files.ts';
import { keepSecret, readSecret } from '../../secretFiles.ts';
import { engineFolder } from '../engineFolder.ts';

export const PG_USER = 'postgres';
const PASSWORD = 'local-database-secret';

/** The folder of the local engine's PostgreSQL cluster. */
export const getEngineDataDir = (): string => engineFolder('pg-data');

export const clusterExists = (): boolean => isThere(join(getEngineDataDir(), 'PG_VERSION'));

export const isPostgresPasswordLost = (): boolean => !readSecret(PASSWORD);

export const makePostgresPassword = (): string => randomBytes(24).toString('base64url');

/** A password that the database doesn't know yet would lock the user out after a crash: it is told first. */
export function keepPostgresPassword(password: string): string {
  keepSecret(PASSWORD, password);
  return password;
}

/** The database's superuser. */
export const getPostgresCredentials = (): { user: string; password: string } => ({
  user: PG_USER,
  password: readSecret(PASSWORD) || keepPostgresPassword(makePostgresPassword()),
});
