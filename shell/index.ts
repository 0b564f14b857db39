import { Buffer } from 'node:buffer';

/**
 * Everything the host needs from a desktop. Nothing outside `shell/` knows which desktop it is.
 * Every `on…` answers the function that ends the subscription.
 */
export interface DesktopShell {
  readonly info: ShellInfo;
  /** Where things lie. The folders need not exist yet. */
  path(kind: ShellFolder): string;

  /** Limits the page's HTTP cache. Counts only before the first window. */
  setDiskCacheLimit(bytes: number): void;
  /** Groups the program's windows in the Windows task bar. Elsewhere it does nothing. */
  setWindowsAppId(id: string): void;

  /** True when this is the only instance for its user-data folder. Otherwise the running one hears `onSecond`. */
  acquireSingleInstance(onSecond: () => void): boolean;
  whenReady(): Promise<void>;
  /**
   * Told before every quit. `hold` keeps the program running; whoever held it back asks again with `quit`. `bySignal`: the
   * system or a terminal ends the program, where nobody may be there to answer a question.
   */
  onBeforeQuit(listener: (hold: () => void, bySignal?: boolean) => void): Off;
  /** The user turned to the program again without opening a window, as by its icon in the macOS dock. */
  onActivate(listener: () => void): Off;
  onAllWindowsClosed(listener: () => void): Off;
  quit(): void;
  /** Whether the program starts again once it has ended. */
  relaunchOnExit(on: boolean): void;

  createWindow(options: WindowOptions): ShellWindow;
  windows(): ShellWindow[];
  focusedWindow(): ShellWindow | null;
  /** The part of the screen that windows may cover, on the screen that holds most of `near`. */
  workArea(near: Rect): Rect;

  /** Answers a channel's requests. What the handler throws reaches the page as a failure with the same message. */
  onRequest(channel: string, handler: RequestHandler): Off;
  onMessage(channel: string, handler: MessageHandler): Off;

  /** Fails with "Tray icon could not be loaded" when the picture is missing or unreadable. */
  createTray(image: TrayImage): ShellTray;
  setAppMenu(menu: MenuItem[]): void;
  /** The chosen path, or null when the user dismissed the dialog. */
  saveDialog(parent: ShellWindow | null, options: SaveOptions): Promise<string | null>;
  /** The chosen file, or null when the user dismissed the dialog. */
  openDialog(parent: ShellWindow | null, options: OpenOptions): Promise<string | null>;

  /** Hands an http, https or mailto address to the user's own program and fails for every other scheme. */
  openUrl(url: string): Promise<void>;
  /** Opens a file or folder with its usual program. Answers what went wrong, or an empty text. */
  openPath(path: string): Promise<string>;
  revealFile(path: string): void;

  readonly secrets: SecretStorage;
  /** A web view for foreign pages. It has no bridge, and `storage` names cookies and caches of its own. */
  createView(options: ViewOptions): ShellView;
}

export type Off = () => void;

/** `pageCaches` holds the page's web caches: "Cache", "Code Cache", "GPUCache" and so on. */
export type ShellFolder = 'userData' | 'resources' | 'app' | 'downloads' | 'pageCaches';

export interface ShellInfo {
  /** False while the program runs from its sources. */
  packaged: boolean;
  version: string;
  /** The desktop's language, such as "en-US". */
  locale: string;
  /** Versions of the parts that the shell runs on, by name. */
  runtimes: Record<string, string>;
}

/** In screen pixels for windows, in the page's CSS pixels for views. */
export interface Rect {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** Below this size reading a text costs nothing that anybody notices. */
export const LARGE_TEXT = 64 * 1024;

/**
 * An answer that is JSON text already, in one piece or several, as a large one of an engine is. The page gets the text,
 * and nothing on the way reads it or writes it anew.
 */
export class JsonText {
  readonly parts: Uint8Array[];
  constructor(parts: (string | Uint8Array)[]) {
    this.parts = parts.map(part => (typeof part === 'string' ? Buffer.from(part) : part));
  }
  /** What a page gets. A character may begin in one part and end in the next. */
  get json(): string[] {
    const decoder = new TextDecoder();
    return this.parts.map(part => decoder.decode(part, { stream: true }));
  }
}

/** What it answers is copied to the page as JSON is; of `JsonText` the page gets the text, as `JsonPieces`. */
export type RequestHandler = (from: ShellPage, ...args: unknown[]) => unknown;
export type MessageHandler = (from: ShellPage, ...args: unknown[]) => void;

export interface WindowOptions {
  title: string;
  width: number;
  height: number;
  minWidth: number;
  minHeight: number;
  /** Shown until the page paints, as "#rrggbb". */
  background: string;
  /** Where macOS draws its window buttons. */
  windowButtons?: { x: number; y: number };
}

/** A window without a frame. It is created hidden; its page draws the title bar and has the bridge. */
export interface ShellWindow {
  readonly page: ShellPage;
  /**
   * Loads the page: its entry document on disk, or the address of a development server.
   * `query` is added to the document's address.
   */
  load(target: string, query?: Record<string, string>): Promise<void>;
  show(): void;
  hide(): void;
  isVisible(): boolean;
  focus(): void;
  /** Asks the window to close, which `onClose` may refuse. */
  close(): void;
  minimize(): void;
  restore(): void;
  isMinimized(): boolean;
  maximize(): void;
  unmaximize(): void;
  isMaximized(): boolean;
  isFullScreen(): boolean;
  getBounds(): Rect;
  setBounds(bounds: Rect): void;
  isDestroyed(): boolean;
  /** Lays the view over the page, above every other view. */
  addView(view: ShellView): void;
  removeView(view: ShellView): void;
  onFirstPaint(listener: () => void): Off;
  onClose(listener: (cancel: () => void) => void): Off;
  /** The window is gone: closed, or lost with the process that drew it. */
  onClosed(listener: () => void): Off;
  onMaximized(listener: (maximized: boolean) => void): Off;
}

export interface ShellPage {
  readonly id: string;
  readonly window: ShellWindow;
  send(channel: string, payload?: unknown): void;
  isDestroyed(): boolean;
  onDestroyed(listener: () => void): Off;
  /** The page starts loading a document, a reload included: nothing of the earlier one is left. */
  onLoading(listener: () => void): Off;
  onLoaded(listener: () => void): Off;
  /** The user wants the page anew. A forced reload can't be refused. */
  onReload(listener: (cancel: () => void) => void): Off;
  /** The page's process died; its window stays. */
  onCrashed(listener: () => void): Off;
  /** The page asked for a new window, which is always refused. */
  onNewWindow(listener: (url: string) => void): Off;
  /** The page tried to leave its own document, which is always refused. */
  onNavigateAway(listener: (url: string) => void): Off;
  /** The key, named as in the page's key events, goes to the listener alone. */
  onKey(key: string, listener: () => void): Off;
  /** Sets the page's zoom to 1 and switches pinch zoom off. */
  resetZoom(): void;
  reload(): void;
  toggleDevTools(): void;
  /** Empties the HTTP and code caches. Cookies and the page's own storage stay. */
  clearCaches(): Promise<void>;
}

export interface TrayImage {
  /** A PNG file. */
  file: string;
  /** The same picture at double resolution. */
  doubleFile?: string;
  /** The edge in pixels that the picture is scaled to. */
  size?: number;
  /** macOS draws the picture in the colours of its menu bar. */
  template?: boolean;
}

export interface ShellTray {
  setTooltip(text: string): void;
  setMenu(menu: MenuItem[]): void;
  onClick(listener: () => void): Off;
  onDoubleClick(listener: () => void): Off;
  destroy(): void;
}

/** `appMenu`, `editMenu` and `windowMenu` stand for the platform's whole menu of that kind. */
export type MenuRole =
  | 'appMenu'
  | 'editMenu'
  | 'windowMenu'
  | 'reload'
  | 'forceReload'
  | 'toggleDevTools'
  | 'toggleFullScreen';

export type MenuItem =
  | { type: 'separator' }
  | { role: MenuRole }
  | { label: string; submenu: MenuItem[] }
  | { label: string; enabled?: boolean; click?: () => void };

export interface FileFilter {
  name: string;
  /** Without the dot; "*" lets every file through. */
  extensions: string[];
}

export interface SaveOptions {
  title?: string;
  /** The proposed file: a name, or a whole path. A mere name is proposed in the downloads folder. */
  defaultPath?: string;
  filters?: FileFilter[];
}

export interface OpenOptions {
  title?: string;
  filters?: FileFilter[];
}

export interface SecretStorage {
  available(): boolean;
  encrypt(text: string): Buffer;
  /** Fails when the data is damaged or was encrypted by another user. */
  decrypt(data: Buffer): string;
}

export interface ViewOptions {
  storage: string;
  /** As "#rrggbb". */
  background: string;
}

export interface ShellView {
  load(url: string): void;
  back(): void;
  forward(): void;
  reload(): void;
  setBounds(bounds: Rect): void;
  setVisible(visible: boolean): void;
  setZoom(factor: number): void;
  state(): ViewState;
  /** Address, title, history or loading changed; `documentChanged` when another document took the place. */
  onChange(listener: (documentChanged: boolean) => void): Off;
  onLoaded(listener: () => void): Off;
  /** The page named its icon; the address of the first one. */
  onIcon(listener: (url: string) => void): Off;
  /** The page asked for a new window, which is always refused; `byUser`: upon a click or a key. */
  onNewWindow(listener: (url: string, byUser: boolean) => void): Off;
  isDestroyed(): boolean;
  destroy(): void;
}

export interface ViewState {
  url: string;
  title: string;
  canGoBack: boolean;
  canGoForward: boolean;
  loading: boolean;
}
