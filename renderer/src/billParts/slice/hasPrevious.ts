import type { ABill } from '#common/billRecords.ts';

/** A part of a month is summed from its days, and what each was compared with adds up to no month before. */
export function hasPrevious({ span }: Pick<ABill, 'span'>): boolean {
  return !span;
}
