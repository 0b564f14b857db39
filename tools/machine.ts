// What the product needs of the machine besides its packages: a browser of the Chromium family to draw its window, and
// on Linux without a display a virtual one. What may be installed here is installed; elsewhere it is named.
import { spawn, spawnSync, type ChildProcess } from 'node:child_process';
import { join } from 'node:path';
import { findBrowser, onPath } from '#shell/chromium/findBrowser.ts';

const mayInstall = process.platform === 'linux' && process.getuid?.() === 0 && Boolean(onPath('apt-get'));

function install(packages: string[], purpose: string): void {
  if (!mayInstall) {
    const command = onPath('apt-get')
      ? `sudo apt-get install ${packages.join(' ')}`
      : `install ${packages.join(', ')} with this system's package manager`;
    throw new Error(`Tesvo needs ${purpose}. Please run: ${command}`);
  }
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

export function ensureBrowser(): void {
  try {
    findBrowser();
  } catch {
    install(['chromium', 'fonts-noto-cjk'], 'a browser of the Chromium family');
  }
}

export interface Display {
  name: string;
  virtual: boolean;
  stop(): void;
}

export function ensureVirtualDisplayPrograms(): void {
  if (process.platform !== 'linux' || (onPath('Xvfb') && onPath('openbox'))) return;
  install(['xvfb', 'openbox'], 'a virtual display');
}

/** Starts a virtual screen with a window manager: without one, windows neither minimise nor maximise. */
export async function startVirtualDisplay(width = 1920, height = 1080): Promise<Display> {
  ensureVirtualDisplayPrograms();
  const server = spawn('Xvfb', ['-displayfd', '3', '-screen', '0', `${width}x${height}x24`, '-nolisten', 'tcp'], {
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
  const config = join(import.meta.dirname, 'openbox.xml');
  const manager = spawn('openbox', ['--config-file', config], {
    stdio: 'ignore',
    env: { ...process.env, DISPLAY: name },
  });
  const stopped = new Set<ChildProcess>();
  const stop = () => {
    for (const child of [manager, server]) {
      if (!stopped.has(child)) child.kill();
      stopped.add(child);
    }
  };
  process.once('exit', stop);
  return { name, virtual: true, stop };
}

export async function ensureDisplay(): Promise<Display> {
  const present = process.platform !== 'linux' || process.env.DISPLAY || process.env.WAYLAND_DISPLAY;
  if (present) return { name: process.env.DISPLAY ?? '', virtual: false, stop: () => {} };
  return startVirtualDisplay();
}
