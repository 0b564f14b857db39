import type { BillMoney } from '#common/billRecords.ts';
import { readNumber } from '#common/readNumber.ts';

/** An amount to the cent; some engines write amounts as texts. */
const cents = (amount: { total: unknown } | undefined) => Math.round((readNumber(amount?.total) ?? 0) * 100) / 100;

/** What a model needs of a bill's money. Amounts of nought are left out where they say nothing. */
export function amountsOf({ payment, invoice, coupon, price }: BillMoney) {
  const paid = cents(payment?.curr);
  const expected = cents(payment?.est);
  return {
    payment: paid,
    previousPayment: cents(payment?.prev),
    invoice: cents(invoice?.curr),
    ...(expected && expected !== paid ? { expectedPayment: expected } : {}),
    ...(cents(coupon) ? { coupon: cents(coupon) } : {}),
    ...(cents(price) ? { listPrice: cents(price) } : {}),
  };
}
type Amounts = ReturnType<typeof amountsOf>;

const MAX_ENTRIES = 300;

/** How many entries each of several periods may list: a model can't read a year of days with all their services. */
export const entriesEach = (wanted: number, periods: number): number =>
  Math.min(wanted, Math.floor(MAX_ENTRIES / Math.max(1, periods)));

/** The largest entries by what was paid, and the others in one. */
export function largest<Entry extends BillMoney, Named extends object>(
  entries: readonly Entry[],
  count: number,
  name: (entry: Entry) => Named,
): (Named | { others: number } | Amounts)[] {
  const sorted = entries
    .map(entry => ({ entry, amounts: amountsOf(entry) }))
    .sort((one, other) => Math.abs(other.amounts.payment) - Math.abs(one.amounts.payment));
  const listed = sorted.slice(0, count).map(({ entry, amounts }) => ({ ...name(entry), ...amounts }));
  const others = sorted.slice(count);
  if (!others.length) return listed;
  const sum = (pick: (amounts: Amounts) => number) =>
    Math.round(others.reduce((total, { amounts }) => total + pick(amounts), 0) * 100) / 100;
  const rest = {
    others: others.length,
    payment: sum(({ payment }) => payment),
    previousPayment: sum(({ previousPayment }) => previousPayment),
    invoice: sum(({ invoice }) => invoice),
    ...(others.some(({ amounts }) => amounts.expectedPayment !== undefined) && {
      expectedPayment: sum(({ payment, expectedPayment = payment }) => expectedPayment),
    }),
  };
  return [...listed, rest];
}
