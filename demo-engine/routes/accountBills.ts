/*
 * Answers what can be asked about the bills of one cloud account: the bills themselves, the money
 * left on it, its currency, and the values to group and filter by. Each handler resolves the
 * account with readableAccount first, and the account's narrowing goes along whenever bills or
 * items are loaded. The calls for dimensions and keys share one path: chosenItems loads items,
 * chargedBetween keeps those of the period, and groupKeys or tagValues reduces them to sorted,
 * distinct values.
 */
import { z } from 'zod';
import { isNarrowed, readableAccount } from '../access.ts';
import { accountBills as billsOf, getOrAdd, rowDimensions } from '../bills/accountBills.ts';
import { chosenItems } from '../bills/breakdown.ts';
import { dimensionOf, type Item } from '../bills/items.ts';
import { loadRates } from '../bills/rates.ts';
import { lastDayOf } from '../days.ts';
import { route, type Route } from '../router.ts';
import { randomFrom } from '../sample/random.ts';
import { billQuery, groupBy, includes, toCurrency } from './inputs.ts';

/** Providers that tell what is left on a prepaid account. */
const prepaid = ['AlibabaCloud', 'TencentCloud', 'BaiduCloud', 'UCloud', 'HuaweiCloud', 'NetEaseYunxin', 'Volcengine'];

const monthsOrNone = z.object({ startMonth: z.string().default(''), endMonth: z.string().default('') });

/** One account's bills, and what they can be grouped and filtered by. */
export const accountBills: Route[] = [
  route('POST', '/v1/qan/prov/account/:accountId/bills', { body: billQuery }, async call => {
    const account = await readableAccount(call, call.params.accountId);
    const { database, today } = await call.engine.ready();
    // The narrowing is spread in after the body, so that nothing in the request can replace the
    // account's own.
    const bills = await billsOf(database, account, today, { ...call.body, narrowing: account.narrowing });
    return { dataPlane: { bills } };
  }),

  route('GET', '/v1/qan/prov/account/:accountId/balance', { query: z.object({ toCurrency }) }, async call => {
    const account = await readableAccount(call, call.params.accountId);
    const { type, currency: own } = account.data;
    // Whoever sees a part of the costs can't hold the money of all against it.
    if (!prepaid.includes(type) || isNarrowed(account)) return {};
    const today = call.engine.today();
    const rates = await loadRates(call.engine.database, today);
    const currency = call.query.toCurrency || own;
    // One account owes, so that this can be seen too.
    const amount = type === 'TencentCloud' ? -1834.2 : 20_000 + Math.round(randomFrom(account.id)() * 5e6) / 100;
    // A draw of 0.5 makes 20,000 + 2,500,000 / 100 = 45,000 in the account's own currency. The
    // factor of the current month converts that, and the result is rounded to two decimals again.
    return {
      balance: { amount: Math.round(amount * rates.factor(own, currency, today.slice(0, 7)) * 100) / 100, currency },
    };
  }),

  route('GET', '/v1/qan/prov/account/:accountId/bill/status', {}, async call => {
    const account = await readableAccount(call, call.params.accountId);
    return { status: { currency: account.data.currency } };
  }),

  route(
    'POST',
    '/v1/qan/prov/account/:accountId/bill/dims',
    {
      body: z.object({
        timePeriod: z.object({ start: z.string().nullish(), end: z.string().nullish() }).nullish(),
        includes,
      }),
    },
    async call => {
      const account = await readableAccount(call, call.params.accountId);
      // The period and either of its ends may be null or absent; they become empty strings below,
      // which leave that end open.
      const { start, end } = call.body.timePeriod ?? {};
      const { database } = await call.engine.ready();
      const items = await chosenItems(database, account.number, {
        includes: call.body.includes,
        narrowing: account.narrowing,
      });
      const charged = items.filter(chargedBetween(start ?? '', end ?? ''));
      const groupDimList = ['total', ...rowDimensions(account)].map(name => ({
        groupBy: name,
        groups: groupKeys(charged, name),
      }));
      const tags = tagValues(charged);
      // Tags need both: the account's groups must list them, and an item of the period must carry
      // one. Their entry has its values in "tags" and leaves "groups" empty.
      const offersTags = (account.data.groups ?? []).includes('tag') && tags.length > 0;
      return { groupDimList: [...groupDimList, ...(offersTags ? [{ groupBy: 'tag', groups: [], tags }] : [])] };
    },
  ),

  route('GET', '/v1/qan/prov/account/:accountId/bill/tag/keys', { query: monthsOrNone }, async call => {
    const account = await readableAccount(call, call.params.accountId);
    const { startMonth, endMonth } = call.query;
    const { database } = await call.engine.ready();
    const items = await chosenItems(database, account.number, { narrowing: account.narrowing });
    return { keys: tagValues(items.filter(chargedBetween(startMonth, endMonth))).map(({ key }) => key) };
  }),

  route(
    'GET',
    '/v1/qan/prov/account/:accountId/bill/group/keys',
    { query: monthsOrNone.extend({ groupBy }) },
    async call => {
      const account = await readableAccount(call, call.params.accountId);
      const { startMonth, endMonth, groupBy: name } = call.query;
      const { database } = await call.engine.ready();
      const items = await chosenItems(database, account.number, { groupBy: name, narrowing: account.narrowing });
      return { keys: groupKeys(items.filter(chargedBetween(startMonth, endMonth)), name).map(({ key }) => key) };
    },
  ),
];

/** Whether an item can have been charged between two months or days; empty ends are open. */
function chargedBetween(start: string, end: string): (item: Item) => boolean {
  // Dates are compared as strings, and '2024-02' sorts before '2024-02-01', so a month as the end
  // has to become its last day or its own items would drop out. A month as the start works as it
  // is, for the same reason.
  const last = end.length === 7 ? lastDayOf(end) : end;
  // Overlap is enough: an item from 2024-01-10 to 2024-03-05 counts for February, though it
  // neither starts nor ends there.
  return item => (!last || item.firstDay <= last) && (!start || item.lastDay >= start);
}

/**
 * The map keeps one entry for each key, the one of the last item that has it. Sorting goes by key,
 * not by anything shown for it.
 */
function groupKeys(items: readonly Item[], name: string) {
  const dimension = dimensionOf(name);
  const keys = new Map(items.map(item => [dimension(item).key, dimension(item)]));
  return [...keys.values()].sort((one, other) => one.key.localeCompare(other.key));
}

/**
 * Merges the tags of all items: { env: 'prod' } and { env: 'dev', team: 'a' } give env with dev
 * and prod, and team with a. The sets drop values that repeat.
 */
function tagValues(items: readonly Item[]): { key: string; values: string[] }[] {
  const tags = new Map<string, Set<string>>();
  for (const item of items) {
    for (const [key, value] of Object.entries(item.tags)) getOrAdd(tags, key, () => new Set<string>()).add(value);
  }
  return [...tags]
    .sort(([one], [other]) => one.localeCompare(other))
    .map(([key, values]) => ({ key, values: [...values].sort() }));
}
