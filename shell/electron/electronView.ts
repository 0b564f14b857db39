import { WebContentsView } from 'electron';
import { Emitter } from '../emitter.ts';
import type { Rect, ShellView, ViewOptions, ViewState } from '../index.ts';
import { limitPermissions } from './limitPermissions.ts';

const TOUCHES = new Set(['mouseDown', 'rawKeyDown', 'keyDown', 'touchEnd', 'gestureTap']);
/** As long as browsers take what a page does for the user's will. */
const TOUCH_COUNTS_MS = 5000;

export class ElectronView implements ShellView {
  readonly native: WebContentsView;
  readonly #contents: WebContentsView['webContents'];
  readonly #change = new Emitter<[documentChanged: boolean]>();
  readonly #loaded = new Emitter();
  readonly #icon = new Emitter<[url: string]>();
  readonly #newWindow = new Emitter<[url: string, byUser: boolean]>();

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
    limitPermissions(this.#contents.session);
    this.#contents.on('did-navigate', () => this.#change.emit(true));
    const changed = () => this.#change.emit(false);
    this.#contents.on('did-navigate-in-page', changed);
    this.#contents.on('did-start-loading', changed);
    this.#contents.on('did-stop-loading', changed);
    this.#contents.on('page-title-updated', changed);
    this.#contents.on('did-finish-load', () => this.#loaded.emit());
    this.#contents.on('page-favicon-updated', (_event, [icon]) => icon && this.#icon.emit(icon));
    let touched = -Infinity;
    this.#contents.on('input-event', (_event, { type }) => {
      if (TOUCHES.has(type)) touched = performance.now();
    });
    this.#contents.setWindowOpenHandler(({ url }) => {
      const byUser = performance.now() - touched < TOUCH_COUNTS_MS;
      // One touch, one window.
      touched = -Infinity;
      this.#newWindow.emit(url, byUser);
      return { action: 'deny' };
    });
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

  destroy(): void {
    if (this.isDestroyed()) return;
    this.#contents.stop();
    this.#contents.close();
  }
}
