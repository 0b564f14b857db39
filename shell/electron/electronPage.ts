/*
 * Wraps the web contents of an Electron window as a page that is held to one document. `load`
 * records the address, and both the navigation guard and `isSender` compare with it, so nothing is
 * recognised as the page's own before that call. Window requests, attempts to leave, keys and the
 * user's reloads go out through emitters, while the other events are passed on from Electron
 * directly.
 */
import { randomUUID } from 'node:crypto';
import type { BrowserWindow, IpcMainEvent, IpcMainInvokeEvent } from 'electron';
import { Emitter } from '../emitter.ts';
import type { Off, ShellPage, ShellWindow } from '../index.ts';
import { PUSH } from './messages.ts';
import { withoutQuery } from './pageProtocol.ts';

export class ElectronPage implements ShellPage {
  readonly id = randomUUID();
  readonly window: ShellWindow;
  readonly #contents: BrowserWindow['webContents'];
  readonly #newWindow = new Emitter<[url: string]>();
  readonly #navigateAway = new Emitter<[url: string]>();
  readonly #keys = new Map<string, Emitter>();
  readonly #reloading = new Emitter<[cancel: () => void]>();
  #address = '';

  readonly onReload = this.#reloading.on;
  readonly onNewWindow = this.#newWindow.on;
  readonly onNavigateAway = this.#navigateAway.on;

  constructor(window: ShellWindow, contents: BrowserWindow['webContents']) {
    this.window = window;
    this.#contents = contents;
    contents.setWindowOpenHandler(({ url }) => {
      this.#newWindow.emit(url);
      return { action: 'deny' };
    });
    // The page's own address is let through, so it can load itself again. Everything else is
    // stopped, but only an address with another protocol is reported: one with the same protocol
    // is dropped silently.
    contents.on('will-navigate', event => {
      if (withoutQuery(event.url) === this.#address) return;
      event.preventDefault();
      if (new URL(event.url).protocol !== new URL(this.#address).protocol) this.#navigateAway.emit(event.url);
    });
    // Only keys that someone subscribed to are taken from the page, and only when pressed; their
    // release still reaches it.
    contents.on('before-input-event', (event, input) => {
      const listeners = this.#keys.get(input.key);
      if (!listeners || input.type !== 'keyDown') return;
      event.preventDefault();
      listeners.emit();
    });
  }

  async load(address: URL): Promise<void> {
    // Set before loading starts, because the document may call the host before `loadURL` resolves.
    this.#address = withoutQuery(address.href);
    await this.#contents.loadURL(address.href);
  }

  /** Whether a call comes from the page's own document, which alone is answered. */
  isSender({ sender, senderFrame }: IpcMainEvent | IpcMainInvokeEvent): boolean {
    // Only the top frame has a null parent. When the frame is already gone, `senderFrame` is null,
    // the chain gives undefined, and the call is not accepted.
    return sender === this.#contents && senderFrame?.parent === null && withoutQuery(senderFrame.url) === this.#address;
  }

  send(channel: string, payload?: unknown): void {
    // Electron throws when destroyed contents are used, so a push that comes too late is dropped.
    if (!this.isDestroyed()) this.#contents.send(PUSH, channel, payload);
  }

  isDestroyed(): boolean {
    return this.#contents.isDestroyed();
  }

  onDestroyed(listener: () => void): Off {
    this.#contents.once('destroyed', listener);
    return () => void this.#contents.off('destroyed', listener);
  }

  onLoading(listener: () => void): Off {
    // Fires when the main frame has moved to a new document, not for changes within the same one.
    this.#contents.on('did-navigate', listener);
    return () => void this.#contents.off('did-navigate', listener);
  }

  onLoaded(listener: () => void): Off {
    this.#contents.on('did-finish-load', listener);
    return () => void this.#contents.off('did-finish-load', listener);
  }

  onCrashed(listener: () => void): Off {
    this.#contents.on('render-process-gone', listener);
    return () => void this.#contents.off('render-process-gone', listener);
  }

  onKey(key: string, listener: () => void): Off {
    let listeners = this.#keys.get(key);
    if (!listeners) this.#keys.set(key, (listeners = new Emitter()));
    return listeners.on(listener);
  }

  resetZoom(): void {
    // Sets the zoom factor back to 1, and the equal limits keep pinching from changing the scale.
    this.#contents.setZoomFactor(1);
    void this.#contents.setVisualZoomLevelLimits(1, 1);
  }

  reload(): void {
    this.#contents.reload();
  }

  /** The user's wish for it, which may be refused. */
  reloadForUser(): void {
    // Read right after the emit, so a listener has to cancel before it returns; a later call has
    // no effect.
    let isRefused = false;
    this.#reloading.emit(() => (isRefused = true));
    if (!isRefused) this.reload();
  }

  toggleDevTools(): void {
    this.#contents.toggleDevTools();
  }

  async clearCaches(): Promise<void> {
    await this.#contents.session.clearCache();
    await this.#contents.session.clearCodeCaches({});
  }
}
