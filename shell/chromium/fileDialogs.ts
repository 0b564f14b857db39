/*
 * Asks the user for a path through a dialog that the window's page draws, while this process looks
 * at the disk for it. Each request gets a number and a promise; the page sends steps under that
 * number, and the host replies with a folder listing, a question about replacing, or the end of
 * the dialog. The promise yields the chosen path, or null when the user cancels or the page goes
 * away. A step that fails leaves the dialog open and shows the error above a fresh listing.
 */
import { accessSync, constants, existsSync, statSync } from 'node:fs';
import { readdir } from 'node:fs/promises';
import { homedir } from 'node:os';
import { basename, dirname, extname, isAbsolute, join, parse, resolve as resolvePath } from 'node:path';
import type { SaveOptions } from '../index.ts';
import type { ChromiumWindow } from './chromiumWindow.ts';
import type { DialogRequest, DialogStep, FolderListing } from './messages.ts';

export interface OpenDialog {
  id: number;
  mode: DialogRequest['mode'];
  title: string;
  /**
   * Full path of the suggested file, or empty when the caller suggested no name.
   */
  proposed: string;
}

/** File dialogs that the layer draws over the page. */
export class FileDialogs {
  /** Those that the user can see. */
  readonly open = new Map<number, OpenDialog>();
  readonly #downloads: string;
  #lastId = 0;

  constructor(downloads: string) {
    this.#downloads = downloads;
  }

  show(window: ChromiumWindow, mode: DialogRequest['mode'], options: SaveOptions): Promise<string | null> {
    const id = ++this.#lastId;
    const { title = '', defaultPath = '', filters = [] } = options;
    const proposed = isAbsolute(defaultPath) ? defaultPath : join(this.#downloads, defaultPath);
    const name = defaultPath && basename(defaultPath);
    // With downloads in /home/u/Downloads, a default of a/report.pdf starts in
    // /home/u/Downloads/a; no default starts in the downloads folder itself.
    const start = name ? dirname(proposed) : proposed;
    // The folder of the latest choice, which is listed again if that choice fails.
    let shown = start;
    return new Promise(resolve => {
      const stop = [
        window.page.onDesktop(message => {
          if (message.kind === 'dialog' && message.id === id) step(message.step).catch(refuse);
        }),
        // A reload takes the dialog away, and a lost page can't answer either.
        window.page.onLoading(() => answer(null)),
        window.page.onCrashed(() => answer(null)),
        window.page.onDestroyed(() => answer(null)),
      ];
      // Ends all four subscriptions first, so that no later event of the page reaches a dialog
      // that is already answered.
      const answer = (path: string | null) => {
        this.open.delete(id);
        for (const end of stop) end();
        window.page.callDesktop('closeDialog', id);
        resolve(path);
      };
      /** The system has no place for such a name. */
      const refuse = async ({ message }: Error) =>
        window.page.callDesktop('dialogListing', id, { ...(await listFolder(shown)), error: message });
      const step = async (taken: DialogStep) => {
        if (taken.do === 'cancel') answer(null);
        else if (taken.do === 'choose') {
          shown = taken.folder || start;
          // An absolute name replaces the folder, and an empty one means the folder itself, which
          // is then listed instead of answered.
          const typed = resolvePath(shown, taken.name);
          const isFolder = statSync(typed, { throwIfNoEntry: false })?.isDirectory();
          // With report.pdf suggested, "summary" becomes summary.pdf, while "summary.txt" stays.
          const path = mode === 'save' ? withEnding(typed, extname(name)) : typed;
          if (isFolder) window.page.callDesktop('dialogListing', id, await listFolder(typed));
          else if (mode === 'save' && existsSync(path) && !taken.replace)
            window.page.callDesktop('dialogExists', id, taken.name);
          else {
            // Told here, so that another place can be chosen; after that, what was to be saved is gone.
            if (mode === 'save') accessSync(dirname(path), constants.W_OK);
            else accessSync(path, constants.R_OK);
            answer(path);
          }
        } else {
          // A null folder is the page's first request, so the dialog counts as visible only from
          // here on.
          if (taken.folder === null) this.open.set(id, { id, mode, title, proposed: name ? proposed : '' });
          const folder = taken.folder === null ? start : join(taken.folder, taken.name ?? '');
          window.page.callDesktop('dialogListing', id, await listFolder(folder));
        }
      };
      if (!window.isVisible()) window.show();
      window.page.callDesktop('dialog', id, { mode, title, name, filters });
    });
  }
}

/** By its ending other programs know what a file is. A year at the end of a name is none. */
const withEnding = (path: string, ending: string) =>
  path.endsWith(ending) || /\.[a-z]\w*$/i.test(path) ? path : path + ending;

/**
 * An unreadable folder is replaced by the home folder, with the first error sent along, so the
 * listing's folder may differ from the wanted one.
 */
async function listFolder(wanted: string): Promise<FolderListing> {
  let folder = wanted;
  let error: string | undefined;
  let found = await readdir(folder, { withFileTypes: true }).catch((failure: Error) => {
    error = failure.message;
    return undefined;
  });
  if (!found) {
    folder = homedir();
    found = await readdir(folder, { withFileTypes: true }).catch(() => []);
  }
  // Folders come first, then names in local order. A link to a folder counts as a file here, but
  // choosing it opens the folder, because statSync follows links.
  const entries = found
    .filter(entry => !entry.name.startsWith('.'))
    .map(entry => ({ name: entry.name, isFolder: entry.isDirectory() }))
    .sort((one, other) => Number(other.isFolder) - Number(one.isFolder) || one.name.localeCompare(other.name));
  const path: FolderListing['path'] = [];
  // Needs an absolute folder, or no root would end the loop. For /home/u it yields /, home and u;
  // the root has no basename, so its own path names it.
  for (let place = folder; ; place = dirname(place)) {
    path.unshift({ name: basename(place) || place, folder: place });
    if (place === parse(place).root) break;
  }
  return { folder, path, entries, ...(error ? { error } : {}) };
}
