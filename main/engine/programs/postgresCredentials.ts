import { randomBytes } from 'node:crypto';
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { readSecret, requireLastingSecrets, writeSecret } from '../../secretFiles.ts';
import { engineFolder } from '../engineFolder.ts';

export const PG_USER = 'postgres';
const PASSWORD = 'local-database-secret';

/** The folder of the local engine's PostgreSQL cluster. */
export const getEngineDataDir = (): string => engineFolder('pg-data');

export const clusterExists = (): boolean => existsSync(join(getEngineDataDir(), 'PG_VERSION'));

/** The database's superuser. Its password is made before the cluster and stays as long as it. */
export function getPostgresCredentials(): { user: string; password: string } {
  let password = readSecret(PASSWORD);
  if (!password) {
    if (clusterExists()) throw new Error("The password of the local database can't be read from the secret storage.");
    requireLastingSecrets();
    password = randomBytes(24).toString('base64url');
    writeSecret(PASSWORD, password);
  }
  return { user: PG_USER, password };
}
