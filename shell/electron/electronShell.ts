/*
 * Runs the desktop in Electron's main process: it prepares the app, creates windows, views and
 * trays, shows dialogs and answers what pages send. The constructor does the work that must come
 * before Electron is ready, and `whenReady` resolves once the page protocol is served. A page's
 * request or message is matched first to the window it came from, then to the handler kept under
 * its channel name. The set of open windows serves several of these paths: it finds the sender,
 * the focused window and the native parent of a dialog.
 */
import { mkdirSync } from 'node:fs';
import { isAbsolute, join, resolve } from 'node:path';
import {
  app,
  dialog,
  ipcMain,
  Menu,
  safeStorage,
  screen,
  shell,
  type IpcMainEvent,
  type IpcMainInvokeEvent,
} from 'electron';
import { table } from '#bridge/index.ts';
import { describe } from '#bridge/makeBridge.ts';
import {
  JsonText,
  type DesktopShell,
  type MenuItem,
  type MessageHandler,
  type Off,
  type OpenOptions,
  type Rect,
  type RequestHandler,
  type SaveOptions,
  type SecretStorage,
  type ShellFolder,
  type ShellInfo,
  type ShellTray,
  type ShellView,
  type ShellWindow,
  type TrayImage,
  type ViewOptions,
  type WindowOptions,
} from '../index.ts';
import { outsideAddress } from '../outsideAddress.ts';
import { buildMenu, ElectronTray } from './electronTray.ts';
import { ElectronView } from './electronView.ts';
import { ElectronWindow } from './electronWindow.ts';
import { DESCRIPTION, MESSAGE, REQUEST, type Answer } from './messages.ts';
import { registerPageProtocol, servePages } from './pageProtocol.ts';

/** The built host lies in `dist/host`, beside the page, in the sources as in the installed program. */
const root = join(import.meta.dirname, '..', '..');

/** The desktop of the installed program on macOS and Windows. */
export class ElectronShell implements DesktopShell {
  /**
   * `createWindow` adds to it and the window's `closed` event removes, so no lookup here meets a
   * destroyed window for long.
   */
  readonly #windows = new Set<ElectronWindow>();
  readonly #requests = new Map<string, RequestHandler>();
  readonly #messages = new Map<string, MessageHandler>();
  readonly #ready: Promise<void>;
  /**
   * Read only at `will-quit`, so the last call of `relaunchOnExit` before that counts.
   */
  #relaunches = false;

  readonly secrets: SecretStorage = {
    available: () => safeStorage.isEncryptionAvailable(),
    encrypt: text => safeStorage.encryptString(text),
    decrypt: data => safeStorage.decryptString(data),
  };

  constructor() {
    // The variable wins, in the installed program too. Without it, a program run from its sources
    // keeps its data in `.data` under the root.
    const userData = process.env['TESVO_USER_DATA'] || (app.isPackaged ? '' : join(root, '.data'));
    if (userData) {
      // The platform takes only a folder that exists.
      mkdirSync(userData, { recursive: true, mode: 0o700 });
      app.setPath('userData', resolve(userData));
    }
    // Otherwise a page's storage reaches the disk only after seconds: a killed program would forget its newest settings.
    app.commandLine.appendSwitch('enable-aggressive-domstorage-flushing');
    registerPageProtocol();
    // `protocol.handle` works only after the app is ready. Callers wait for both steps, so a
    // window loaded after `whenReady` finds its page served.
    this.#ready = app.whenReady().then(servePages);
    // With a listener, even one that does nothing, the program stays when its last window has closed.
    app.on('window-all-closed', () => {});
    // `relaunch` only books a new start for when this process exits. Booked this late, it isn't
    // left over from a quit that a `before-quit` listener held back.
    app.on('will-quit', () => this.#relaunches && app.relaunch());
    this.#answerPages();
  }

  get info(): ShellInfo {
    const { electron, chrome, v8 } = process.versions;
    return {
      packaged: app.isPackaged,
      version: app.getVersion(),
      locale: app.getLocale(),
      runtimes: { electron, chrome, v8 },
    };
  }

  /**
   * Page caches lie in the user data folder, so they follow the path set in the constructor.
   */
  path(kind: ShellFolder): string {
    switch (kind) {
      case 'app':
        return root;
      case 'resources':
        return app.isPackaged ? process.resourcesPath : join(root, 'resources');
      case 'pageCaches':
        return app.getPath('userData');
      case 'userData':
      case 'downloads':
        return app.getPath(kind);
    }
  }

  /**
   * Chromium reads its switches as it starts, so this must be called before the app is ready.
   */
  setDiskCacheLimit(bytes: number): void {
    app.commandLine.appendSwitch('disk-cache-size', String(bytes));
  }

  setWindowsAppId(id: string): void {
    if (process.platform === 'win32') app.setAppUserModelId(id);
  }

  /**
   * The listener is in place before the lock is asked for, so no second start goes unheard. False
   * means another instance holds the lock; this process runs on until the caller ends it.
   */
  acquireSingleInstance(onSecond: () => void): boolean {
    app.on('second-instance', onSecond);
    return app.requestSingleInstanceLock();
  }

  whenReady(): Promise<void> {
    return this.#ready;
  }

  /**
   * `hold` works only while the listener runs: once the event has been dispatched,
   * `preventDefault` comes too late. A listener that has to wait for something must hold first and
   * call `quit` again later.
   */
  onBeforeQuit(listener: (hold: () => void) => void): Off {
    const heard = (event: { preventDefault(): void }) => listener(() => event.preventDefault());
    app.on('before-quit', heard);
    return () => void app.off('before-quit', heard);
  }

  onActivate(listener: () => void): Off {
    app.on('activate', listener);
    return () => void app.off('activate', listener);
  }

  onAllWindowsClosed(listener: () => void): Off {
    app.on('window-all-closed', listener);
    return () => void app.off('window-all-closed', listener);
  }

  quit(): void {
    app.quit();
  }

  relaunchOnExit(on: boolean): void {
    this.#relaunches = on;
  }

  createWindow(options: WindowOptions): ShellWindow {
    const window = new ElectronWindow(options);
    this.#windows.add(window);
    window.onClosed(() => this.#windows.delete(window));
    return window;
  }

  /**
   * A copy, so a caller may close windows while going through the list.
   */
  windows(): ShellWindow[] {
    return [...this.#windows];
  }

  focusedWindow(): ElectronWindow | null {
    return this.#windows.values().find(window => window.native.isFocused()) ?? null;
  }

  workArea(near: Rect): Rect {
    return screen.getDisplayMatching(near).workArea;
  }

  /**
   * A channel has one handler; registering again replaces the earlier one.
   */
  onRequest(channel: string, handler: RequestHandler): Off {
    this.#requests.set(channel, handler);
    return () => void this.#requests.delete(channel);
  }

  onMessage(channel: string, handler: MessageHandler): Off {
    this.#messages.set(channel, handler);
    return () => void this.#messages.delete(channel);
  }

  createTray(image: TrayImage): ShellTray {
    return new ElectronTray(image);
  }

  setAppMenu(menu: MenuItem[]): void {
    // The focused window is looked up at the click, not when the menu is built. With none focused,
    // the entry does nothing.
    Menu.setApplicationMenu(buildMenu(menu, () => this.focusedWindow()?.page.reloadForUser()));
  }

  async saveDialog(parent: ShellWindow | null, options: SaveOptions): Promise<string | null> {
    const { defaultPath = '' } = options;
    // A bare name such as `bill.csv` is proposed in the downloads folder; an absolute path is
    // kept.
    const proposed = isAbsolute(defaultPath) ? defaultPath : join(app.getPath('downloads'), defaultPath);
    const wanted = { ...options, defaultPath: proposed };
    // With a parent, the dialog is attached to that window; otherwise it stands alone.
    const window = this.#nativeOf(parent);
    const { filePath } = await (window ? dialog.showSaveDialog(window, wanted) : dialog.showSaveDialog(wanted));
    return filePath || null;
  }

  async openDialog(parent: ShellWindow | null, options: OpenOptions): Promise<string | null> {
    // Placed after the spread, so options cannot replace it. Without multiple selection the list
    // holds one path at most, and none when the user cancels.
    const wanted = { ...options, properties: ['openFile' as const] };
    const window = this.#nativeOf(parent);
    const { filePaths } = await (window ? dialog.showOpenDialog(window, wanted) : dialog.showOpenDialog(wanted));
    return filePaths[0] ?? null;
  }

  /**
   * Being async, it turns anything `outsideAddress` throws into a rejection, and the system is
   * then not asked.
   */
  async openUrl(url: string): Promise<void> {
    await shell.openExternal(outsideAddress(url));
  }

  /**
   * A failure does not reject: the promise resolves with the system's error message.
   */
  openPath(path: string): Promise<string> {
    return shell.openPath(path);
  }

  revealFile(path: string): void {
    shell.showItemInFolder(path);
  }

  createView(options: ViewOptions): ShellView {
    return new ElectronView(options);
  }

  /**
   * Comparing by identity yields the native window without a cast. Null or an already closed
   * parent gives undefined.
   */
  #nativeOf(parent: ShellWindow | null) {
    return this.#windows.values().find(window => window === parent)?.native;
  }

  /** Only our page's own document is answered, whatever else runs in a window or view. */
  #pageOf(event: IpcMainEvent | IpcMainInvokeEvent) {
    return this.#windows.values().find(window => window.page.isSender(event))?.page;
  }

  #answerPages(): void {
    const description = describe(table);
    // The preload script blocks until this value is set, so it must be set within the listener.
    ipcMain.on(DESCRIPTION, event => {
      event.returnValue = description;
    });
    // A message has no reply, so one without a known page or handler is dropped silently.
    ipcMain.on(MESSAGE, (event, channel: string, args: unknown[]) => {
      const page = this.#pageOf(event);
      if (page) this.#messages.get(channel)?.(page, ...args);
    });
    // Every outcome, a missing page or handler included, becomes an `Answer`; the preload script
    // turns `error` back into a thrown error.
    ipcMain.handle(REQUEST, async (event, channel: string, args: unknown[]): Promise<Answer> => {
      try {
        const page = this.#pageOf(event);
        const handler = this.#requests.get(channel);
        if (!page || !handler) throw new Error(`Nothing answers ${channel}`);
        const value = await handler(page, ...args);
        // Cloning between processes does not keep a class, so the text of a `JsonText` travels in
        // a plain object.
        return { value: value instanceof JsonText ? { json: value.json } : value };
      } catch (error) {
        return { error: error instanceof Error ? error.message : String(error) };
      }
    });
  }
}
