// A bill of 4,000 groups must stand as soon as it has arrived, and answer at once to what the user changes.
import type { BenchRow } from '../bench.ts';
import { openPage } from './support/openPage.ts';

interface Measured {
  open: number;
  metric: number;
  back: number;
  reread: string[];
}

export async function rows(): Promise<BenchRow[]> {
  const opened = await openPage('explorerBenchmarks.tsx');
  try {
    const { open, metric, back, reread } = await opened.page.evaluate<Measured>('benchmarks.explorer()');
    return [
      { name: "explorer: 4,000 groups painted after the bill's answer", measured: open, bar: 300, unit: 'ms' },
      { name: 'explorer: other metric painted', measured: metric, bar: 200, unit: 'ms' },
      { name: 'explorer: read anew for it beside the top resources', measured: reread.length, bar: 0, unit: '' },
      { name: 'explorer: a month seen before painted again', measured: back, bar: 200, unit: 'ms' },
    ];
  } finally {
    await opened.close();
  }
}
