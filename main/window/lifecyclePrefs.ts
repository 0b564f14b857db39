/*
 * Keeps the close behavior and the tray's texts in one JSON file, where each write merges its
 * patch into what is stored, so saving one setting leaves the other intact.
 */
import type { CloseBehavior, TrayLabels } from '#bridge/app.ts';
import { userDataPath } from '../desktop.ts';
import { readJson, writeJson } from '../files.ts';

interface LifecyclePrefs {
  closeBehavior?: CloseBehavior;
  /** The tray's texts as the page last sent them. */
  labels?: Partial<TrayLabels>;
}

const prefsFile = () => userDataPath('lifecycle.json');

export function readLifecyclePrefs(): LifecyclePrefs {
  const stored = readJson(prefsFile());
  return stored && typeof stored === 'object' && !Array.isArray(stored) ? stored : {};
}

export function writeLifecyclePrefs(patch: LifecyclePrefs): void {
  writeJson(prefsFile(), { ...readLifecyclePrefs(), ...patch });
}

export function getCloseBehavior(platform: string = process.platform): CloseBehavior {
  const { closeBehavior } = readLifecyclePrefs();
  // Reading doesn't check the values, so an unknown one falls through to the platform's default.
  if (closeBehavior === 'ask' || closeBehavior === 'background' || closeBehavior === 'quit') return closeBehavior;
  return platform === 'darwin' ? 'background' : 'ask';
}
