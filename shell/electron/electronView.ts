/*
 * Wraps one web page inside a window and reports its events in the shell's terms. Navigation,
 * title, icon and keys come from the view's own contents; permission requests and downloads come
 * from the shared session and are led back to the right view through `views`. The record of user
 * touches links the two: it tells whether an outside address was the user's doing and whether a
 * download may ask for a place.
 */
import { WebContentsView, type DownloadItem, type Session, type WebContents } from 'electron';
import { Emitter } from '../emitter.ts';
import type { Rect, ShellView, ViewOptions, ViewState } from '../index.ts';
import { UserTouch } from '../userTouch.ts';
import { limitPermissions } from './limitPermissions.ts';
import { offerTextMenu } from './offerTextMenu.ts';

/**
 * Only these count as the user acting; moving the mouse or scrolling does not.
 */
const TOUCHES = new Set(['mouseDown', 'rawKeyDown', 'keyDown', 'touchEnd', 'gestureTap']);

/** The views share their session, which tells of all of them. */
const views = new WeakMap<WebContents, ElectronView>();

function watchSession(session: Session): void {
  limitPermissions(session, (contents, address) => views.get(contents)?.leadOutside(address));
  // The permission handlers above replace each other, but listeners add up. With two of them, the
  // second would find the same item already asking and prevent a download just allowed.
  if (session.listenerCount('will-download') > 0) return;
  session.on('will-download', (event, item, contents) => {
    // Contents that belong to no view download nothing.
    if (!views.get(contents)?.mayDownload(item)) event.preventDefault();
  });
}

export class ElectronView implements ShellView {
  readonly native: WebContentsView;
  readonly #contents: WebContentsView['webContents'];
  /**
   * True after a navigation to a new document; false when only the address within it, the title or
   * the loading state changed.
   */
  readonly #change = new Emitter<[documentChanged: boolean]>();
  readonly #loaded = new Emitter();
  readonly #icon = new Emitter<[url: string]>();
  readonly #newWindow = new Emitter<[url: string, byUser: boolean]>();
  readonly #touch = new UserTouch();
  #lastDownload: DownloadItem | undefined;
  /** Hands a key to the page under the view, which zooms its tabs. */
  pressOnPage: ((key: string) => void) | undefined;

  readonly onChange = this.#change.on;
  readonly onLoaded = this.#loaded.on;
  readonly onIcon = this.#icon.on;
  readonly onNewWindow = this.#newWindow.on;

  constructor({ storage, background }: ViewOptions) {
    this.native = new WebContentsView({
      webPreferences: { partition: storage, contextIsolation: true, nodeIntegration: false, sandbox: true },
    });
    this.native.setBackgroundColor(background);
    this.#contents = this.native.webContents;
    // Otherwise all views of one site would share their zoom.
    this.#contents.setZoomMode('isolated');
    views.set(this.#contents, this);
    watchSession(this.#contents.session);
    offerTextMenu(this.#contents);
    this.#contents.on('did-navigate', () => this.#change.emit(true));
    const changed = () => this.#change.emit(false);
    this.#contents.on('did-navigate-in-page', changed);
    this.#contents.on('did-start-loading', changed);
    this.#contents.on('did-stop-loading', changed);
    this.#contents.on('page-title-updated', changed);
    this.#contents.on('did-finish-load', () => this.#loaded.emit());
    // The page may name several icons or none; the first is passed on.
    this.#contents.on('page-favicon-updated', (_event, [icon]) => icon && this.#icon.emit(icon));
    this.#contents.on('input-event', (_event, { type }) => {
      if (TOUCHES.has(type)) this.#touch.mark();
    });
    this.#contents.on('before-input-event', (event, { type, key, control, meta, alt, shift }) => {
      if (type !== 'keyDown') return;
      // Alt is left out because AltGr arrives as Ctrl+Alt on Windows and types ordinary
      // characters.
      const command = (control || meta) && !alt;
      if (key === 'F5' || (command && key.toLowerCase() === 'r')) {
        // The menu's shortcut would load the whole program anew.
        event.preventDefault();
        if (shift) this.#contents.reloadIgnoringCache();
        else this.#contents.reload();
      } else if (command && ['+', '=', '-', '0'].includes(key)) {
        // The view does not zoom itself: the key goes to whatever `pressOnPage` leads to, and
        // nothing happens before the view is in a window.
        event.preventDefault();
        this.pressOnPage?.(key);
      }
    });
    // No window is ever opened from here; the address goes to the `onNewWindow` listeners, who
    // decide.
    this.#contents.setWindowOpenHandler(({ url }) => {
      this.leadOutside(url);
      return { action: 'deny' };
    });
  }

  leadOutside(url: string): void {
    // `take` uses the touch up, so one click vouches for one address only.
    this.#newWindow.emit(url, this.#touch.take());
  }

  /** The platform asks where to save each file. A page that was turned down must not ask on and on. */
  mayDownload(item: DownloadItem): boolean {
    // Until the user has answered, it has no place.
    const isAsking = this.#lastDownload?.getSavePath() === '';
    // With no earlier download `isAsking` is false, and the touch alone decides.
    if (isAsking || !this.#touch.mayAsk) return false;
    this.#lastDownload = item;
    item.once('done', (_event, state) => {
      if (state === 'cancelled') this.#touch.refuse();
      // An earlier file may finish while a newer one is still asking; its end must not make the
      // view forget the newer one.
      if (this.#lastDownload === item) this.#lastDownload = undefined;
    });
    return true;
  }

  load(url: string): void {
    // The view shows the browser's own error page.
    this.#contents.loadURL(url).catch(() => {});
  }

  back(): void {
    this.#contents.navigationHistory.goBack();
  }

  forward(): void {
    this.#contents.navigationHistory.goForward();
  }

  reload(): void {
    this.#contents.reload();
  }

  setBounds(bounds: Rect): void {
    this.native.setBounds(bounds);
  }

  setVisible(visible: boolean): void {
    this.native.setVisible(visible);
  }

  setZoom(factor: number): void {
    this.#contents.setZoomFactor(factor);
  }

  /**
   * `onChange` carries no state, so a listener reads the current one here.
   */
  state(): ViewState {
    const { navigationHistory } = this.#contents;
    return {
      url: this.#contents.getURL(),
      title: this.#contents.getTitle(),
      canGoBack: navigationHistory.canGoBack(),
      canGoForward: navigationHistory.canGoForward(),
      loading: this.#contents.isLoading(),
    };
  }

  isDestroyed(): boolean {
    return this.#contents.isDestroyed();
  }

  /**
   * May be called twice: the check comes first because destroyed contents throw when used.
   */
  destroy(): void {
    if (this.isDestroyed()) return;
    this.#contents.stop();
    this.#contents.close();
  }
}
