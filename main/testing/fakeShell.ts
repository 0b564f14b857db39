// A desktop for tests of the host: no screen, real folders, and everything that the host asked of it written down.
import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Message, Push, Request } from '#bridge/table.ts';
import { Emitter } from '#shell/emitter.ts';
import {
  JsonText,
  type DesktopShell,
  type MenuItem,
  type MessageHandler,
  type Rect,
  type RequestHandler,
  type ShellFolder,
  type ShellPage,
  type ShellTray,
  type ShellView,
  type ShellWindow,
  type ViewState,
  type WindowOptions,
} from '#shell/index.ts';
import { setDesktop, setMainWindow } from '../desktop.ts';
import { connectBridge } from '../handle.ts';

/**
 * The page's side of the bridge, without a browser. What the host sends lands in `pushes`, and
 * actions without an effect here are noted by name in `did`. The emitters are public so that a
 * test can fire the page's events itself.
 */
export class FakePage implements ShellPage {
  readonly id = randomBytes(4).toString('hex');
  readonly window: FakeWindow;
  readonly pushes: { channel: string; payload: unknown }[] = [];
  readonly did: string[] = [];
  readonly keys = new Map<string, () => void>();
  readonly loading = new Emitter();
  readonly loaded = new Emitter();
  readonly crashed = new Emitter();
  readonly destroyed = new Emitter();
  readonly newWindow = new Emitter<[string]>();
  readonly navigateAway = new Emitter<[string]>();
  /**
   * Field initialisers run from top to bottom, so an emitter must stand above the field that takes
   * its `on`.
   */
  onLoading = this.loading.on;
  onLoaded = this.loaded.on;
  onCrashed = this.crashed.on;
  onDestroyed = this.destroyed.on;
  onNewWindow = this.newWindow.on;
  onNavigateAway = this.navigateAway.on;
  /**
   * Fires after each push without saying which one; whoever waits searches the whole list again.
   */
  #heard = new Emitter();

  constructor(window: FakeWindow) {
    this.window = window;
  }
  send(channel: string, payload?: unknown): void {
    // Cloned, as on the way to another process: later changes by the host don't alter the record,
    // and a payload that can't be cloned, such as a function, throws here.
    this.pushes.push({ channel, payload: structuredClone(payload) });
    this.#heard.emit();
  }
  /** Every payload pushed on a channel so far. */
  pushed<P>(channel: Push<P>): P[] {
    return this.pushes.filter(push => push.channel === channel.channel).map(push => push.payload as P);
  }
  /** Waits for a push that fits, be it past or to come. */
  waitForPush<P>(channel: Push<P>, fits: (payload: P) => boolean = () => true): Promise<P> {
    return new Promise(resolve => {
      const look = () => {
        const found = this.pushed(channel).find(fits);
        // `find` answers undefined both when nothing fits and when the fitting payload is itself
        // undefined. The second search tells the two apart, so a push without a payload still
        // resolves the promise.
        if (
          found === undefined &&
          !this.pushes.some(push => push.channel === channel.channel && fits(push.payload as P))
        )
          return;
        off();
        resolve(found as P);
      };
      // Subscribed before the first look, because a push from the past that fits makes `look` call
      // `off` at once.
      const off = this.#heard.on(look);
      look();
    });
  }
  isDestroyed = () => this.window.isDestroyed();
  readonly reloading = new Emitter<[() => void]>();
  onReload = this.reloading.on;
  /**
   * A key has one listener; a later one for the same key takes its place.
   */
  onKey(key: string, listener: () => void) {
    this.keys.set(key, listener);
    return () => void this.keys.delete(key);
  }
  resetZoom = () => void this.did.push('resetZoom');
  /**
   * Both events fire before the call returns. Listeners of `onReload` are not asked; a test
   * reaches them through `reloading`.
   */
  reload(): void {
    this.did.push('reload');
    this.loading.emit();
    this.loaded.emit();
  }
  toggleDevTools = () => void this.did.push('toggleDevTools');
  clearCaches = async () => void this.did.push('clearCaches');
}

/**
 * A window whose state is held in plain fields for tests to read. Its events fire within the call
 * that causes them, so a test needn't wait for a screen.
 */
export class FakeWindow implements ShellWindow {
  /**
   * Made before the constructor's body runs: the page may keep the window, but can't read its
   * options or bounds while it is being built.
   */
  readonly page = new FakePage(this);
  readonly options: WindowOptions;
  readonly views: ShellView[] = [];
  readonly firstPaint = new Emitter();
  readonly closing = new Emitter<[() => void]>();
  readonly closed = new Emitter();
  readonly maximizing = new Emitter<[boolean]>();
  onFirstPaint = this.firstPaint.on;
  onClose = this.closing.on;
  onClosed = this.closed.on;
  onMaximized = this.maximizing.on;
  loaded?: { target: string; query?: Record<string, string> };
  visible = false;
  minimized = false;
  maximized = false;
  fullScreen = false;
  focusCount = 0;
  bounds: Rect;
  #destroyed = false;

  constructor(options: WindowOptions) {
    this.options = options;
    this.bounds = { x: 80, y: 60, width: options.width, height: options.height };
  }
  /**
   * Notes the target, then fires loading, loaded and first paint in this order. Whoever awaits the
   * call finds all three done.
   */
  async load(target: string, query?: Record<string, string>): Promise<void> {
    this.loaded = { target, query };
    this.page.loading.emit();
    this.page.loaded.emit();
    this.firstPaint.emit();
  }
  show = () => void (this.visible = true);
  hide = () => void (this.visible = false);
  isVisible = () => this.visible;
  /**
   * Counted rather than flagged, so that a test can tell one focus from two.
   */
  focus(): void {
    this.focusCount++;
  }
  /** As the user does it: refused when a listener cancels. */
  close(): void {
    let canceled = false;
    // A listener has to cancel during the event, as the result is read right after it.
    this.closing.emit(() => void (canceled = true));
    if (!canceled) this.destroy();
  }
  destroy(): void {
    // Makes a second call harmless, so `closed` fires once. The flag is set before the events, and
    // listeners that count the open windows no longer find this one.
    if (this.#destroyed) return;
    this.#destroyed = true;
    this.page.destroyed.emit();
    this.closed.emit();
  }
  minimize = () => void (this.minimized = true);
  restore = () => void (this.minimized = false);
  isMinimized = () => this.minimized;
  maximize(): void {
    this.maximized = true;
    this.maximizing.emit(true);
  }
  unmaximize(): void {
    this.maximized = false;
    this.maximizing.emit(false);
  }
  isMaximized = () => this.maximized;
  isFullScreen = () => this.fullScreen;
  /**
   * Copied on the way out, as `setBounds` copies on the way in, so a caller that changes its
   * rectangle doesn't move the window.
   */
  getBounds = () => ({ ...this.bounds });
  setBounds = (bounds: Rect) => void (this.bounds = { ...bounds });
  isDestroyed = () => this.#destroyed;
  addView(view: ShellView): void {
    // Taken out first, so a view that is added again moves to the end instead of standing there
    // twice: adding a to [a, b] gives [b, a].
    this.removeView(view);
    this.views.push(view);
  }
  removeView(view: ShellView): void {
    const index = this.views.indexOf(view);
    if (index >= 0) this.views.splice(index, 1);
  }
}

/**
 * A view that loads nothing from the network. `load` takes over the address and reports success at
 * once; a title or a failure is for the test to bring about through `current` and the emitters.
 */
export class FakeView implements ShellView {
  readonly changed = new Emitter<[boolean]>();
  readonly finished = new Emitter();
  readonly icon = new Emitter<[string]>();
  readonly newWindow = new Emitter<[string, boolean]>();
  onChange = this.changed.on;
  onLoaded = this.finished.on;
  onIcon = this.icon.on;
  onNewWindow = this.newWindow.on;
  readonly did: string[] = [];
  bounds?: Rect;
  visible = false;
  zoom = 1;
  current: ViewState = { url: '', title: '', canGoBack: false, canGoForward: false, loading: false };
  #destroyed = false;

  load(url: string): void {
    this.did.push(`load ${url}`);
    // A new object instead of a change in place, so a state handed out earlier keeps its old
    // address.
    this.current = { ...this.current, url };
    // A new document starts unscaled.
    this.zoom = 1;
    this.changed.emit(true);
    this.finished.emit();
  }
  /**
   * Moving through the history and reloading are only noted; `current` stays as it is until a test
   * replaces it.
   */
  back = () => void this.did.push('back');
  forward = () => void this.did.push('forward');
  reload = () => void this.did.push('reload');
  setBounds = (bounds: Rect) => void (this.bounds = bounds);
  setVisible = (visible: boolean) => void (this.visible = visible);
  setZoom = (factor: number) => void (this.zoom = factor);
  state = () => this.current;
  isDestroyed = () => this.#destroyed;
  /**
   * Sets the flag alone: unlike a window, a view sends no event when it goes.
   */
  destroy = () => void (this.#destroyed = true);
}

export class FakeTray implements ShellTray {
  readonly clicked = new Emitter();
  readonly doubleClicked = new Emitter();
  onClick = this.clicked.on;
  onDoubleClick = this.doubleClicked.on;
  tooltip = '';
  menu: MenuItem[] = [];
  destroyed = false;
  setTooltip = (text: string) => void (this.tooltip = text);
  setMenu = (menu: MenuItem[]) => void (this.menu = menu);
  destroy = () => void (this.destroyed = true);
  /** Chooses the menu's entry of that name. */
  choose(label: string): void {
    // Only the top level of the menu is searched, and the first entry of that name counts. An
    // absent entry, or one without a click, throws, so a misspelt label fails the test instead of
    // doing nothing.
    const item = this.menu.find(entry => 'label' in entry && entry.label === label);
    if (!item || !('click' in item)) throw new Error(`No menu entry "${label}"`);
    item.click?.();
  }
}

const folders: string[] = [];
const removeFolders = () => {
  // `splice(0)` empties the list while handing it over, so a second run has nothing left to
  // remove.
  for (const folder of folders.splice(0)) rmSync(folder, { recursive: true, force: true });
};
// Benchmarks use this desktop too, outside the test runner.
if (process.env.VITEST) (await import('vitest')).afterAll(removeFolders);
else process.once('exit', removeFolders);

/** A folder that lasts as long as the tests that use it. */
export function temporaryFolder(): string {
  // The system appends random characters to the prefix, so test files that run side by side get
  // folders of their own.
  const folder = mkdtempSync(join(tmpdir(), 'tesvo-test-'));
  folders.push(folder);
  return folder;
}

export interface FakeShellOptions {
  userData?: string;
  packaged?: boolean;
  /** False: another instance runs already. */
  firstInstance?: boolean;
  secretsAvailable?: boolean;
}

/**
 * Plays both the desktop and its user. The host's wishes land in public lists and fields, and a
 * test fires the emitters for what user or system would do. Requests and messages are kept by
 * channel; `ask` and `tell` call them from the page's side, and a page's `pushes` hold what comes
 * back unasked.
 */
export class FakeShell implements DesktopShell {
  readonly info;
  readonly secrets;
  readonly userData: string;
  /**
   * A listener that calls `hold` stops the quit under way; the program then goes on until `quit`
   * is called again.
   */
  readonly beforeQuit = new Emitter<[hold: () => void, bySignal?: boolean]>();
  readonly activated = new Emitter();
  readonly allWindowsClosed = new Emitter();
  readonly secondInstance = new Emitter();
  onBeforeQuit = this.beforeQuit.on;
  onActivate = this.activated.on;
  onAllWindowsClosed = this.allWindowsClosed.on;
  readonly created: FakeWindow[] = [];
  readonly trays: FakeTray[] = [];
  readonly views: FakeView[] = [];
  readonly opened: string[] = [];
  readonly dialogs: { title?: string; defaultPath?: string }[] = [];
  appMenu: MenuItem[] = [];
  /** The work area of the one screen. */
  screen: Rect = { x: 0, y: 0, width: 1920, height: 1080 };
  /** What the user picks in the next file dialogs; null dismisses them. */
  pick: string | null = null;
  /** What opening a file or folder answers. */
  openError = '';
  trayError?: Error;
  relaunch = false;
  /** The program has ended. */
  ended = false;
  readonly #options: FakeShellOptions;
  readonly #requests = new Map<string, RequestHandler>();
  readonly #messages = new Map<string, MessageHandler>();

  constructor(options: FakeShellOptions = {}) {
    this.#options = options;
    // Only a folder made here is removed at the end; one that was passed in stays with the caller.
    this.userData = options.userData ?? temporaryFolder();
    this.info = { packaged: options.packaged ?? false, version: '1.4.0', locale: 'en-US', runtimes: { fake: '1.0' } };
    // Made anew for each desktop: what one has encrypted another can't decrypt, even on the same
    // user data.
    const key = randomBytes(32);
    this.secrets = {
      available: () => options.secretsAvailable ?? true,
      encrypt(text: string) {
        const nonce = randomBytes(12);
        const cipher = createCipheriv('aes-256-gcm', key, nonce);
        const data = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()]);
        // Nonce in bytes 0 to 11, tag in 12 to 27, then the data, which `decrypt` cuts at the same
        // places. Five ASCII characters thus become 12 + 16 + 5 = 33 bytes.
        return Buffer.concat([nonce, cipher.getAuthTag(), data]);
      },
      decrypt(data: Buffer) {
        const cipher = createDecipheriv('aes-256-gcm', key, data.subarray(0, 12));
        // Has to come before `final`, which checks the tag and throws when data or key don't
        // match.
        cipher.setAuthTag(data.subarray(12, 28));
        return Buffer.concat([cipher.update(data.subarray(28)), cipher.final()]).toString('utf8');
      },
    };
  }
  /**
   * Only names the folders: `downloads` and `page` are not created here, so a test that writes
   * there has to make them.
   */
  path = (kind: ShellFolder) =>
    ({
      userData: this.userData,
      resources: join(import.meta.dirname, '..', '..', 'resources'),
      app: join(import.meta.dirname, '..', '..'),
      downloads: join(this.userData, 'downloads'),
      pageCaches: join(this.userData, 'page'),
    })[kind];
  setDiskCacheLimit = () => {};
  setWindowsAppId = () => {};
  acquireSingleInstance(onSecond: () => void): boolean {
    // Registered whatever the answer; the test plays the other instance by firing
    // `secondInstance`.
    this.secondInstance.on(onSecond);
    return this.#options.firstInstance ?? true;
  }
  whenReady = () => Promise.resolve();
  /**
   * Can fail at two points: a listener of `beforeQuit` holds it, or a window refuses to close. The
   * program has ended only when no window is left; until then a later call goes through both steps
   * again.
   */
  quit(): void {
    if (this.ended) return;
    let held = false;
    this.beforeQuit.emit(() => void (held = true));
    if (held) return;
    // `windows()` answers a fresh list, so windows that vanish during the loop don't upset it.
    for (const window of this.windows()) window.close();
    this.ended = this.windows().length === 0;
  }
  relaunchOnExit = (on: boolean) => void (this.relaunch = on);
  createWindow(options: WindowOptions): FakeWindow {
    const window = new FakeWindow(options);
    this.created.push(window);
    window.onClosed(() => {
      // The closing window already counts as destroyed here, so the last one finds the list empty.
      // This holds during a quit, too.
      if (this.windows().length === 0) this.allWindowsClosed.emit();
    });
    return window;
  }
  windows = () => this.created.filter(window => !window.isDestroyed());
  /**
   * The oldest window still open, whichever was focused last; null when there is none.
   */
  focusedWindow = () => this.windows()[0] ?? null;
  workArea = () => this.screen;
  onRequest(channel: string, handler: RequestHandler) {
    this.#requests.set(channel, handler);
    return () => void this.#requests.delete(channel);
  }
  onMessage(channel: string, handler: MessageHandler) {
    this.#messages.set(channel, handler);
    return () => void this.#messages.delete(channel);
  }
  createTray(): FakeTray {
    // Thrown before a tray is noted, so `trays` stays empty after a failure.
    if (this.trayError) throw this.trayError;
    const tray = new FakeTray();
    this.trays.push(tray);
    return tray;
  }
  setAppMenu = (menu: MenuItem[]) => void (this.appMenu = menu);
  saveDialog = async (_parent: ShellWindow | null, options: { title?: string; defaultPath?: string }) => {
    this.dialogs.push(options);
    return this.pick;
  };
  /**
   * Both kinds of dialog share one function: they are noted in the same list and answer the same
   * `pick`.
   */
  openDialog = this.saveDialog;
  async openUrl(url: string): Promise<void> {
    // Web and mail addresses pass, in upper or lower case. Others, such as `file:`, reject the
    // call and are not noted.
    if (!/^(https?|mailto):/i.test(url)) throw new Error(`Refused to open ${url}`);
    this.opened.push(url);
  }
  async openPath(path: string): Promise<string> {
    // An error is answered as text, not thrown, and the path is then not noted as opened.
    if (!this.openError) this.opened.push(path);
    return this.openError;
  }
  revealFile = (path: string) => void this.opened.push(path);
  createView(): FakeView {
    const view = new FakeView();
    this.views.push(view);
    return view;
  }

  /** Asks the host as the page does. */
  async ask<A extends unknown[], R>(request: Request<A, R>, ...args: A): Promise<R> {
    // Speaks for the oldest open window and needs one; with several, `askFrom` names the page.
    return this.askFrom(this.windows()[0]!.page, request, ...args);
  }
  async askFrom<A extends unknown[], R>(page: FakePage, request: Request<A, R>, ...args: A): Promise<R> {
    // Arguments and answer are cloned, as between processes, so page and host don't share an
    // object. A channel without a handler makes the call reject.
    const answer = await this.#requests.get(request.channel)!(page, ...structuredClone(args));
    // The host may answer with JSON in pieces, which are joined before parsing: '{"a":' and '1}'
    // give { a: 1 }.
    return (answer instanceof JsonText ? JSON.parse(answer.json.join('')) : structuredClone(answer)) as R;
  }
  /** Tells the host as the page does. */
  tell<A extends unknown[]>(message: Message<A>, ...args: A): void {
    this.#messages.get(message.channel)!(this.windows()[0]!.page, ...structuredClone(args));
  }
}

/** A desktop with one window whose page can call whatever the test's modules answer with `handle`. */
export function startFakeShell(options?: FakeShellOptions): FakeShell & { page: FakePage } {
  const shell = new FakeShell(options);
  // Both calls come before the window, so that its page finds the bridge connected.
  setDesktop(shell);
  connectBridge(shell);
  const window = shell.createWindow({
    title: 'Tesvo',
    width: 1400,
    height: 900,
    minWidth: 960,
    minHeight: 600,
    background: '#000000',
  });
  setMainWindow(window);
  // The page of this first window; it stays the same when the test opens more.
  return Object.assign(shell, { page: window.page });
}
