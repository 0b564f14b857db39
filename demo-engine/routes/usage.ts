/*
 * Answers what accounts used and what it cost, for one account or for several AI accounts
 * together. Each route settles the grouping and the period, then gets buckets through read, one
 * bucket for each timestamp with rows in byGroup. The buckets go out as they are, or are reshaped
 * into the older form, a daily history, AI usage or a table page. Where rows from several buckets
 * or accounts share a uniqKey, mergedRow adds them up, both for the table and for the AI overview.
 */
import { z } from 'zod';
import type { UsageBucket, UsageGroup, UsagePeriod } from '#common/billRecords.ts';
import { ownAccounts, readableAccount, type ReadableAccount } from '../access.ts';
import { addMoney } from '../bills/allBills.ts';
import { aiDimension, aiGroupBy, aiIncludes, asksForAi, toAiUsage } from '../bills/aiUsage.ts';
import { readUsage, type UsageQuery } from '../bills/usage.ts';
import type { Engine } from '../engine.ts';
import { invalid, route, type Route } from '../router.ts';
import { flag, granularity, groupBy, includes, text, timePeriod, toCurrency } from './inputs.ts';
import { compareCells, pageOf } from './tables.ts';

/**
 * Everything has a default, so an empty object asks for the first ten rows, unsorted and
 * unfiltered. The value of a column filter stays unknown here because its meaning depends on the
 * column, which columnFilter settles later.
 */
const detailPage = z.object({
  page: z.number().int().min(1).default(1),
  pageSize: z.number().int().min(1).max(1000).default(10),
  sorting: z.array(z.object({ id: z.string(), desc: z.boolean().default(false) })).default([]),
  globalFilter: text,
  columnFilters: z.array(z.object({ id: z.string(), value: z.unknown() })).default([]),
  segments: z.array(timePeriod.extend({ granularity })).nullish(),
});

const query = z.object({ granularity, groupBy, timePeriod, includes, toCurrency });

const detailQuery = query.extend({
  chargeType: text,
  chargeItemKey: text,
  skipDetail: flag,
  brief: flag,
  hasLimit: z.boolean().nullish(),
  detailMode: text,
  detailPage: detailPage.nullish(),
  usageHistory: z.object({ serviceName: z.string(), chargeItemName: z.string(), unit: z.string() }).nullish(),
});

type DetailPage = z.infer<typeof detailPage>;

/** What the accounts used, by charge item. */
export const usage: Route[] = [
  route('POST', '/v1/qan/prov/account/:accountId/bill/usage', { body: query }, async call => {
    const account = await readableAccount(call, call.params.accountId);
    // The grouping by service replaces whatever the request asks for, because byService builds its
    // answer from the service name of each row.
    const buckets = await read(call.engine, account, { ...call.body, groupBy: 'service', skipDetail: true });
    return { usageList: buckets.map(byService) };
  }),

  route('POST', '/v1/qan/prov/account/:accountId/bill/usage/v2', { body: detailQuery }, async call => {
    const account = await readableAccount(call, call.params.accountId);
    // These fields only choose the form of the answer. What remains in request, such as chargeType
    // and chargeItemKey, goes on to read.
    const { detailMode, detailPage: page, usageHistory, brief, hasLimit, ...request } = call.body;
    if (usageHistory) {
      // A wanted history comes before every other form, and its days replace the requested
      // granularity.
      const buckets = await read(call.engine, account, { ...request, granularity: 'daily', skipDetail: true });
      return {
        dailyUsage: buckets.map(bucket => ({ timestamp: bucket.timestamp, usage: quantityOf(bucket, usageHistory) })),
      };
    }
    if (detailMode === 'stream' && page) {
      // Without segments, the period of the request itself serves as the only one.
      const segments = page.segments?.length
        ? page.segments
        : [{ ...request.timePeriod, granularity: request.granularity }];
      // Every segment is read with its own period and granularity. Promise.all keeps the order of
      // the segments, so the periods of the table follow it too, whichever read ends first.
      const lists = await Promise.all(
        segments.map(({ granularity: of, ...span }) =>
          read(call.engine, account, { ...request, granularity: of, timePeriod: span }),
        ),
      );
      return { detailPage: tableOf(lists.flat(), page) };
    }
    const { type } = account.data;
    // Only an explicit false for hasLimit leads here; a missing or null value gets the ordinary
    // answer below.
    if (!brief && !request.skipDetail && hasLimit === false && asksForAi(type, request.groupBy)) {
      // The includes are split: one part narrows the charges that are read, while the models are
      // handed to toAiUsage afterwards.
      const { includes, models } = aiIncludes(request.includes);
      const charges = { ...request, groupBy: aiDimension(request.groupBy), includes, skipDetail: true };
      const buckets = await read(call.engine, account, charges);
      return { usageList: toAiUsage(buckets, request.groupBy, type === 'OpenAI', models) };
    }
    return { usageList: await read(call.engine, account, { ...request, skipDetail: request.skipDetail || brief }) };
  }),

  route(
    'POST',
    '/v1/qan/prov/bills/ai-usage',
    { body: z.object({ toCurrency, accountId: text, granularity, timePeriod }) },
    async call => {
      const { accountId, ...request } = call.body;
      // Accounts without an AI grouping drop out here, which is what allows the assertion on
      // aiGroupBy further down. An empty accountId keeps all the others.
      const accounts = (await ownAccounts(call)).filter(
        ({ id, data }) => aiGroupBy(data.type) && (!accountId || id === accountId),
      );
      const lists = await Promise.all(
        accounts.map(async account => {
          const charges = { ...request, groupBy: 'service', skipDetail: true };
          return toAiUsage(await read(call.engine, account, charges), aiGroupBy(account.data.type)!, false);
        }),
      );
      // The union of all timestamps, since one account may have a bucket where another has none.
      // The lists keep the order of the accounts, and together relies on that to tell whose bucket
      // it holds.
      const timestamps = [...new Set(lists.flat().map(({ timestamp }) => timestamp))].sort();
      return {
        usageList: timestamps.map(timestamp =>
          together(
            timestamp,
            lists.map(list => list.find(bucket => bucket.timestamp === timestamp)),
            accounts,
          ),
        ),
      };
    },
  ),
];

/**
 * The narrowing that came with the account is set after the fields of the request, so nothing in a
 * request can replace it. It is taken off the account first and travels only in the query.
 */
async function read(
  engine: Engine,
  { narrowing, ...account }: ReadableAccount,
  request: UsageQuery,
): Promise<UsageBucket[]> {
  const { database, today } = await engine.ready();
  return readUsage(database, account, today, { ...request, narrowing });
}

/** The older form: services with their charge items. */
function byService({ timestamp, byGroup }: UsageBucket) {
  // Rows without a service name gather under an empty one. A group has at least one row, so the
  // first can lend its currency to the sum.
  return {
    timestamp,
    byService: [...Map.groupBy(byGroup ?? [], row => row.serviceName ?? '')].map(([serviceName, rows]) => ({
      serviceName,
      bill: { ...addMoney(rows.map(({ bill }) => bill)), currency: rows[0]!.bill.currency },
      chargeItemList: rows.map(row => ({ name: row.chargeItemName, bill: row.bill, usageSum: row.usageByUnit })),
    })),
  };
}

function quantityOf(
  bucket: UsageBucket,
  wanted: { serviceName: string; chargeItemName: string; unit: string },
): number {
  // Units match regardless of case and outer blanks, so " GB" finds "gb". The service may be given
  // by its name or its code, and without a match the quantity is 0.
  const unit = wanted.unit.trim().toLowerCase();
  return (bucket.byGroup ?? [])
    .filter(
      row =>
        [row.serviceName, row.serviceCode].includes(wanted.serviceName) && row.chargeItemName === wanted.chargeItemName,
    )
    .flatMap(row => row.usageByUnit ?? [])
    .reduce((sum, value) => (value.unit.trim().toLowerCase() === unit ? sum + value.curr : sum), 0);
}

/** Usage of several accounts: one row for each charge item, with what every account contributes. */
function together(
  timestamp: string,
  buckets: (UsageBucket | undefined)[],
  accounts: { id: string; data: { name: string; type: string } }[],
): UsageBucket {
  // Position links a bucket to its account, so gaps must stay in the list as undefined and may not
  // be filtered out beforehand.
  const entries = buckets.flatMap((bucket, index) =>
    (bucket?.byGroup ?? []).map(row => ({ row, account: accounts[index]! })),
  );
  // Rows of different accounts with the same uniqKey become one row, and byAccount keeps the share
  // of each as it was before merging.
  const byGroup = [...Map.groupBy(entries, ({ row }) => row.uniqKey!).values()].map(list => ({
    ...mergedRow(list.map(({ row }) => row)),
    byAccount: list.map(({ row, account }) => ({
      accountId: account.id,
      accountName: account.data.name,
      accountType: account.data.type,
      usageByUnit: row.usageByUnit,
      bill: row.bill,
    })),
  }));
  // The first account that has a bucket here gives the granularity for all.
  return { timestamp, granularity: buckets.find(Boolean)?.granularity, byGroup };
}

/**
 * Adds up rows of the same charge item; whatever is not summed here comes from the first row.
 * Quantities are added only within one unit: 3 GB, 2 GB and 4 hours give 5 GB and 4 hours. Orders
 * are likewise added by their type. At least one row must be passed.
 */
function mergedRow([first, ...rest]: UsageGroup[]): UsageGroup {
  const rows = [first!, ...rest];
  const values = Map.groupBy(
    rows.flatMap(({ usageByUnit }) => usageByUnit ?? []),
    ({ unit }) => unit,
  );
  return {
    ...first!,
    bill: { ...first!.bill, ...addMoney(rows.map(({ bill }) => bill)) },
    usageByUnit: Array.from(values.values(), list => {
      const quantity = (of: 'curr' | 'prev' | 'est') => list.reduce((sum, value) => sum + value[of], 0);
      return { ...list[0]!, curr: quantity('curr'), prev: quantity('prev'), est: quantity('est') };
    }),
    orderList: [
      ...Map.groupBy(
        rows.flatMap(({ orderList }) => orderList ?? []),
        ({ type }) => type,
      ),
    ].map(([type, orders]) => ({
      type,
      payment: orders.reduce((sum, order) => sum + order.payment, 0),
      invoice: orders.reduce((sum, order) => sum + order.invoice, 0),
      count: orders.reduce((sum, order) => sum + order.count, 0),
    })),
  };
}

/** One page of the rows of all buckets together, searched, filtered and sorted. */
function tableOf(buckets: UsageBucket[], page: DetailPage) {
  const entries = buckets.flatMap(bucket => (bucket.byGroup ?? []).map(row => ({ row, timestamp: bucket.timestamp })));
  // With several buckets each row also keeps its single values as periods, since merging leaves
  // only their sum. A row has no entry for a bucket in which its charge item is absent.
  const rows = [...Map.groupBy(entries, ({ row }) => row.uniqKey!).values()].map(list => ({
    ...mergedRow(list.map(({ row }) => row)),
    ...(buckets.length > 1 ? { periods: list.map(periodPoint) } : {}),
  }));
  const columns = columnsOf(rows);
  const search = page.globalFilter.trim().toLowerCase();
  // All filter columns are looked up before any row is tested, so an unknown name fails even when
  // there are no rows.
  const passes = page.columnFilters.map(({ id, value }) => columnFilter(columnOf(columns, id), value));
  const found = rows.filter(row => (!search || searchText(row).includes(search)) && passes.every(pass => pass(row)));
  // Sorting runs from the least important column to the most important, and a stable sort keeps
  // earlier work among equals. With invoice before chargeItem, rows are first put in order of
  // chargeItem, then of invoice, and equal invoices stay ordered by chargeItem.
  for (const { id, desc } of page.sorting.toReversed()) {
    const column = columnOf(columns, id);
    found.sort((one, other) => compareCells(column(one), column(other)) * (desc ? -1 : 1));
  }
  // Choices and ranges come from all rows and not just the found ones, so setting a filter does
  // not shrink what can be chosen next.
  const distinct = (column: Column) => [...new Set(rows.map(row => String(column(row))))].sort();
  const numbers = (column: Column) => rows.map(row => Number(column(row)));
  return {
    rows: pageOf(found, page),
    total: found.length,
    periods: buckets.map(({ timestamp }) => timestamp),
    dimensions: rows[0]?.dimList?.map(dim => dim.groupBy) ?? [],
    facets: Object.fromEntries(
      [...columns]
        .filter(([id]) => id === 'chargeItem' || id.startsWith('dim-'))
        .map(([id, column]) => [id, distinct(column)]),
    ),
    ranges: Object.fromEntries(
      ['invoice', 'payment'].map(id => {
        // Without rows, Math.min would give Infinity, hence the fixed pair of zeros.
        const values = numbers(columns.get(id)!);
        return [id, values.length ? [Math.min(...values), Math.max(...values)] : [0, 0]];
      }),
    ),
  };
}

function periodPoint({ row, timestamp }: { row: UsageGroup; timestamp: string }): UsagePeriod {
  return {
    timestamp,
    price: row.bill.price.total,
    invoice: row.bill.invoice.curr.total,
    coupon: row.bill.coupon.total,
    payment: row.bill.payment.curr.total,
    usageByUnit: row.usageByUnit ?? [],
    priceByUnit: row.priceByUnit ?? [],
  };
}

/**
 * Reads one cell from a row. Whether it gives text or a number also decides how columnFilter
 * understands its value.
 */
type Column = (row: UsageGroup) => string | number;

/** The columns by which a usage table can be sorted and filtered. */
function columnsOf(rows: UsageGroup[]): Map<string, Column> {
  const price = (row: UsageGroup) => row.bill.price.total;
  const invoice = (row: UsageGroup) => row.bill.invoice.curr.total;
  // The first row names the dimension columns, and cells are then read by position, so all rows
  // must list their dimensions in the same order.
  const dimensions = rows[0]?.dimList ?? [];
  // The discount column holds the part of the price that is still charged: a price of 100 with an
  // invoice of 80 gives 0.8. It is 0 where nothing is taken off or the price is not above zero.
  return new Map<string, Column>([
    ['chargeItem', row => row.chargeItemName || row.chargeItemCode || ''],
    ['discount', row => (price(row) > 0 && invoice(row) < price(row) ? Math.abs(invoice(row) / price(row)) : 0)],
    ['invoice', invoice],
    ['coupon', row => row.bill.coupon.total],
    ['payment', row => row.bill.payment.curr.total],
    ...dimensions.map(({ groupBy: name }, index): [string, Column] => [
      `dim-${name}`,
      row => row.dimList?.[index]?.groupKey.key ?? '',
    ]),
  ]);
}

function columnOf(columns: ReadonlyMap<string, Column>, id: string): Column {
  const column = columns.get(id);
  // A filter on a dimension that no row has finds nothing; any other name is a mistake.
  if (column) return column;
  if (id.startsWith('dim-')) return () => '';
  throw invalid(`Unknown column "${id}"`);
}

/** A list of texts picks some values; a pair bounds a number, with either end open. */
function columnFilter(column: Column, value: unknown): (row: UsageGroup) => boolean {
  // Anything but a filled list means that the filter is not set, so every row passes.
  if (!Array.isArray(value) || value.length === 0) return () => true;
  return row => {
    const cell = column(row);
    if (typeof cell === 'string') return value.map(String).includes(cell);
    // Both ends count as inside: [10, 20] keeps 10 and 20, and [10, ''] keeps everything from 10
    // up. The empty end is checked before Number, which would turn it into 0 and make it a real
    // bound.
    const [least, most] = value.map(end => (end === '' || end === null || end === undefined ? undefined : Number(end)));
    return (least === undefined || cell >= least) && (most === undefined || cell <= most);
  };
}

function searchText(row: UsageGroup): string {
  const dims = (row.dimList ?? []).flatMap(({ groupKey }) => [groupKey.key, groupKey.desc]);
  return [row.chargeItemName, row.chargeItemCode, ...dims].join(' ').toLowerCase();
}
