import { setTimeout as delay } from 'node:timers/promises';
import { oneAfterAnother } from '#common/oneAfterAnother.ts';
import { Emitter } from '../emitter.ts';
import type { Rect, ShellView, ViewOptions, ViewState } from '../index.ts';
import { UserTouch } from '../userTouch.ts';
import type { ChromiumPage } from './chromiumPage.ts';
import type { DevToolsSession } from './devtools.ts';
import type { SurfaceEvent } from './messages.ts';
import { COPY_BINDING, FOREIGN_WORLD, foreignScripts } from './pageScripts.ts';
import type { Screens } from './screens.ts';

interface HistoryEntry {
  id: number;
  url: string;
  title: string;
}

interface ViewPage {
  session: DevToolsSession;
  targetId: string;
  /** The user clicked or typed there. */
  touched(): void;
  close(): void;
}

/** Gives a view its page in the browser that draws views. `openOutside` hears of mail addresses that the user opens. */
export type OpenViewPage = (storage: string, openOutside?: (address: string) => void) => Promise<ViewPage>;

const TOUCHES = new Set<unknown>(['mousePressed', 'keyDown', 'rawKeyDown']);

/** What the browser says where an address leads to no page, as that of a download. */
const ABORTED = 'net::ERR_ABORTED';

/** How long a page may be busy before the user's wish to leave it ends it. */
const PATIENCE_MS = 2000;

let lastId = 0;

/**
 * A foreign page. It lives in a second browser without windows, with storage of its own; its picture is drawn over the
 * page, which sends the input back.
 */
export class ChromiumView implements ShellView {
  readonly id = ++lastId;
  readonly background: string;
  readonly #screens: Screens;
  readonly #resizes = oneAfterAnother();
  /** Only what the user does may change their clipboard. */
  readonly #touch = new UserTouch();
  /** Settles when the listeners know of the latest document. */
  #arrived: Promise<void> = Promise.resolve();
  readonly #opened: ReturnType<OpenViewPage>;
  readonly #change = new Emitter<[documentChanged: boolean]>();
  readonly #loaded = new Emitter();
  readonly #icon = new Emitter<[url: string]>();
  readonly #newWindow = new Emitter<[url: string, byUser: boolean]>();
  #page: ChromiumPage | undefined;
  #update: () => void = () => {};
  #bounds: Rect = { x: 0, y: 0, width: 0, height: 0 };
  #visible = true;
  #isPutAway = false;
  #zoom = 1;
  #history: HistoryEntry[] = [];
  #place = 0;
  #loading = false;
  /** The next document is on its way. */
  #goes = false;
  #title = '';
  /** Where the program sent the view, until it gets there. */
  #wanted: string | undefined;
  #destroyed = false;
  #lastFrame: string | undefined;
  #lastCursor = '';
  #iconAddress = '';
  #cursorAt = '';

  readonly onChange = this.#change.on;
  readonly onLoaded = this.#loaded.on;
  readonly onIcon = this.#icon.on;
  readonly onNewWindow = this.#newWindow.on;

  constructor(open: OpenViewPage, screens: Screens, options: ViewOptions) {
    this.#screens = screens;
    this.background = options.background;
    this.#opened = open(options.storage, url => this.#newWindow.emit(url, true)).then(async page => {
      await this.#prepare(page.session, page.targetId);
      return page;
    });
    this.#opened.catch(error => console.error('[shell]', error));
  }

  async #prepare(session: DevToolsSession, mainFrame: string): Promise<void> {
    interface FrameEvent {
      frameId?: string;
      url?: string;
      frame?: { id: string; url: string };
    }
    const ofMainFrame = (listener: (url: string) => void) => (event: FrameEvent) => {
      if ((event.frameId ?? event.frame?.id) === mainFrame) listener(event.url ?? event.frame?.url ?? '');
    };
    session.on(
      'Page.frameStartedLoading',
      ofMainFrame(() => {
        this.#goes = true;
        this.#setLoading(session, true);
      }),
    );
    session.on(
      'Page.frameStoppedLoading',
      ofMainFrame(() => {
        this.#goes = false;
        this.#setLoading(session, false);
      }),
    );
    session.on(
      'Page.frameNavigated',
      ofMainFrame(url => {
        this.#goes = false;
        this.#title = '';
        this.#arrived = this.#readHistory(session, url, true);
      }),
    );
    session.on(
      'Page.navigatedWithinDocument',
      ofMainFrame(url => void this.#readHistory(session, url, false)),
    );
    session.on('Runtime.bindingCalled', ({ name, payload }: { name: string; payload: string }) => {
      if (name === FOREIGN_WORLD) this.#setTitle(payload);
      else if (name === COPY_BINDING && this.#touch.take()) this.#page?.callDesktop('copy', payload);
    });
    session.on('Page.windowOpen', ({ url, userGesture }: { url: string; userGesture: boolean }) =>
      this.#newWindow.emit(url, userGesture),
    );
    session.on('Page.screencastFrame', (frame: { data: string; sessionId: number }) => {
      session.tell('Page.screencastFrameAck', { sessionId: frame.sessionId });
      this.#lastFrame = frame.data;
      this.#draw();
    });
    // The new page draws nothing by itself.
    session.on('Inspector.targetReloadedAfterCrash', () => void this.#use(() => this.#resize(session)));
    // A dialog of the page would wait for ever in a browser without windows.
    session.on('Page.javascriptDialogOpening', ({ type }: { type: string }) =>
      session.tell('Page.handleJavaScriptDialog', { accept: type === 'alert' || type === 'beforeunload' }),
    );
    // So would the question for a site's password, and nothing would ever be shown: without one the site says what it has
    // to say.
    session.on('Fetch.authRequired', ({ requestId }: { requestId: string }) =>
      session.tell('Fetch.continueWithAuth', { requestId, authChallengeResponse: { response: 'CancelAuth' } }),
    );
    session.on('Fetch.requestPaused', ({ requestId }: { requestId: string }) =>
      session.tell('Fetch.continueRequest', { requestId }),
    );
    await session.send('Fetch.enable', { handleAuthRequests: true, patterns: [{ resourceType: 'Document' }] });
    await session.send('Page.enable');
    await session.send('Runtime.enable');
    await session.send('Runtime.addBinding', { name: FOREIGN_WORLD, executionContextName: FOREIGN_WORLD });
    const scripts = await foreignScripts();
    this.#iconAddress = scripts.iconAddress;
    this.#cursorAt = scripts.cursorAt;
    await session.send('Page.addScriptToEvaluateOnNewDocument', { source: scripts.watch, worldName: FOREIGN_WORLD });
    await session.send('Runtime.addBinding', { name: COPY_BINDING });
    await session.send('Page.addScriptToEvaluateOnNewDocument', { source: scripts.watchCopies });
    await this.#resize(session);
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
      await this.#endIfHanging(session);
      const failure = await session.send<{ errorText?: string }>('Page.navigate', { url }).then(
        ({ errorText }) => errorText,
        () => ABORTED,
      );
      if (!failure) return;
      // No page comes, not even one that tells of the failure: the old one stays.
      if (failure === ABORTED && this.#wanted === url && this.#history.length > 0) this.#wanted = undefined;
      this.#setLoading(session, false);
    });
  }

  back(): void {
    this.#go(-1);
  }

  forward(): void {
    this.#go(1);
  }

  reload(force = false): void {
    void this.#use(async session => {
      await this.#endIfHanging(session);
      await session.send('Page.reload', { ignoreCache: force });
    });
  }

  setBounds(bounds: Rect): void {
    const resized = bounds.width !== this.#bounds.width || bounds.height !== this.#bounds.height;
    this.#bounds = { ...bounds };
    if (resized) void this.#use(session => this.#resize(session));
    this.#update();
  }

  setVisible(visible: boolean): void {
    const changed = visible !== this.#visible;
    this.#visible = visible;
    if (changed) void this.#use(session => this.#resize(session));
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
      url: this.#wanted ?? this.#history[this.#place]?.url ?? '',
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
    if (event.do === 'reload') return this.reload(event.force);
    void this.#use(async (session, page) => {
      if ('params' in event && TOUCHES.has(event.params['type'])) {
        page.touched();
        this.#touch.mark();
      }
      if (event.do === 'text') await session.send('Input.insertText', { text: event.text });
      else if (event.do === 'key') await session.send('Input.dispatchKeyEvent', event.params);
      else {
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

  /** Does something to the page. If it goes away meanwhile, that is no failure. */
  async #use(action: (session: DevToolsSession, page: ViewPage) => Promise<unknown>): Promise<void> {
    if (this.#destroyed) return;
    try {
      const page = await this.#opened;
      if (!this.#destroyed) await action(page.session, page);
    } catch (error) {
      if (!this.#destroyed) console.warn('[shell]', error);
    }
  }

  #go(steps: number): void {
    const entry = this.#history[this.#place + steps];
    if (!entry) return;
    void this.#use(async session => {
      await this.#endIfHanging(session);
      await session.send('Page.navigateToHistoryEntry', { entryId: entry.id });
    });
  }

  /** A page that is busy for ever would hold up all that comes after it. */
  async #endIfHanging(session: DevToolsSession): Promise<void> {
    // The browser lets no page answer that is about to go.
    if (this.#goes) return;
    const answer = session.evaluate('0').then(
      () => true,
      () => true,
    );
    const patience = new AbortController();
    const late = delay(PATIENCE_MS, false, { ref: false, signal: patience.signal });
    const hasAnswered = await Promise.race([answer, late]);
    patience.abort();
    if (!hasAnswered) session.tell('Page.crash');
  }

  /** One after the other, since each starts the pictures anew. */
  #resize(session: DevToolsSession): Promise<void> {
    return this.#resizes(() => this.#applySize(session));
  }

  /** A zoomed page has fewer pixels of its own, each of them drawn larger. */
  async #applySize(session: DevToolsSession): Promise<void> {
    await this.#putAway(session, !this.#visible);
    // It gets its size when it comes back.
    if (this.#isPutAway) return;
    const { width, height } = this.#bounds;
    const { pixelRatio } = this.#screens;
    const size = (length: number, factor: number) => Math.max(1, Math.round(length * factor));
    await session.send('Emulation.setDeviceMetricsOverride', {
      width: size(width, 1 / this.#zoom),
      height: size(height, 1 / this.#zoom),
      deviceScaleFactor: this.#zoom * pixelRatio,
      mobile: false,
    });
    // Started anew it sends a picture at once, also of a page that doesn't change.
    await sendToDocument(session, 'Page.stopScreencast');
    await sendToDocument(session, 'Page.startScreencast', {
      format: 'jpeg',
      quality: 90,
      maxWidth: size(width, pixelRatio),
      maxHeight: size(height, pixelRatio),
    });
  }

  /** A page that nobody sees needn't draw. */
  async #putAway(session: DevToolsSession, putAway: boolean): Promise<void> {
    if (putAway === this.#isPutAway) return;
    this.#isPutAway = putAway;
    const { windowId } = await session.send<{ windowId: number }>('Browser.getWindowForTarget');
    const windowState = putAway ? 'minimized' : 'normal';
    await session.send('Browser.setWindowBounds', { windowId, bounds: { windowState } });
  }

  #draw(): void {
    if (!this.#page || !this.#lastFrame || !this.isVisible()) return;
    this.#page.callDesktop('frame', this.id, this.#page.offer('image/jpeg', this.#lastFrame));
  }

  async #showCursor(session: DevToolsSession, x: number, y: number): Promise<void> {
    // A page that is being left has no pointer to show.
    const cursor = await session.evaluate<string>(`(${this.#cursorAt})(${x}, ${y})`).catch(() => '');
    if (!cursor || cursor === this.#lastCursor) return;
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
    if (!loading) void this.#arrived.then(() => this.#finish(session));
  }

  /** After `#arrived`, so that whoever hears of an icon or title knows already which document has it. */
  async #finish(session: DevToolsSession): Promise<void> {
    if (this.#loading || this.#destroyed) return;
    this.#change.emit(false);
    this.#loaded.emit();
    await this.#findIcon(session);
  }

  /** `url`: where the page has gone. It tells so itself, and the browser's history may follow a moment later. */
  async #readHistory(session: DevToolsSession, url: string, documentChanged: boolean): Promise<void> {
    const read = () =>
      sendToDocument<{ currentIndex: number; entries: HistoryEntry[] }>(session, 'Page.getNavigationHistory');
    const isThere = ({ currentIndex, entries }: Awaited<ReturnType<typeof read>>) =>
      withoutFragment(entries[currentIndex]?.url ?? '') === withoutFragment(url);
    try {
      let history = await read();
      for (let tries = 0; tries < 50 && !isThere(history); tries++) {
        await delay(10);
        history = await read();
      }
      // The blank page that the view began with is no place to go back to.
      const blank = history.entries[0]?.url === 'about:blank' && history.entries.length > 1 ? 1 : 0;
      this.#history = history.entries.slice(blank);
      this.#place = history.currentIndex - blank;
      this.#wanted = undefined;
      // The page may have told its title before the history knew it.
      if (documentChanged) this.#title ||= this.#history[this.#place]?.title ?? '';
      this.#change.emit(documentChanged);
    } catch {
      // closed meanwhile
    }
  }

  async #findIcon(session: DevToolsSession): Promise<void> {
    const icon = await session.evaluate<string | null>(`(${this.#iconAddress})()`).catch(() => null);
    if (icon && !this.#destroyed) this.#icon.emit(icon);
  }
}

/** Between two documents the browser refuses some calls; they are made again until the next one is there. */
async function sendToDocument<Result>(
  session: DevToolsSession,
  method: string,
  params: Record<string, unknown> = {},
): Promise<Result> {
  for (let tries = 0; ; tries++) {
    try {
      return await session.send<Result>(method, params);
    } catch (error) {
      if (tries === 100 || !String(error).includes('Not attached to an active page')) throw error;
      await delay(10);
    }
  }
}

const withoutFragment = (url: string) => url.replace(/#.*/s, '');
