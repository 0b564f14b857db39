import { setTimeout as delay } from 'node:timers/promises';
import { Emitter } from '../emitter.ts';
import type { Rect, ShellView, ShellWindow, WindowOptions } from '../index.ts';
import type { Beginning } from './beginning.ts';
import type { BrowserPage } from './browser.ts';
import { ChromiumPage, type Channels } from './chromiumPage.ts';
import { ChromiumView } from './chromiumView.ts';
import { BrowserGone } from './devtools.ts';
import type { FromDesktop } from './messages.ts';

type State = 'normal' | 'minimized' | 'maximized' | 'fullscreen';

interface Bounds {
  left: number;
  top: number;
  width: number;
  height: number;
  windowState: State;
}

/** How long the desktop may take to change a window. Some desktops refuse it altogether. */
const PATIENCE_MS = 3000;

/**
 * A window of the browser without tabs, address bar and frame. The browser draws only pages that can be seen, so the
 * window stands there in its background colour until the page has painted, and a hidden window is a minimised one.
 */
export class ChromiumWindow implements ShellWindow {
  readonly page: ChromiumPage;
  readonly #options: WindowOptions;
  readonly #target: Promise<BrowserPage>;
  /** Fails when the browser can't show the window. */
  readonly opened: Promise<unknown>;
  readonly #close = new Emitter<[cancel: () => void]>();
  readonly #closed = new Emitter();
  readonly #maximized = new Emitter<[maximized: boolean]>();
  readonly #visibility = new Emitter();
  readonly #views: ChromiumView[] = [];
  readonly #measured: Promise<void>;
  #commands: Promise<unknown>;
  #waitingCommands = 0;
  #bounds: Rect;
  /** New bounds for a minimised window, applied when it comes back: the browser would bring it back to move it. */
  #boundsLater: Rect | undefined;
  #state: State = 'normal';
  /** What the listeners of `onMaximized` were told last. */
  #toldMaximized = false;
  #hidden = true;
  #hasBeenShown = false;
  #focused = false;
  #closes = false;
  #destroyed = false;

  readonly onClose = this.#close.on;
  readonly onClosed = this.#closed.on;
  readonly onMaximized = this.#maximized.on;
  /** The window was shown or hidden, by the program or by the user. */
  readonly onVisibility = this.#visibility.on;

  constructor({ browser, screens }: Beginning, options: WindowOptions, channels: Channels) {
    this.#options = options;
    this.#bounds = screens.centre(options);
    this.#target = browser.openPage({ bounds: this.#bounds, background: options.background });
    this.opened = this.#target;
    this.page = new ChromiumPage(this, this.#target, channels);
    this.#measured = this.#target.then(target => screens.read(target));
    this.#commands = this.#target.then(async target => {
      await this.#measured;
      const centred = screens.centre(options);
      if (JSON.stringify(centred) !== JSON.stringify(this.#bounds)) await this.#apply(target, centred);
      await this.#read(target);
    });
    this.#commands.catch(error => {
      if (!this.#destroyed && !(error instanceof BrowserGone)) console.error('[shell]', error);
    });
    this.page.onDestroyed(() => this.#end());
    this.page.onDesktop(message => this.#hearDesktop(message));
    this.page.onMoved(([x, y, width, height]) => {
      if (this.#state !== 'normal') return;
      // While commands are waiting these bounds may belong to any of them, so they are read again after the last one.
      if (this.#waitingCommands) this.#run(() => Promise.resolve());
      else this.#bounds = { x, y, width, height };
    });
    this.page.onClosing(answer => {
      if (!this.#closes) this.#closes = this.#mayClose();
      answer(this.#closes);
    });
  }

  async load(target: string, query?: Record<string, string>): Promise<void> {
    // Nothing can be asked of a page that is being replaced by the next one.
    await this.#measured;
    return this.page.load(target, query);
  }

  show(): void {
    const wasHidden = this.#hidden;
    this.#hidden = false;
    // Until it is shown for the first time, the window stands there already.
    if (this.#hasBeenShown && this.#state === 'minimized') this.restore();
    this.#hasBeenShown = true;
    if (wasHidden) this.#visibility.emit();
  }

  hide(): void {
    if (this.isPutAway()) return;
    this.#hidden = true;
    this.#hasBeenShown = true;
    this.#setState('minimized');
    this.#visibility.emit();
  }

  isVisible(): boolean {
    return !this.#hidden && !this.#destroyed;
  }

  /** Hidden after it has been seen, unlike a new window that waits for its first paint. */
  isPutAway(): boolean {
    return this.#hidden && this.#hasBeenShown;
  }

  focus(): void {
    this.#run(({ browser, targetId }) => browser.send('Target.activateTarget', { targetId }));
  }

  close(): void {
    if (this.#destroyed || this.#closes || !this.#mayClose()) return;
    this.#closes = true;
    this.#run(({ browser, targetId }) => browser.send('Target.closeTarget', { targetId }));
  }

  minimize(): void {
    this.#setState('minimized');
  }

  restore(): void {
    if (this.#state !== 'minimized') return;
    this.#setState(this.#toldMaximized ? 'maximized' : 'normal');
  }

  isMinimized(): boolean {
    return this.#state === 'minimized' && !this.#hidden;
  }

  maximize(): void {
    this.#setState('maximized');
  }

  unmaximize(): void {
    if (this.#state === 'maximized') this.#setState('normal');
  }

  isMaximized(): boolean {
    return this.#state === 'maximized';
  }

  isFullScreen(): boolean {
    return this.#state === 'fullscreen';
  }

  toggleFullScreen(): void {
    this.#setState(this.#state === 'fullscreen' ? 'normal' : 'fullscreen');
  }

  isFocused(): boolean {
    return this.#focused && !this.#destroyed;
  }

  getBounds(): Rect {
    return { ...this.#bounds };
  }

  setBounds(bounds: Rect): void {
    const wanted = this.#atLeastMinimum(bounds);
    this.#bounds = wanted;
    this.#boundsLater = this.#state === 'minimized' ? wanted : undefined;
    if (this.#boundsLater) return;
    this.#state = 'normal';
    this.#run(target => this.#apply(target, wanted));
  }

  isDestroyed(): boolean {
    return this.#destroyed;
  }

  addView(view: ShellView): void {
    if (!(view instanceof ChromiumView)) throw new Error('The view belongs to another desktop');
    this.#take(view);
    this.#views.push(view);
    view.attach(this.page, () => this.#showViews());
    this.#showViews();
  }

  removeView(view: ShellView): void {
    this.#take(view);
    this.#showViews();
  }

  get views(): readonly ChromiumView[] {
    return this.#views;
  }

  onFirstPaint(listener: () => void): () => void {
    return this.page.onFirstPaint(listener);
  }

  #take(view: ShellView): void {
    const place = this.#views.indexOf(view as ChromiumView);
    if (place >= 0) this.#views.splice(place, 1)[0]!.detach();
  }

  #showViews(): void {
    const shown = this.#views.filter(view => view.isVisible() && !view.isDestroyed());
    this.page.callDesktop(
      'views',
      shown.map(view => ({ id: view.id, bounds: view.bounds, background: view.background })),
    );
  }

  #mayClose(): boolean {
    let cancelled = false;
    this.#close.emit(() => {
      cancelled = true;
    });
    return !cancelled;
  }

  #end(): void {
    if (this.#destroyed) return;
    this.#destroyed = true;
    while (this.#views.length > 0) this.#take(this.#views[0]!);
    this.#closed.emit();
  }

  #hearDesktop(message: FromDesktop): void {
    if (message.kind === 'ready') this.#showViews();
    else if (message.kind === 'bounds') this.setBounds(message.bounds);
    else if (message.kind === 'view') this.#views.find(view => view.id === message.id)?.input(message.event);
    else if (message.kind === 'toggleMaximize') {
      if (this.isMaximized()) this.unmaximize();
      else this.maximize();
    } else if (message.kind === 'window') {
      this.#focused = message.focused;
      if (!this.#waitingCommands) this.#run(() => Promise.resolve());
    }
  }

  /** Commands run one after the other; after the last one the window's state is read back. */
  #run(command: (target: BrowserPage) => Promise<unknown>): void {
    this.#waitingCommands += 1;
    this.#commands = this.#commands
      .then(async () => {
        const target = await this.#target;
        await command(target);
        if (this.#waitingCommands === 1) await this.#read(target);
      })
      .catch(error => {
        if (!this.#destroyed && !(error instanceof BrowserGone)) console.warn('[shell]', error);
      })
      .finally(() => {
        this.#waitingCommands -= 1;
      });
  }

  #setState(state: State): void {
    const before = this.#state;
    if (before === state) return;
    this.#state = state;
    this.#run(async ({ browser, windowId }) => {
      const set = async (windowState: State) => {
        await browser.send('Browser.setWindowBounds', { windowId, bounds: { windowState } });
        // The desktop follows in its own time. Read or changed before that, the window would seem to be as it was.
        for (const until = performance.now() + PATIENCE_MS; performance.now() < until; await delay(10)) {
          const { bounds } = await browser.send<{ bounds: Bounds }>('Browser.getWindowBounds', { windowId });
          if (bounds.windowState === windowState) return;
        }
      };
      // The browser changes only between the normal state and each other one.
      if (before !== 'normal' && state !== 'normal') await set('normal');
      await set(state);
    });
  }

  async #apply({ browser, windowId }: BrowserPage, { x, y, width, height }: Rect): Promise<void> {
    const { bounds } = await browser.send<{ bounds: Bounds }>('Browser.getWindowBounds', { windowId });
    if (bounds.windowState !== 'normal') {
      await browser.send('Browser.setWindowBounds', { windowId, bounds: { windowState: 'normal' } });
    }
    await browser.send('Browser.setWindowBounds', { windowId, bounds: { left: x, top: y, width, height } });
  }

  async #read(target: BrowserPage): Promise<void> {
    const { windowId, browser } = target;
    const { bounds } = await browser.send<{ bounds: Bounds }>('Browser.getWindowBounds', { windowId });
    if (this.#waitingCommands > 1) return;
    this.#state = bounds.windowState;
    if (this.#state !== 'minimized') {
      const { left: x, top: y, width, height } = bounds;
      const later = this.#state === 'normal' ? this.#boundsLater : undefined;
      if (later) this.#boundsLater = undefined;
      this.#bounds = later ?? { x, y, width, height };
      const allowed = this.#atLeastMinimum(this.#bounds);
      const isTooSmall = allowed.width !== width || allowed.height !== height;
      if (this.#state === 'normal' && (later || isTooSmall)) await this.#apply(target, (this.#bounds = allowed));
      if (this.isMaximized() !== this.#toldMaximized) {
        this.#toldMaximized = this.isMaximized();
        this.#maximized.emit(this.#toldMaximized);
      }
      // The user has brought a hidden window back, for instance through the desktop's task bar.
      if (this.isPutAway()) this.show();
    }
  }

  #atLeastMinimum({ x, y, width, height }: Rect): Rect {
    const { minWidth, minHeight } = this.#options;
    return {
      x: Math.round(x),
      y: Math.round(y),
      width: Math.round(Math.max(width, minWidth)),
      height: Math.round(Math.max(height, minHeight)),
    };
  }
}
