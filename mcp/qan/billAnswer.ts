import { backendRangeEstimate } from '#common/estimates.ts';
import type { TimePeriod } from '#common/billRecords.ts';
import { hadBill } from '#common/hadBill.ts';
import { today, weekKeyOf } from '#common/period.ts';
import {
  amountsAlone,
  amountsInLists,
  cents,
  dearest,
  entriesEach,
  joined,
  largestInSum,
  type Listed,
  listed,
  markEntered,
  sumsOf,
  withExpected,
} from './amounts.ts';
import { begunBefore, billedKeys, markBegun } from './begunGroups.ts';
import { daysOf, isFiltered } from './dataTool.ts';
import { begunWithin, type Bill, lackingIn, unbilledBefore } from './lacking.ts';

export interface BillLists<Of extends Bill> {
  /** Several periods' bills as one. */
  merge: (bills: readonly Of[], timestamp: string, granularity: Of['granularity']) => Of;
  isLate: Parameters<typeof lackingIn>[2];
  stopped?: Parameters<typeof lackingIn>[3];
  /** Whether the month before another one has no bill, where a filter hides that. */
  lacksBefore?: (timestamp: string) => boolean;
  /** Bills of the time before, and of the months of its days: they tell, too, which accounts began within the period. */
  others?: readonly Of[];
  /** What a bill is made of, in one or more ways. */
  lists: (bill: Of) => Record<string, readonly Listed[]>;
}

interface Asked {
  start: string;
  end: string;
  /** The most entries of a list. */
  top: number;
  filters?: readonly unknown[];
  tag?: object | undefined;
}

/** What several months or days will have cost together, where that can be told. */
function expectedOf(bills: readonly Bill[], { start, end }: TimePeriod) {
  const [months, days] = [7, 10].map(length => bills.filter(({ timestamp }) => timestamp.length === length));
  const [expected = 0, expectedBilled = 0] = (['payment', 'invoice'] as const).map(metric =>
    cents(backendRangeEstimate(months!, days!, metric, start, end, today())),
  );
  return {
    ...(expected ? { expectedPayment: expected } : {}),
    ...(expectedBilled && expectedBilled !== expected ? { expectedInvoice: expectedBilled } : {}),
  };
}

/** What a provider has as unpaid: an account's page says that it is in arrears. */
const arrearsIn = ({ arrears }: Partial<Pick<Bill, 'arrears'>>) => (cents(arrears) ? { arrears: cents(arrears) } : {});

/** Parts of an answer as one entry each: asked for weeks or quarters, a model would add them up. */
const sumsBy = (partOf: (timestamp: string) => string, bills: readonly Bill[], isPartial: (bill: Bill) => boolean) =>
  Array.from(Map.groupBy(bills, ({ timestamp }) => partOf(timestamp)).values(), part => {
    const { noData, payment, invoice, subscription } = sumsOf(joined(part));
    const partial = part.some(isPartial) || undefined;
    // A quarter whose first month has no bills, or whose last one nobody has entered yet, mustn't pass for a whole one.
    const [first = part[0]!] = part.filter(bill => !bill.noData);
    const last = part.findLast(({ noData: isEmpty, timestamp }) => !isEmpty || timestamp >= monthOf(today()));
    const span = { start: first.timestamp, end: (last ?? part.at(-1)!).timestamp };
    const expected = expectedOf(part, daysOf(span.start, span.end));
    return { ...span, noData, partial, payment, invoice, subscription, ...expected };
  });

const monthOf = (timestamp: string) => timestamp.slice(0, 7);
const yearOf = (timestamp: string) => timestamp.slice(0, 4);
const quarterOf = (timestamp: string) => `${timestamp.slice(0, 4)}-Q${Math.ceil(Number(timestamp.slice(5, 7)) / 3)}`;

/** The sums of the shorter spans that an answer is made of, beside whole months and where there are several. */
function sumsWithin(bills: readonly Bill[], isPartial: (bill: Bill) => boolean) {
  const days = bills.filter(({ timestamp }) => timestamp.length === 10);
  const months = new Set(bills.map(({ timestamp }) => monthOf(timestamp)));
  // The end of one would pass for a whole quarter or year.
  const beginsQuarter = /-(?:01|04|07|10)(?:-01)?$/.test(bills[0]!.timestamp);
  const beginsYear = /-01(?:-01)?$/.test(bills[0]!.timestamp);
  return {
    ...(months.size > 1 && days.length > 0 && { daysTogether: sumsBy(monthOf, days, isPartial) }),
    ...(days.length > 7 && days.length === bills.length && { weeks: sumsBy(weekKeyOf, days, isPartial) }),
    ...(months.size > 3 && beginsQuarter && { quarters: sumsBy(quarterOf, bills, isPartial) }),
    ...(months.size > 12 && beginsYear && { years: sumsBy(yearOf, bills, isPartial) }),
  };
}

/** An entry for each period, and their sum, since a model that adds up by itself makes mistakes. */
export function answerOf<Of extends Bill>(
  bills: readonly Of[],
  { start, end, top, ...narrowing }: Asked,
  { merge, isLate, stopped, lacksBefore, others = [], lists }: BillLists<Of>,
) {
  const { gaps, marksOf, marksOfSum, amountsIn } = lackingIn({ start, end }, bills, isLate, stopped);
  const lacks = { ...gaps, ...begunWithin([...others, ...bills], { start }) };
  const begunIn = begunBefore(
    [...others, ...bills],
    (bill, time) => billedKeys(lists(bill)['groups'] ?? [], time),
    month => !!lacksBefore && !lacksBefore(month),
  );
  const parts = bills.map((bill): Record<string, readonly Listed[]> => {
    const { groups, ...own } = lists(bill);
    return groups ? { ...own, groups: markBegun(groups, begunIn(bill.timestamp)) } : own;
  });
  // Most bills have two lists, those of organisations three.
  const count = entriesEach(top, bills.length * Math.max(2, Object.keys(parts[0] ?? {}).length));
  // Lists without entries would only repeat the bill.
  const kinds = count > 0 ? Object.keys(parts[0] ?? {}) : [];
  const chosen = kinds.map(kind => {
    const each = parts.map(part => part[kind]!);
    return { kind, each, keys: dearest(each, count) };
  });
  const entries = bills.map((bill, index) => {
    const amounts = amountsIn(bill, isFiltered(narrowing) ? !lacksBefore?.(bill.timestamp) : hadBill([bill]));
    const inLists = amountsInLists(amounts, bills.length);
    const own = amounts(bill);
    return {
      period: bill.timestamp,
      currency: bill.currency,
      ...marksOf(bill),
      ...own,
      ...arrearsIn(bill),
      ...('previousPayment' in own ? unbilledBefore(bill) : {}),
      ...Object.fromEntries(chosen.map(({ kind, each, keys }) => [kind, listed(each[index]!, keys, inLists)])),
    };
  });
  // Without a word no bills would pass for no costs.
  if (bills.length === 0) return { ...lacks, ...marksOfSum, bills: entries };
  if (bills.length === 1) return { ...lacks, bills: entries };
  const whole = merge(bills, '', 'daily');
  const expected = expectedOf(bills, daysOf(start, end));
  const notExpected = [...new Set(bills.flatMap(bill => marksOf(bill).expectedPaymentLacks ?? []))];
  // Days to come don't say what is expected of each entry.
  const isExpected = Object.keys(expected).length > 0 && bills.every(({ timestamp }) => timestamp.length === 7);
  const running = parts.filter((_part, index) => bills[index]!.timestamp >= monthOf(today()));
  const total = {
    currency: whole.currency,
    ...marksOfSum,
    ...sumsOf({ ...whole, payment: joined(bills).payment }),
    ...arrearsIn(whole),
    ...expected,
    ...(Object.keys(expected).length > 0 && notExpected.length > 0 ? { expectedPaymentLacks: notExpected } : {}),
    ...Object.fromEntries(
      Object.entries(lists(whole)).map(([kind, list]) => {
        const entriesOf = (some: typeof parts) => some.flatMap(part => part[kind] ?? []);
        const sums = markEntered(list, entriesOf(parts));
        return isExpected
          ? [kind, largestInSum(withExpected(sums, entriesOf(running)), top, amountsAlone)]
          : [kind, largestInSum(sums, top)];
      }),
    ),
  };
  return {
    ...lacks,
    total,
    ...sumsWithin(bills, bill => 'partial' in marksOf(bill)),
    bills: entries,
  };
}
