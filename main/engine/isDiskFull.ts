import { statfsSync } from 'node:fs';
import { userDataPath } from '../desktop.ts';

/** In bytes. PostgreSQL enlarges its journal by this much at a time. */
const LEAST_SPACE = 16 * 1024 * 1024;

/** Whether a database among the user's data has no room to work: it names that in many ways, or not at all. */
export function isDiskFull(): boolean {
  try {
    const { bavail, bsize } = statfsSync(userDataPath());
    return bavail * bsize < LEAST_SPACE;
  } catch {
    return false;
  }
}
