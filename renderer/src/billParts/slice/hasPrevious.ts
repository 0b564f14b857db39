import type { ABill } from '#common/billRecords.ts';
import { currentMonthKey } from '#common/period.ts';

/**
 * Whether a bill can be compared with the one before it. A part of a month can't: it is the sum of days that were each
 * compared with another day. Nor can the running month, which the engine compares with the whole of the one before.
 */
export function hasPrevious({ span, timestamp }: Pick<ABill, 'span' | 'timestamp'>): boolean {
  return !span && timestamp !== currentMonthKey();
}
