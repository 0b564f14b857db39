import { providerHas } from '#common/providerFeatures.ts';
import type { ResourceCost } from '#common/inventoryRecords.ts';
import { ownAccounts, type Caller, type ReadableAccount } from '../access.ts';
import { postedOf } from '../bills/breakdown.ts';
import { sumCharges } from '../bills/charges.ts';
import { itemsOf, type Item } from '../bills/items.ts';
import { Sums, sumOf, units } from '../bills/money.ts';
import { loadRates } from '../bills/rates.ts';
import { addMonths, lastDayOf } from '../days.ts';
import { hasSucceeded } from '../sync/jobs.ts';
import { listRecords, type Stored } from '../records.ts';

/** Something that runs today, as its bills know it. */
export type BilledResource = {
  account: ReadableAccount;
  /** The line that the resource is mainly charged by. */
  item: Item;
  lines: Line[];
  /** Payable, in the account's currency. */
  payment: number;
  /** Payable this month and the last, in the currency that all accounts add up in. */
  cost: number;
  costPrev: number;
  /** Payable last month up to the day that this month has come to. */
  costBefore: number;
  /** From the account's currency to that one. */
  factors: Factors;
  /** How often a user has had the account's resources read anew. Each reading finds them a little busier or idler. */
  readings: number;
  /** The volumes and the address of a server, or the server of a volume. */
  attached?: BilledResource[];
};

type Line = { item: Item; thisMonth: Sums; lastMonth: Sums; sameDays: Sums };
type Factors = { thisMonth: number; lastMonth: number };

/** The one in which the resources of all accounts are added up. */
export const totalsCurrency = 'USD';

/** What runs in the caller's accounts, of all providers whose resources can be listed. */
export async function billedResources(caller: Caller): Promise<BilledResource[]> {
  const accounts = (await ownAccounts(caller)).filter(({ data }) => providerHas('inventory', data.type));
  const asked = await listRecords(caller.engine.database, 'job', { having: { invokedRole: 'user' } });
  const syncs = asked.filter(job => listsResources(job) && hasSucceeded(job));
  const readingsOf = (id: string) => syncs.filter(({ data }) => data.accounts.includes(id)).length;
  const found = await Promise.all(accounts.map(account => resourcesOf(caller, account, readingsOf(account.id))));
  return found.flat();
}

const listsResources = ({ data }: Stored<'job'>) => ['SyncResource', 'SyncAll'].includes(data.type);

async function resourcesOf({ engine }: Caller, account: ReadableAccount, readings: number): Promise<BilledResource[]> {
  const { database, today } = await engine.ready();
  const [posted, rates, all] = await Promise.all([
    postedOf(database, account.number, today),
    loadRates(database, today),
    itemsOf(database, [account.number]),
  ]);
  if (!posted) return [];
  const items = all.filter(
    ({ cadence, objectKind, firstDay, lastDay }) =>
      cadence !== 'once' && objectKind === 'resource' && firstDay <= today && lastDay >= today,
  );
  const month = today.slice(0, 7);
  const lastMonth = addMonths(month, -1);
  // What was charged to a resource by lines that have ended is part of its month, too.
  const living = new Set(items.map(({ mrn }) => mrn));
  const charged = all.filter(({ mrn }) => living.has(mrn));
  const until = posted.until < lastDayOf(month) ? posted.until : lastDayOf(month);
  const sumUntil = (end: string) =>
    sumCharges(
      database,
      { accounts: [account.number], start: `${lastMonth}-01`, end, by: 'monthly' },
      charged,
      charged.map((_item, index) => index),
    );
  // Before a month's first charges no day of the one before compares with it.
  const sameDay = until < `${month}-01` ? '' : `${lastMonth}${until.slice(7)}`;
  const lastDay = lastDayOf(lastMonth);
  const [sums, sameDays] = await Promise.all([sumUntil(until), sumUntil(sameDay < lastDay ? sameDay : lastDay)]);
  const lines = charged.map((item): Line => ({
    item,
    thisMonth: new Sums(),
    lastMonth: new Sums(),
    sameDays: new Sums(),
  }));
  const add = (sum: (typeof sums)[number], period: keyof Omit<Line, 'item'>) => {
    const line = lines[sum.slot]!;
    line[period].add(sum, line.item.subscription);
  };
  for (const sum of sums) add(sum, sum.bucket === month ? 'thisMonth' : 'lastMonth');
  for (const sum of sameDays) add(sum, 'sameDays');
  const factor = (bucket: string) => rates.factor(account.data.currency, totalsCurrency, bucket);
  const factors = { thisMonth: factor(month), lastMonth: factor(lastMonth) };
  const main = new Map(
    [...items].sort((one, other) => Number(one.leads) - Number(other.leads)).map(item => [item.mrn, item]),
  );
  return [...Map.groupBy(lines, ({ item }) => item.mrn)].map(([mrn, own]) =>
    addedUp({ account, item: main.get(mrn)!, lines: own, factors, readings }),
  );
}

function addedUp(
  resource: Pick<BilledResource, 'account' | 'item' | 'lines' | 'factors' | 'readings'>,
): BilledResource {
  const { lines, factors } = resource;
  const payable = (period: keyof Omit<Line, 'item'>, factor: number) => {
    const { onDemand, subscription } = sumOf(lines.map(line => line[period])).payment;
    return units(onDemand + subscription, factor);
  };
  return {
    ...resource,
    payment: payable('thisMonth', 1),
    cost: payable('thisMonth', factors.thisMonth),
    costPrev: payable('lastMonth', factors.lastMonth),
    costBefore: payable('sameDays', factors.lastMonth),
  };
}

/** A part of a resource that counts as one itself, such as the disk on a server's bill. */
export const partOf = (
  { account, item, lines, factors, readings }: BilledResource,
  belongs: (item: Item) => boolean,
  own: Partial<Item> = {},
): BilledResource =>
  addedUp({ account, item: { ...item, ...own }, lines: lines.filter(line => belongs(line.item)), factors, readings });

/** What a resource, or a part of it, costs this month. */
export function resourceCost({ lines }: BilledResource, belongs: (item: Item) => boolean = () => true): ResourceCost {
  const own = lines.filter(({ item, thisMonth }) => thisMonth.charges > 0 && belongs(item));
  const chargeItems = [...Map.groupBy(own, ({ item }) => item.chargeCode)].map(([code, parts]) => {
    const { price, invoice, coupon, payment } = sumOf(parts.map(({ thisMonth }) => thisMonth));
    const total = ({ onDemand, subscription }: Sums['price']) => units(onDemand + subscription, 1);
    return {
      code,
      name: parts[0]!.item.chargeName,
      payment: total(payment),
      invoice: total(price),
      coupon: total(coupon),
      discountRate: total(price) > 0 ? total(invoice) / total(price) : 1,
    };
  });
  const payment = chargeItems.reduce((sum, item) => sum + item.payment, 0);
  return { available: own.length > 0, payment, chargeItems };
}
