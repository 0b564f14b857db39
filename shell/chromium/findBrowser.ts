/*
 * Finds the program to start as the browser. The environment's choice wins, then the known names
 * in the PATH folders, then the fixed places of this platform; if nothing fits, it throws.
 */
import { accessSync, constants } from 'node:fs';
import { delimiter, join } from 'node:path';

const PROGRAMS = [
  'chromium',
  'chromium-browser',
  'google-chrome',
  'google-chrome-stable',
  'microsoft-edge',
  'microsoft-edge-stable',
];
const PLACES: Partial<Record<NodeJS.Platform, string[]>> = {
  darwin: [
    '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
    '/Applications/Chromium.app/Contents/MacOS/Chromium',
    '/Applications/Microsoft Edge.app/Contents/MacOS/Microsoft Edge',
  ],
  win32: [
    'C:\\Program Files\\Google\\Chrome\\Application\\chrome.exe',
    'C:\\Program Files (x86)\\Google\\Chrome\\Application\\chrome.exe',
    'C:\\Program Files (x86)\\Microsoft\\Edge\\Application\\msedge.exe',
    'C:\\Program Files\\Microsoft\\Edge\\Application\\msedge.exe',
  ],
};

function isProgram(file: string): boolean {
  try {
    accessSync(file, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}

/** Where a program lies among those that can be called by their name. */
export function onPath(program: string): string | undefined {
  // An empty entry would turn into a bare relative name and be looked up in the working directory,
  // so it is dropped.
  const folders = (process.env['PATH'] ?? '').split(delimiter).filter(Boolean);
  return folders.map(folder => join(folder, program)).find(isProgram);
}

/** The browser that TESVO_BROWSER names, else the first of the Chromium family on this machine. */
export function findBrowser(): string {
  const chosen = process.env['TESVO_BROWSER'];
  // Taken without a check: a wrong name fails only when the program is started.
  if (chosen) return chosen;
  // The iterator is lazy, so the search stops at the first hit. The order of names outranks that
  // of folders: chromium in the last folder beats google-chrome in the first.
  const found = PROGRAMS.values().map(onPath).find(Boolean) ?? PLACES[process.platform]?.find(isProgram);
  if (found) return found;
  throw new Error('Tesvo needs Chromium, Chrome or Edge to draw its window. TESVO_BROWSER may name the program.');
}
