import type { ABill, Amount, BillGroup, BillMoney } from '#common/billRecords.ts';
import { groupKeyLabel } from '#common/groupKeyLabel.ts';
import { zeroAmount } from '#common/mergeBills.ts';

type Money = Pick<BillMoney, 'price' | 'coupon' | 'invoice' | 'payment'>;

/** What the accounts of one provider cost. */
export interface ProviderRow {
  type: string;
  bills: ABill[];
  money: Money;
}

/** What one service of one provider cost, over all accounts that use it. */
export interface ServiceRow {
  type: string;
  service: string;
  /** The dearest account first. */
  parts: { bill: ABill; group: BillGroup }[];
  money: Money;
}

function sumAmounts(amounts: readonly (Amount | undefined)[]): Amount {
  const sum = zeroAmount();
  for (const amount of amounts) {
    sum.total += amount?.total ?? 0;
    sum.onDemand += amount?.onDemand ?? 0;
    sum.subscription += amount?.subscription ?? 0;
  }
  return sum;
}

export function sumMoney(entries: readonly Money[]): Money {
  const sum = (read: (entry: Money) => Amount | undefined) => sumAmounts(entries.map(read));
  return {
    price: sum(({ price }) => price),
    coupon: sum(({ coupon }) => coupon),
    invoice: {
      curr: sum(({ invoice }) => invoice?.curr),
      prev: sum(({ invoice }) => invoice?.prev),
      est: sum(({ invoice }) => invoice?.est),
    },
    payment: {
      curr: sum(({ payment }) => payment?.curr),
      prev: sum(({ payment }) => payment?.prev),
      est: sum(({ payment }) => payment?.est),
    },
  };
}

export const providerRows = (accounts: readonly ABill[]): ProviderRow[] =>
  Array.from(
    Map.groupBy(accounts, ({ type }) => type || 'unknown'),
    ([type, bills]) => ({ type, bills, money: sumMoney(bills) }),
  );

export function serviceRows(accounts: readonly ABill[]): ServiceRow[] {
  const parts = accounts.flatMap(bill => (bill.groups ?? []).map(group => ({ bill, group })));
  const services = Map.groupBy(parts, ({ bill, group }) => `${bill.type} ${groupKeyLabel(group.groupKey)}`);
  return Array.from(services.values(), found => ({
    type: found[0]!.bill.type,
    service: groupKeyLabel(found[0]!.group.groupKey),
    parts: found.toSorted((one, other) => other.group.payment.curr.total - one.group.payment.curr.total),
    money: sumMoney(found.map(({ group }) => group)),
  }));
}
