// What the product needs of the machine besides its packages: a browser of the Chromium family to draw its window, and
// on Linux without a display a virtual one. What may be installed here is installed; elsewhere it is named.
import { spawn, spawnSync, type ChildProcess } from 'node:child_process';
import { randomBytes } from 'node:crypto';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { findBrowser, onPath } from '#shell/chromium/findBrowser.ts';

const BROWSER = {
  purpose: 'a browser of the Chromium family',
  packages: ['chromium', 'fonts-noto-cjk', 'fonts-tlwg-loma-ttf'],
};
const VIRTUAL_DISPLAY = { purpose: 'a virtual display', packages: ['xvfb', 'openbox'] };

const mayInstall = process.platform === 'linux' && process.getuid?.() === 0 && Boolean(onPath('apt-get'));

function install(packages: string[], purpose: string): void {
  console.log(`Installing ${packages.join(', ')} (${purpose})…`);
  const run = (args: string[]) =>
    spawnSync('apt-get', args, {
      stdio: ['ignore', 'ignore', 'inherit'],
      env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
    });
  const wanted = ['install', '-y', '--no-install-recommends', ...packages];
  if (run(wanted).status !== 0) {
    run(['update']);
    if (run(wanted).status !== 0) throw new Error(`apt-get could not install ${packages.join(' ')} (${purpose}).`);
  }
}

function hasBrowser(): boolean {
  try {
    return Boolean(findBrowser());
  } catch {
    return false;
  }
}

const hasDisplay = () => process.platform !== 'linux' || Boolean(process.env.DISPLAY || process.env.WAYLAND_DISPLAY);

const hasVirtualDisplay = () => process.platform !== 'linux' || Boolean(onPath('Xvfb') && onPath('openbox'));

/** Installs what is missing. Where that isn't allowed, all of it is named at once, and this program ends. */
export function ensurePrograms({ virtualDisplay = !hasDisplay() } = {}): void {
  const missing = [
    ...(hasBrowser() ? [] : [BROWSER]),
    ...(virtualDisplay && !hasVirtualDisplay() ? [VIRTUAL_DISPLAY] : []),
  ];
  if (missing.length === 0) return;
  const packages = missing.flatMap(each => each.packages);
  const purpose = missing.map(each => each.purpose).join(' and ');
  if (mayInstall) return install(packages, purpose);
  const command = onPath('apt-get')
    ? `sudo apt-get install ${packages.join(' ')}`
    : `install ${packages.join(', ')} with this system's package manager`;
  console.error(`Tesvo needs ${purpose}. Please run: ${command}`);
  process.exit(1);
}

export interface Display {
  name: string;
  /** By which programs find it and are let in. */
  environment: Record<string, string>;
  virtual: boolean;
  stop(): void;
}

/** Without a cookie every user of the machine could see the screen and type into it. This one counts for any display. */
function newAuthority(): Buffer {
  const anyDisplay = Buffer.from([0xff, 0xff, 0, 0, 0, 0]);
  const fields = [Buffer.from('MIT-MAGIC-COOKIE-1'), randomBytes(16)];
  return Buffer.concat([anyDisplay, ...fields.flatMap(field => [Buffer.from([0, field.length]), field])]);
}

const presentDisplay = (): Display => ({
  name: process.env.DISPLAY ?? '',
  environment: {},
  virtual: false,
  stop: () => {},
});

/**
 * Starts a virtual screen with a window manager: without one, windows neither minimise nor maximise. Only Linux has
 * such screens; elsewhere the windows are seen.
 */
export async function startVirtualDisplay(width = 1920, height = 1080): Promise<Display> {
  if (process.platform !== 'linux') return presentDisplay();
  ensurePrograms({ virtualDisplay: true });
  const folder = mkdtempSync(join(tmpdir(), 'tesvo-display-'));
  const authority = join(folder, 'authority');
  writeFileSync(authority, newAuthority(), { mode: 0o600 });
  const screen = ['-screen', '0', `${width}x${height}x24`];
  const server = spawn('Xvfb', ['-displayfd', '3', ...screen, '-nolisten', 'tcp', '-auth', authority], {
    stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
  });
  const number = await new Promise<string>((resolve, reject) => {
    let text = '';
    server.stdio[3]!.on('data', (chunk: Buffer) => {
      text += chunk.toString();
      if (text.endsWith('\n')) resolve(text.trim());
    });
    server.once('error', reject);
    server.once('exit', code => reject(new Error(`Xvfb ended with code ${code}`)));
  });
  const name = `:${number}`;
  const environment = { DISPLAY: name, XAUTHORITY: authority };
  const config = join(import.meta.dirname, 'openbox.xml');
  const manager = spawn('openbox', ['--config-file', config], {
    stdio: 'ignore',
    env: { ...process.env, ...environment },
  });
  const stopped = new Set<ChildProcess>();
  const stop = () => {
    for (const child of [manager, server]) {
      if (!stopped.has(child)) child.kill();
      stopped.add(child);
    }
    rmSync(folder, { recursive: true, force: true });
  };
  process.once('exit', stop);
  return { name, environment, virtual: true, stop };
}

export const ensureDisplay = async (): Promise<Display> => (hasDisplay() ? presentDisplay() : startVirtualDisplay());
