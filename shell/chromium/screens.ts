import type { Rect } from '../index.ts';
import type { BrowserPage } from './browser.ts';

interface ScreenInfo {
  devicePixelRatio: number;
  availLeft: number;
  availTop: number;
  availWidth: number;
  availHeight: number;
}

const overlap = (one: Rect, other: Rect) =>
  Math.max(0, Math.min(one.x + one.width, other.x + other.width) - Math.max(one.x, other.x)) *
  Math.max(0, Math.min(one.y + one.height, other.y + other.height) - Math.max(one.y, other.y));

/** The screens' usable areas, known once the browser has shown its first page. */
export class Screens {
  #areas: Rect[] = [{ x: 0, y: 0, width: 1920, height: 1080 }];
  /** Pixels of the finest screen for each pixel of a page. */
  pixelRatio = 1;

  async read({ session }: BrowserPage): Promise<void> {
    const screens = await session
      .send<{ screenInfos: ScreenInfo[] }>('Emulation.getScreenInfos')
      .then(answer => answer.screenInfos)
      .catch(async () => {
        // Older browsers tell only of the screen that the page is on.
        const keys = ['availLeft', 'availTop', 'availWidth', 'availHeight'];
        const area = keys.map(key => `${key}: screen.${key}`).join();
        return [await session.evaluate<ScreenInfo>(`({ ${area}, devicePixelRatio })`)];
      });
    this.pixelRatio = Math.max(...screens.map(screen => screen.devicePixelRatio));
    this.#areas = screens.map(({ availLeft, availTop, availWidth, availHeight }) => ({
      x: availLeft,
      y: availTop,
      width: availWidth,
      height: availHeight,
    }));
  }

  workArea(near: Rect): Rect {
    const best = this.#areas.reduce((one, other) => (overlap(other, near) > overlap(one, near) ? other : one));
    return { ...best };
  }

  /** A window of this size in the middle of the first screen, smaller where it wouldn't fit. */
  centre(size: { width: number; height: number }): Rect {
    const area = this.#areas[0]!;
    const width = Math.min(size.width, area.width);
    const height = Math.min(size.height, area.height);
    const x = area.x + Math.round((area.width - width) / 2);
    return { x, y: area.y + Math.round((area.height - height) / 2), width, height };
  }
}
