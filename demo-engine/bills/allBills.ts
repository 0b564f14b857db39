/*
 * Adds the bills of several accounts up into one for each bucket. Every account is read by
 * accountBills without rows and with amounts in the requested currency; the bills are then lined
 * up by timestamp and summed by addMoney. Given factors, addMoney also takes the converted amounts
 * back into the accounts' own currencies, for the totals by currency.
 */
import type { ABill, Amount, BillGroup, BillMoney, CurrencyTotal, PBill, PBillVTagGroup } from '#common/billRecords.ts';
import type { ReadableAccount } from '../access.ts';
import type { Queries } from '../database.ts';
import { accountBills, type AccountBillQuery } from './accountBills.ts';
import { bucketsOf } from './periods.ts';
import type { Factors } from './money.ts';
import { loadRates } from './rates.ts';

/** The bills of several accounts together, one for each day or month of the period. */
export async function allBills(
  queries: Queries,
  accounts: readonly ReadableAccount[],
  today: string,
  query: Omit<AccountBillQuery, 'skipRows' | 'narrowing'>,
): Promise<PBill[]> {
  // Each begins with its own first charges.
  const lists = await Promise.all(
    accounts.map(({ narrowing, ...account }) =>
      accountBills(queries, account, today, { ...query, narrowing, skipRows: true }),
    ),
  );
  const byTimestamp = Map.groupBy(lists.flat(), ({ timestamp }) => timestamp);
  // The bills carry the currency they were converted to, so the accounts' own ones are kept here
  // by id. currencyTotals relies on an entry for each bill.
  const ownCurrency = new Map(accounts.map(account => [account.id, account.data.currency]));
  const rates = await loadRates(queries, today);
  const buckets = bucketsOf(query.granularity, query.timePeriod);
  // Goes through the buckets of the period, not through the bills found, so a bucket without any
  // bill still appears, with zeros and `noData` true.
  return buckets.list.map(timestamp => {
    const bills = byTimestamp.get(timestamp) ?? [];
    const { granularity, toCurrency: currency } = query;
    // Runs from the shown currency back to the account's own, the reverse of the factors in
    // readBreakdown. It takes the rates of the same months, so that the conversion is undone and
    // not done anew at another rate.
    const factorsTo = (own: string): Factors => ({
      curr: rates.factor(currency, own, timestamp.slice(0, 7)),
      prev: rates.factor(currency, own, buckets.previous(timestamp).slice(0, 7)),
    });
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
      byCurrency: currencyTotals(bills, ownCurrency, factorsTo),
      ...(query.groupBy.startsWith('vtag::') ? { byVTag: byValue(bills) } : {}),
    };
  });
}

/** What the accounts cost in their own currencies. */
function currencyTotals(
  bills: readonly ABill[],
  ownCurrency: ReadonlyMap<string, string>,
  factorsTo: (currency: string) => Factors,
): CurrencyTotal[] {
  const byCurrency = Map.groupBy(bills, bill => ownCurrency.get(bill.id)!);
  return [...byCurrency].map(([currency, list]) => ({ currency, ...addMoney(list, factorsTo(currency)) }));
}

function byValue(bills: readonly ABill[]): PBillVTagGroup[] {
  // Pairs each group with its bill, so that a value found in several accounts becomes one entry
  // that still lists them: 30 in one and 12 in another give 42, with two lines in `byAccount`.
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

/**
 * Picks the money alone; spreading the whole group would carry its key and resource count into the
 * entry.
 */
const moneyIn = ({ price, coupon, arrears, invoice, payment, discount }: BillGroup): BillMoney => ({
  price,
  coupon,
  arrears,
  invoice,
  payment,
  discount,
});

/** The sum of some bills, groups or rows, in another currency if factors are given. */
export function addMoney(list: readonly BillMoney[], factors: Factors = { curr: 1, prev: 1 }): BillMoney {
  const sum = (pick: (money: BillMoney) => Amount, factor = factors.curr): Amount => {
    // What was converted before and comes back has lost its last digits.
    const digits = factor === 1 ? 1e6 : 1e4;
    // An empty list keeps these zeros, so the result has its full shape even without bills.
    const total = { total: 0, onDemand: 0, subscription: 0, overridden: false };
    for (const money of list) {
      const amount = pick(money);
      total.total += amount.total;
      total.onDemand += amount.onDemand;
      total.subscription += amount.subscription;
      total.overridden ||= amount.overridden;
    }
    // Rounds once, after summing, so that errors of single amounts don't pile up: 0.1 + 0.2 comes
    // out as 0.3. Each part is rounded by itself, so `total` can differ from the other two
    // together in the last digit.
    for (const part of ['total', 'onDemand', 'subscription'] as const)
      total[part] = Math.round(total[part] * factor * digits) / digits;
    return total;
  };
  // A bill without a payment forecast counts with its current payment: one at 100 without a
  // forecast and one expected to reach 80 give 180. Amounts of the period before take
  // `factors.prev`, all others `factors.curr`.
  return {
    price: sum(money => money.price),
    coupon: sum(money => money.coupon),
    arrears: sum(money => money.arrears),
    invoice: {
      curr: sum(money => money.invoice.curr),
      prev: sum(money => money.invoice.prev, factors.prev),
      est: sum(money => money.invoice.est),
    },
    payment: {
      curr: sum(money => money.payment.curr),
      prev: sum(money => money.payment.prev, factors.prev),
      est: sum(money => money.payment.est ?? money.payment.curr),
    },
    discount: { curr: sum(money => money.discount.curr), prev: sum(money => money.discount.prev, factors.prev) },
  };
}
