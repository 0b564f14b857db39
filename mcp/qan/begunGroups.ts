import type { List } from '#common/billRecords.ts';
import { monthBefore } from '#common/period.ts';
import { bucketsOf } from '#common/segments.ts';
import { hasRisen, type Listed, MOST_PERIODS_IN_DETAIL } from './amounts.ts';
import type { Frame } from './dataTool.ts';

type Period = { timestamp: string };
type Time = 'curr' | 'prev';

/** The month before one or two others, which tells what began in it: with more, their lists don't tell what was paid before. */
export async function readMonthBefore<Of extends Period>(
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

/**
 * What was first there within the month before one: beside that part of a month, all of it would seem to have risen steeply.
 * `periods`: those of the answer, and the month before them. `keysIn`: what there was in one of them, or before it. `hadBill`:
 * whether there was a bill before a month, where a filter hides that.
 */
export const begunBefore =
  <Of extends Period>(
    periods: readonly Of[],
    keysIn: (period: Of, time: Time) => readonly string[],
    hadBill: (timestamp: string) => boolean = () => false,
  ) =>
  (timestamp: string): ReadonlySet<string> => {
    const before = periods.filter(each => timestamp.length === 7 && each.timestamp === monthBefore(timestamp));
    const known = new Set(before.flatMap(each => keysIn(each, 'prev')));
    // Where all is new, the account itself has begun.
    const isOlder = known.size > 0 || before.some(each => hadBill(each.timestamp));
    return isOlder ? new Set(before.flatMap(each => keysIn(each, 'curr'))).difference(known) : known;
  };

/** Marks what was first billed within the month before. `bills`: those of the answer, and the month before them. */
export function markBegun<Of extends Period>(
  bills: readonly Of[],
  entriesOf: (bill: Of) => readonly Listed[],
  hadBill?: (timestamp: string) => boolean,
): (bill: Of) => readonly Listed[] {
  const keysIn = (bill: Of, time: Time) =>
    entriesOf(bill).flatMap(({ key, money: { payment, invoice } }) =>
      payment?.[time]?.total || invoice?.[time]?.total ? key : [],
    );
  const begunIn = begunBefore(bills, keysIn, hadBill);
  return bill => {
    const begun = begunIn(bill.timestamp);
    return entriesOf(bill).map(entry =>
      begun.has(entry.key) && hasRisen(entry)
        ? { ...entry, name: () => ({ ...entry.name(), newTheMonthBefore: true }) }
        : entry,
    );
  };
}
