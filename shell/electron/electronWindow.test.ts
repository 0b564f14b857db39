/*
 * Checks the window's size, its hiding in full screen and the menu's reload against a mocked
 * Electron. The mock writes what it is told to do into `did`, and the tests compare that list,
 * order included.
 */
import type { BrowserWindowConstructorOptions } from 'electron';
import { afterEach, expect, test, vi } from 'vitest';
import { buildMenu } from './electronTray.ts';
import { ElectronWindow } from './electronWindow.ts';

/**
 * The mock's functions touch these two only when called, which is why they may be declared after
 * the factory has been moved to the top.
 */
const did: string[] = [];
let fullScreen = false;

vi.mock('electron', async () => {
  const { EventEmitter } = await import('node:events');
  class WebContents extends EventEmitter {
    session = { setPermissionRequestHandler() {}, setPermissionCheckHandler() {} };
    setWindowOpenHandler() {}
    reload = () => did.push('reloads');
  }
  class BrowserWindow extends EventEmitter {
    readonly options: BrowserWindowConstructorOptions;
    readonly webContents = new WebContents();
    constructor(options: BrowserWindowConstructorOptions) {
      super();
      this.options = options;
    }
    isFullScreen = () => fullScreen;
    setFullScreen = () => did.push('leaves full screen');
    hide = () => did.push('hides');
  }
  const screen = { getPrimaryDisplay: () => ({ workAreaSize: { width: 1280, height: 680 } }) };
  // Hands the template back unchanged, so a test can call an entry's `click` directly.
  const Menu = { buildFromTemplate: (template: unknown) => template };
  return { BrowserWindow, Menu, nativeImage: {}, Tray: class {}, WebContentsView: class {}, protocol: {}, screen };
});

const { platform } = process;
/**
 * `process.platform` cannot be assigned, so the property is redefined; `afterEach` puts the real
 * name back.
 */
const runOn = (name: string) => Object.defineProperty(process, 'platform', { value: name });
afterEach(() => {
  runOn(platform);
  did.length = 0;
});

const open = () =>
  new ElectronWindow({ title: '', width: 1760, height: 960, minWidth: 960, minHeight: 600, background: '#0a0a0f' });

test('a window is no larger than the screen, where its title bar would be out of reach', () => {
  // 1760 by 960 is asked for, and the work area of 1280 by 680 caps both sides.
  expect(open().native).toMatchObject({ options: { width: 1280, height: 680 } });
});

test.each([
  { system: 'darwin', isFull: true, atOnce: ['leaves full screen'], after: ['leaves full screen', 'hides'] },
  { system: 'darwin', isFull: false, atOnce: ['hides'], after: ['hides'] },
  { system: 'win32', isFull: true, atOnce: ['hides'], after: ['hides'] },
])('on $system, in full screen: $isFull, hiding leaves no empty screen behind', ({ system, isFull, atOnce, after }) => {
  runOn(system);
  fullScreen = isFull;
  const window = open();
  window.hide();
  expect(did).toEqual(atOnce);
  // Only the first case waits for this event; in the others it must not hide the window a second
  // time.
  window.native.emit('leave-full-screen');
  expect(did).toEqual(after);
});

test('the menu’s “Reload” asks before it takes the page away', () => {
  const { page } = open();
  const menu = buildMenu([{ role: 'reload' }], () => page.reloadForUser()) as unknown as { click: () => void }[];
  // This listener cancels each reload, so the first click does nothing. Calling `allow` removes
  // it, and the second click goes through.
  const allow = page.onReload(cancel => cancel());
  menu[0]!.click();
  expect(did).toEqual([]);
  allow();
  menu[0]!.click();
  expect(did).toEqual(['reloads']);
});
