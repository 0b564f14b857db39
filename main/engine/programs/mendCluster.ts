// What a PostgreSQL cluster can be given back after an accident to its small files. Its data are never touched.
import { chmodSync, chownSync, mkdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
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

/** Folders that are usually empty, and so get lost on the way to another computer. */
const EMPTY = [
  'pg_commit_ts',
  'pg_dynshmem',
  'pg_notify',
  'pg_replslot',
  'pg_serial',
  'pg_snapshots',
  'pg_stat',
  'pg_stat_tmp',
  'pg_tblspc',
  'pg_twophase',
  'pg_wal/archive_status',
  'pg_logical/snapshots',
  'pg_logical/mappings',
];

/** Gives a copy that came over a stick, an archive or a cloud drive what PostgreSQL insists on. */
function mendCopy(cluster: string): void {
  const { mode, uid, gid } = statSync(cluster);
  // It refuses a folder that others can look into.
  if (mode & 0o027) chmodSync(cluster, 0o700);
  for (const folder of EMPTY.map(name => join(cluster, name))) {
    if (isThere(folder) || !isThere(dirname(folder))) continue;
    mkdirSync(folder, { mode: 0o700 });
    chownSync(folder, uid, gid);
  }
}

/**
 * Restores the version file by which PostgreSQL knows a cluster and what else a copy may lack, and moves aside folders
 * where it has to write files.
 */
export function mendCluster(cluster: string): void {
  // Each database within has a copy of the cluster's own.
  const version = contentOf(join(cluster, 'base', '1', 'PG_VERSION'));
  if (version) {
    replace(cluster, 'PG_VERSION', version);
    mendCopy(cluster);
  }
  for (const file of TRACES.map(name => join(cluster, name))) {
    if (statSync(file, { throwIfNoEntry: false })?.isDirectory()) keepAside(file);
  }
}

/** Takes over the settings of a new cluster. */
export function renewSettings(cluster: string, from: string): void {
  for (const name of SETTINGS) replace(cluster, name, readFileSync(join(from, name), 'utf8'));
}
