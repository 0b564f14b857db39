import { mkdirSync, watch, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';

/**
 * True when no other process has the folder. The lock lies on a database file, since the system takes that back however
 * the process ends. A later process leaves a mark beside it, on which the first one hears `onSecond`.
 */
export function acquireSingleInstance(folder: string, onSecond: () => void): boolean {
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  const mark = join(folder, 'second');
  const database = lock(join(folder, 'lock.sqlite'));
  if (!database) {
    try {
      writeFileSync(mark, String(process.pid));
    } catch (error) {
      console.warn('[shell] The running program does not hear of this one:', error);
    }
    return false;
  }
  held.add(database);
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

/** Undefined when another process has it. */
function lock(file: string): DatabaseSync | undefined {
  const database = new DatabaseSync(file, { timeout: 0 });
  try {
    database.exec('BEGIN EXCLUSIVE');
    return database;
  } catch (error) {
    database.close();
    // Its upper bits say more than is asked.
    if (((error as { errcode?: number }).errcode ?? 0) % 256 === SQLITE_BUSY) return undefined;
    throw error;
  }
}

/** Keeps the locks from being collected as garbage. */
const held = new Set<DatabaseSync>();
