/*
 * Shows and replaces the amounts entered by hand for the groups of an account's monthly bill. Both
 * routes find overrides by account, month, grouping and filters: the record store matches the
 * first three, `sameFilters` the last. One route sets each group's own amount beside the entered
 * one; the other swaps the stored entries for a new list and then has the charges corrected.
 */
import { z } from 'zod';
import { ownAccount } from '../access.ts';
import { accountBills } from '../bills/accountBills.ts';
import { correctCharges, sameFilters } from '../bills/corrections.ts';
import { dimensionOf } from '../bills/items.ts';
import { addRecord, listRecords, removeRecords } from '../records.ts';
import { route, type Route } from '../router.ts';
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

/** Payable amounts that somebody has put in place of what groups of a month's bill come to. */
export const billOverrides: Route[] = [
  route('POST', `${path}/list`, { body: z.object({ month, groupBy, includes }) }, async call => {
    const account = await ownAccount(call, call.params.accountId);
    const { month: timestamp, groupBy: by, includes: filters } = call.body;
    const { database, today } = await call.engine.ready();
    // The bill is read without overrides, so that `origin` keeps what a group comes to before an
    // entered amount takes its place.
    const [[bill], stored] = await Promise.all([
      accountBills(database, account, today, {
        granularity: 'monthly',
        timePeriod: { start: timestamp, end: timestamp },
        groupBy: by,
        includes: filters,
        toCurrency: '',
        skipRows: true,
        withoutOverrides: true,
      }),
      listRecords(database, 'override', { having: { accountId: account.id, month: timestamp, groupBy: by } }),
    ]);
    const entered = new Map(
      stored.filter(({ data }) => sameFilters(data.includes, filters)).map(({ data }) => [data.groupKey, data.payment]),
    );
    // `exist` tells an override of 0 from none at all, since `value` is 0 in both cases. A month
    // without a bill gives an empty list.
    const groups = (bill?.groups ?? []).map(group => ({
      origin: { ...group, currency: bill!.currency },
      paymentOverride: { exist: entered.has(group.groupKey.key), value: entered.get(group.groupKey.key) ?? 0 },
    }));
    return { override: { groups } };
  }),

  route('POST', path, { body: overrideSet }, async call => {
    const account = await ownAccount(call, call.params.accountId);
    const { timestamp, groupBy: by, overrides } = call.body;
    dimensionOf(by);
    const { database } = await call.engine.ready();
    // Removal, new entries and correction share one transaction: if one of them fails, the earlier
    // overrides stay in force.
    await database.transaction(async queries => {
      const inMonth = { accountId: account.id, month: timestamp };
      const stored = await listRecords(queries, 'override', { having: { ...inMonth, groupBy: by } });
      // The list is all that holds in the month for its filters: what isn't in it is taken back.
      const replaced = stored.filter(({ data }) => overrides.some(entry => sameFilters(entry.includes, data.includes)));
      await removeRecords(
        queries,
        'override',
        replaced.map(({ id }) => id),
      );
      // A disabled entry counts in the matching above but isn't added again. A list of one
      // disabled entry therefore clears its filters, while an empty list matches nothing and
      // removes nothing.
      for (const { disabled, ...entry } of overrides) {
        if (!disabled) await addRecord(queries, 'override', { ...inMonth, groupBy: by, ...entry });
      }
      await correctCharges(queries, account.number);
    });
  }),
];
