// Tables and charts may cost little more than the libraries under them, and what opens must be there at once.
import type { DevToolsSession } from '#shell/chromium/devtools.ts';
import type { BenchRow } from '../bench.ts';
import { median } from './support/median.ts';
import { openPage } from './support/openPage.ts';

/**
 * One frame at 60 Hz, about 16.67 ms; droppedFrames counts in multiples of it.
 */
const FRAME_MS = 1000 / 60;

export async function rows(): Promise<BenchRow[]> {
  const opened = await openPage();
  const { page } = opened;
  try {
    // The evaluations are awaited one after another, so tables, chart and overlays do not compete
    // for the page's main thread.
    const table = await page.evaluate<Record<'sort' | 'filter' | 'page', number>>('benchmarks.table()');
    const chart = await page.evaluate<{ paint: number }>('benchmarks.chart()');
    const overlays = await page.evaluate<Record<'dialog' | 'menu', number>>('benchmarks.overlays()');
    const toTable = { bar: 1.5, unit: 'x' };
    return [
      { name: 'sorting 10,000 rows, to the bare table engine', measured: table.sort, ...toTable },
      { name: 'searching 10,000 rows, to the bare table engine', measured: table.filter, ...toTable },
      { name: 'turning a page of 10,000 rows, to the bare table engine', measured: table.page, ...toTable },
      { name: 'painting 366 days of 12 series, to the bare chart', measured: chart.paint, bar: 1.3, unit: 'x' },
      {
        name: 'frames dropped while the pointer crosses that chart',
        measured: await droppedFrames(page),
        bar: 0,
        unit: '',
      },
      { name: 'opening a dialog, in one frame', measured: overlays.dialog, bar: 16.67, unit: 'ms' },
      { name: 'opening a menu, in one frame', measured: overlays.menu, bar: 16.67, unit: 'ms' },
    ];
  } finally {
    await opened.close();
  }
}

/** The median of three crossings, after one that only warms up. */
async function droppedFrames(page: DevToolsSession): Promise<number> {
  // The array stays in the page under window.frames for later reads; void keeps evaluate from
  // sending it back.
  await page.evaluate('void (window.frames = benchmarks.pointer())');
  const dropped: number[] = [];
  for (let crossing = 0; crossing < 4; crossing++) {
    // Empties the array in place: a new array would part the one read below from the one that
    // pointer() returned.
    await page.evaluate('void (window.frames.length = 0)');
    // A hundred moves in steps of 10 pixels, from x = 100 to 1090, each awaited before the next is
    // sent.
    for (let x = 100; x < 1100; x += 10) {
      await page.send('Input.dispatchMouseEvent', { type: 'mouseMoved', x, y: 150 });
    }
    const frames = await page.evaluate<number[]>('window.frames');
    // A frame of 50 ms spans three intervals and so counts as two dropped; one of 17 ms counts as
    // none. The maximum keeps a very short frame, which rounds to 0, from subtracting one.
    dropped.push(frames.reduce((sum, frame) => sum + Math.max(0, Math.round(frame / FRAME_MS) - 1), 0));
  }
  return median(dropped.slice(1));
}
