import type { ABill, BillGroup, BillMoney, List, PBill, UBill, UBillAccount, VTagMoney } from './billRecords.ts';
import { type BillRow, expectsMore, LATEST_BILLS, lastPostedDay, supportsDailyCostData } from './estimates.ts';
import { firstBilled } from './hadBill.ts';
import { acctKey, type Basis, basisKey, sumMoney, zeroAmount } from './mergeBills.ts';
import { addDays, monthEnd, monthStart } from './period.ts';

/**
 * The engine compares a month that will get more bills with the whole of the one before. Here the same days of it take
 * that place, account by account, since providers post at their own pace. What can't tell of days shows no change, nor does
 * an account that had no bill in the month before.
 */
export interface SameDays<Bill> {
  /** Of the bill's month. */
  days: readonly Bill[];
  /** Of the month before; null where they aren't known. */
  before: readonly Bill[] | null;
  now: string;
  /**
   * Where the month is over: the accounts that still lack bills of it, with the last day that is billed. Otherwise, and of
   * what others share, the days tell.
   */
  late?: ReadonlyMap<string, string> | null;
  /** The month is long over: only those lack bills of it of which the engine expects more, as since a sync has stopped. */
  isOver?: boolean;
}

/** For a month of which all accounts have all bills. */
export const ALL_BILLED: SameDays<never> = { days: [], before: null, now: '', late: new Map() };
const isBilled = ({ late }: Pick<SameDays<unknown>, 'late'>) => late?.size === 0;

/**
 * The last day of a month for which there are costs; all others are billed to the month's end. `mayEnd`: one without any
 * day in the month costs nothing any more.
 */
type Posted = (accountId: string, account: Pick<VTagMoney, 'payment'>, mayEnd?: boolean) => string | undefined;
const ALL = 'all';
type Dated = { timestamp: string };

function against<Part extends VTagMoney>(part: Part, before: Partial<VTagMoney>): Part {
  const { payment, invoice } = before;
  return {
    ...part,
    payment: { ...part.payment, prev: payment?.curr ?? zeroAmount() },
    invoice: { ...part.invoice, prev: invoice?.curr ?? zeroAmount() },
  };
}

/** A bill that is missing is no fall by all that it was before. */
export const withoutFall = <Part extends VTagMoney & { noData?: boolean }>(part: Part): Part =>
  part.noData ? against(part, part) : part;

/** What consists of parts was what these were. */
function againstParts<Whole extends VTagMoney>(whole: Whole, parts: readonly Partial<BillMoney>[]): Whole {
  const { payment, invoice } = sumMoney(parts);
  return against(whole, { payment: { curr: payment.prev }, invoice: { curr: invoice.prev } } as Partial<VTagMoney>);
}

const groupId = ({ groupKey, unitId = '' }: BillGroup) => `${groupKey?.key || groupKey?.desc}|${unitId}`;

type Grouped = VTagMoney & Basis & { groups?: List<BillGroup>; isFirst?: boolean | undefined };

const PARTS = ['total', 'onDemand', 'subscription'] as const;

/**
 * `before`: its days; undefined where there are none to compare with. A payment that somebody has entered is for the whole
 * month, so that some days tell of no change in it.
 */
function withGroups<Bill extends Grouped>(bill: Bill, before?: readonly Bill[]): Bill {
  // Allocated by something else since, these groups have no days of before.
  const known =
    before?.every(day => !day.groups?.length || basisKey(day) === basisKey(bill)) &&
    Map.groupBy(
      before.flatMap(({ groups }) => groups ?? []),
      groupId,
    );
  const whole = before ? sumMoney(before) : bill;
  const groups = bill.groups?.map(group => {
    if (!known) return against(group, group);
    const earlier = sumMoney(known.get(groupId(group)) ?? []);
    const { curr } = group.payment;
    if (!curr.overridden) return against(group, earlier);
    for (const part of PARTS) whole.payment.curr[part] += curr[part] - earlier.payment.curr[part];
    return against(group, { ...earlier, payment: group.payment });
  });
  return { ...against(bill, whole), ...(groups && { groups }) };
}

/** `posted`: the last day for which there are costs. */
function withSameDays<Bill extends Grouped>(
  bill: Bill,
  before: readonly (Bill & Dated)[] | null,
  posted: string | undefined,
  isFirst: boolean,
): Bill {
  if (isFirst) return { ...withGroups(bill), isFirst };
  if (posted === ALL) return bill;
  const days = posted && before?.filter(({ timestamp }) => timestamp.slice(8, 10) <= posted.slice(8, 10));
  if (days && isBegunWithin(days, posted)) return { ...withGroups(bill), isFirst: true };
  return withGroups(bill, days || undefined);
}

/**
 * Whether an account has had bills only since a later one of a month's first days: all that it costs would pass for new, or for a
 * rise. An organisation also leaves out days without costs, as most are of what is paid once a month.
 */
function isBegunWithin(days: readonly Dated[], posted: string): boolean {
  const [first] = days;
  if (!first) return true;
  const dayOf = (date: string) => Number(date.slice(8, 10));
  const since = dayOf(first.timestamp);
  const last = Math.min(dayOf(posted), dayOf(monthEnd(first.timestamp)));
  return since > 1 && days.length > last - since;
}

/**
 * What has ended has often moved to an account that has begun since, as to another reseller: beside that one, which nothing is
 * compared with, all that it had cost would pass for a fall. An account that goes on in other cost centres has not.
 */
function withoutMoved<Bill extends Grouped>(
  accounts: readonly Bill[],
  ended: ReadonlySet<string>,
  idOf: (account: Bill) => string,
): Bill[] {
  if (!accounts.some(({ isFirst }) => isFirst)) return [...accounts];
  return accounts.map(account => (ended.has(idOf(account)) ? withGroups(account) : account));
}

const isFree = ({ payment, invoice }: Pick<VTagMoney, 'payment' | 'invoice'>) =>
  !payment.curr.total && !invoice.curr.total;

/** The accounts that cost nothing in all of a month. */
function freeAccounts<Account extends Pick<VTagMoney, 'payment' | 'invoice'> & { noData?: boolean }>(
  accounts: readonly Account[],
  idOf: (account: Account) => string,
): ReadonlySet<string> {
  const free = [...Map.groupBy(accounts, idOf)].filter(([, own]) => own.every(part => !part.noData && isFree(part)));
  return new Set(free.map(([id]) => id));
}

/** The accounts that cost something on several days of a month, but nothing in its last week, or in the one up to now. */
function endedWithin<Row extends BillRow & Pick<VTagMoney, 'payment' | 'invoice'>>(
  rows: readonly Row[],
  idOf: (row: Row) => string,
  now: string,
): ReadonlySet<string> {
  const [first] = rows;
  if (!first) return new Set();
  const next = addDays(monthEnd(first.timestamp), 1);
  const lastWeek = addDays(now && now < next ? now : next, -LATEST_BILLS);
  const costs = Map.groupBy(
    rows.filter(row => !isFree(row)),
    idOf,
  );
  const ended = [...costs].filter(([, own]) => own.length > 1 && own.every(({ timestamp }) => timestamp < lastWeek));
  return new Set(ended.map(([id]) => id));
}

function postedOf<Row extends BillRow>(
  rows: readonly Row[],
  idOf: (row: Row) => string,
  { now, late, isOver }: Omit<SameDays<unknown>, 'days' | 'before'>,
): Posted {
  if (late) return id => late.get(id) ?? ALL;
  const byAccount = Map.groupBy(rows, idOf);
  if (isOver) {
    return (id, account) => {
      if (!expectsMore(account)) return ALL;
      const last = lastPostedDay(byAccount.get(id) ?? [], now);
      // What it lacks may lie between others.
      return last && last === monthEnd(last) ? ALL : last;
    };
  }
  const latest = addDays(now, -LATEST_BILLS);
  return (id, _account, mayEnd = false) => {
    const own = byAccount.get(id) ?? [];
    const last = lastPostedDay(own, now);
    const since = last ?? monthStart(now);
    // An organisation's days leave out an account that costs nothing, as one that was closed; one that is late has no data.
    const hasEnded =
      since < latest && !own.some(({ timestamp, noData }) => noData && timestamp > (last ?? '') && timestamp < now);
    if (!last && !(hasEnded && mayEnd && rows.length > 0)) return undefined;
    const posted = !last || hasEnded ? addDays(now, -1) : last;
    return posted < now && posted >= monthEnd(since) ? ALL : posted;
  };
}

/** `whole`: that of which filters leave the bill. A part can't tell whether the account had a bill before. */
export function compareAccountDays(bill: ABill, { days, before, ...rest }: SameDays<ABill>, whole = bill): ABill {
  const isFirst = firstBilled([whole], ({ id }) => id).size > 0;
  return withSameDays(bill, before, postedOf(days, () => bill.id, rest)(bill.id, bill), isFirst);
}

/** The bill's own total stays compared with the whole month, since not every account in it has days. */
export function compareAllAccountsDays(bill: PBill, { days, before, ...rest }: SameDays<PBill>): PBill {
  const accountsOf = (bills: readonly PBill[]) =>
    bills.flatMap(({ timestamp, vIzoze }) => (vIzoze ?? []).map(account => ({ ...account, timestamp })));
  const rows = accountsOf(days);
  const idOf = ({ id }: ABill) => id;
  const posted = postedOf(rows, idOf, rest);
  const ended = endedWithin(rows, idOf, rest.now).union(freeAccounts(bill.vIzoze ?? [], idOf));
  const earlier = before && Map.groupBy(accountsOf(before), ({ id }) => id);
  const first = firstBilled(bill.vIzoze ?? [], ({ id }) => id);
  return {
    ...bill,
    vIzoze: withoutMoved(
      (bill.vIzoze ?? []).map(account =>
        withSameDays(
          account,
          earlier && (earlier.get(account.id) ?? []),
          posted(account.id, account),
          first.has(account.id),
        ),
      ),
      ended,
      idOf,
    ),
    ...(bill.byVTag && {
      byVTag: bill.byVTag.map(value => {
        const accounts = value.byAccount ?? [];
        if (!isBilled(rest)) return { ...against(value, value), byAccount: accounts.map(part => against(part, part)) };
        if (!accounts.some(({ accountId }) => first.has(accountId))) return value;
        const isMoved = (part: (typeof accounts)[number]) =>
          first.has(part.accountId) || ended.has(part.accountId) || isFree(part);
        const byAccount = accounts.map(part => (isMoved(part) ? against(part, part) : part));
        return { ...againstParts(value, byAccount), byAccount };
      }),
    }),
  };
}

/** The same for an organisation or a cost centre. */
export function compareAllocatedDays(bill: UBill, { days, before, ...rest }: SameDays<UBill>): UBill {
  const accounts = days.flatMap(({ timestamp, billByAccount }) =>
    (billByAccount ?? []).map(account => ({ ...account, timestamp })),
  );
  const whole = bill.billByAccount ?? [];
  const idOf = ({ accountId }: UBillAccount) => accountId;
  return compareNode(bill, before, {
    posted: postedOf(accounts, idOf, rest),
    ended: endedWithin(accounts, idOf, rest.now).union(freeAccounts(whole, idOf)),
    first: firstBilled(whole, idOf),
    isWhole: isBilled(rest),
  });
}

interface Known {
  posted: Posted;
  /** The accounts without a bill of the month before. */
  first: ReadonlySet<string>;
  ended: ReadonlySet<string>;
  /** No account lacks bills of the month. */
  isWhole: boolean;
}

function compareNode(node: UBill, before: readonly UBill[] | null, known: Known): UBill {
  const { posted, first, ended, isWhole } = known;
  const earlierAccounts = before?.flatMap(({ timestamp, billByAccount }) =>
    (billByAccount ?? []).map(account => ({ ...account, timestamp })),
  );
  const earlier = earlierAccounts && Map.groupBy(earlierAccounts, acctKey);
  const accounts = node.billByAccount?.map(account => {
    const days = earlier ? (earlier.get(acctKey(account)) ?? []) : null;
    const isExpected = account.noData && account.payment.est?.total;
    return withSameDays(
      account,
      days,
      posted(account.accountId, account, !isExpected && supportsDailyCostData(account.accountType)),
      first.has(account.accountId),
    );
  });
  const billByAccount = accounts && withoutMoved(accounts, ended, ({ accountId }) => accountId);
  const earlierUnits =
    before &&
    Map.groupBy(
      before.flatMap(({ timestamp, children: others }) => (others ?? []).map(unit => ({ ...unit, timestamp }))),
      ({ id }) => id,
    );
  const children = node.children?.map(child => {
    const compared = compareNode(child, earlierUnits && (earlierUnits.get(child.id) ?? []), known);
    if (isWhole && !compared.billByAccount?.some(({ isFirst, noData }) => isFirst || noData)) return compared;
    const parts = compared.billByAccount?.map(withoutFall);
    return parts ? againstParts(compared, parts) : against(compared, compared);
  });
  return { ...node, ...(billByAccount && { billByAccount }), ...(children && { children }) };
}
