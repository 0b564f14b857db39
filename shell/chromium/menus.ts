/*
 * Turns a nested menu into one flat list of lines, each with the callback that choosing it runs.
 * Items are told apart by the property they carry: submenus recurse, and roles become ready-made
 * lines that act on the window or its page. Building the list runs none of these actions.
 */
import type { MenuItem, MenuRole } from '../index.ts';
import type { ChromiumWindow } from './chromiumWindow.ts';
import type { MenuEntry } from './messages.ts';

/** A line of a menu and what choosing it does. */
export interface MenuLine extends MenuEntry {
  /**
   * Missing on headings, separators and items without a click handler.
   */
  choose?: () => void;
}

/**
 * One object stands for every separator, so it must not be changed.
 */
const SEPARATOR: MenuLine = { label: '' };

/** The lines that a menu has when all of it is shown at once, its submenus under headings. */
export function menuLines(items: MenuItem[], window: ChromiumWindow | undefined): MenuLine[] {
  return items.flatMap((item): MenuLine[] => {
    if ('type' in item) return [SEPARATOR];
    // Without a window a role has nothing to act on and yields no lines.
    if ('role' in item) return window ? roleLines(item.role, window) : [];
    // A submenu File with Open and Quit gives three lines: the heading, Open, Quit. Deeper
    // submenus land in the same flat list.
    if ('submenu' in item) return [{ label: item.label, heading: true }, ...menuLines(item.submenu, window)];
    const { label, enabled = true, click } = item;
    return [{ label, enabled, ...(click ? { choose: click } : {}) }];
  });
}

function roleLines(role: MenuRole, window: ChromiumWindow): MenuLine[] {
  const { page } = window;
  // The page is taken when the lines are built, and the command goes to it when the line is
  // chosen.
  const edit = (label: string, command: string): MenuLine => ({ label, choose: () => page.edit(command) });
  switch (role) {
    case 'appMenu':
      return [];
    case 'editMenu':
      return [
        { label: 'Edit', heading: true },
        edit('Undo', 'undo'),
        edit('Redo', 'redo'),
        edit('Cut', 'cut'),
        edit('Copy', 'copy'),
        edit('Paste', 'paste'),
        edit('Select All', 'selectAll'),
      ];
    case 'windowMenu':
      return [
        { label: 'Window', heading: true },
        { label: 'Minimize', choose: () => window.minimize() },
        { label: 'Close', choose: () => window.close() },
      ];
    case 'reload':
      return [{ label: 'Reload', choose: () => page.reloadForUser() }];
    case 'forceReload':
      return [{ label: 'Force Reload', choose: () => page.reload({ force: true }) }];
    case 'toggleDevTools':
      return [{ label: 'Toggle Developer Tools', choose: () => page.toggleDevTools() }];
    case 'toggleFullScreen':
      return [{ label: 'Toggle Full Screen', choose: () => window.toggleFullScreen() }];
  }
}
