// What a PostgreSQL cluster can be given back after an accident to its small files. Its data are never touched.
import { chownSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { isThere, keepAside } from '../../files.ts';

const SETTINGS = ['postgresql.conf', 'postgresql.auto.conf', 'pg_hba.conf', 'pg_ident.conf'];
/** The server writes them anew at each start. */
const TRACES = ['postgres.log', 'postmaster.opts'];

const contentOf = (file: string) => {
  try {
    return readFileSync(file, 'utf8');
  } catch {
    return undefined;
  }
};

/** Puts a copy in a file's place, and keeps what was there. */
function replace(cluster: string, name: string, copy: string): void {
  const file = join(cluster, name);
  if (contentOf(file) === copy) return;
  if (isThere(file)) keepAside(file);
  writeFileSync(file, copy, { mode: 0o600 });
  const { uid, gid } = statSync(cluster);
  chownSync(file, uid, gid);
}

/**
 * Restores the version file by which PostgreSQL knows a cluster, and moves aside folders where it has to write files.
 */
export function mendCluster(cluster: string): void {
  // Each database within has a copy of the cluster's own.
  const version = contentOf(join(cluster, 'base', '1', 'PG_VERSION'));
  if (version) replace(cluster, 'PG_VERSION', version);
  for (const file of TRACES.map(name => join(cluster, name))) {
    if (statSync(file, { throwIfNoEntry: false })?.isDirectory()) keepAside(file);
  }
}

/** Takes over the settings of a new cluster. */
export function renewSettings(cluster: string, from: string): void {
  for (const name of SETTINGS) replace(cluster, name, readFileSync(join(from, name), 'utf8'));
}
