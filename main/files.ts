import { randomBytes } from 'node:crypto';
import { lstatSync, mkdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { rename, rm } from 'node:fs/promises';
import { dirname, join } from 'node:path';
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
function moveSync(from: string, to: string): void {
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
 * Writes a file where the user wants it. `write` fills a draft beside it: the old file stays whole until the new one is
 * complete, and a full disk leaves no part of it.
 */
export async function saveFor(file: string, write: (draft: string) => Promise<void>): Promise<void> {
  // Short: the user's name may be as long as the disk allows.
  const draft = join(dirname(file), `.tesvo-${randomBytes(4).toString('hex')}.part`);
  try {
    await write(draft);
    await move(draft, file).catch((error: unknown) => {
      // The system only says that it isn't permitted.
      throw isInUse(error) ? new Error(IN_USE, { cause: error }) : error;
    });
  } catch (error) {
    await rm(draft, { force: true }).catch(() => {});
    throw error;
  }
}

const IN_USE = 'Another program has this file open. Close it there, or save under another name.';

/** Whether something lies there. Without access nobody can tell, and the question fails. */
export const isThere = (path: string): boolean => lstatSync(path, { throwIfNoEntry: false }) !== undefined;

/** Makes room for a new file where a damaged one lies, which stays beside it. */
export function keepAside(path: string): void {
  let kept = `${path}.unreadable`;
  for (let count = 2; isThere(kept); count++) kept = `${path}.unreadable-${count}`;
  moveSync(path, kept);
  console.warn(`[files] ${path} is damaged and was kept as ${kept}`);
}

/** Makes a folder for the user alone, with all above it. */
export const makeFolder = (folder: string): void => void mkdirSync(folder, { recursive: true, mode: 0o700 });

/**
 * Writes a whole file beside the old one and puts it in its place, so that a crash leaves either of the two.
 * Missing folders are created. Unless said otherwise, the user alone may read all of it.
 */
export function writeFileSafely(file: string, content: string | Uint8Array, mode = 0o600): void {
  makeFolder(dirname(file));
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

/** As `writeFileSafely`. What stands there and can't be read is kept: it may be all that is left of somebody's work. */
export function writeJson(file: string, value: unknown, indent?: number): void {
  if (isThere(file) && readJson(file) === undefined) keepAside(file);
  writeFileSafely(file, JSON.stringify(value, null, indent));
}
