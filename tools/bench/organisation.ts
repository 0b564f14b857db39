// The bill of a large organisation must stand as soon as it has arrived, and again at once when the user comes back to it.
import type { BenchRow } from '../bench.ts';
import { openPage } from './support/openPage.ts';

export async function rows(): Promise<BenchRow[]> {
  const opened = await openPage('organisationBenchmarks.tsx');
  try {
    const { open, back } = await opened.page.evaluate<{ open: number; back: number }>('benchmarks.organisation()');
    return [
      {
        name: "organisation: 60 cost centres, 200 accounts painted after the bill's answer",
        measured: open,
        bar: 300,
        unit: 'ms',
      },
      { name: 'organisation: a step in the tree that was seen before', measured: back, bar: 100, unit: 'ms' },
    ];
  } finally {
    await opened.close();
  }
}
