import { join, resolve } from 'node:path';
import { Emitter } from '../emitter.ts';
import { Browser } from './browser.ts';
import { Screens } from './screens.ts';
import { acquireSingleInstance } from './singleInstance.ts';

export const root = resolve(import.meta.dirname, '..', '..');

/** The page's files come from the shell itself and never enter the browser's cache, which stays at its smallest. */
const CACHE_BYTES = 1024 * 1024;
/** What the first window will probably ask for, so that it doesn't jump when it does. */
const LIKELY_SIZE = { width: 1760, height: 960 };
const LIKELY_BACKGROUND = '#0a0a0f';

/** What takes longest or must come first: the program's folder, its place as the only instance, and its browser. */
export interface Beginning {
  userData: string;
  browserFolder: string;
  browser: Browser;
  screens: Screens;
  isFirstInstance: boolean;
  /** Told when the program is started again. */
  second: Emitter;
}

/** Lets the browser start while the rest of the program is still loading, unless the program runs already. */
export function begin(): Beginning {
  const userData = resolve(process.env['TESVO_USER_DATA'] || join(root, '.data'));
  const browserFolder = join(userData, 'browser');
  const browser = new Browser(browserFolder, [
    // The page has no business in any network; a development server on this machine needs no names.
    '--host-resolver-rules=MAP * ~NOTFOUND, EXCLUDE localhost, EXCLUDE 127.0.0.1',
    `--disk-cache-size=${CACHE_BYTES}`,
  ]);
  const screens = new Screens();
  const second = new Emitter();
  const isFirstInstance = acquireSingleInstance(join(userData, 'instance'), () => second.emit());
  if (isFirstInstance) browser.start({ bounds: screens.centre(LIKELY_SIZE), background: LIKELY_BACKGROUND });
  return { userData, browserFolder, browser, screens, isFirstInstance, second };
}
