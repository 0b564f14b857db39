import { statfsSync } from 'node:fs';
import { userDataPath } from './desktop.ts';

export const DISK_FULL = 'The disk is full. Free some space and try again.';
/** How the system and the databases say that the disk is full. */
const SAYS_FULL = /\b(?:ENOSPC|EDQUOT)\b|No space left on device|not enough space on the disk|disk is full/i;
/** In bytes. PostgreSQL enlarges its journal by this much at a time. */
const LEAST_SPACE = 16 * 1024 * 1024;

/** Why something failed, in words for the user. */
export function failureText(error: unknown): string {
  const text = error instanceof Error ? error.message : String(error);
  return SAYS_FULL.test(text) ? DISK_FULL : text;
}

/** Whether a database among the user's data has no room to work: it names that in many ways, or not at all. */
export function isDiskFull(): boolean {
  try {
    const { bavail, bsize } = statfsSync(userDataPath());
    return bavail * bsize < LEAST_SPACE;
  } catch {
    return false;
  }
}
