import { randomBytes } from 'node:crypto';
import { mkdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { rename } from 'node:fs/promises';
import { dirname } from 'node:path';
import { eventually } from './eventually.ts';

/** Windows moves nothing that a virus scanner or the search index is reading, which they do with all that is new. */
const isInUse = (error: unknown) => ['EPERM', 'EACCES', 'EBUSY'].includes((error as NodeJS.ErrnoException).code ?? '');

/** Moves a file or folder, in place of a file that may be there. It waits a few seconds for whoever is reading it. */
export async function move(from: string, to: string): Promise<void> {
  let failure: unknown;
  const isMoved = () =>
    rename(from, to).then(
      () => true,
      (error: unknown) => {
        if (!isInUse(error)) throw error;
        failure = error;
        return false;
      },
    );
  if (!(await eventually(isMoved, { within: 5000 }))) throw failure;
}

/** The same for small files, whose readers are soon done. */
export function moveSync(from: string, to: string): void {
  const deadline = performance.now() + 500;
  for (;;) {
    try {
      renameSync(from, to);
      return;
    } catch (error) {
      if (!isInUse(error) || performance.now() > deadline) throw error;
    }
  }
}

/**
 * Writes a whole file beside the old one and puts it in its place, so that a crash leaves either of the two.
 * Missing folders are created. Unless said otherwise, the user alone may read all of it.
 */
export function writeFileSafely(file: string, content: string | Uint8Array, mode = 0o600): void {
  mkdirSync(dirname(file), { recursive: true, mode: 0o700 });
  const draft = `${file}.${randomBytes(4).toString('hex')}.tmp`;
  try {
    writeFileSync(draft, content, { mode, flush: true });
    moveSync(draft, file);
  } catch (error) {
    rmSync(draft, { force: true });
    throw error;
  }
}

/** The parsed content of a JSON file; undefined when it is missing, unreadable or malformed. */
export function readJson(file: string): unknown {
  try {
    return JSON.parse(readFileSync(file, 'utf8'));
  } catch {
    return undefined;
  }
}
