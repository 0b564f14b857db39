// A year of many accounts must stand as soon as it has arrived, answer at once, and never hold up the page.
import type { BenchRow } from '../bench.ts';
import { openPage } from './support/openPage.ts';

/**
 * Filled by one evaluate call in the page. The first five fields reach the rows as milliseconds,
 * while asked is a count, reported without a unit against a bar of 0.
 */
interface Explorer {
  open: number;
  metric: number;
  bars: number;
  rings: number;
  sort: number;
  asked: number;
}

export async function rows(): Promise<BenchRow[]> {
  const opened = await openPage('allAccountsBenchmarks.tsx');
  try {
    const { open, metric, bars, rings, sort, asked } = await opened.page.evaluate<Explorer>('benchmarks.explorer()');
    // Starts only once explorer() has settled, so the two measurements never overlap in the one
    // page they share. Here repeated is a count and longest a time, so they get different units
    // below.
    const year = await opened.page.evaluate<{ longest: number; repeated: number }>('benchmarks.year()');
    return [
      { name: "all accounts: a year of 200 painted after the bills' answer", measured: open, bar: 300, unit: 'ms' },
      { name: 'all accounts: other metric painted', measured: metric, bar: 100, unit: 'ms' },
      { name: 'all accounts: columns painted', measured: bars, bar: 100, unit: 'ms' },
      { name: 'all accounts: rings painted', measured: rings, bar: 100, unit: 'ms' },
      { name: 'all accounts: other order painted', measured: sort, bar: 100, unit: 'ms' },
      { name: 'all accounts: read anew for these four', measured: asked, bar: 0, unit: '' },
      { name: 'all accounts: days of a year asked for twice', measured: year.repeated, bar: 0, unit: '' },
      { name: 'all accounts: longest task while they are read', measured: year.longest, bar: 100, unit: 'ms' },
    ];
  } finally {
    // Runs even when an evaluation rejects, so a failed measurement does not leave the page open.
    await opened.close();
  }
}
