import type { ResourceCost } from '#common/inventoryRecords.ts';
import { ownAccounts, type Caller, type ReadableAccount } from '../access.ts';
import { postedOf } from '../bills/breakdown.ts';
import { sumCharges } from '../bills/charges.ts';
import { itemsOf, type Item } from '../bills/items.ts';
import { sumOf, Sums, units } from '../bills/money.ts';
import { addMonths } from '../days.ts';

/** Something that an account has today, with what it was charged for this month and the last. */
export interface BilledResource {
  account: ReadableAccount;
  /** The line that leads the resource; all of them name it alike. */
  item: Item;
  lines: BilledLine[];
}

interface BilledLine {
  item: Item;
  curr: Sums;
  prev: Sums;
}

/** Whose resources can be listed. */
const PROVIDERS = new Set(['AWS', 'AlibabaCloud']);

/** What the caller's accounts have of some resource types, such as "ec2:instance". */
export async function billedResources(call: Caller, types: readonly string[]): Promise<BilledResource[]> {
  const { database, today } = await call.engine.ready();
  const accounts = (await ownAccounts(call)).filter(({ data }) => PROVIDERS.has(data.type));
  const lists = accounts.map(async (account): Promise<BilledResource[]> => {
    const [all, posted] = await Promise.all([
      itemsOf(database, [account.number]),
      postedOf(database, account.number, today),
    ]);
    if (!posted) return [];
    const lines = all
      .filter(item => types.includes(item.resourceTypeCode) && item.objectKind === 'resource')
      .map(item => ({ item, curr: new Sums(), prev: new Sums() }));
    const month = today.slice(0, 7);
    const span = { accounts: [account.number], start: `${addMonths(month, -1)}-01`, end: posted.until } as const;
    const items = lines.map(({ item }) => item);
    for (const sum of await sumCharges(database, { ...span, by: 'monthly' }, items, [...items.keys()])) {
      const { item, curr, prev } = lines[sum.slot]!;
      (sum.bucket === month ? curr : prev).add(sum, item.subscription);
    }
    return [...Map.groupBy(lines, ({ item }) => item.mrn).values()].flatMap(own => {
      const current = own.filter(
        ({ item }) => item.cadence !== 'once' && item.firstDay <= today && today <= item.lastDay,
      );
      const leading = current.find(({ item }) => item.leads) ?? current[0];
      return leading ? [{ account, item: leading.item, lines: own }] : [];
    });
  });
  return (await Promise.all(lists)).flat();
}

const cents = ({ onDemand, subscription }: Sums['payment']) => onDemand + subscription;

export const payable = (lines: readonly BilledLine[], period: 'curr' | 'prev' = 'curr'): number =>
  units(cents(sumOf(lines.map(line => line[period])).payment), 1);

/** This month's bill of some lines. */
export function costOf(lines: readonly BilledLine[]): ResourceCost {
  const charged = lines.filter(({ curr }) => curr.charges > 0);
  return {
    available: charged.length > 0,
    payment: payable(charged),
    chargeItems: [...Map.groupBy(charged, ({ item }) => item.chargeCode)].map(([code, same]) => {
      const sums = sumOf(same.map(({ curr }) => curr));
      const [price, invoice] = [cents(sums.price), cents(sums.invoice)];
      return {
        code,
        name: same[0]!.item.chargeName,
        payment: payable(same),
        invoice: units(price, 1),
        coupon: units(cents(sums.coupon), 1),
        discountRate: price > 0 ? invoice / price : 1,
      };
    }),
  };
}
