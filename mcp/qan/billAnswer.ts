import { backendRangeEstimate } from '#common/estimates.ts';
import { hadBill } from '#common/hadBill.ts';
import { today } from '#common/period.ts';
import {
  amountsInLists,
  cents,
  dearest,
  entriesEach,
  joined,
  largest,
  type Listed,
  listed,
  markEntered,
  sumsOf,
} from './amounts.ts';
import { daysOf, isFiltered } from './dataTool.ts';
import { type Bill, lackingIn, unbilledBefore } from './lacking.ts';

export interface BillLists<Of extends Bill> {
  /** Several periods' bills as one. */
  merge: (bills: readonly Of[], timestamp: string, granularity: Of['granularity']) => Of;
  isLate: Parameters<typeof lackingIn>[2];
  stopped?: Parameters<typeof lackingIn>[3];
  /** Whether the month before another one has no bill, where a filter hides that. */
  lacksBefore?: (timestamp: string) => boolean;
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

/** The days of each month as one entry: beside whole months, as those of "the last three months" up to today, a model would add them up. */
const daysTogether = (days: readonly Bill[], isPartial: (day: Bill) => boolean) =>
  Array.from(Map.groupBy(days, ({ timestamp }) => timestamp.slice(0, 7)).values(), ofMonth => {
    const { noData, payment, invoice } = sumsOf(joined(ofMonth));
    const partial = ofMonth.some(isPartial) || undefined;
    return { start: ofMonth[0]!.timestamp, end: ofMonth.at(-1)!.timestamp, noData, partial, payment, invoice };
  });

/** An entry for each period, and their sum, since a model that adds up by itself makes mistakes. */
export function answerOf<Of extends Bill>(
  bills: readonly Of[],
  { start, end, top, ...narrowing }: Asked,
  { merge, isLate, stopped, lacksBefore, lists }: BillLists<Of>,
) {
  const { gaps, marksOf, marksOfSum, amountsIn } = lackingIn({ start, end }, bills, isLate, stopped);
  const parts = bills.map(lists);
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
      ...('previousPayment' in own ? unbilledBefore(bill) : {}),
      ...Object.fromEntries(chosen.map(({ kind, each, keys }) => [kind, listed(each[index]!, keys, inLists)])),
    };
  });
  // Without a word no bills would pass for no costs.
  if (bills.length === 0) return { ...gaps, ...marksOfSum, bills: entries };
  if (bills.length === 1) return { ...gaps, bills: entries };
  const whole = merge(bills, '', 'daily');
  const [months, days] = [7, 10].map(length => bills.filter(({ timestamp }) => timestamp.length === length));
  const span = daysOf(start, end);
  const [expected = 0, expectedBilled = 0] = (['payment', 'invoice'] as const).map(metric =>
    cents(backendRangeEstimate(months!, days!, metric, span.start, span.end, today())),
  );
  const notExpected = [...new Set(bills.flatMap(bill => marksOf(bill).expectedPaymentLacks ?? []))];
  const total = {
    currency: whole.currency,
    ...marksOfSum,
    ...sumsOf({ ...whole, payment: joined(bills).payment }),
    ...(expected ? { expectedPayment: expected } : {}),
    ...(expectedBilled && expectedBilled !== expected ? { expectedInvoice: expectedBilled } : {}),
    ...((expected || expectedBilled) && notExpected.length > 0 ? { expectedPaymentLacks: notExpected } : {}),
    ...Object.fromEntries(
      Object.entries(lists(whole)).map(([kind, list]) => {
        const each = parts.flatMap(part => part[kind] ?? []);
        return [kind, largest(markEntered(list, each), top, sumsOf)];
      }),
    ),
  };
  const isOverMonths = new Set(bills.map(({ timestamp }) => timestamp.slice(0, 7))).size > 1;
  return {
    ...gaps,
    total,
    ...(isOverMonths && days!.length > 0 && { daysTogether: daysTogether(days!, day => 'partial' in marksOf(day)) }),
    bills: entries,
  };
}
