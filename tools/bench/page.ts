// Tables and charts may cost little more than the libraries under them.
import { openPage } from './browser/openPage.ts';
import type { BenchRow } from '../bench.ts';

const FRAME_MS = 1000 / 60;

export async function rows(): Promise<BenchRow[]> {
  const { page, close } = await openPage();
  try {
    const table = await page.evaluate<Record<'sort' | 'filter' | 'page', number>>('benchmarks.table()');
    const chart = await page.evaluate<{ paint: number }>('benchmarks.chart()');

    // The list is left on the window for the later calls to reach, and void keeps this call from
    // handing it back or waiting for it.
    await page.evaluate('void (window.frames_ = benchmarks.pointer())');
    await new Promise(resolve => setTimeout(resolve, 500));
    // Emptying the list in place keeps it the one that is being filled, and drops the frames of
    // the half second before the pointer moved.
    await page.evaluate('void (frames_.length = 0)');
    for (let x = 100; x < 1100; x += 10) {
      await page.send('Input.dispatchMouseEvent', { type: 'mouseMoved', x, y: 150 });
    }
    const frames = await page.evaluate<number[]>('frames_');
    // A frame of 50 ms lasted three turns of 16.7 ms, so two were dropped. Without the lower limit
    // a frame of 8 ms would round to 0 and count as -1.
    const dropped = frames.reduce((sum, frame) => sum + Math.max(0, Math.round(frame / FRAME_MS) - 1), 0);

    return [
      { name: 'sorting 10,000 rows, to the bare table engine', measured: table.sort, bar: 1.5, unit: 'x' },
      { name: 'searching 10,000 rows, to the bare table engine', measured: table.filter, bar: 1.5, unit: 'x' },
      { name: 'turning a page of 10,000 rows, to the bare table engine', measured: table.page, bar: 1.5, unit: 'x' },
      { name: 'painting 366 days of 12 series, to the bare chart', measured: chart.paint, bar: 1.3, unit: 'x' },
      {
        name: `frames dropped of ${frames.length} while the pointer moves over it`,
        measured: dropped,
        bar: 0,
        unit: '',
      },
    ];
  } finally {
    await close();
  }
}
