/*
 * Answers what the single resources of an account cost: a searchable page for one bucket, a
 * ranking over a range of days, and the bills of one resource over time. Each handler gets the
 * account from readableAccount and passes its narrowing on with the query. The results are then
 * sorted, cut and summarised here, in memory. The routes for organisations use searched,
 * readFilters and daysIn too, so a change to these reaches their lists as well.
 */
import { z } from 'zod';
import type { TimePeriod } from '#common/billRecords.ts';
import { readableAccount, type ReadableAccount } from '../access.ts';
import { bucketsOf } from '../bills/periods.ts';
import { dimensionOf } from '../bills/items.ts';
import type { Sums } from '../bills/money.ts';
import {
  chargedResources,
  daysBefore,
  dimensionValues,
  resourceBills,
  summaryOf,
  type ChargedResource,
} from '../bills/resources.ts';
import { addDays, addMonths, lastDayOf } from '../days.ts';
import { invalid, route, type Route } from '../router.ts';
import { granularity, includes, metric, scope, text, timePeriod, toCurrency, type Scope } from './inputs.ts';
import { compareCells, pageOf } from './tables.ts';

const bucketBody = z.object({ timestamp: z.string(), granularity, includes, chargeItemCode: text, toCurrency, scope });

/**
 * Fields that are null count as missing. A plain default would fill in only for undefined, hence
 * the transforms: no limit means 100, and no metric means payment.
 */
const rangeBody = z.object({
  timePeriod,
  includes,
  toCurrency,
  limit: z
    .number()
    .int()
    .min(1)
    .max(1000)
    .nullish()
    .transform(limit => limit ?? 100),
  summaryOnly: z.boolean().nullish(),
  skipTotal: z.boolean().nullish(),
  sortBy: metric.nullish().transform(value => value ?? ('payment' as const)),
  comparisonPeriod: timePeriod.nullish(),
});

const columnFilters = z.array(z.object({ id: z.string(), value: z.array(z.string()) }));

/** What single resources cost. Lists of bills begin with the latest, charts with the first. */
export const resources: Route[] = [
  route('POST', '/v1/qan/prov/account/:accountId/list-resource-bill-summary', { body: bucketBody }, async call => {
    const account = await readableAccount(call, call.params.accountId);
    const { timestamp, scope: page, chargeItemCode, ...query } = call.body;
    // A charge item is looked up as one more dimension, the sku, next to those that the request
    // includes already.
    const ofItem = chargeItemCode ? [{ key: 'sku', values: [chargeItemCode] }] : [];
    const buckets = bucketsOf(query.granularity, { start: timestamp, end: timestamp });
    const daysOf = (bucket: string) => ({ start: buckets.firstDay(bucket), end: buckets.lastDay(bucket) });
    const { database, today } = await call.engine.ready();
    // An account without resources to show skips the query and answers with an empty list and a
    // total of 0. The narrowing stands after the fields of the body, so nothing in the request can
    // replace it.
    const all = hasResources(account, query.includes)
      ? await chargedResources(database, account, today, {
          ...query,
          includes: { ...query.includes, dimensions: [...query.includes.dimensions, ...ofItem] },
          groupBy: tagIn(query.includes),
          timePeriod: daysOf(timestamp),
          comparison: daysOf(buckets.before),
          narrowing: account.narrowing,
        })
      : [];
    const found = searched(all, page);
    const currency = query.toCurrency || account.data.currency;
    return {
      summaries: pageOf(found, page).map(resource =>
        summaryOf(resource, account, { timestamp, currency, brief: false }),
      ),
      total: found.length,
      dimList: dimensionValues(all),
    };
  }),

  route('POST', '/v1/qan/prov/account/:accountId/list-resource-bill-range-summary', { body: rangeBody }, async call => {
    const account = await readableAccount(call, call.params.accountId);
    const { limit, summaryOnly, skipTotal, sortBy, comparisonPeriod, ...query } = call.body;
    const period = daysIn(query.timePeriod);
    // If no comparison is asked for, it is taken from the days before the period.
    const comparison = comparisonPeriod ? daysIn(comparisonPeriod) : daysBefore(period);
    const { database, today } = await call.engine.ready();
    const all = hasResources(account, query.includes)
      ? await chargedResources(database, account, today, {
          ...query,
          timePeriod: period,
          comparison,
          narrowing: account.narrowing,
        })
      : [];
    // The limit below keeps the first ones, so the order by the chosen metric has to be settled
    // here.
    all.sort((one, other) => totalOf(other.curr[sortBy]) - totalOf(one.curr[sortBy]));
    const options = {
      timestamp: query.timePeriod.start,
      currency: query.toCurrency || account.data.currency,
      brief: summaryOnly === true,
    };
    // A total that was skipped is left out, not given as 0, and totalOmitted says so. The
    // comparisons with true turn null and undefined into a plain false.
    return {
      summaries: all.slice(0, limit).map(resource => summaryOf(resource, account, options)),
      summaryOnly: summaryOnly === true,
      totalOmitted: skipTotal === true,
      ...(skipTotal ? {} : { total: all.length }),
    };
  }),

  route(
    'POST',
    '/v1/qan/prov/account/:accountId/get-resource-bill-history',
    { body: z.object({ mrn: z.string(), toCurrency }) },
    async call => {
      const account = await readableAccount(call, call.params.accountId);
      const { database, today } = await call.engine.ready();
      const month = today.slice(0, 7);
      // On 2024-05-17 the month is 2024-05 and the period runs from 2023-04 to 2024-05.
      const history = await resourceBills(database, account, today, {
        ...call.body,
        granularity: 'monthly',
        timePeriod: { start: addMonths(month, -13), end: month },
        narrowing: account.narrowing,
      });
      // The history arrives with the earliest month first. toReversed makes a copy for the list,
      // so the chart still gets the original order.
      return { dataPlane: { history: history.toReversed() }, chartPlane: { history: chartOf(history, month) } };
    },
  ),

  route(
    'POST',
    '/v1/qan/prov/account/:accountId/bill/resource',
    { body: z.object({ mrn: z.string(), toCurrency, timePeriod, granularity: granularity.default('daily') }) },
    async call => {
      const account = await readableAccount(call, call.params.accountId);
      const { database, today } = await call.engine.ready();
      const list = await resourceBills(database, account, today, { ...call.body, narrowing: account.narrowing });
      return { dataPlane: { list: list.toReversed() } };
    },
  ),
];

type Includes = z.infer<typeof includes>;

/** Without resource bills an account still knows the resources of its virtual tags. */
const hasResources = ({ data }: ReadableAccount, filters: Includes) =>
  data.hasResourceBill !== false || filters.dimensions.some(({ key }) => key.startsWith('vtag::'));

/** The tag that a request is about, so that its values are listed too. */
function tagIn({ tag, dimensions }: Includes): string | undefined {
  // A tag named outright goes first: the key "team" becomes "tag::team". Otherwise the first
  // virtual tag among the dimensions is taken, and without one there is nothing to group by.
  return tag ? `tag::${tag.key}` : dimensions.find(({ key }) => key.startsWith('vtag::'))?.key;
}

/**
 * Seven characters mean a month, which is widened to its days: 2024-02 starts on 2024-02-01 and
 * ends on 2024-02-29.
 */
export const daysIn = ({ start, end }: TimePeriod): TimePeriod => ({
  start: start.length === 7 ? `${start}-01` : addDays(start, 0),
  end: end.length === 7 ? lastDayOf(end) : addDays(end, 0),
});

const totalOf = ({ onDemand, subscription }: Sums['invoice']) => onDemand + subscription;

/** The resources that pass a page's search and filters, in its order. */
export function searched(
  all: readonly ChargedResource[],
  { search, sort, columnFilters: text }: Scope,
): ChargedResource[] {
  // The wanted values become sets once, before the loop over all resources.
  const filters = readFilters(text).map(({ id, value }) => ({ dimension: dimensionOf(id), wanted: new Set(value) }));
  const found = all.filter(({ items, dims }) => {
    // The first item speaks for the whole resource, so a resource must have at least one.
    const item = items[0]!;
    // A resource has to pass every filter, but one matching value is enough within each. A filter
    // without values lets everything through.
    if (!filters.every(({ dimension, wanted }) => wanted.size === 0 || wanted.has(dimension(item).key))) return false;
    const texts = [item.mrn, item.resourceName, ...dims.flatMap(({ groupKey }) => [groupKey.key, groupKey.desc])];
    // Only these texts are put into lower case here, so the search has to arrive in lower case
    // already. An empty search matches everything.
    return texts.join(' ').toLowerCase().includes(search);
  });
  const { column, desc } = sort ?? { column: 'payment', desc: true };
  const valueOf = sortValue(column);
  // filter has made a new array, so sorting it in place leaves the caller's list as it was.
  return found.sort((one, other) => compareCells(valueOf(one), valueOf(other)) * (desc ? -1 : 1));
}

export function readFilters(text: string): z.infer<typeof columnFilters> {
  // Text that isn't JSON and JSON of the wrong shape end in the same error for the client.
  try {
    return columnFilters.parse(JSON.parse(text));
  } catch (cause) {
    throw invalid('The column filters are not readable', cause);
  }
}

/**
 * Chooses once what a column is compared by: a sum for the money columns, a ratio for the
 * discount, and the key of the dimension for the others.
 */
function sortValue(column: string): (resource: ChargedResource) => number | string {
  if (column === 'payment' || column === 'invoice' || column === 'coupon') return ({ curr }) => totalOf(curr[column]);
  if (column === 'discount') {
    return ({ curr }) => {
      const [price, invoice] = [totalOf(curr.price), totalOf(curr.invoice)];
      // This is the share that is still charged: a price of 200 with an invoice of 150 gives 0.75.
      // Without a reduction, or with a price of 0, the value is 0.
      return price > 0 && invoice < price ? Math.abs(invoice) / price : 0;
    };
  }
  const dimension = dimensionOf(column);
  return ({ items }) => dimension(items[0]!).key;
}

/** One series for each charge item, and the estimate of the month that isn't over. */
function chartOf(history: Awaited<ReturnType<typeof resourceBills>>, thisMonth: string) {
  const timestamps = history.map(({ timestamp }) => timestamp);
  // A charge item that appears in only some of the months still gets its series, so the names are
  // collected over the whole history.
  const names = [...new Set(history.flatMap(({ chargeItems }) => (chargeItems ?? []).map(({ name }) => name)))];
  // The values have to line up with the timestamps, so a month without the item gives 0. Several
  // items of one name are added up: 3 and 4 in the same month make 7.
  const series = names.map(groupName => ({
    groupName,
    timestamps,
    values: history.map(({ chargeItems }) =>
      (chargeItems ?? []).reduce(
        (sum, item) => (item.name === groupName ? sum + item.bill.payment.curr.total : sum),
        0,
      ),
    ),
  }));
  // Only the current month has its estimate shown; the others get 0, which keeps this series as
  // long as the rest.
  const estimates = history.map(({ timestamp, invoice }) => (timestamp === thisMonth ? invoice.est.total : 0));
  return [...series, { groupName: 'estimation', timestamps, values: estimates }];
}
