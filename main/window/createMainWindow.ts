import { join } from 'node:path';
import { win } from '#bridge/win.ts';
import type { DesktopShell, ShellWindow } from '#shell/index.ts';
import { pushTo } from '../handle.ts';
import { getIdentity } from '../identity.ts';
import { settings } from '../settings.ts';

/** Creates the frameless window and loads the page; it shows itself with the first paint. */
export function createMainWindow(shell: DesktopShell, prepare: (window: ShellWindow) => void): ShellWindow {
  const window = shell.createWindow({
    title: 'Tesvo',
    width: 1760,
    height: 960,
    minWidth: 960,
    minHeight: 600,
    background: '#0a0a0f',
    windowButtons: { x: 14, y: 12 },
  });
  const { page } = window;
  // The page zooms its content itself.
  page.onLoaded(() => page.resetZoom());
  page.onKey('F12', () => page.toggleDevTools());
  window.onFirstPaint(() => window.show());
  window.onMaximized(maximized => pushTo(page, win.onMaximizedChanged, maximized));
  // The page never leaves its document: what it links to opens in the user's own programs.
  const openOutside = (url: string) => {
    shell.openUrl(url).catch((error: unknown) => console.warn('[window] An address was not opened:', error));
  };
  page.onNewWindow(openOutside);
  page.onNavigateAway(openOutside);
  prepare(window);

  const development = shell.info.packaged ? '' : settings.pageAddress;
  const target = development || join(shell.path('app'), 'dist', 'renderer', 'index.html');
  window.load(target, { identity: getIdentity() ?? '' }).catch((error: unknown) => {
    console.error('[window] The page could not be loaded:', error);
    if (!window.isDestroyed()) window.show();
  });
  return window;
}
