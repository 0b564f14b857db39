import type { ABill, Amount, BillGroup, BillMoney, CurrencyTotal, PBill, PBillVTagGroup } from '#common/billRecords.ts';
import type { ReadableAccount } from '../access.ts';
import type { Queries } from '../database.ts';
import { accountBills, type AccountBillQuery } from './accountBills.ts';
import { bucketsOf } from './buckets.ts';

/** The bills of several accounts together, one for each day or month of the period. */
export async function allBills(
  queries: Queries,
  accounts: readonly ReadableAccount[],
  today: string,
  query: Omit<AccountBillQuery, 'skipRows' | 'narrowing'>,
): Promise<PBill[]> {
  const byAccount = await Promise.all(
    accounts.map(({ narrowing, ...account }) =>
      accountBills(queries, account, today, { ...query, narrowing, skipRows: true }),
    ),
  );
  const ownCurrency = new Map(accounts.map(account => [account.id, account.data.currency]));
  return bucketsOf(query.granularity, query.timePeriod).list.map((timestamp, index) => {
    const bills = byAccount.flatMap(list => list[index] ?? []);
    const { granularity, toCurrency: currency } = query;
    return {
      timestamp,
      granularity,
      currency,
      noData: bills.every(bill => bill.noData),
      rateList: [
        ...new Map(bills.flatMap(({ rateList }) => rateList ?? []).map(rate => [rate.currencyCode, rate])).values(),
      ],
      ...addMoney(bills),
      vIzoze: bills,
      byCurrency: currencyTotals(bills, ownCurrency),
      ...(query.groupBy.startsWith('vtag::') ? { byVTag: byValue(bills) } : {}),
    };
  });
}

/** What the accounts cost in their own currencies. */
function currencyTotals(bills: readonly ABill[], ownCurrency: ReadonlyMap<string, string>): CurrencyTotal[] {
  const byCurrency = Map.groupBy(bills, bill => ownCurrency.get(bill.id)!);
  return [...byCurrency].map(([currency, list]) => {
    const rate = (code: string) => list[0]!.rateList!.find(({ currencyCode }) => currencyCode === code)!.rate;
    return { currency, ...addMoney(list, rate(currency) / rate(list[0]!.currency)) };
  });
}

function byValue(bills: readonly ABill[]): PBillVTagGroup[] {
  const entries = bills.flatMap(bill => (bill.groups ?? []).map(group => ({ bill, group })));
  const values = [...Map.groupBy(entries, ({ group }) => group.groupKey.key)].map(([value, list]) => ({
    value,
    ...addMoney(list.map(({ group }) => group)),
    byAccount: list.map(({ bill, group }) => ({
      accountId: bill.id,
      accountName: bill.name,
      accountType: bill.type,
      ...moneyIn(group),
    })),
  }));
  return values.sort((one, other) => other.payment.curr.total - one.payment.curr.total);
}

const moneyIn = ({ price, coupon, arrears, invoice, payment, discount }: BillGroup): BillMoney => ({
  price,
  coupon,
  arrears,
  invoice,
  payment,
  discount,
});

/** The sum of some bills, groups or rows, in another currency if a rate is given. */
export function addMoney(list: readonly BillMoney[], rate = 1): BillMoney {
  // What was converted before and comes back has lost its last digits.
  const digits = rate === 1 ? 1e6 : 1e4;
  const sum = (pick: (money: BillMoney) => Amount): Amount => {
    const total = { total: 0, onDemand: 0, subscription: 0, overridden: false };
    for (const money of list) {
      const amount = pick(money);
      total.total += amount.total;
      total.onDemand += amount.onDemand;
      total.subscription += amount.subscription;
      total.overridden ||= amount.overridden;
    }
    for (const part of ['total', 'onDemand', 'subscription'] as const)
      total[part] = Math.round(total[part] * rate * digits) / digits;
    return total;
  };
  return {
    price: sum(money => money.price),
    coupon: sum(money => money.coupon),
    arrears: sum(money => money.arrears),
    invoice: {
      curr: sum(money => money.invoice.curr),
      prev: sum(money => money.invoice.prev),
      est: sum(money => money.invoice.est),
    },
    payment: {
      curr: sum(money => money.payment.curr),
      prev: sum(money => money.payment.prev),
      est: sum(money => money.payment.est ?? money.payment.curr),
    },
    discount: { curr: sum(money => money.discount.curr), prev: sum(money => money.discount.prev) },
  };
}
