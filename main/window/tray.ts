/*
 * Shows a tray icon whose tooltip and menu follow the local engine's phase. Each refresh reads the
 * phase and the stored texts anew, so a status change and newly saved labels take the same path.
 * The caller owns the returned handle and must destroy it to end the status subscription.
 */
import { join } from 'node:path';
import type { TrayLabels } from '#bridge/app.ts';
import type { LocalEngineStatus } from '#bridge/localEngine.ts';
import type { DesktopShell, TrayImage } from '#shell/index.ts';
import { readLifecyclePrefs } from './lifecyclePrefs.ts';

/**
 * Used for each text that the page has not stored yet, one by one.
 */
const fallback: TrayLabels = {
  open: 'Open Tesvo',
  settings: 'Settings',
  quit: 'Quit Tesvo',
  running: 'Local service running',
  starting: 'Local service starting',
  stopped: 'Local service stopped',
  error: 'Local service unavailable',
};

export interface TrayActions {
  show: () => void;
  settings: () => void;
  quit: () => void;
  /** The local engine's phase. */
  phase: () => LocalEngineStatus['phase'];
  /**
   * Returns the function that ends the subscription.
   */
  onStatusChanged: (listener: () => void) => () => void;
}

export interface Tray {
  /** Rebuilds tooltip and menu. */
  refresh(): void;
  destroy(): void;
}

function createTrayImage(resources: string): TrayImage {
  const file = (name: string) => join(resources, 'icons', name);
  return process.platform === 'darwin'
    ? { file: file('trayTemplate.png'), doubleFile: file('trayTemplate@2x.png'), template: true }
    : { file: file('tray.png'), size: 20 };
}

export function installTray(shell: DesktopShell, actions: TrayActions): Tray {
  const tray = shell.createTray(createTrayImage(shell.path('resources')));
  const refresh = () => {
    const texts = { ...fallback, ...readLifecyclePrefs().labels };
    const phase = actions.phase();
    // Phases without a text of their own count as stopped, "idle" for example.
    const status = texts[phase === 'running' || phase === 'starting' || phase === 'error' ? phase : 'stopped'];
    tray.setTooltip(`Tesvo — ${status}`);
    tray.setMenu([
      { label: texts.open, click: actions.show },
      { label: status, enabled: false },
      { type: 'separator' },
      { label: texts.settings, click: actions.settings },
      { type: 'separator' },
      { label: texts.quit, click: actions.quit },
    ]);
  };
  refresh();
  const off = actions.onStatusChanged(refresh);
  // On macOS a click opens the menu.
  if (process.platform !== 'darwin') tray.onClick(actions.show);
  tray.onDoubleClick(actions.show);
  return {
    refresh,
    destroy() {
      // Unsubscribing comes first, so no status change can refresh a tray that is gone.
      off();
      tray.destroy();
    },
  };
}
