import type { Metric, VTagMoney } from '#common/billRecords.ts';
import { sumMoney } from '#common/mergeBills.ts';

const twoDigits = new Intl.NumberFormat('en', { maximumFractionDigits: 2, useGrouping: false });

/** Rounded as on the user's pages: 1.005 is 1.01, and -0.125 is -0.13. An engine may leave out a 0. */
export const toCent = (value = 0): number => Number(twoDigits.format(value));

export const cents = (amount: { total?: number } | null | undefined): number => toCent(amount?.total);

/** That of a bill, or of a part of it. `isFirst`: there was no bill of it in the period before. */
export type Money = VTagMoney & { noData?: boolean; isFirst?: boolean };

/** What a model needs of a bill's money. Amounts of nought are left out where they say nothing. */
export function amountsOf({ payment, invoice, coupon, price, noData, isFirst }: Money) {
  const paid = cents(payment?.curr);
  const billed = cents(invoice?.curr);
  const expected = cents(payment?.est);
  const expectedBilled = cents(invoice?.est);
  const paidBefore = cents(payment?.prev);
  const billedBefore = cents(invoice?.prev);
  const subscription = cents({ total: payment?.curr?.subscription });
  // What has no bill hasn't cost 0.
  const isUnbilled = noData && !paid && !billed;
  return {
    ...(isUnbilled ? { noData } : {}),
    payment: isUnbilled ? undefined : paid,
    invoice: isUnbilled ? undefined : billed,
    ...(payment?.curr?.overridden ? { enteredByUser: true } : {}),
    ...(subscription ? { subscription } : {}),
    previousPayment: isFirst ? undefined : paidBefore,
    // Without it the first month after credits have run out passes for a rise in use.
    ...(billedBefore && billedBefore !== paidBefore ? { previousInvoice: billedBefore } : {}),
    ...(expected && expected !== paid ? { expectedPayment: expected } : {}),
    // Where credits pay for everything, it alone tells how fast they go, and what there will be to pay without them.
    ...(expectedBilled && expectedBilled !== billed && expectedBilled !== expected
      ? { expectedInvoice: expectedBilled }
      : {}),
    ...(cents(coupon) ? { coupon: cents(coupon) } : {}),
    ...(cents(price) ? { listPrice: cents(price) } : {}),
  };
}

/** Beside a period that isn't billed to its end, what the one before was so far would pass for all of it. */
export function amountsAlone(money: Money) {
  const { previousPayment: _paid, previousInvoice: _billed, ...amounts } = amountsOf(money);
  return amounts;
}

/** The amounts of several periods together. Only a single period has a previous and an expected payment. */
export function sumsOf(money: Money) {
  const { expectedPayment: _expected, expectedInvoice: _billed, ...sums } = amountsAlone(money);
  return sums;
}

/** Several entries as one. Sums forget whether a part was entered. */
export function joined(entries: readonly Money[]): Money {
  const { payment, ...sum } = sumMoney(entries);
  const overridden = entries.some(entry => entry.payment?.curr?.overridden);
  const noData = entries.every(entry => entry.noData);
  const isFirst = entries.length > 0 && entries.every(entry => entry.isFirst);
  return { ...sum, noData, isFirst, payment: { ...payment, curr: { ...payment.curr, overridden } } };
}

const MAX_ENTRIES = 300;

/** How many entries each of several periods may list: a model can't read a year of days with all their services. */
export const entriesEach = (wanted: number, periods: number): number =>
  Math.min(wanted, Math.floor(MAX_ENTRIES / Math.max(1, periods)));

/** An entry of a list. */
export interface Listed {
  /** The same in each period. */
  key: string;
  money: Money;
  name: () => object;
}

type Paid = Pick<Listed, 'money'>;

/** By what was billed where credits have paid it: otherwise none of a month that they pay would stand out. */
const billedOf = ({ money: { payment, invoice } }: Paid) =>
  Math.max(...[payment, invoice].map(amounts => Math.abs(amounts?.curr?.total ?? 0)));

const expectedOf = ({ money }: Paid) => Math.abs(money.payment?.est?.total ?? 0);

/** Of a month to come nothing is billed yet: its largest entries are those that will cost most. */
const sizeIn = (entries: readonly Listed[]) => (entries.some(billedOf) ? billedOf : expectedOf);

const billedBefore = ({ money: { payment, invoice } }: Paid) =>
  Math.max(...[payment, invoice].map(amounts => Math.abs(amounts?.prev?.total ?? 0)));

export const hasRisen = (entry: Paid): boolean => Math.max(billedOf(entry), expectedOf(entry)) > billedBefore(entry);

/** The keys of the entries that are largest in all lists together. */
function largestKeys(
  lists: readonly (readonly Listed[])[],
  count: number,
  sizeOf: (entry: Listed) => number,
): string[] {
  const costs = new Map<string, number>();
  for (const entry of lists.flat()) costs.set(entry.key, (costs.get(entry.key) ?? 0) + sizeOf(entry));
  const sorted = [...costs].sort(([, one], [, other]) => other - one);
  return sorted.slice(0, count).map(([key]) => key);
}

/** One in so many is listed for how it has moved. */
export const MOVED = 4;

const METRICS = ['payment', 'invoice'] as const;

/** Those that have moved most: between the periods, or against the one before a single one. */
export function movedMost(periods: readonly (readonly Listed[])[], count: number): string[] {
  // Beside one without bills, as before the first, all would seem to have risen from 0.
  const lists = periods.filter(({ length }) => length > 0);
  const span = (values: readonly number[]) => Math.max(...values) - Math.min(...values);
  const changeOf = (entries: readonly Listed[]) => {
    const changes = METRICS.map(metric => {
      const known = entries.map(({ money }) => money[metric]);
      // A running month is as large as it will be.
      const costs = known.map(amounts => amounts?.est?.total || amounts?.curr?.total || 0);
      const before = lists.length === 1 ? known.map(amounts => amounts?.prev?.total ?? 0) : [];
      return span([...costs, ...before, ...(entries.length < lists.length ? [0] : [])]);
    });
    return Math.max(...changes);
  };
  const byKey = Map.groupBy(lists.flat(), ({ key }) => key);
  const changes = Array.from(byKey, ([key, entries]) => ({ key, change: changeOf(entries) }));
  const sorted = changes.toSorted((one, other) => other.change - one.change);
  return sorted.slice(0, count).map(({ key }) => key);
}

/**
 * What is listed by name. Several periods list the same: what only some of them listed would seem to have cost nothing in the
 * others. Of a single one also what cost as much before it: among the others, nobody would find what has ended. And whatever has
 * moved most: asked what rose, a model names the first of those that it sees.
 */
export function dearest(lists: readonly (readonly Listed[])[], count: number): ReadonlySet<string> {
  const before = lists.length === 1 ? lists.map(entries => entries.filter(billedBefore)) : [];
  return new Set([
    ...largestKeys(lists, count, sizeIn(lists.flat())),
    ...largestKeys(before, count, billedBefore),
    ...movedMost(lists, Math.floor(count / MOVED)),
  ]);
}

/**
 * The entries of several periods' sum, made of these parts. Such a sum forgets whether a part was entered: what the user has taken
 * off would pass for a credit.
 */
export function markEntered(sums: readonly Listed[], parts: readonly Listed[]): Listed[] {
  const entered = new Set(parts.flatMap(({ key, money }) => (money.payment?.curr?.overridden ? key : [])));
  return sums.map(sum => {
    const { payment } = sum.money;
    const curr = { ...payment.curr, overridden: entered.has(sum.key) };
    return { ...sum, money: { ...sum.money, payment: { ...payment, curr } } };
  });
}

/**
 * The entries of a sum with what they will have cost: those of a running year would stand beside the whole one before it. `running`:
 * those of its months that get more bills.
 */
export function withExpected(sums: readonly Listed[], running: readonly Listed[]): Listed[] {
  const toCome = (key: string, metric: Metric) =>
    running
      .filter(entry => entry.key === key)
      .map(({ money: { [metric]: amounts } }) =>
        amounts?.est?.total ? amounts.est.total - (amounts.curr?.total ?? 0) : 0,
      )
      .reduce((sum, amount) => sum + amount, 0);
  return sums.map(sum => {
    const expected = METRICS.map(metric => {
      const amounts = sum.money[metric];
      return [metric, { ...amounts, est: { total: (amounts?.curr?.total ?? 0) + toCome(sum.key, metric) } }];
    });
    return { ...sum, money: { ...sum.money, ...Object.fromEntries(expected) } };
  });
}

type Amounts = Partial<ReturnType<typeof amountsOf>>;

/** Most are billed what they pay, and many without a discount: to say so again would be half of a list. */
function short({ invoice, listPrice, ...amounts }: Amounts): Amounts {
  return {
    ...amounts,
    ...(invoice === amounts.payment ? {} : { invoice }),
    ...(listPrice === amounts.payment ? {} : { listPrice }),
  };
}

/** With more of them, their lists tell no more than what was paid: a week of days would be too long to read. */
export const MOST_PERIODS_IN_DETAIL = 2;

/** What the lists of each of several periods tell. Their sum tells the list price, and the period before what was paid then. */
export const amountsInLists = (amounts: (money: Money) => Amounts, periods: number): ((money: Money) => Amounts) =>
  periods <= MOST_PERIODS_IN_DETAIL
    ? amounts
    : money => {
        const { listPrice: _listed, previousPayment: _paid, previousInvoice: _billed, ...others } = amounts(money);
        return others;
      };

/** The chosen entries, the largest first, and the others in one. */
export function listed(
  entries: readonly Listed[],
  chosen: ReadonlySet<string>,
  amounts: (money: Money) => Amounts,
): object[] {
  const sizeOf = sizeIn(entries);
  const named = entries.filter(({ key }) => chosen.has(key)).toSorted((one, other) => sizeOf(other) - sizeOf(one));
  const others = entries.filter(({ key }) => !chosen.has(key)).map(({ money }) => money);
  return [
    ...named.map(({ money, name }) => ({ ...name(), ...short(amounts(money)) })),
    ...(others.length > 0 ? [{ others: others.length, ...short(amounts(joined(others))) }] : []),
  ];
}

/**
 * What a sum of several periods lists at least. It mostly stands beside that of others, as the same days of the month before: what
 * only one of them lists by name would pass for new, or ended.
 */
export const LEAST_COMPARED = 40;

export const largestInSum = (entries: readonly Listed[], count: number, amounts = sumsOf): object[] =>
  largest(entries, Math.max(count, LEAST_COMPARED), amounts);

export const largest = (entries: readonly Listed[], count: number, amounts: (money: Money) => Amounts): object[] =>
  listed(entries, new Set(largestKeys([entries], count, sizeIn(entries))), amounts);
