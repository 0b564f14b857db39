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

/** Whoever asks for a new password must give it to the database. */
export function makePostgresPassword(): string {
  const password = randomBytes(24).toString('base64url');
  keepSecret(PASSWORD, password);
  return password;
}

/** The database's superuser. */
export const getPostgresCredentials = (): { user: string; password: string } => ({
  user: PG_USER,
  password: readSecret(PASSWORD) || makePostgresPassword(),
});
