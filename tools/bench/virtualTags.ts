// Giving values must feel the same in an account of 5,000 units as in a small one.
import type { BenchRow } from '../bench.ts';
import { openPage } from './support/openPage.ts';

type Measured = Record<'page' | 'search' | 'filter' | 'value' | 'requests', number>;

export async function rows(): Promise<BenchRow[]> {
  const opened = await openPage('vtagBenchmarks.tsx');
  try {
    const { page, search, filter, value, requests } = await opened.page.evaluate<Measured>('benchmarks.assign()');
    const slowest = Math.max(page, search, filter);
    return [
      {
        name: 'virtual tags: a page, search or filter painted after its answer',
        measured: slowest,
        bar: 150,
        unit: 'ms',
      },
      { name: 'virtual tags: a value chosen for 300 units shows', measured: value, bar: 150, unit: 'ms' },
      { name: 'virtual tags: lists and saves for 300 changes, each', measured: requests, bar: 1, unit: '' },
    ];
  } finally {
    await opened.close();
  }
}
