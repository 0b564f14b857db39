import { randomBytes } from 'node:crypto';
import { copyFile, mkdir, rename, rm } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import type { UserTouch } from '../userTouch.ts';
import type { DevToolsSession } from './devtools.ts';

/** Asks the user where a file of that name may be saved; null when nowhere. */
export type AskForPlace = (name: string) => Promise<string | null>;

type Outcome = 'completed' | 'canceled';

/**
 * Files that foreign pages hand out. They arrive in a folder of the browser's own and go where the user says. `hold` is
 * told of every file that begins, and answers what to call at its end.
 */
export async function watchDownloads(
  root: DevToolsSession,
  folder: string,
  ask: AskForPlace,
  touch: UserTouch,
  hold: () => () => void,
): Promise<void> {
  const arriving = new Map<string, (outcome: Outcome) => void>();
  let isAsking = false;

  const save = async (guid: string, name: string, outcome: Promise<Outcome>) => {
    const file = join(folder, guid);
    try {
      // Otherwise a page could bury the user in questions.
      if (isAsking || !touch.mayAsk) return;
      isAsking = true;
      const place = await ask(name).finally(() => (isAsking = false));
      if (!place) return touch.refuse();
      if ((await outcome) === 'completed') await move(file, place);
    } catch (error) {
      console.warn('[shell] A download could not be saved:', error);
    } finally {
      root.tell('Browser.cancelDownload', { guid });
      // Until then the browser may still write it.
      await outcome;
      await rm(file, { force: true });
    }
  };
  root.on('Browser.downloadWillBegin', ({ guid, suggestedFilename }: { guid: string; suggestedFilename: string }) => {
    const release = hold();
    const outcome = new Promise<Outcome>(resolve => arriving.set(guid, resolve));
    void save(guid, suggestedFilename, outcome).finally(() => {
      arriving.delete(guid);
      release();
    });
  });
  root.on('Browser.downloadProgress', ({ guid, state }: { guid: string; state: Outcome | 'inProgress' }) => {
    if (state !== 'inProgress') arriving.get(guid)?.(state);
  });

  // What an earlier run has left there belongs to nobody.
  await rm(folder, { recursive: true, force: true });
  await mkdir(folder, { recursive: true, mode: 0o700 });
  await root.send('Browser.setDownloadBehavior', {
    behavior: 'allowAndName',
    downloadPath: folder,
    eventsEnabled: true,
  });
}

/** An old file stays whole until the new one is complete, on another disk too. */
async function move(file: string, place: string): Promise<void> {
  try {
    await rename(file, place);
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'EXDEV') throw error;
    // Short: the user's name may be as long as the disk allows.
    const draft = join(dirname(place), `.tesvo-${randomBytes(4).toString('hex')}.part`);
    try {
      await copyFile(file, draft);
      await rename(draft, place);
    } finally {
      await rm(draft, { force: true });
    }
  }
}
