import { spawn } from 'node:child_process';
import { mkdirSync, readFileSync, readlinkSync, rmSync, statfsSync, writeFileSync } from 'node:fs';
import { hostname } from 'node:os';
import { join } from 'node:path';
import type { Readable, Writable } from 'node:stream';
import { DevTools } from './devtools.ts';
import { findBrowser } from './findBrowser.ts';

export interface BrowserProcess {
  devtools: DevTools;
  exited: Promise<void>;
  /** Lets the browser write what it holds, then makes sure that it is gone. */
  close(): Promise<void>;
}

const FLAGS = [
  '--remote-debugging-pipe',
  '--class=tesvo',
  '--no-first-run',
  '--no-default-browser-check',
  '--no-service-autorun',
  '--no-pings',
  '--password-store=basic',
  '--use-mock-keychain',
  '--hide-crash-restore-bubble',
  '--disable-background-networking',
  '--disable-breakpad',
  '--disable-client-side-phishing-detection',
  '--disable-component-update',
  '--disable-default-apps',
  '--disable-domain-reliability',
  '--disable-extensions',
  '--disable-pinch',
  '--disable-search-engine-choice-screen',
  '--disable-sync',
  // Otherwise a page's storage reaches the disk only after seconds: a killed program would forget its newest settings.
  '--enable-aggressive-domstorage-flushing',
  '--metrics-recording-only',
];
const UNWANTED_FEATURES =
  'Translate,MediaRouter,OptimizationHints,AutofillServerCommunication,CertificateTransparencyComponentUpdater';

const PATIENCE_MS = 3000;
const ENOUGH_SHARED_MEMORY = 512 * 1024 * 1024;
const running = new Set<() => void>();
process.once('exit', () => running.forEach(kill => kill()));

/** Starts a browser of its own, with its data in `folder`. It ends with this process at the latest. */
export function launchBrowser(folder: string, args: string[], environment: NodeJS.ProcessEnv = {}): BrowserProcess {
  removeForeignLock(folder);
  preparePreferences(folder);
  // The browser refuses its sandbox to root, and without `--test-type` it says so in every window.
  const asRoot = process.getuid?.() === 0 ? ['--no-sandbox', '--test-type'] : [];
  const memory = hasSharedMemory() ? [] : ['--disable-dev-shm-usage'];
  const own = [`--disable-features=${UNWANTED_FEATURES}`, `--user-data-dir=${folder}`];
  const flags = [...FLAGS, ...own, ...memory, ...asRoot, ...args];
  const child = spawn(findBrowser(), flags, {
    stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'],
    env: { ...process.env, ...localeOf(process.env), ...environment },
    // In a process group of its own it doesn't hear a Ctrl+C that is meant for the program, which may want to ask first.
    detached: process.platform !== 'win32',
  });
  const devtools = new DevTools(child.stdio[3] as Writable, child.stdio[4] as Readable);
  const kill = () => {
    try {
      if (process.platform !== 'win32' && child.pid) process.kill(-child.pid, 'SIGKILL');
      else child.kill('SIGKILL');
    } catch {
      // nothing is left of it
    }
  };
  running.add(kill);
  const exited = new Promise<void>(resolve => {
    const ended = () => {
      // Helpers of a browser that crashed may outlive it.
      kill();
      running.delete(kill);
      devtools.close();
      resolve();
    };
    child.once('exit', ended);
    child.once('error', error => {
      console.error('[shell]', error);
      ended();
    });
  });
  const close = async () => {
    devtools.root.tell('Browser.close');
    const late = setTimeout(kill, PATIENCE_MS);
    await exited;
    clearTimeout(late);
  };
  return { devtools, exited, close };
}

/**
 * In a container shared memory is often too small for a page, which then uses files. Elsewhere it must not: a disk that
 * fills up would end it, with all that was typed.
 */
function hasSharedMemory(): boolean {
  if (process.platform !== 'linux') return true;
  try {
    const { blocks, bsize } = statfsSync('/dev/shm');
    return blocks * bsize >= ENOUGH_SHARED_MEMORY;
  } catch {
    return false;
  }
}

/**
 * Without a locale in UTF-8 that this machine really has, the browser can't name folders with letters beyond English, and
 * a page that is loaded again never comes. Its language stays the user's.
 */
const localeOf = ({ LANGUAGE, LC_ALL, LC_MESSAGES, LANG }: NodeJS.ProcessEnv) => ({
  LC_ALL: 'C.UTF-8',
  LANGUAGE: LANGUAGE || LC_ALL || LC_MESSAGES || LANG,
});

/**
 * The browser takes the lock of a run before the computer got another name for that of another computer, and would end at
 * once. The program's own lock says that nobody else is here.
 */
function removeForeignLock(folder: string): void {
  const lock = join(folder, 'SingletonLock');
  try {
    if (!readlinkSync(lock).startsWith(`${hostname()}-`)) rmSync(lock);
  } catch {
    // There is none.
  }
}

/** What a browser's window has and a program's hasn't. */
const PREFERENCES: Record<string, unknown> = {
  // The window manager is left to draw the frame, or none.
  browser: { custom_chrome_frame: false },
  // No bubbles that offer to translate the page, or to keep what is typed into it.
  translate: { enabled: false },
  credentials_enable_service: false,
  autofill: { enabled: false, profile_enabled: false, credit_card_enabled: false },
};

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

function preparePreferences(folder: string): void {
  const profile = join(folder, 'Default');
  const file = join(profile, 'Preferences');
  let kept: Record<string, unknown> = {};
  try {
    const stored: unknown = JSON.parse(readFileSync(file, 'utf8'));
    if (isRecord(stored)) kept = stored;
  } catch {
    // There are none, or none that the browser could read.
  }
  for (const [name, value] of Object.entries(PREFERENCES)) {
    kept[name] = typeof value === 'object' ? { ...(isRecord(kept[name]) ? kept[name] : {}), ...value } : value;
  }
  mkdirSync(profile, { recursive: true, mode: 0o700 });
  writeFileSync(file, JSON.stringify(kept));
}
