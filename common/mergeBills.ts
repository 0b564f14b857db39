import type { ABill, Amount, BillMoney, BillSum, DBill, Granularity, PBill, PBillVTagGroup } from './billRecords.ts';
import type { TimePeriod, UBill, UBillAccount } from './billRecords.ts';

/**
 * Several periods' bills as one. Money adds up; the first record gives whatever can't be added, so pass the records in
 * ascending order of time. The results own all that is in them, and the records given stay as they are.
 */

type Fields = Record<string, unknown>;

const NONE: ReadonlySet<string> = new Set();

/** The same resources come back in every period, so their largest number counts. */
const MAX_KEYS = new Set(['resourceCount', 'resourceCountCovered', 'resourceCountTotal']);
/** Shares can't be added. */
const KEEP_KEYS = new Set(['coverage', 'userDiscount']);

const isRecord = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** A deep copy; a good deal faster than the platform's, which also copies what JSON can't hold. */
function copy<T>(value: T): T {
  if (Array.isArray(value)) return value.map(copy) as T;
  if (!isRecord(value)) return value;
  const result: Fields = { ...value };
  for (const key in result) {
    const field = result[key];
    if (typeof field === 'object' && field !== null) result[key] = copy(field);
  }
  return result as T;
}

/** Bills are mostly amounts: adding one by its names takes a fraction of the time that going through its fields does. */
function addWhole(target: Partial<Amount>, { total, onDemand, subscription }: Partial<Amount>): boolean {
  if (typeof total !== 'number' || typeof onDemand !== 'number' || typeof subscription !== 'number') return false;
  if (typeof target.total !== 'number' || typeof target.onDemand !== 'number') return false;
  if (typeof target.subscription !== 'number') return false;
  target.total += total;
  target.onDemand += onDemand;
  target.subscription += subscription;
  return true;
}

/** Adds the source's numbers into the target, at every depth. `skip` names fields that stay as they are. */
export function addInto(target: object, source: object, skip: ReadonlySet<string> = NONE): void {
  const to = target as Fields;
  const from = source as Fields;
  for (const key in from) {
    const value = from[key];
    if (typeof value === 'number') {
      if (KEEP_KEYS.has(key) || skip.has(key)) continue;
      const before = (to[key] as number | undefined) ?? 0;
      to[key] = MAX_KEYS.has(key) ? Math.max(before, value) : before + value;
    } else if (isRecord(value)) {
      if (KEEP_KEYS.has(key) || skip.has(key) || key === '__proto__') continue;
      let inner = to[key];
      if (!isRecord(inner)) to[key] = inner = {};
      if (!addWhole(inner as Fields, value)) addInto(inner as Fields, value, skip);
    }
  }
}

/** Files the entries under their key, in order of first appearance, and adds those of one key into one. */
function mergeKeyed<T extends object>(
  entries: Iterable<T>,
  keyOf: (entry: T) => string,
  skip: ReadonlySet<string> = NONE,
  merged?: (kept: T, entry: T) => void,
): T[] {
  const found = new Map<string, T>();
  for (const entry of entries) {
    const key = keyOf(entry);
    const kept = found.get(key);
    if (kept) {
      addInto(kept, entry, skip);
      merged?.(kept, entry);
    } else {
      found.set(key, copy(entry));
    }
  }
  return [...found.values()];
}

/** One list of all the records' lists; a record may lack it. */
function* each<T, Entry>(records: readonly T[], list: (record: T) => readonly Entry[] | null | undefined) {
  for (const record of records) yield* list(record) ?? [];
}

/** A copy of the first record without its lists, and all others added to it. */
function mergeFields<T extends object>(records: readonly T[], lists: readonly string[], skip: ReadonlySet<string>): T {
  const bare: Fields = { ...(records[0] as Fields) };
  for (const list of lists) delete bare[list];
  const merged = copy(bare) as T;
  for (let index = 1; index < records.length; index++) addInto(merged, records[index]!, skip);
  return merged;
}

/** Nothing is posted only where no period has data: later costs of a month must not vanish with its first day. */
export function mergeNoData(records: readonly { noData?: boolean }[], merged: { noData?: boolean }) {
  if (records.some(({ noData }) => noData !== undefined)) merged.noData = records.every(({ noData }) => noData);
}

function spanOf(periods: readonly TimePeriod[]): TimePeriod {
  const starts = periods.map(({ start }) => start.slice(0, 10));
  const ends = periods.map(({ end }) => end.slice(0, 10));
  return {
    start: starts.reduce((first, start) => (start < first ? start : first)),
    end: ends.reduce((last, end) => (end > last ? end : last)),
  };
}

const ofTimestamp = ({ timestamp }: { timestamp: string }): TimePeriod => ({ start: timestamp, end: timestamp });

const ABILL_LISTS = ['groups'];
const ABILL_SKIP = new Set(['groups', 'rateList', 'noData', 'span']);
const GROUP_SKIP = new Set(['rows', 'groupKey']);

/** The bills of one account. */
export function mergeABills(bills: readonly ABill[], timestamp: string, granularity: Granularity): ABill {
  const merged = mergeFields(bills, ABILL_LISTS, ABILL_SKIP);
  mergeNoData(bills, merged);
  merged.span = spanOf(bills.map(bill => bill.span ?? ofTimestamp(bill)));
  merged.timestamp = timestamp;
  merged.granularity = granularity;
  merged.groups = mergeKeyed(
    each(bills, bill => bill.groups),
    ({ groupKey }) => groupKey?.key || groupKey?.desc || '',
    GROUP_SKIP,
    (kept, group) => {
      kept.rows ??= group.rows && [];
      for (const row of group.rows ?? []) kept.rows!.push(copy(row));
    },
  );
  return merged;
}

const PBILL_LISTS = ['vIzoze', 'byVTag', 'byCurrency'];
const PBILL_SKIP = new Set([...PBILL_LISTS, 'rateList', 'noData', 'span']);
const VTAG_LISTS = ['byAccount'];
const VTAG_SKIP = new Set(VTAG_LISTS);

/** The bills of all accounts. */
export function mergePBills(bills: readonly PBill[], timestamp: string, granularity: Granularity): PBill {
  const merged = mergeFields(bills, PBILL_LISTS, PBILL_SKIP);
  mergeNoData(bills, merged);
  merged.span = spanOf(bills.map(ofTimestamp));
  merged.timestamp = timestamp;
  merged.granularity = granularity;
  const accounts = Map.groupBy(
    each(bills, bill => bill.vIzoze),
    bill => bill.id,
  );
  merged.vIzoze = Array.from(accounts.values(), account => mergeABills(account, timestamp, granularity));
  merged.byCurrency = mergeKeyed(
    each(bills, bill => bill.byCurrency),
    entry => entry.currency,
  );
  if (bills.some(bill => bill.byVTag)) {
    const values = Map.groupBy(
      each(bills, bill => bill.byVTag),
      group => group.value,
    );
    merged.byVTag = Array.from(values.values(), mergeVTagGroups);
  }
  return merged;
}

function mergeVTagGroups(groups: readonly PBillVTagGroup[]): PBillVTagGroup {
  const merged = mergeFields(groups, VTAG_LISTS, VTAG_SKIP);
  merged.byAccount = mergeKeyed(
    each(groups, group => group.byAccount),
    entry => entry.accountId,
  );
  return merged;
}

const UBILL_LISTS = ['billByAccount', 'children', 'billByCurrency'];
const UBILL_SKIP = new Set([...UBILL_LISTS, 'rateList', 'mountPoint', 'noData', 'span']);
const UACCOUNT_LISTS = ['groups'];
const UACCOUNT_SKIP = new Set(['groups', 'mountPoint', 'noData']);
const UGROUP_SKIP = new Set(['groupKey']);

type AccountIdentity = Pick<UBillAccount, 'accountId' | 'mountPoint'> & { mount?: string };

/** An account that reaches a cost centre directly and through a mount is two. */
export function acctKey({ accountId, mount, mountPoint }: AccountIdentity): string {
  return `${accountId}|${mount ?? mountPoint?.id ?? ''}`;
}

/** One cost centre, or an organisation, with all below it. Its period stays the first node's. */
export function mergeUNodes(nodes: readonly UBill[]): UBill {
  const merged = mergeFields(nodes, UBILL_LISTS, UBILL_SKIP);
  mergeNoData(nodes, merged);
  const accounts = Map.groupBy(
    each(nodes, node => node.billByAccount),
    acctKey,
  );
  merged.billByAccount = Array.from(accounts.values(), mergeUAccounts);
  merged.billByCurrency = mergeKeyed(
    each(nodes, node => node.billByCurrency),
    entry => entry.currency,
  );
  if (nodes.some(node => node.children)) {
    const children = Map.groupBy(
      each(nodes, node => node.children),
      child => child.id,
    );
    merged.children = Array.from(children.values(), mergeUNodes);
  }
  return merged;
}

function mergeUAccounts(entries: readonly UBillAccount[]): UBillAccount {
  const merged = mergeFields(entries, UACCOUNT_LISTS, UACCOUNT_SKIP);
  mergeNoData(entries, merged);
  if (entries.some(entry => entry.groups)) {
    merged.groups = mergeKeyed(
      each(entries, entry => entry.groups),
      group => `${group.groupKey?.key ?? ''}|${group.unitId ?? ''}`,
      UGROUP_SKIP,
    );
  }
  return merged;
}

/** The bills of an organisation or of one of its cost centres. */
export function mergeUBills(bills: readonly UBill[], timestamp: string, granularity: Granularity): DBill {
  const span = spanOf(bills.map(ofTimestamp));
  return { ...mergeUNodes(bills), timestamp, granularity, span };
}

export function zeroAmount(): Amount {
  return { total: 0, onDemand: 0, subscription: 0, overridden: false };
}

const plus = (a = 0, b = 0) => a + b;

export function addAmount(a?: Amount | null, b?: Amount | null): Amount {
  return {
    total: plus(a?.total, b?.total),
    onDemand: plus(a?.onDemand, b?.onDemand),
    subscription: plus(a?.subscription, b?.subscription),
    overridden: false,
  };
}

const zeroMoney = (): BillMoney => ({
  price: zeroAmount(),
  coupon: zeroAmount(),
  arrears: zeroAmount(),
  invoice: { curr: zeroAmount(), prev: zeroAmount(), est: zeroAmount() },
  payment: { curr: zeroAmount(), prev: zeroAmount() },
  discount: { curr: zeroAmount(), prev: zeroAmount() },
});

/** The bill of a period that has none. */
export function zeroBill(timestamp: string, granularity: string = 'monthly', currency = ''): BillSum {
  return { ...zeroMoney(), granularity, timestamp, currency };
}

type Add = (a?: Amount, b?: Amount) => Amount;

/** Two records' money, amount by amount. A payment that has no estimate counts as its own. */
function joinMoney(first: Partial<BillMoney>, next: Partial<BillMoney>, add: Add): BillMoney {
  return {
    price: add(first.price, next.price),
    coupon: add(first.coupon, next.coupon),
    arrears: add(first.arrears, next.arrears),
    invoice: {
      curr: add(first.invoice?.curr, next.invoice?.curr),
      prev: add(first.invoice?.prev, next.invoice?.prev),
      est: add(first.invoice?.est, next.invoice?.est),
    },
    payment: {
      curr: add(first.payment?.curr, next.payment?.curr),
      prev: add(first.payment?.prev, next.payment?.prev),
      est: add(first.payment?.est ?? first.payment?.curr, next.payment?.est ?? next.payment?.curr),
    },
    discount: {
      curr: add(first.discount?.curr, next.discount?.curr),
      prev: add(first.discount?.prev, next.discount?.prev),
    },
  };
}

/** Adds in place: a large organisation's bill is summed from tens of thousands of amounts. */
export function addOn(sum: Amount = zeroAmount(), part?: Amount | null): Amount {
  if (!part) return sum;
  sum.total += part.total ?? 0;
  sum.onDemand += part.onDemand ?? 0;
  sum.subscription += part.subscription ?? 0;
  return sum;
}

/** The money of several records. */
export function sumMoney(records: readonly Partial<BillMoney>[]): BillMoney {
  const nothing = zeroMoney();
  if (records.length === 0) return nothing;
  // An estimate of its own, which isn't added to what was paid.
  nothing.payment.est = zeroAmount();
  return records.reduce<BillMoney>((sum, record) => joinMoney(sum, record, addOn), nothing);
}

type Summable = Partial<BillMoney> & Partial<Pick<BillSum, 'timestamp' | 'granularity' | 'currency'>>;

export function mergeBills(bills: readonly Summable[]): BillSum {
  const { granularity = '', timestamp = '', currency = '' } = bills[0] ?? {};
  return { ...sumMoney(bills), granularity, timestamp, currency };
}

/** The first record with the next one's money added. Its amounts keep whatever else they hold. */
export function sumBillAmounts<Bill extends BillMoney>(first: Bill, next?: Partial<BillMoney> | null): Bill {
  const add: Add = (a, b) => ({ ...a, ...addAmount(a, b), overridden: a?.overridden ?? false });
  return { ...first, ...joinMoney(first, next ?? {}, add) };
}
