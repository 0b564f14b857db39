import { lstat, readdir, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { lostTurnFolders } from './agent/localTools/turnFolders.ts';
import { userDataPath } from './desktop.ts';

/** Files wait here on their way to the user. */
export const transferFolder = (): string => userDataPath('transfers');

/** How `writeFileSafely` names them. */
const DRAFT = /\.[0-9a-f]{8}\.tmp$/;
const FOLDERS_WITH_DRAFTS = ['auth', 'workspace', 'agent', 'reports'];

/** Removes what a killed host has left half done: drafts, some with secrets in them, downloads, and documents for tools. */
export async function clearLeftovers(): Promise<void> {
  const [drafts, transfers, turnFolders] = await Promise.all([
    Promise.all([list(userDataPath()), ...FOLDERS_WITH_DRAFTS.map(name => list(userDataPath(name), true))]),
    list(transferFolder()),
    lostTurnFolders(),
  ]);
  const leftovers = [...drafts.flat().filter(path => DRAFT.test(path)), ...transfers, ...turnFolders];
  await Promise.all(leftovers.map(removeOld));
}

/** What lies in a folder. Links are not followed: they lead to the user's own. */
const list = async (folder: string, recursive = false) =>
  (await readdir(folder, { recursive, withFileTypes: true }).catch(() => [])).map(({ parentPath, name }) =>
    join(parentPath, name),
  );

/** What is younger than this host is its own, and in use. */
async function removeOld(path: string): Promise<void> {
  try {
    if ((await lstat(path)).mtimeMs < performance.timeOrigin) await rm(path, { recursive: true, force: true });
  } catch (error) {
    // This host's own drafts come and go meanwhile.
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return;
    console.warn('[host] A leftover of an earlier run stays:', error);
  }
}
