/*
 * Translates the shell's own menu and image descriptions into Electron's and wraps a tray icon
 * around them. `buildMenu` serves the application menu as well as the tray's, but the tray passes
 * no `reload`. The image is read and checked before the tray exists, so a bad file leaves no icon
 * behind.
 */
import { readFileSync } from 'node:fs';
import { Menu, nativeImage, Tray, type MenuItemConstructorOptions, type NativeImage } from 'electron';
import type { MenuItem, MenuRole, Off, ShellTray, TrayImage } from '../index.ts';

const ROLES: Record<Exclude<MenuRole, 'reload'>, NonNullable<MenuItemConstructorOptions['role']>> = {
  appMenu: 'appMenu',
  editMenu: 'editMenu',
  windowMenu: 'windowMenu',
  forceReload: 'forceReload',
  toggleDevTools: 'toggleDevTools',
  toggleFullScreen: 'togglefullscreen',
};

/** `reload`: the platform's own entry would ask nobody. */
export function buildMenu(items: MenuItem[], reload?: () => void): Menu {
  // Calls itself for submenus at any depth. An item with a role keeps only the role; its other
  // fields are dropped.
  const build = (item: MenuItem): MenuItemConstructorOptions => {
    if ('role' in item) {
      if (item.role !== 'reload') return { role: ROLES[item.role] };
      return { label: 'Reload', accelerator: 'CommandOrControl+R', ...(reload && { click: reload }) };
    }
    return 'submenu' in item ? { ...item, submenu: item.submenu.map(build) } : item;
  };
  return Menu.buildFromTemplate(items.map(build));
}

function readImage({ file, doubleFile, size, template }: TrayImage): NativeImage {
  let image = nativeImage.createFromPath(file);
  if (doubleFile) {
    // Starts again from nothing, so both files become one image, each for its own screen scale. A
    // missing file throws here, while `createFromPath` gives an empty image that the check below
    // catches.
    image = nativeImage.createEmpty();
    image.addRepresentation({ scaleFactor: 1, buffer: readFileSync(file) });
    image.addRepresentation({ scaleFactor: 2, buffer: readFileSync(doubleFile) });
  }
  if (image.isEmpty()) throw new Error('Tray icon could not be loaded');
  if (size) image = image.resize({ width: size, height: size });
  // Must follow `resize`, which returns a new image.
  if (template) image.setTemplateImage(true);
  return image;
}

export class ElectronTray implements ShellTray {
  readonly #native: Tray;

  constructor(image: TrayImage) {
    this.#native = new Tray(readImage(image));
  }

  setTooltip(text: string): void {
    this.#native.setToolTip(text);
  }

  setMenu(menu: MenuItem[]): void {
    this.#native.setContextMenu(buildMenu(menu));
  }

  onClick(listener: () => void): Off {
    this.#native.on('click', listener);
    return () => void this.#native.off('click', listener);
  }

  onDoubleClick(listener: () => void): Off {
    this.#native.on('double-click', listener);
    return () => void this.#native.off('double-click', listener);
  }

  destroy(): void {
    this.#native.destroy();
  }
}
