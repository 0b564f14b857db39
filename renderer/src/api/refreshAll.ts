import type { ReadResult } from './useRead.ts';

/** Asks several reads anew; true when all of them succeeded. */
export async function refreshAll(...reads: readonly Pick<ReadResult<unknown>, 'refresh'>[]): Promise<boolean> {
  return (await Promise.all(reads.map(read => read.refresh()))).every(Boolean);
}
