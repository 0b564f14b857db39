import type { ABill, List, PBill, TimePeriod } from '#common/billRecords.ts';
import type { PBillQuery } from '#common/billRequests.ts';
import {
  billedTo,
  expectsMore,
  lastPostedDay,
  LATEST_BILLS,
  openDays,
  supportsDailyCostData,
} from '#common/estimates.ts';
import { hadBill } from '#common/hadBill.ts';
import {
  lateAccounts,
  type LateAccountsSource,
  type SharedAccounts,
  silentAccounts,
  withBillsToCome,
} from '#common/lateAccounts.ts';
import { addDays, monthBefore, monthEnd, monthStart, shiftMonth, today } from '#common/period.ts';
import { type Frame, readFrames, reportingCurrency } from './dataTool.ts';
import type { EngineClient } from './engineClient.ts';
import { accountsIn, type Bill, lackingIn } from './lacking.ts';

/** An account's bills of a period, without what they are made of. */
export const readTotals = (engine: EngineClient, accountId: string, frames: readonly Frame[], grant?: string) =>
  readFrames(frames, async frame => {
    const total = { groupBy: 'total', includes: { dimensions: [] }, toCurrency: '', skipRows: true };
    type Bills = { dataPlane?: { bills?: List<ABill> } | null };
    const { dataPlane } = await engine.query<Bills>(`prov/account/${accountId}/bills`, { ...frame, ...total }, grant);
    return dataPlane?.bills;
  });

/** The bills of several accounts together: the user's own, or those that others share. */
export async function readTogether(engine: EngineClient, question: Omit<PBillQuery, 'toCurrency'>, toCurrency = '') {
  const query = { ...question, toCurrency: reportingCurrency(toCurrency) };
  const { dataPlane } = await engine.query<{ dataPlane?: { bills?: List<PBill> } | null }>('prov/bills', query);
  return dataPlane?.bills;
}

const monthsOf = ({ start, end }: TimePeriod): TimePeriod => ({ start: start.slice(0, 7), end: end.slice(0, 7) });

/** An account's bills of the months that a period touches; null where nobody can tell. */
export const readMonths = (engine: EngineClient, accountId: string, period: TimePeriod, grant?: string) =>
  readTotals(engine, accountId, [{ granularity: 'monthly', timePeriod: monthsOf(period) }], grant).catch(() => null);

/** The months of a period that are over and not among these bills. */
export const monthsWithout = (period: TimePeriod, months: readonly ABill[]): string[] =>
  lackingIn(monthsOf(period), months, () => false).gaps.withoutBills ?? [];

/**
 * Whether an account's bills begin within a period's first month, after its first day: beside what it cost until the end, all else
 * would pass for a rise. `months`: its bills of these. One that is billed by the month alone doesn't tell.
 */
export async function beginsWithin(
  engine: EngineClient,
  accountId: string,
  { start }: TimePeriod,
  months: readonly ABill[],
  grant?: string,
): Promise<boolean> {
  const bill = months.find(({ timestamp }) => timestamp === start.slice(0, 7));
  if (bill?.billedSince) return bill.billedSince > start;
  if (bill && hadBill([bill])) return false;
  // Not every engine says since when there are bills.
  const month = { start: monthStart(start), end: monthEnd(start) };
  const days = await readTotals(engine, accountId, [{ granularity: 'daily', timePeriod: month }], grant).catch(
    () => [],
  );
  const [first] = days;
  return !!first && first.timestamp > start;
}

/**
 * Whether an account has no bill of the month before another one. What passes a filter doesn't tell: all of it would seem to be
 * new.
 */
export async function lacksBillBefore(
  engine: EngineClient,
  accountId: string,
  { start, end }: TimePeriod,
  grant?: string,
): Promise<(timestamp: string) => boolean> {
  const before = { start: monthBefore(start.slice(0, 7)), end: monthBefore(end.slice(0, 7)) };
  const months = await readMonths(engine, accountId, before, grant);
  const without = new Set(months && monthsWithout(before, months));
  return timestamp => timestamp.length === 7 && without.has(monthBefore(timestamp));
}

/**
 * To which day an account is billed, of the months that a period touches and the one before: one that is over may still
 * lack its last bills, and without them it mustn't pass for a fall in costs. `known`: bills of it that are read anyway.
 */
export async function billedUpTo(
  engine: EngineClient,
  accountId: string,
  { start, end }: TimePeriod,
  grant?: string,
  known?: Promise<readonly ABill[] | null>,
): Promise<string> {
  const months = { start: shiftMonth(start, -1), end: monthEnd(end) };
  const open = openDays(months, today());
  let days: ABill[] | null = null;
  // Not every account can be asked for days.
  const readDays = (timePeriod: TimePeriod) =>
    readTotals(engine, accountId, [{ granularity: 'daily', timePeriod }], grant).catch(() => null);
  if (open) {
    const { start: first, end: last } = open;
    days = await readDays({ start: first, end: last });
    // Its sync may have stopped within the month before: what is known of that would pass for all that it cost.
    const hasStopped = days?.some(expectsMore) && !lastPostedDay(days, today());
    if (hasStopped && months.start < first) days = await readDays({ start: months.start, end: last });
  } else if (months.end < today()) {
    // After a sync has stopped, a month that is long over still lacks its last days.
    const month = months.end.slice(0, 7);
    const isLast = ({ timestamp }: ABill) => timestamp === month;
    const last =
      (await known?.catch(() => null))?.find(isLast) ??
      (await readMonths(engine, accountId, { start: month, end: month }, grant))?.[0];
    if (last && expectsMore(last)) days = await readDays({ start: `${month}-01`, end: months.end });
  }
  // Nothing tells of days where an account is billed by the month.
  return billedTo(days, months, today()) ?? months.end;
}

/** Whether a month or day isn't billed to its end. */
export const endsAfter = (timestamp: string, billed: string): boolean =>
  (timestamp.length === 7 ? monthEnd(`${timestamp}-01`) : timestamp) > billed;

/** Tells it where the end of a period isn't reached: after a sync has stopped, a few days would pass for a month so far. */
export const toldUpTo = (billed: string, { end }: TimePeriod): { billedUpTo?: string } =>
  billed < today() && billed < end ? { billedUpTo: billed } : {};

/**
 * The same where several accounts come together: the total of fewer days would pass for a fall beside that of the month before,
 * also where they are fewer of one account alone. `stopped`: those of which no bills come any more.
 */
export const daysUpTo = (
  bills: readonly Bill[],
  period: TimePeriod,
  stopped: ReadonlySet<string>,
): { billedUpTo?: string } => {
  const days = bills.filter(({ timestamp }) => timestamp.length === 10);
  const last = lastPostedDay(days, today());
  if (!last) return {};
  const isAwaited = (account: ReturnType<typeof accountsIn>[number]) =>
    account.noData && expectsMore(account) && supportsDailyCostData(account.type) && !stopped.has(account.id);
  const whole = days.findLast(day => day.timestamp <= last && !accountsIn(day).some(isAwaited));
  const billed = whole?.timestamp ?? addDays(days[0]!.timestamp, -1);
  // What was missing for longer had stopped, too.
  return toldUpTo(billed < addDays(today(), -LATEST_BILLS) ? last : billed, period);
};

/**
 * The accounts in an organisation's last days without a single bill of them. They may be a colleague's, of which nothing else
 * tells. That none come of days which a lock has cut off says nothing.
 */
export function silentIn(days: readonly Bill[]): ReadonlySet<string> {
  const over = days.filter(({ timestamp }) => timestamp < today());
  const accounts = over.flatMap(accountsIn).filter(({ type }) => supportsDailyCostData(type));
  const billed = new Set(accounts.filter(({ noData, isCutByLock }) => !noData || isCutByLock).map(({ id }) => id));
  return new Set(accounts.map(({ id }) => id)).difference(billed);
}

interface Late {
  /** The last month, and which accounts still lack bills of it: what is made of these is late with them. */
  month: string;
  ids: ReadonlyMap<string, string>;
  /** Those of them whose bills are on their way. */
  toCome: ReadonlyMap<string, string>;
  /** The accounts of which no bills come any more. */
  stopped: ReadonlySet<string>;
}

export async function readLate(engine: EngineClient): Promise<Late> {
  const now = today();
  const source: LateAccountsSource = {
    listShared: () => engine.read<SharedAccounts>('shared/targets'),
    listBills: question => readTogether(engine, question),
  };
  const [ids, silent] = await Promise.all([lateAccounts(now, source), silentAccounts(now, source)]);
  return { month: monthBefore(now.slice(0, 7)), ids, toCome: withBillsToCome(ids, silent), stopped: silent.stopped };
}
