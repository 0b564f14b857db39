import type { VTagMoney } from '#common/billRecords.ts';
import { sumMoney } from '#common/mergeBills.ts';
import { readNumber } from '#common/readNumber.ts';

/** An amount to the cent; some engines write amounts as texts. */
const cents = (amount: { total: unknown } | undefined) => Math.round((readNumber(amount?.total) ?? 0) * 100) / 100;

/** What a model needs of a bill's money. Amounts of nought are left out where they say nothing. */
export function amountsOf({ payment, invoice, coupon, price }: VTagMoney) {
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

/** The amounts of several periods together. Only a single period has a previous and an expected payment. */
export function sumsOf(money: VTagMoney) {
  const { previousPayment: _before, expectedPayment: _expected, ...sums } = amountsOf(money);
  return sums;
}

const MAX_ENTRIES = 300;

/** How many entries each of several periods may list: a model can't read a year of days with all their services. */
export const entriesEach = (wanted: number, periods: number): number =>
  Math.min(wanted, Math.floor(MAX_ENTRIES / Math.max(1, periods)));

/** The largest entries by what was paid, and the others in one. */
export function largest<Entry extends VTagMoney, Named extends object>(
  entries: readonly Entry[],
  count: number,
  name: (entry: Entry) => Named,
  amounts: (money: VTagMoney) => object = amountsOf,
): object[] {
  const paid = ({ payment }: Entry) => Math.abs(readNumber(payment?.curr?.total) ?? 0);
  const sorted = entries.toSorted((one, other) => paid(other) - paid(one));
  const others = sorted.slice(count);
  return [
    ...sorted.slice(0, count).map(entry => ({ ...name(entry), ...amounts(entry) })),
    ...(others.length > 0 ? [{ others: others.length, ...amounts(sumMoney(others)) }] : []),
  ];
}
