/*
 * Lists and replaces the amounts entered by hand for groups of an account's monthly bill. An entry
 * is found again by its month, grouping, group key and filters, and both routes compare filters
 * with sameFilters. Listing puts the entries beside the bill as it is without them. Saving works
 * in one transaction: it sorts out what is replaced, kept and new, refuses amounts that would
 * cover the same costs twice, writes, and then has the charges corrected.
 */
import { z } from 'zod';
import { ownAccount } from '../access.ts';
import { accountBills } from '../bills/accountBills.ts';
import { correctCharges, sameFilters } from '../bills/corrections.ts';
import { overriddenItems } from '../bills/overriddenItems.ts';
import { chosenItems, dimensionOf } from '../bills/items.ts';
import { moneyOf } from '../bills/money.ts';
import { lastDayOf } from '../days.ts';
import { addRecord, listRecords, type OverrideRecord, removeRecords } from '../records.ts';
import { conflict, route, type Route } from '../router.ts';
import { sql } from '../sql.ts';
import { groupBy, includes, maxAmount, month } from './inputs.ts';

const overrideSet = z.object({
  timestamp: month,
  groupBy,
  overrides: z.array(
    z.object({
      groupKey: z.string(),
      payment: z.number().min(-maxAmount).max(maxAmount),
      includes,
      disabled: z.boolean(),
    }),
  ),
});

const path = '/v1/qan/prov/account/:accountId/bill/override';

/** Where an entered amount is found again. */
function placeOf({ groupKey, groupBy: by, includes: { dimensions, tag } }: OverrideRecord): string {
  // Takes the prefix off both kinds of tag: `tag::team` and `vtag::team` both become `team`. A
  // message for the group web with a filter on region then reads `"web" (by team; region eu)`.
  const nameOf = (key: string) => key.replace(/^v?tag::/, '');
  const filters = [...(dimensions ?? []), ...(tag ? [tag] : [])]
    .filter(({ values }) => values?.length)
    .map(({ key, values }) => `${nameOf(key)} ${values.join(', ')}`);
  return `"${groupKey}" (${[`by ${nameOf(by)}`, ...filters].join('; ')})`;
}

/** Payable amounts that somebody has put in place of what groups of a month's bill come to. */
export const billOverrides: Route[] = [
  route('POST', `${path}/list`, { body: z.object({ month, groupBy, includes }) }, async call => {
    const account = await ownAccount(call, call.params.accountId);
    const { month: timestamp, groupBy: by, includes: filters } = call.body;
    const { database, today } = await call.engine.ready();
    // The bill is read without overrides, so that each group shows its amount from before any
    // entry. The one-row query only finds out whether the account has any charge in the month; its
    // absence becomes awaitsBill.
    const [[bill], stored, charge] = await Promise.all([
      accountBills(database, account, today, {
        granularity: 'monthly',
        timePeriod: { start: timestamp, end: timestamp },
        groupBy: by,
        includes: filters,
        toCurrency: '',
        skipRows: true,
        withoutOverrides: true,
      }),
      listRecords(database, 'override', { having: { accountId: account.id, month: timestamp } }),
      database.row(sql`
        select 1 from charges where account = ${account.number}
          and day between ${`${timestamp}-01`} and ${lastDayOf(timestamp)} limit 1`),
    ]);
    // An entry belongs to this list only if both grouping and filters agree. The same group key
    // under another filter stands for other costs and goes to `elsewhere`.
    const isHere = ({ data }: (typeof stored)[number]) => data.groupBy === by && sameFilters(data.includes, filters);
    const entered = new Map(stored.filter(isHere).map(({ data }) => [data.groupKey, data.payment]));
    // Who looks for what was changed in a month can't try each grouping and filter.
    const elsewhere = stored
      .filter(each => !isHere(each))
      .map(({ data }) => ({
        groupBy: data.groupBy,
        groupKey: data.groupKey,
        payment: data.payment,
        includes: data.includes,
      }));
    const charged = (bill?.groups ?? []).map(group => ({ ...group, currency: bill!.currency }));
    // What somebody has entered also holds when the charges are cleared; it must be seen to be kept or taken back.
    const others = [...entered.keys()].filter(key => !charged.some(({ groupKey }) => groupKey.key === key));
    const nothing = { resourceCount: 0, ...moneyOf({}, { curr: 1, prev: 1 }), currency: account.data.currency };
    // `exist` tells an entered 0 from no entry, as `value` is 0 in both cases.
    const groups = [...charged, ...others.map(key => ({ groupKey: { key, desc: '' }, ...nothing }))].map(origin => ({
      origin,
      paymentOverride: { exist: entered.has(origin.groupKey.key), value: entered.get(origin.groupKey.key) ?? 0 },
    }));
    // One group's amount alone would look like all that the month costs: it waits for the others.
    return { override: { groups, elsewhere, awaitsBill: !charge } };
  }),

  route('POST', path, { body: overrideSet }, async call => {
    const account = await ownAccount(call, call.params.accountId);
    const { timestamp, groupBy: by, overrides } = call.body;
    const groupOf = dimensionOf(by);
    const { database } = await call.engine.ready();
    await database.transaction(async queries => {
      const having = { accountId: account.id, month: timestamp, groupBy: by };
      // Reads the whole month, not just this grouping: entries under other groupings stay, but may
      // share costs with the new ones.
      const inMonth = await listRecords(queries, 'override', { having: { accountId: account.id, month: timestamp } });
      // A disabled entry equals nothing. It therefore never keeps a stored amount, but its filters
      // still mark that amount as replaced, which is how the last entry of a list is taken back.
      const isSame = (entered: OverrideRecord, { disabled, ...entry }: (typeof overrides)[number]) =>
        !disabled &&
        entered.groupBy === by &&
        entered.groupKey === entry.groupKey &&
        entered.payment === entry.payment &&
        sameFilters(entered.includes, entry.includes);
      // The list is all that holds in the month for its filters: what isn't in it is taken back.
      const replaced = inMonth.filter(
        ({ data }) =>
          data.groupBy === by &&
          !overrides.some(entry => isSame(data, entry)) &&
          overrides.some(({ includes: filters }) => sameFilters(filters, data.includes)),
      );
      const kept = inMonth.filter(each => !replaced.includes(each));
      // With 50 stored for web, sending 60 under the same filters replaces the 50 and adds the 60.
      // Sending 50 again keeps the record and leaves nothing to change.
      const changed = overrides.filter(entry => !entry.disabled && !kept.some(({ data }) => isSame(data, entry)));
      // Of two amounts for the same costs only one could hold.
      const others = changed.length > 0 ? kept : [];
      // Without a changed entry, or without a kept one to collide with, no items are read and the
      // check below is passed over.
      const items =
        others.length > 0
          ? await chosenItems(queries, account.number, { groupBy: by, includes: changed[0]!.includes })
          : [];
      for (const other of others) {
        const taken = new Set(await overriddenItems(queries, account.number, other.data));
        // A collision needs one item that the kept entry covers and that also falls into a changed
        // group. Sharing a month or a grouping isn't enough.
        const both = items.find(
          item => taken.has(item.id) && changed.some(each => each.groupKey === groupOf(item).key),
        );
        if (both) {
          throw conflict(
            `"${groupOf(both).key}" has costs in common with ${placeOf(other.data)}, for which an amount is entered already`,
          );
        }
      }
      // Writing starts only after every kept entry has been checked. Replaced records go first, so
      // that the old and the new amount of a group don't stand side by side.
      await removeRecords(
        queries,
        'override',
        replaced.map(({ id }) => id),
      );
      // `disabled` is an instruction of the request and isn't stored. Account, month and grouping
      // come from `having`.
      for (const { disabled: _, ...entry } of changed) await addRecord(queries, 'override', { ...having, ...entry });
      // Has to run after the removals and additions, and in the same transaction, so that charges
      // and entries change together or not at all.
      await correctCharges(queries, account.number);
    });
  }),
];
