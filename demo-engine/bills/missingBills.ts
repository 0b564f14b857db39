import type { ABill, TimePeriod, UBill } from '#common/billRecords.ts';
import { distinctNames } from '#common/distinctNames.ts';
import { LATEST_BILLS } from '#common/estimates.ts';
import type { Queries } from '../database.ts';
import { addDays, lastDayOf } from '../days.ts';
import { findRecord } from '../records.ts';
import { postedOf } from './breakdown.ts';

type OfAccount = Pick<ABill, 'id' | 'name' | 'timestamp' | 'granularity' | 'noData'>;

/** The parts of an organisation's bills. */
export const billsByAccount = (bills: readonly UBill[]): OfAccount[] =>
  bills.flatMap(({ timestamp, granularity, billByAccount }) =>
    (billByAccount ?? []).map(({ accountId: id, accountName: name, noData }) => ({
      id,
      name,
      timestamp,
      granularity,
      ...(noData && { noData }),
    })),
  );

/**
 * Accounts with the time of which a total lacks their bills, since their sync stopped or nobody has entered them. Who gets a
 * message or a file sees no calendar with a gap in it.
 */
export async function missingBills(
  { database, today }: { database: Queries; today: string },
  { start, end }: TimePeriod,
  bills: readonly OfAccount[],
): Promise<string[]> {
  if (bills.every(({ noData }) => noData)) return [];
  const [first, last] = [start.length === 7 ? `${start}-01` : start, end.length === 7 ? lastDayOf(end) : end];
  const isOver = last < today;
  const missing = Array.from(distinctNames(bills), async ([id, name]) => {
    const account = await findRecord(database, 'account', id);
    const posted = account && (await postedOf(database, account.number, today));
    if (!posted) return [];
    const { since, until } = posted;
    const months = bills
      .filter(bill => bill.id === id && bill.granularity === 'monthly' && bill.noData)
      .map(({ timestamp }) => timestamp)
      .filter(month => month >= since.slice(0, 7) && month <= until.slice(0, 7));
    const isLate = until < (isOver ? last : addDays(today, -LATEST_BILLS));
    const open = addDays(until, 1);
    const days = new Set([open > first ? open : first, isOver ? last : today]);
    return [...new Set(months), ...(isLate ? [[...days].join(' – ')] : [])].map(time => `${name} (${time})`);
  });
  return (await Promise.all(missing)).flat();
}
