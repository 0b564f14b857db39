import { join } from 'node:path';
import type { DesktopShell, ShellWindow } from '#shell/index.ts';

let shell: DesktopShell | undefined;
let window: ShellWindow | undefined;

/** The desktop that the host runs on. */
export function desktop(): DesktopShell {
  if (!shell) throw new Error('The host has not been started');
  return shell;
}

/** Called once, before any other module of the host does its work. */
export function setDesktop(running: DesktopShell): void {
  shell = running;
  window = undefined;
}

/** The one main window, while it exists. */
export function mainWindow(): ShellWindow | undefined {
  return window && !window.isDestroyed() ? window : undefined;
}

export function setMainWindow(created: ShellWindow | undefined): void {
  window = created;
}

export const userDataPath = (...parts: string[]): string => join(desktop().path('userData'), ...parts);
