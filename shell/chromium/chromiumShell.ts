/*
 * Gives the program its desktop, with windows, tray, menus, file dialogs and secrets, by steering
 * installed browsers. All of it rests on one `Beginning`, which brings the user data folder, the
 * main browser and the answer whether this is the first instance. Windows and handlers are
 * registered here, and whenever a window closes or its visibility changes, `#placeTray` decides
 * whether the tray must stand in for it. Quitting has a single path: `#quit` lets listeners hold
 * it back, and `#end` closes the browsers before the process exits.
 */
import { spawn } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, readFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { Emitter } from '../emitter.ts';
import type {
  DesktopShell,
  MenuItem,
  MessageHandler,
  OpenOptions,
  Rect,
  RequestHandler,
  SaveOptions,
  ShellFolder,
  ShellInfo,
  ShellWindow,
  TrayImage,
  ViewOptions,
  WindowOptions,
} from '../index.ts';
import { begin, root, type Beginning } from './beginning.ts';
import { Browser } from './browser.ts';
import { ChromiumTray } from './chromiumTray.ts';
import { ChromiumView } from './chromiumView.ts';
import { ChromiumWindow } from './chromiumWindow.ts';
import { listenForControl } from './control.ts';
import { FileDialogs } from './fileDialogs.ts';
import { menuLines, type MenuLine } from './menus.ts';
import { openPath, openUrl, revealFile } from './openOutside.ts';
import { secretStorage } from './secrets.ts';
import { showFailure } from './showFailure.ts';
import { ViewBrowsers } from './viewBrowsers.ts';

/** The desktop of machines without one of our own: an installed browser of the Chromium family draws it. */
export class ChromiumShell implements DesktopShell {
  readonly info: ShellInfo;
  readonly #paths: Record<ShellFolder, string>;
  readonly #beginning: Beginning;
  readonly #viewBrowsers: ViewBrowsers;
  /** For pages that belong into the user's own browser. */
  readonly #outside: Browser;
  readonly #windows = new Set<ChromiumWindow>();
  /**
   * Each window is handed this same object, so it is the one place where handlers are added and
   * removed. A channel has one handler of a kind: a later one replaces the earlier.
   */
  readonly #channels = { requests: new Map<string, RequestHandler>(), messages: new Map<string, MessageHandler>() };
  readonly #beforeQuit = new Emitter<[hold: () => void, bySignal: boolean]>();
  readonly #activate = new Emitter();
  readonly #allWindowsClosed = new Emitter();
  readonly dialogs: FileDialogs;
  tray: ChromiumTray | undefined;
  #menu: MenuItem[] = [];
  #relaunches = false;
  /**
   * Set once and never taken back. From then on further quits are ignored, the tray stays away,
   * windows that fail to open are not reported and `onAllWindowsClosed` is silent, since the
   * windows now go because of the quit.
   */
  #ends = false;

  readonly onBeforeQuit = this.#beforeQuit.on;
  readonly onActivate = this.#activate.on;
  readonly onAllWindowsClosed = this.#allWindowsClosed.on;
  readonly secrets;

  constructor(beginning = begin()) {
    this.#beginning = beginning;
    const { version } = JSON.parse(readFileSync(join(root, 'package.json'), 'utf8')) as { version: string };
    this.info = {
      packaged: false,
      version,
      // Asked for by a diagnostic report alone, and its data take 5 MB.
      get locale() {
        return Intl.DateTimeFormat().resolvedOptions().locale;
      },
      runtimes: { shell: 'chromium', node: process.versions.node, v8: process.versions.v8 },
    };
    const { userData, browserFolder } = beginning;
    const downloads = downloadsFolder();
    this.#paths = {
      userData,
      resources: join(root, 'resources'),
      app: root,
      downloads,
      pageCaches: join(browserFolder, 'Default'),
    };
    this.#viewBrowsers = new ViewBrowsers(join(userData, 'views'), name =>
      this.#showDialog(null, 'save', { defaultPath: name }),
    );
    this.#outside = new Browser(join(userData, 'outside'), []);
    this.dialogs = new FileDialogs(downloads);
    // Beside the user data a copy of the folder would hold key and secrets together.
    const configuration = process.env['XDG_CONFIG_HOME'] || join(homedir(), '.config');
    // The key file is named after the path of the user data, so two data folders have separate
    // keys. A folder that is moved gets another name here and with it another key, which can't
    // read the secrets stored before.
    const name = createHash('sha256').update(userData).digest('hex').slice(0, 16);
    this.secrets = secretStorage(join(configuration, 'tesvo', `${name}.key`));
    // With a listener Node no longer ends the process at these signals, so the browsers can be
    // closed first. Listeners of `onBeforeQuit` learn that a signal asked and may still hold the
    // quit.
    for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(signal, () => this.#quit(true));
  }

  path(kind: ShellFolder): string {
    return this.#paths[kind];
  }

  setDiskCacheLimit(): void {}

  setWindowsAppId(): void {}

  acquireSingleInstance(onSecond: () => void): boolean {
    const { isFirstInstance, second } = this.#beginning;
    second.on(onSecond);
    // A later instance must leave the first one's socket alone.
    const control = process.env['TESVO_CONTROL'];
    if (isFirstInstance && control) listenForControl(this, control);
    return isFirstInstance;
  }

  async whenReady(): Promise<void> {}

  quit(): void {
    this.#quit(false);
  }

  /**
   * `held` is read right after the listeners were called, so a listener must call `hold` before it
   * returns; a call after an await comes too late. A held quit changes nothing, and the next one
   * asks again.
   */
  #quit(bySignal: boolean): void {
    if (this.#ends) return;
    let held = false;
    this.#beforeQuit.emit(() => {
      held = true;
    }, bySignal);
    if (held) return;
    this.#ends = true;
    void this.#end();
  }

  relaunchOnExit(on: boolean): void {
    this.#relaunches = on;
  }

  createWindow(options: WindowOptions): ShellWindow {
    const window = new ChromiumWindow(this.#beginning, options, this.#channels);
    this.#windows.add(window);
    window.opened.catch(async (error: unknown) => {
      if (this.#ends) return;
      // Nobody would learn of a program without a window, and the next start would find this one in its way.
      await showFailure(error).catch((failure: unknown) => console.error('[shell]', failure));
      this.quit();
    });
    window.onVisibility(() => this.#placeTray());
    // The window is taken out first, because both steps after it look at the set: with the last
    // one gone the tray appears, and only then do listeners hear that no window is left.
    window.onClosed(() => {
      this.#windows.delete(window);
      this.#placeTray();
      if (this.#windows.size === 0 && !this.#ends) this.#allWindowsClosed.emit();
    });
    window.page.onDesktop(message => {
      if (message.kind === 'menu') window.page.callDesktop('menu', this.menu(window));
      // The page answers with an index into the list that `menu` builds, in which separators count
      // too. An index without an entry, or an entry without an action, does nothing.
      if (message.kind === 'choose') this.menu(window)[message.entry]?.choose?.();
    });
    return window;
  }

  windows(): ChromiumWindow[] {
    return [...this.#windows];
  }

  focusedWindow(): ChromiumWindow | null {
    return this.windows().find(window => window.isFocused()) ?? null;
  }

  workArea(near: Rect): Rect {
    return this.#beginning.screens.workArea(near);
  }

  onRequest(channel: string, handler: RequestHandler): () => void {
    this.#channels.requests.set(channel, handler);
    return () => void this.#channels.requests.delete(channel);
  }

  onMessage(channel: string, handler: MessageHandler): () => void {
    this.#channels.messages.set(channel, handler);
    return () => void this.#channels.messages.delete(channel);
  }

  createTray(image: TrayImage): ChromiumTray {
    const tray = new ChromiumTray(image, this.#beginning, () => {
      this.tray = undefined;
    });
    this.tray = tray;
    // The windows may all be put away already, and no event of theirs would then bring the new
    // tray up.
    this.#placeTray();
    return tray;
  }

  setAppMenu(menu: MenuItem[]): void {
    this.#menu = menu;
  }

  /** What F10 shows: the program's menu and, under it, the tray's. */
  menu(window: ChromiumWindow): MenuLine[] {
    // If the program's menu gives one line, that is entry 0, the separator is 1, the tray's icon
    // 2, the tray's own separator 3 and its first menu entry 4.
    return [...menuLines(this.#menu, window), ...(this.tray ? [{ label: '' }, ...this.tray.lines] : [])];
  }

  saveDialog(parent: ShellWindow | null, options: SaveOptions): Promise<string | null> {
    return this.#showDialog(parent, 'save', options);
  }

  openDialog(parent: ShellWindow | null, options: OpenOptions): Promise<string | null> {
    return this.#showDialog(parent, 'open', options);
  }

  /** Where the system has no browser for the user, as for root, Tesvo's own shows the page. */
  async openUrl(url: string): Promise<void> {
    try {
      await openUrl(url);
    } catch (error) {
      // A browser window can stand in for web pages alone; for other addresses, such as mailto:,
      // the caller gets the failure.
      if (!/^https?:/i.test(url)) throw error;
      console.warn('[shell] The page opens in a window of the program:', error);
      const page = await this.#outside.openPage({ bounds: { width: 1100, height: 800 }, background: '#ffffff' });
      await page.hasDocument;
      await page.session.send('Page.navigate', { url });
    }
  }

  openPath(path: string): Promise<string> {
    return openPath(path);
  }

  revealFile(path: string): void {
    revealFile(path).catch(error => console.warn('[shell]', error));
  }

  createView(options: ViewOptions): ChromiumView {
    return new ChromiumView(this.#viewBrowsers.open, this.#beginning.screens, options);
  }

  async #showDialog(parent: ShellWindow | null, mode: 'save' | 'open', options: SaveOptions): Promise<string | null> {
    // A parent counts only while it is among the open windows. Otherwise the focused window asks,
    // or else the oldest, as the set keeps the order of opening.
    const window = this.windows().find(one => one === parent) ?? this.focusedWindow() ?? this.windows()[0];
    if (!window) throw new Error('There is no window to ask for a file in');
    return this.dialogs.show(window, mode, options);
  }

  #placeTray(): void {
    // `every` is true for an empty list, so the tray also stands there when no window exists. One
    // window still in view is enough to keep it away.
    this.tray?.setWindowShown(!this.#ends && this.windows().every(window => window.isPutAway()));
  }

  async #end(): Promise<void> {
    await Promise.all([this.#beginning.browser.close(), this.#viewBrowsers.close(), this.#outside.close()]);
    if (this.#relaunches) {
      // Started from the exit handler, the new process comes after the browsers have closed and
      // given up their profiles. It gets the same Node options and arguments; `argv[0]` is left
      // out because `execPath` takes its place.
      process.once('exit', () =>
        spawn(process.execPath, [...process.execArgv, ...process.argv.slice(1)], {
          stdio: 'inherit',
          detached: true,
        }).unref(),
      );
    }
    process.exit();
  }
}

function downloadsFolder(): string {
  const folder = join(homedir(), 'Downloads');
  return existsSync(folder) ? folder : homedir();
}
