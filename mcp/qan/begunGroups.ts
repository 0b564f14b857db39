import type { List } from '#common/billRecords.ts';
import { monthBefore } from '#common/period.ts';
import { bucketsOf } from '#common/segments.ts';
import { hasRisen, type Listed, MOST_PERIODS_IN_DETAIL } from './amounts.ts';
import type { Frame } from './dataTool.ts';
import type { Bill } from './lacking.ts';

/** The month before one or two others, which tells what began in it: with more, their lists don't tell what was paid before. */
export async function readMonthBefore<Of extends Bill>(
  frames: readonly Frame[],
  read: (frame: Frame) => Promise<List<Of> | undefined>,
): Promise<readonly Of[]> {
  const periods = frames.flatMap(({ granularity, timePeriod }) => bucketsOf(timePeriod, granularity));
  const [first = ''] = periods;
  if (first.length !== 7 || periods.length > MOST_PERIODS_IN_DETAIL) return [];
  const month = monthBefore(first);
  // The amounts are right without it.
  return (await read({ granularity: 'monthly', timePeriod: { start: month, end: month } }).catch(() => [])) ?? [];
}

const keysIn = (entries: readonly Listed[], time: 'curr' | 'prev') =>
  new Set(
    entries.flatMap(({ key, money: { payment, invoice } }) =>
      payment?.[time]?.total || invoice?.[time]?.total ? key : [],
    ),
  );

/**
 * Marks what was first billed within the month before: beside the part of a month that it cost then, it would seem to have risen
 * steeply. `bills`: those of the answer, and the month before them.
 */
export function markBegun<Of extends Bill>(
  bills: readonly Of[],
  entriesOf: (bill: Of) => readonly Listed[],
): (bill: Of) => readonly Listed[] {
  const begunIn = (month: string) => {
    const entries = bills.filter(({ timestamp }) => timestamp === month).flatMap(entriesOf);
    const before = keysIn(entries, 'prev');
    // Where all is new, the account itself has begun.
    return before.size > 0 ? keysIn(entries, 'curr').difference(before) : before;
  };
  return bill => {
    const entries = entriesOf(bill);
    const begun = bill.timestamp.length === 7 ? begunIn(monthBefore(bill.timestamp)) : new Set<string>();
    return entries.map(entry =>
      begun.has(entry.key) && hasRisen(entry)
        ? { ...entry, name: () => ({ ...entry.name(), newTheMonthBefore: true }) }
        : entry,
    );
  };
}
