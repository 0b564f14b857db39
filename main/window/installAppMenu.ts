import type { DesktopShell } from '#shell/index.ts';

/** The page draws its own title bar, so the menu counts for its shortcuts, and on macOS for the menu bar. */
export function installAppMenu(shell: DesktopShell): void {
  shell.setAppMenu([
    ...(process.platform === 'darwin' ? [{ role: 'appMenu' } as const] : []),
    { role: 'editMenu' },
    {
      label: 'View',
      // No zoom entries: the page zooms its content itself.
      submenu: [
        { role: 'reload' },
        { role: 'forceReload' },
        { role: 'toggleDevTools' },
        { type: 'separator' },
        { role: 'toggleFullScreen' },
      ],
    },
    { role: 'windowMenu' },
  ]);
}
