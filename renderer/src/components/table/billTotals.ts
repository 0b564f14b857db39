import type { Amount, BillMoney } from '#common/billRecords.ts';

const total = (amount?: Amount | null) => amount?.total ?? 0;

/** The figures of a bill's line; what the engine leaves out counts as nothing. */
export function billTotals(money?: Partial<BillMoney>) {
  const { price, coupon, invoice, payment } = money ?? {};
  return {
    price: total(price),
    coupon: total(coupon),
    invoice: { curr: total(invoice?.curr), prev: total(invoice?.prev), est: total(invoice?.est) },
    payment: { curr: total(payment?.curr), prev: total(payment?.prev) },
  };
}
