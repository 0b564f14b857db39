/*
 * Draws the tray as a small browser window that exists only while the shell wants it shown.
 * `setWindowShown` opens and closes it, `#open` places it and connects its clicks, and `#draw`
 * fills it from `lines`, the list that the F10 menu shows as well. Tooltip and menu are kept here,
 * so they may be set without a window and appear when one opens.
 */
import { readFileSync } from 'node:fs';
import { Emitter } from '../emitter.ts';
import type { MenuItem, ShellTray, TrayImage } from '../index.ts';
import type { Beginning } from './beginning.ts';
import type { Browser, BrowserPage } from './browser.ts';
import { menuLines, type MenuLine } from './menus.ts';
import { menuScript } from './pageScripts.ts';
import type { Screens } from './screens.ts';

const PNG = Buffer.from([0x89, 0x50, 0x4e, 0x47]);
const SIZE = { width: 260, height: 220 };

/**
 * The tray as a small window in the corner of the screen. It stands there while no other window of the program can be
 * seen; otherwise the window's own menu (F10) offers the same entries.
 */
export class ChromiumTray implements ShellTray {
  readonly #browser: Browser;
  readonly #screens: Screens;
  readonly #removed: () => void;
  readonly #click = new Emitter();
  readonly #doubleClick = new Emitter();
  readonly #picture: string;
  #tooltip = '';
  #menu: MenuItem[] = [];
  #wanted = false;
  /**
   * A promise, so that drawing and closing can be asked for while the window is still opening and
   * wait their turn.
   */
  #window: Promise<BrowserPage> | undefined;

  readonly onClick = this.#click.on;
  readonly onDoubleClick = this.#doubleClick.on;

  constructor(image: TrayImage, { browser, screens }: Beginning, removed: () => void) {
    this.#browser = browser;
    this.#screens = screens;
    this.#removed = removed;
    let picture: Buffer;
    try {
      picture = readFileSync(image.file);
    } catch (error) {
      throw new Error('Tray icon could not be loaded', { cause: error });
    }
    if (!picture.subarray(0, 4).equals(PNG)) throw new Error('Tray icon could not be loaded');
    this.#picture = `data:image/png;base64,${picture.toString('base64')}`;
  }

  setTooltip(text: string): void {
    this.#tooltip = text;
    this.#draw();
  }

  setMenu(menu: MenuItem[]): void {
    this.#menu = menu;
    this.#draw();
  }

  /** The icon, which says how things stand, and under it the menu. */
  get lines(): MenuLine[] {
    const icon: MenuLine = { label: this.#tooltip, picture: this.#picture, choose: () => this.click() };
    return [icon, { label: '' }, ...menuLines(this.#menu, undefined)];
  }

  click(): void {
    this.#click.emit();
  }

  destroy(): void {
    this.setWindowShown(false);
    this.#removed();
  }

  setWindowShown(shown: boolean): void {
    if (shown === this.#wanted) return;
    this.#wanted = shown;
    if (shown) {
      const opened = this.#open();
      this.#window = opened;
      opened.catch(error => {
        // If the window was given up while it opened, its failure concerns nobody and is not
        // reported.
        if (this.#window === opened) console.error('[shell]', error);
      });
      this.#draw();
    } else {
      const open = this.#window;
      this.#window = undefined;
      void open?.then(page => this.#browser.closePage(page)).catch(() => {});
    }
  }

  async #open(): Promise<BrowserPage> {
    const area = this.#screens.workArea({ x: 0, y: 0, ...SIZE });
    // Eight pixels from the lower right corner: in an area of 1920 by 1040 at 0, 0 the window gets
    // x 1652 and y 812.
    const place = { x: area.x + area.width - SIZE.width - 8, y: area.y + area.height - SIZE.height - 8 };
    const page = await this.#browser.openPage({ bounds: { ...place, ...SIZE }, background: '#2e2e32' });
    const { session, browser, windowId } = page;
    const bounds = { left: place.x, top: place.y, ...SIZE };
    await browser.send('Browser.setWindowBounds', { windowId, bounds });
    await page.hasDocument;
    await session.send('Runtime.enable');
    await session.send('Runtime.addBinding', { name: 'tesvoChoose' });
    // The payload is the index of the entry as text, looked up in `lines` as they are at the
    // click.
    session.on('Runtime.bindingCalled', ({ payload }: { payload: string }) => this.lines[Number(payload)]?.choose?.());
    return page;
  }

  #draw(): void {
    void this.#window
      ?.then(async ({ session }) => {
        // Read only once the window is open, so a late drawing shows the newest state. JSON drops
        // the `choose` functions, which is why the page can answer with nothing but an index.
        const lines = JSON.stringify(this.lines);
        const show = `(${await menuScript()})(document.body, ${lines}, entry => tesvoChoose(String(entry)), true)`;
        await session.evaluate(`document.title = ${JSON.stringify(this.#tooltip)}; ${show}`);
      })
      .catch(() => {});
  }
}
