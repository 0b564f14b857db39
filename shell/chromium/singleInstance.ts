import { mkdirSync, watch, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';

/**
 * True when no other process has the folder. The lock lies on a database file, since the system takes that back however
 * the process ends. A later process leaves a mark beside it, on which the first one hears `onSecond`.
 */
export function acquireSingleInstance(folder: string, onSecond: () => void): boolean {
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  const database = new DatabaseSync(join(folder, 'lock.sqlite'), { timeout: 0 });
  try {
    database.exec('BEGIN EXCLUSIVE');
  } catch (error) {
    database.close();
    if ((error as { errcode?: number }).errcode !== SQLITE_BUSY) throw error;
    writeFileSync(join(folder, 'second'), String(process.pid));
    return false;
  }
  held.add(database);
  const mark = join(folder, 'second');
  writeFileSync(mark, '');
  // The mark is written in two steps, emptied and filled, which count as one.
  let told: NodeJS.Timeout | undefined;
  watch(mark, () => {
    clearTimeout(told);
    told = setTimeout(onSecond, 20);
  }).unref();
  return true;
}

const SQLITE_BUSY = 5;
/** Keeps the locks from being collected as garbage. */
const held = new Set<DatabaseSync>();
