import { Emitter } from '../emitter.ts';
import type { Rect, ShellView, ViewOptions, ViewState } from '../index.ts';
import type { ChromiumPage } from './chromiumPage.ts';
import type { DevToolsSession } from './devtools.ts';
import type { SurfaceEvent } from './messages.ts';

interface HistoryEntry {
  id: number;
  url: string;
  title: string;
}

/** Gives a view its page in the browser that draws views. */
export type OpenViewPage = (storage: string) => Promise<{ session: DevToolsSession; targetId: string; close(): void }>;

let lastId = 0;

/**
 * A foreign page. It lives in a second browser without windows, with storage of its own; its picture is drawn over the
 * page, which sends the input back.
 */
export class ChromiumView implements ShellView {
  readonly id = ++lastId;
  readonly background: string;
  readonly #opened: ReturnType<OpenViewPage>;
  readonly #change = new Emitter<[documentChanged: boolean]>();
  readonly #loaded = new Emitter();
  readonly #icon = new Emitter<[url: string]>();
  readonly #newWindow = new Emitter<[url: string]>();
  #page: ChromiumPage | undefined;
  #update: () => void = () => {};
  #bounds: Rect = { x: 0, y: 0, width: 0, height: 0 };
  #visible = true;
  #zoom = 1;
  #history: HistoryEntry[] = [];
  #place = 0;
  #loading = false;
  #title = '';
  #wanted = '';
  #destroyed = false;
  #lastFrame: string | undefined;
  #lastCursor = '';

  readonly onChange = this.#change.on;
  readonly onLoaded = this.#loaded.on;
  readonly onIcon = this.#icon.on;
  readonly onNewWindow = this.#newWindow.on;

  constructor(open: OpenViewPage, options: ViewOptions) {
    this.background = options.background;
    this.#opened = open(options.storage).then(async page => {
      await this.#prepare(page.session, page.targetId);
      return page;
    });
    this.#opened.catch(error => console.error('[shell]', error));
  }

  async #prepare(session: DevToolsSession, mainFrame: string): Promise<void> {
    const ofMainFrame = (listener: () => void) => (event: { frameId?: string; frame?: { id: string } }) => {
      if ((event.frameId ?? event.frame?.id) === mainFrame) listener();
    };
    session.on(
      'Page.frameStartedLoading',
      ofMainFrame(() => this.#setLoading(session, true)),
    );
    session.on(
      'Page.frameStoppedLoading',
      ofMainFrame(() => this.#setLoading(session, false)),
    );
    session.on(
      'Page.frameNavigated',
      ofMainFrame(() => {
        this.#title = '';
        void this.#readHistory(session, true);
      }),
    );
    session.on(
      'Page.navigatedWithinDocument',
      ofMainFrame(() => void this.#readHistory(session, false)),
    );
    session.on('Runtime.bindingCalled', ({ payload }: { payload: string }) => this.#setTitle(payload));
    session.on('Page.windowOpen', ({ url }: { url: string }) => this.#newWindow.emit(url));
    session.on('Page.screencastFrame', (frame: { data: string; sessionId: number }) => {
      session.tell('Page.screencastFrameAck', { sessionId: frame.sessionId });
      this.#lastFrame = frame.data;
      this.#draw();
    });
    // A dialog of the page would wait for ever in a browser without windows.
    session.on('Page.javascriptDialogOpening', ({ type }: { type: string }) =>
      session.tell('Page.handleJavaScriptDialog', { accept: type === 'alert' || type === 'beforeunload' }),
    );
    const world = { name: 'tesvoTitle', executionContextName: 'tesvoTitle' };
    await session.send('Page.enable');
    await session.send('Runtime.enable');
    await session.send('Runtime.addBinding', world);
    await session.send('Page.addScriptToEvaluateOnNewDocument', { source: WATCH_TITLE, worldName: world.name });
    await this.#resize(session);
    await session.send('Page.startScreencast', { format: 'jpeg', quality: 90 });
  }

  get bounds(): Rect {
    return this.#bounds;
  }

  isVisible(): boolean {
    return this.#visible && this.#bounds.width > 0 && this.#bounds.height > 0;
  }

  /** `update` is called whenever the view must be placed anew. */
  attach(page: ChromiumPage, update: () => void): void {
    this.#page = page;
    this.#update = update;
    this.#draw();
  }

  detach(): void {
    this.#page = undefined;
    this.#update = () => {};
  }

  load(url: string): void {
    this.#wanted = url;
    this.#loading = true;
    void this.#use(async session => {
      const { errorText } = await session.send<{ errorText?: string }>('Page.navigate', { url });
      if (errorText) this.#setLoading(session, false);
    });
  }

  back(): void {
    this.#go(-1);
  }

  forward(): void {
    this.#go(1);
  }

  reload(): void {
    void this.#use(session => session.send('Page.reload'));
  }

  setBounds(bounds: Rect): void {
    const resized = bounds.width !== this.#bounds.width || bounds.height !== this.#bounds.height;
    this.#bounds = { ...bounds };
    if (resized) void this.#use(session => this.#resize(session));
    this.#update();
  }

  setVisible(visible: boolean): void {
    this.#visible = visible;
    this.#update();
    if (visible) this.#draw();
  }

  setZoom(factor: number): void {
    if (factor === this.#zoom) return;
    this.#zoom = factor;
    void this.#use(session => this.#resize(session));
  }

  state(): ViewState {
    return {
      url: this.#history[this.#place]?.url ?? this.#wanted,
      title: this.#title,
      canGoBack: this.#place > 0,
      canGoForward: this.#place < this.#history.length - 1,
      loading: this.#loading,
    };
  }

  isDestroyed(): boolean {
    return this.#destroyed;
  }

  destroy(): void {
    if (this.#destroyed) return;
    this.#destroyed = true;
    this.#update();
    void this.#opened.then(page => page.close()).catch(() => {});
  }

  input(event: SurfaceEvent): void {
    void this.#use(async session => {
      if (event.do === 'text') await session.send('Input.insertText', { text: event.text });
      else if (event.do === 'key') await session.send('Input.dispatchKeyEvent', event.params);
      else if (event.do === 'copy') {
        const text = await session.evaluate<string>('String(getSelection())');
        if (text) this.#page?.callDesktop('copy', text);
      } else {
        const { x, y } = event.params as { x: number; y: number };
        const place = { x: x / this.#zoom, y: y / this.#zoom };
        await session.send('Input.dispatchMouseEvent', { ...event.params, ...place });
        if (event.params['type'] === 'mouseMoved') await this.#showCursor(session, place.x, place.y);
      }
    });
  }

  /** Runs an expression in the foreign page, for tests and tools. */
  async evaluate(expression: string): Promise<unknown> {
    const { session } = await this.#opened;
    return session.evaluate(expression, { userGesture: true });
  }

  /** The page may go away at any time, and then there is nothing left to do to it. */
  async #use(action: (session: DevToolsSession) => Promise<unknown>): Promise<void> {
    if (this.#destroyed) return;
    try {
      const { session } = await this.#opened;
      if (!this.#destroyed) await action(session);
    } catch (error) {
      if (!this.#destroyed) console.warn('[shell]', error);
    }
  }

  #go(steps: number): void {
    const entry = this.#history[this.#place + steps];
    if (entry) void this.#use(session => session.send('Page.navigateToHistoryEntry', { entryId: entry.id }));
  }

  /** A zoomed page has fewer pixels of its own, each of them drawn larger. */
  async #resize(session: DevToolsSession): Promise<void> {
    const size = (length: number) => Math.max(1, Math.round(length / this.#zoom));
    await session.send('Emulation.setDeviceMetricsOverride', {
      width: size(this.#bounds.width),
      height: size(this.#bounds.height),
      deviceScaleFactor: this.#zoom,
      mobile: false,
    });
  }

  #draw(): void {
    if (!this.#page || !this.#lastFrame || !this.isVisible()) return;
    this.#page.callDesktop('frame', this.id, this.#page.offer('image/jpeg', this.#lastFrame));
  }

  async #showCursor(session: DevToolsSession, x: number, y: number): Promise<void> {
    const cursor = await session.evaluate<string>(`(${cursorAt})(${x}, ${y})`);
    if (cursor === this.#lastCursor) return;
    this.#lastCursor = cursor;
    this.#page?.callDesktop('cursor', this.id, cursor);
  }

  #setTitle(title: string): void {
    if (title === this.#title) return;
    this.#title = title;
    this.#change.emit(false);
  }

  #setLoading(session: DevToolsSession, loading: boolean): void {
    this.#loading = loading;
    this.#change.emit(false);
    if (loading) return;
    this.#loaded.emit();
    void this.#findIcon(session);
  }

  async #readHistory(session: DevToolsSession, documentChanged: boolean): Promise<void> {
    try {
      const history = await session.send<{ currentIndex: number; entries: HistoryEntry[] }>(
        'Page.getNavigationHistory',
      );
      // The blank page that the view began with is no place to go back to.
      const blank = history.entries[0]?.url === 'about:blank' && history.entries.length > 1 ? 1 : 0;
      this.#history = history.entries.slice(blank);
      this.#place = history.currentIndex - blank;
      // The page may have told its title before the history knew it.
      if (documentChanged) this.#title ||= this.#history[this.#place]?.title ?? '';
      this.#change.emit(documentChanged);
    } catch {
      // closed meanwhile
    }
  }

  async #findIcon(session: DevToolsSession): Promise<void> {
    const icon = await session.evaluate<string | null>(`(${iconAddress})()`).catch(() => null);
    if (icon && !this.#destroyed) this.#icon.emit(icon);
  }
}

const WATCH_TITLE = `if (window.top === window) {
  const tell = () => tesvoTitle(document.title);
  addEventListener('DOMContentLoaded', () => {
    tell();
    new MutationObserver(tell).observe(document.head, { subtree: true, childList: true, characterData: true });
  });
}`;

const iconAddress = `() => {
  const link = document.querySelector('link[rel~="icon"]');
  if (link) return link.href;
  return /^https?:$/.test(location.protocol) ? new URL('/favicon.ico', location.href).href : null;
}`;

const cursorAt = `(x, y) => {
  const element = document.elementFromPoint(x, y);
  if (!element) return 'default';
  const { cursor } = getComputedStyle(element);
  if (cursor !== 'auto') return cursor;
  if (element.matches('input, textarea, [contenteditable]')) return 'text';
  const place = document.caretPositionFromPoint(x, y);
  return place?.offsetNode.nodeType === Node.TEXT_NODE && place.offsetNode.parentElement === element ? 'text' : 'default';
}`;
