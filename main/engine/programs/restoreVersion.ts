import { chownSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { isThere, keepAside } from '../../files.ts';

const contentOf = (file: string) => {
  try {
    return readFileSync(file, 'utf8');
  } catch {
    return undefined;
  }
};

/** Without its small file PG_VERSION a cluster doesn't count as one. Each database within has a copy of it. */
export function restoreVersion(cluster: string): void {
  const file = join(cluster, 'PG_VERSION');
  const copy = contentOf(join(cluster, 'base', '1', 'PG_VERSION'));
  if (!copy || contentOf(file) === copy) return;
  if (isThere(file)) keepAside(file);
  writeFileSync(file, copy, { mode: 0o600 });
  const { uid, gid } = statSync(cluster);
  chownSync(file, uid, gid);
}
