/*
 * Connects one DesktopUpdater to the page: the page's calls go to its methods, and the states it
 * sets are pushed back through `notify`. The on/off choice is read from a JSON file at the start
 * and written when it changes. Timed checks start only in a packaged program.
 */
import { updates } from '#bridge/updates.ts';
import { desktop, userDataPath } from '../desktop.ts';
import { readJson, writeJson } from '../files.ts';
import { handle, pushToAll } from '../handle.ts';
import { settings } from '../settings.ts';
import { DesktopUpdater } from './desktopUpdater.ts';

/** Answers the page's "update:" calls. `onQuitting` is told a listener for the moment when the program ends. */
export function registerDesktopUpdates(onQuitting: (listener: () => void) => void): void {
  const shell = desktop();
  const { packaged, version } = shell.info;
  const preferences = userDataPath('update-preferences.json');
  // Node says `win32` where manifests say `win`, so an x64 Windows host looks for `win-x64`.
  const platform = process.platform === 'win32' ? 'win' : process.platform;
  const updater = new DesktopUpdater({
    version,
    target: (!packaged && settings.updateTarget) || `${platform}-${process.arch}`,
    publicKey: (!packaged && settings.trialUpdateKey) || settings.updateKey,
    directory: userDataPath('updates'),
    notify: state => pushToAll(updates.onChanged, state),
    openInstaller: file => shell.openPath(file),
  });
  // Only a stored `false` switches automatic checks off; a missing field leaves them on.
  updater.setEnabled((readJson(preferences) as { enabled?: unknown } | undefined)?.enabled !== false);

  handle(updates, {
    state: () => updater.state,
    check: () => updater.check(),
    download: () => updater.download(),
    cancel: () => updater.cancel(),
    install: () => updater.install(),
    skip: () => updater.skip(),
    setEnabled(enabled) {
      writeJson(preferences, { enabled });
      return updater.setEnabled(enabled);
    },
  });
  if (packaged) updater.start();
  onQuitting(() => updater.stop());
}
