import { app } from '#bridge/app.ts';
import type { DesktopShell } from '#shell/index.ts';
import { setDesktop } from './desktop.ts';
import { connectBridge, push } from './handle.ts';
import { watchIdentity } from './identity.ts';
import { installAppMenu } from './installAppMenu.ts';
import { Lifecycle } from './lifecycle.ts';
import { installMainLog } from './mainLog.ts';
import { settings } from './settings.ts';
import { installTray } from './tray.ts';

const PAGE_CACHE_BYTES = 200 * 1024 * 1024;

/**
 * Starts the host on a desktop. The order counts: the log comes first, one instance alone touches the user's data,
 * and every request is answered before the page exists.
 */
export async function startHost(shell: DesktopShell): Promise<void> {
  setDesktop(shell);
  connectBridge(shell);
  installMainLog();
  // A fault in one task must not take the window and the engines with it.
  process.on('uncaughtException', error => console.error('[host]', error));
  shell.setDiskCacheLimit(PAGE_CACHE_BYTES);

  const lifecycle = new Lifecycle(shell, {
    hasActiveAgentRuns: () => false,
    stopEngines: async () => {},
    prepareWindow: () => {},
  });
  if (!shell.acquireSingleInstance(() => lifecycle.showMainWindow())) {
    shell.quit();
    return;
  }
  await shell.whenReady();
  shell.setWindowsAppId(settings.windowsAppId);

  installAppMenu(shell);
  lifecycle.createWindow();
  try {
    lifecycle.setTray(
      installTray(shell, {
        show: () => lifecycle.showMainWindow(),
        settings() {
          lifecycle.showMainWindow();
          push(app.onOpenSettings);
        },
        quit: () => shell.quit(),
        phase: () => 'idle',
        onStatusChanged: () => () => {},
      }),
    );
  } catch (error) {
    console.error('[tray]', error);
  }
  watchIdentity();
  shell.onActivate(() => lifecycle.showMainWindow());
}
