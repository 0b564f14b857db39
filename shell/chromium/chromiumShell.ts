import { spawn } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, readFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { join, resolve } from 'node:path';
import { Emitter } from '../emitter.ts';
import type {
  DesktopShell,
  MenuItem,
  MessageHandler,
  RequestHandler,
  ShellFolder,
  ShellInfo,
  ShellWindow,
  TrayImage,
} from '../index.ts';
import { Browser } from './browser.ts';
import { ChromiumTray } from './chromiumTray.ts';
import { ChromiumView } from './chromiumView.ts';
import { ChromiumWindow } from './chromiumWindow.ts';
import { listenForControl } from './control.ts';
import { FileDialogs } from './fileDialogs.ts';
import { menuLines, type MenuLine } from './menus.ts';
import { openPath, openUrl, revealFile } from './openOutside.ts';
import { Screens } from './screens.ts';
import { secretStorage } from './secrets.ts';
import { acquireSingleInstance } from './singleInstance.ts';
import { ViewBrowsers } from './viewBrowsers.ts';

const root = resolve(import.meta.dirname, '..', '..');

const SMALLEST_CACHE = 1024 * 1024;
/** What the first window will probably ask for, so that it doesn't jump when it does. */
const LIKELY_SIZE = { width: 1760, height: 960 };
const LIKELY_BACKGROUND = '#0a0a0f';

/** The desktop of machines without one of our own: an installed browser of the Chromium family draws it. */
export class ChromiumShell implements DesktopShell {
  readonly info: ShellInfo;
  readonly #paths: Record<ShellFolder, string>;
  readonly #browser: Browser;
  readonly #viewBrowsers: ViewBrowsers;
  readonly #screens = new Screens();
  readonly #windows = new Set<ChromiumWindow>();
  readonly #channels = { requests: new Map<string, RequestHandler>(), messages: new Map<string, MessageHandler>() };
  readonly #second = new Emitter();
  readonly #beforeQuit = new Emitter<[hold: () => void]>();
  readonly #activate = new Emitter();
  readonly #allWindowsClosed = new Emitter();
  readonly dialogs: FileDialogs;
  tray: ChromiumTray | undefined;
  #menu: MenuItem[] = [];
  #isFirstInstance: boolean | undefined;
  #relaunches = false;
  #ends = false;

  readonly onBeforeQuit = this.#beforeQuit.on;
  readonly onActivate = this.#activate.on;
  readonly onAllWindowsClosed = this.#allWindowsClosed.on;
  readonly secrets;

  constructor() {
    const { version } = JSON.parse(readFileSync(join(root, 'package.json'), 'utf8')) as { version: string };
    this.info = {
      packaged: false,
      version,
      locale: Intl.DateTimeFormat().resolvedOptions().locale,
      runtimes: { shell: 'chromium', node: process.versions.node, v8: process.versions.v8 },
    };
    const userData = resolve(process.env['TESVO_USER_DATA'] || join(root, '.data'));
    const browserFolder = join(userData, 'browser');
    const downloads = downloadsFolder();
    this.#paths = {
      userData,
      resources: join(root, 'resources'),
      app: root,
      downloads,
      pageCaches: join(browserFolder, 'Default'),
    };
    this.#browser = new Browser(browserFolder, [
      // The page has no business in any network; a development server on this machine needs no names.
      '--host-resolver-rules=MAP * ~NOTFOUND, EXCLUDE localhost, EXCLUDE 127.0.0.1',
      `--disk-cache-size=${SMALLEST_CACHE}`,
    ]);
    this.#viewBrowsers = new ViewBrowsers(join(userData, 'views'), downloads);
    this.dialogs = new FileDialogs(downloads);
    // Beside the user data a copy of the folder would hold key and secrets together.
    const configuration = process.env['XDG_CONFIG_HOME'] || join(homedir(), '.config');
    const name = createHash('sha256').update(userData).digest('hex').slice(0, 16);
    this.secrets = secretStorage(join(configuration, 'tesvo', `${name}.key`));
    for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(signal, () => this.quit());
  }

  path(kind: ShellFolder): string {
    return this.#paths[kind];
  }

  /** The page's files come from the shell itself and never enter the browser's cache, which stays at its smallest. */
  setDiskCacheLimit(): void {}

  setWindowsAppId(): void {}

  /** Lets the browser start while the program is still loading, unless the program runs already. */
  startBrowser(): void {
    this.#isFirstInstance = acquireSingleInstance(join(this.#paths.userData, 'instance'), () => this.#second.emit());
    if (this.#isFirstInstance) {
      this.#browser.start({ bounds: this.#screens.centre(LIKELY_SIZE), background: LIKELY_BACKGROUND });
    }
  }

  acquireSingleInstance(onSecond: () => void): boolean {
    if (this.#isFirstInstance === undefined) this.startBrowser();
    this.#second.on(onSecond);
    // A later instance must leave the first one's socket alone.
    const control = process.env['TESVO_CONTROL'];
    if (this.#isFirstInstance && control) listenForControl(this, control);
    return this.#isFirstInstance!;
  }

  async whenReady(): Promise<void> {}

  quit(): void {
    if (this.#ends) return;
    let held = false;
    this.#beforeQuit.emit(() => {
      held = true;
    });
    if (held) return;
    this.#ends = true;
    void this.#end();
  }

  relaunchOnExit(on: boolean): void {
    this.#relaunches = on;
  }

  createWindow(options: Parameters<DesktopShell['createWindow']>[0]): ShellWindow {
    const window = new ChromiumWindow(this.#browser, this.#screens, options, this.#channels);
    this.#windows.add(window);
    window.onVisibility(() => this.#placeTray());
    window.onClosed(() => {
      this.#windows.delete(window);
      this.#placeTray();
      if (this.#windows.size === 0 && !this.#ends) this.#allWindowsClosed.emit();
    });
    window.page.onDesktop(message => {
      if (message.kind === 'menu') window.page.callDesktop('menu', this.menu(window));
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

  workArea(near: Parameters<DesktopShell['workArea']>[0]): ReturnType<DesktopShell['workArea']> {
    return this.#screens.workArea(near);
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
    const tray = new ChromiumTray(image, this.#browser, this.#screens, () => {
      this.tray = undefined;
    });
    this.tray = tray;
    this.#placeTray();
    return tray;
  }

  setAppMenu(menu: MenuItem[]): void {
    this.#menu = menu;
  }

  /** What F10 shows: the program's menu and, under it, the tray's. */
  menu(window: ChromiumWindow): MenuLine[] {
    return [...menuLines(this.#menu, window), ...(this.tray ? [{ label: '' }, ...this.tray.lines] : [])];
  }

  saveDialog(parent: ShellWindow | null, options: Parameters<DesktopShell['saveDialog']>[1]): Promise<string | null> {
    return this.#showDialog(parent, 'save', options);
  }

  openDialog(parent: ShellWindow | null, options: Parameters<DesktopShell['openDialog']>[1]): Promise<string | null> {
    return this.#showDialog(parent, 'open', options);
  }

  openUrl(url: string): Promise<void> {
    return openUrl(url);
  }

  openPath(path: string): Promise<string> {
    return openPath(path);
  }

  revealFile(path: string): void {
    revealFile(path).catch(error => console.warn('[shell]', error));
  }

  createView(options: Parameters<DesktopShell['createView']>[0]): ChromiumView {
    return new ChromiumView(this.#viewBrowsers.open, this.#screens, options);
  }

  async #showDialog(
    parent: ShellWindow | null,
    mode: 'save' | 'open',
    options: Parameters<FileDialogs['show']>[2],
  ): Promise<string | null> {
    const window = this.windows().find(one => one === parent) ?? this.focusedWindow() ?? this.windows()[0];
    if (!window) throw new Error('There is no window to ask for a file in');
    return this.dialogs.show(window, mode, options);
  }

  #placeTray(): void {
    this.tray?.setWindowShown(!this.#ends && this.windows().every(window => window.isPutAway()));
  }

  async #end(): Promise<void> {
    await Promise.all([this.#browser.close(), this.#viewBrowsers.close()]);
    if (this.#relaunches) {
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
