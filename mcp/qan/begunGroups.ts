import type { List } from '#common/billRecords.ts';
import { addDays, monthBefore } from '#common/period.ts';
import { bucketsOf } from '#common/segments.ts';
import { hasRisen, type Listed, MOST_PERIODS_IN_DETAIL } from './amounts.ts';
import { type Frame, readFrames } from './dataTool.ts';

type Period = { timestamp: string };
type Time = 'curr' | 'prev';

/**
 * A period's months or days, and the one `before` them, which tells what began since. With more than two, the lists of months don't
 * tell what was paid before: then nothing needs it.
 */
export async function readWithBefore<Of extends Period>(
  frames: readonly Frame[],
  read: (frame: Frame) => Promise<List<Of> | undefined>,
): Promise<{ before: Of[]; found: Of[] }> {
  const [{ granularity, timePeriod }, ...others] = frames as readonly [Frame, ...Frame[]];
  const { start, end } = timePeriod;
  const count = frames.flatMap(frame => bucketsOf(frame.timePeriod, frame.granularity)).length;
  const firstMonth = count > MOST_PERIODS_IN_DETAIL ? start : monthBefore(start);
  const first = granularity === 'monthly' ? firstMonth : addDays(start, -1);
  const all = await readFrames([{ granularity, timePeriod: { start: first, end } }, ...others], read);
  const isBefore = ({ timestamp }: Of) => timestamp < start;
  return { before: all.filter(isBefore), found: all.filter(each => !isBefore(each)) };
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

/** The keys of what was billed in a bill's own period, or before it. */
export const billedKeys = (entries: readonly Listed[], time: Time): string[] =>
  entries.flatMap(({ key, money: { payment, invoice } }) =>
    payment?.[time]?.total || invoice?.[time]?.total ? key : [],
  );

/** Marks what was first billed within the month before, and seems to have risen since. */
export const markBegun = (entries: readonly Listed[], begun: ReadonlySet<string>): readonly Listed[] =>
  entries.map(entry =>
    begun.has(entry.key) && hasRisen(entry)
      ? { ...entry, name: () => ({ ...entry.name(), newTheMonthBefore: true }) }
      : entry,
  );
