import { chmodSync, readdirSync, statSync } from 'node:fs';
import { join } from 'node:path';

/** Of the user data what the program itself writes; the rest is the browser's. */
const OWN = ['agent', 'auth', 'instance', 'local-engine', 'logs', 'reports', 'transfers', 'updates', 'workspace'];
/** How deep it is worth looking. */
const DEPTHS = new Map([...OWN.map(name => [name, 4] as const), ['browser', 2]]);

/**
 * Lets a user read and write their own data again when something has closed it to them, such as a copy from a backup. What
 * belongs to others stays as it is, and whoever needs it says so.
 */
export function restoreAccess(userData: string): void {
  if (process.platform === 'win32') return;
  for (const name of open(userData)) openAll(join(userData, name), DEPTHS.get(name) ?? 0);
}

function openAll(path: string, depth: number): void {
  const names = open(path);
  if (depth > 0) for (const name of names) openAll(join(path, name), depth - 1);
}

/** Answers what lies in a folder. What a link leads to, such as a coding tool's sign-in, isn't the program's. */
function open(path: string): string[] {
  try {
    const status = statSync(path);
    const needed = status.isDirectory() ? 0o700 : 0o600;
    if ((status.mode & needed) !== needed) chmodSync(path, status.mode | needed);
    if (!status.isDirectory()) return [];
    const entries = readdirSync(path, { withFileTypes: true });
    return entries.filter(entry => !entry.isSymbolicLink()).map(({ name }) => name);
  } catch {
    // Missing, or somebody else's.
    return [];
  }
}
