import type { ABill } from '#common/billRecords.ts';

/**
 * Whether a bill can be compared with the one before it. A part of a month can't: it is the sum of days that were each
 * compared with another day.
 */
export function hasPrevious({ span }: Pick<ABill, 'span'>): boolean {
  return !span;
}
