/*
 * Wraps a native window together with the program's page in it, and places views on top of that
 * page. Creation caps the size, limits what the page may do and leaves the window hidden; the
 * caller then loads a target and shows it. Most methods pass straight to the native window, while
 * hiding, sizing and the keys of views need extra steps. The `on…` methods each return a function
 * that removes their listener.
 */
import { join } from 'node:path';
import { BrowserWindow, screen } from 'electron';
import type { Off, Rect, ShellView, ShellWindow, WindowOptions } from '../index.ts';
import { ElectronPage } from './electronPage.ts';
import { ElectronView } from './electronView.ts';
import { limitPermissions } from './limitPermissions.ts';
import { offerTextMenu } from './offerTextMenu.ts';
import { pageAddress } from './pageProtocol.ts';

export class ElectronWindow implements ShellWindow {
  readonly native: BrowserWindow;
  readonly page: ElectronPage;

  constructor(options: WindowOptions) {
    const { title, width, height, minWidth, minHeight, background, windowButtons } = options;
    const onMac = process.platform === 'darwin';
    // Where a window is larger than the screen, its title bar lies outside.
    const area = screen.getPrimaryDisplay().workAreaSize;
    // Hidden at first, so the caller can wait for `onFirstPaint` and show no empty window. macOS
    // keeps its window buttons with the title bar hidden; elsewhere the whole frame goes.
    this.native = new BrowserWindow({
      title,
      width: Math.min(width, area.width),
      height: Math.min(height, area.height),
      minWidth,
      minHeight,
      center: true,
      show: false,
      backgroundColor: background,
      ...(onMac ? { titleBarStyle: 'hidden' } : { frame: false }),
      ...(onMac && windowButtons ? { trafficLightPosition: windowButtons } : {}),
      webPreferences: {
        preload: join(import.meta.dirname, 'preload.cjs'),
        contextIsolation: true,
        nodeIntegration: false,
        sandbox: true,
      },
    });
    // No listener for outside addresses is given here, unlike for views, so such requests are just
    // refused.
    limitPermissions(this.native.webContents.session);
    offerTextMenu(this.native.webContents);
    this.page = new ElectronPage(this, this.native.webContents);
  }

  load(target: string, query: Record<string, string> = {}): Promise<void> {
    return this.page.load(pageAddress(target, query));
  }

  show(): void {
    this.native.show();
  }

  hide(): void {
    if (process.platform !== 'darwin' || !this.native.isFullScreen()) {
      this.native.hide();
      return;
    }
    // Hidden in full screen, it would leave an empty black screen behind.
    this.native.once('leave-full-screen', () => this.native.hide());
    this.native.setFullScreen(false);
  }

  isVisible(): boolean {
    // The order matters: a destroyed native window throws when asked whether it is visible.
    return !this.isDestroyed() && this.native.isVisible();
  }

  focus(): void {
    this.native.focus();
  }

  close(): void {
    this.native.close();
  }

  minimize(): void {
    this.native.minimize();
  }

  restore(): void {
    this.native.restore();
  }

  isMinimized(): boolean {
    return this.native.isMinimized();
  }

  maximize(): void {
    this.native.maximize();
  }

  unmaximize(): void {
    this.native.unmaximize();
  }

  isMaximized(): boolean {
    return this.native.isMaximized();
  }

  isFullScreen(): boolean {
    return this.native.isFullScreen();
  }

  getBounds(): Rect {
    return this.native.getBounds();
  }

  /** The system holds only the user to the smallest size. */
  setBounds(bounds: Rect): void {
    // With a minimum of 960 by 600, bounds of 800 by 700 become 960 by 700. The position is kept,
    // so the window grows to the right and downwards.
    const [minWidth = 0, minHeight = 0] = this.native.getMinimumSize();
    const { x, y, width, height } = bounds;
    this.native.setBounds({ x, y, width: Math.max(width, minWidth), height: Math.max(height, minHeight) });
  }

  isDestroyed(): boolean {
    return this.native.isDestroyed();
  }

  /**
   * Takes only views made by this shell, as the cast relies on `native` and `pressOnPage`. A zoom
   * key pressed in the view is replayed in the window's page, with Ctrl even where the user held
   * Cmd.
   */
  addView(view: ShellView): void {
    const added = view as ElectronView;
    added.pressOnPage = key =>
      this.native.webContents.sendInputEvent({
        type: 'keyDown',
        // Its other name means a key with Shift.
        keyCode: key === '+' ? '=' : key,
        modifiers: ['control'],
      });
    this.native.contentView.addChildView(added.native);
  }

  /**
   * Only detaches the view; it lives on until its own `destroy`.
   */
  removeView(view: ShellView): void {
    this.native.contentView.removeChildView((view as ElectronView).native);
  }

  onFirstPaint(listener: () => void): Off {
    this.native.once('ready-to-show', listener);
    return () => void this.native.off('ready-to-show', listener);
  }

  /**
   * As with quitting, `cancel` has an effect only while the listener runs.
   */
  onClose(listener: (cancel: () => void) => void): Off {
    const heard = (event: { preventDefault(): void }) => listener(() => event.preventDefault());
    this.native.on('close', heard);
    return () => void this.native.off('close', heard);
  }

  onClosed(listener: () => void): Off {
    this.native.once('closed', listener);
    return () => void this.native.off('closed', listener);
  }

  onMaximized(listener: (maximized: boolean) => void): Off {
    const maximized = () => listener(true);
    const restored = () => listener(false);
    this.native.on('maximize', maximized);
    this.native.on('unmaximize', restored);
    // One subscription stands for two native listeners, so both must go.
    return () => {
      this.native.off('maximize', maximized);
      this.native.off('unmaximize', restored);
    };
  }
}
