import { providerHas } from '#common/providerFeatures.ts';
import type { ResourceCost } from '#common/inventoryRecords.ts';
import { ownAccounts, type Caller, type ReadableAccount } from '../access.ts';
import { postedOf } from '../bills/breakdown.ts';
import { sumCharges } from '../bills/charges.ts';
import { itemsOf, type Item } from '../bills/items.ts';
import { Sums, sumOf, units } from '../bills/money.ts';
import { loadRates } from '../bills/rates.ts';
import { addMonths, lastDayOf } from '../days.ts';
import { hasSucceeded } from '../jobs.ts';
import { listRecords, type Stored } from '../records.ts';

/** Something that runs today, as its bills know it. */
export type BilledResource = {
  account: ReadableAccount;
  /** The line that the resource is mainly charged by. */
  item: Item;
  lines: Line[];
  /** Payable, in the account's currency. */
  payment: number;
  /** It was charged this month: a subscription often isn't before some day of it. */
  isBilled: boolean;
  /** Payable this month and the last, in the currency that all accounts add up in. */
  cost: number;
  costPrev: number;
  /** Payable last month up to the day that this month has come to. */
  costBefore: number;
  /** Whether the account had a bill of those days. */
  hadBill: boolean;
  /**
   * What `costBefore` can't be compared with: without that bill all of the cost would pass for a rise, as would what was entered
   * for the whole month.
   */
  costUncompared: number;
  /** From the account's currency to that one. */
  factors: Factors;
  /** How often a user has had the account's resources read anew. Each reading finds them a little busier or idler. */
  readings: number;
  /** The volumes and the address of a server, or the server of a volume. */
  attached?: BilledResource[];
};

type Line = { item: Item; thisMonth: Sums; lastMonth: Sums; sameDays: Sums };
type Factors = { currency: string; thisMonth: number; lastMonth: number };

/** The one in which the resources of all accounts are added up: their own, if they have one in common. */
function totalsCurrency(accounts: readonly ReadableAccount[]): string {
  const [currency = 'USD', ...others] = new Set(accounts.map(({ data }) => data.currency));
  return others.length > 0 ? 'USD' : currency;
}

/** What runs in the caller's accounts, of all providers whose resources can be listed. */
export const billedResources = async (caller: Caller): Promise<BilledResource[]> =>
  (await billedInventory(caller)).running;

/**
 * Beside what runs, what has ended since the month before began. It isn't listed, but its cost counts: without it a month
 * in which much was shut down would seem to cost more than the one before.
 */
export type Inventory = { running: BilledResource[]; ended: BilledResource[] };

export async function billedInventory(caller: Caller): Promise<Inventory> {
  const accounts = (await ownAccounts(caller)).filter(({ data }) => providerHas('inventory', data.type));
  const asked = await listRecords(caller.engine.database, 'job', { having: { invokedRole: 'user' } });
  const syncs = asked.filter(job => listsResources(job) && hasSucceeded(job));
  const readingsOf = (id: string) => syncs.filter(({ data }) => data.accounts.includes(id)).length;
  const currency = totalsCurrency(accounts);
  const found = await Promise.all(
    accounts.map(account => resourcesOf(caller, account, { currency, readings: readingsOf(account.id) })),
  );
  return { running: found.flatMap(({ running }) => running), ended: found.flatMap(({ ended }) => ended) };
}

const listsResources = ({ data }: Stored<'job'>) => ['SyncResource', 'SyncAll'].includes(data.type);

async function resourcesOf(
  { engine }: Caller,
  account: ReadableAccount,
  { currency, readings }: { currency: string; readings: number },
): Promise<Inventory> {
  const { database, today } = await engine.ready();
  const [posted, rates, all] = await Promise.all([
    postedOf(database, account.number, today),
    loadRates(database, today),
    itemsOf(database, [account.number]),
  ]);
  if (!posted) return { running: [], ended: [] };
  const month = today.slice(0, 7);
  const lastMonth = addMonths(month, -1);
  const items = all.filter(
    ({ cadence, objectKind, firstDay, lastDay }) =>
      cadence !== 'once' && objectKind === 'resource' && firstDay <= today && lastDay >= `${lastMonth}-01`,
  );
  const living = new Set(items.filter(({ lastDay }) => lastDay >= today).map(({ mrn }) => mrn));
  // What was charged to a resource by lines that have ended is part of its month, too.
  const known = new Set(items.map(({ mrn }) => mrn));
  const charged = all.filter(({ mrn }) => known.has(mrn));
  const until = posted.until < lastDayOf(month) ? posted.until : lastDayOf(month);
  const places = new Map(charged.map(({ id }, index) => [id, index]));
  const sumUntil = (end: string) =>
    sumCharges(
      database,
      { accounts: [account.number], start: `${lastMonth}-01`, end, by: 'monthly' },
      all,
      all.map(({ id }) => places.get(id) ?? charged.length),
    );
  // Before a month's first charges no day of the one before compares with it.
  const sameDay = until < `${month}-01` ? '' : `${lastMonth}${until.slice(7)}`;
  const lastDay = lastDayOf(lastMonth);
  const [sums, sameDays] = await Promise.all([sumUntil(until), sumUntil(sameDay < lastDay ? sameDay : lastDay)]);
  // Of everything: an account that had other costs alone has really begun to pay for resources. One that began within those days
  // had fewer of them.
  const hadBill =
    posted.since <= `${lastMonth}-01` && sameDays.some(({ invoice, coupon }) => invoice !== 0 || coupon !== 0);
  const lines = charged.map((item): Line => ({
    item,
    thisMonth: new Sums(),
    lastMonth: new Sums(),
    sameDays: new Sums(),
  }));
  const add = (sum: (typeof sums)[number], period: keyof Omit<Line, 'item'>) => {
    const line = lines[sum.slot];
    line?.[period].add(sum, line.item.subscription);
  };
  for (const sum of sums) add(sum, sum.bucket === month ? 'thisMonth' : 'lastMonth');
  for (const sum of sameDays) add(sum, 'sameDays');
  const factor = (bucket: string) => rates.factor(account.data.currency, currency, bucket);
  const factors = { currency, thisMonth: factor(month), lastMonth: factor(lastMonth) };
  const runs = ({ mrn, lastDay }: Item) => lastDay >= today || !living.has(mrn);
  const main = new Map(
    items
      .filter(runs)
      .sort((one, other) => Number(one.leads) - Number(other.leads))
      .map(item => [item.mrn, item]),
  );
  const resources = [...Map.groupBy(lines, ({ item }) => item.mrn)].map(([mrn, own]) =>
    addedUp({ account, item: main.get(mrn)!, lines: own, factors, hadBill, readings }),
  );
  return {
    running: resources.filter(({ item }) => living.has(item.mrn)),
    ended: resources.filter(({ item }) => !living.has(item.mrn)),
  };
}

function addedUp(
  resource: Pick<BilledResource, 'account' | 'item' | 'lines' | 'factors' | 'hadBill' | 'readings'>,
): BilledResource {
  const { lines, factors, hadBill } = resource;
  const payable = (period: keyof Omit<Line, 'item'>, factor: number) => {
    const { onDemand, subscription } = sumOf(lines.map(line => line[period])).payment;
    return units(onDemand + subscription, factor);
  };
  const cost = payable('thisMonth', factors.thisMonth);
  const isCompared = hadBill && !lines.some(({ thisMonth }) => thisMonth.overridden);
  return {
    ...resource,
    isBilled: lines.some(({ thisMonth }) => !thisMonth.isAbsent),
    payment: payable('thisMonth', 1),
    cost,
    costPrev: payable('lastMonth', factors.lastMonth),
    costBefore: isCompared ? payable('sameDays', factors.lastMonth) : 0,
    costUncompared: isCompared ? 0 : cost,
  };
}

/** A part of a resource that counts as one itself, such as the disk on a server's bill. */
export const partOf = (
  { account, item, lines, factors, hadBill, readings }: BilledResource,
  belongs: (item: Item) => boolean,
  own: Partial<Item> = {},
): BilledResource =>
  addedUp({
    account,
    item: { ...item, ...own },
    lines: lines.filter(line => belongs(line.item)),
    factors,
    hadBill,
    readings,
  });

/** What a resource, or a part of it, costs this month. */
export function resourceCost({ lines }: BilledResource, belongs: (item: Item) => boolean = () => true): ResourceCost {
  const own = lines.filter(({ item, thisMonth }) => !thisMonth.isAbsent && belongs(item));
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
