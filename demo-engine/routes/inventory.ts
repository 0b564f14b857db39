/*
 * Answers questions about the resources found in the caller's bills: a summary across products,
 * the series of one metric, and for each product a list, its stats and the detail of one resource.
 * The requests start from billedResources, and resourcesIn turns these into pairs of a row and the
 * billed resource behind it. Rows hold what is shown, searched and filtered, while the billed
 * resources hold the costs that are summed. The summary is built on the same statsOf as the stats
 * route, so both count in the same way.
 */
import { z } from 'zod';
import type {
  InventoryDetail,
  InventoryProduct,
  InventoryRows,
  InventoryStats,
  InventorySummaryItem,
} from '#common/inventoryRecords.ts';
import { ownAccount, type Caller } from '../access.ts';
import { billedResources, resourceCost, totalsCurrency, type BilledResource } from '../inventory/billedResources.ts';
import { seriesOf } from '../inventory/figures.ts';
import { columnOf, distribution, resourcesIn, sumBy, type Product } from '../inventory/product.ts';
import { products } from '../inventory/products.ts';
import { notFound, route, type Route } from '../router.ts';
import { timePeriod } from './inputs.ts';
import { compareCells, pageOf } from './tables.ts';

const path = '/v1/qan/prov/resources';

const listBody = z.object({
  paginator: z.object({ page: z.number().int().min(1), pageSize: z.number().int().min(1).max(1000) }),
  sort: z.object({ column: z.string(), desc: z.boolean() }).nullish(),
  globalFilter: z.string(),
  columnFilters: z.array(z.object({ id: z.string(), value: z.array(z.string()) })),
});

/** What runs in the accounts: the answers are read from the bills, so that they cost what these say. */
export const inventory: Route[] = [
  route('GET', `${path}/summary`, {}, async caller => {
    const all = await billedResources(caller);
    const summary = (product: Product<InventoryProduct>) => summaryOf(product, all);
    return { summary: products.map(summary).filter(({ count }) => count > 0) };
  }),

  route(
    'POST',
    '/v1/qan/prov/account/:accountId/resource/metrics/v2',
    { body: z.object({ mrn: z.string(), id: z.string(), timePeriod }) },
    async call => {
      const account = await ownAccount(call, call.params.accountId);
      const { mrn, id, timePeriod: period } = call.body;
      // Only resources of this one account are searched, so an mrn from another account of the
      // caller ends in the error below.
      const all = (await billedResources(call)).filter(resource => resource.account.id === account.id);
      // A product is passed over when it lacks the trend id, a row with this mrn or a figure for
      // the metric. The first product that has all three answers.
      for (const product of products) {
        const trend = product.trends?.find(each => each.id === id);
        const found = trend && resourcesIn(product, all).find(({ row }) => row.mrn === mrn);
        const figure = found?.row.metrics?.[trend!.metric];
        if (figure)
          return { set: seriesOf(`${mrn} ${id}`, figure, trend!.unit, { ...period, today: call.engine.today() }) };
      }
      throw notFound('Metric');
    },
  ),

  ...products.flatMap(productRoutes),
];

function productRoutes<Key extends InventoryProduct>(product: Product<Key>): Route[] {
  const found = async (caller: Caller) => resourcesIn(product, await billedResources(caller));
  return [
    route('POST', `${path}/${product.path}`, { body: listBody }, async call => {
      const { paginator, sort, globalFilter, columnFilters } = call.body;
      const search = globalFilter.trim().toLowerCase();
      // A filter without values is dropped, because an empty set would match no row and so empty
      // the list. A row has to pass the filters of all columns, but within a column one wanted
      // value is enough.
      const filters = columnFilters
        .filter(({ value }) => value.length > 0)
        .map(({ id, value }) => ({ column: columnOf(product, id), wanted: new Set(value) }));
      // An empty search keeps every row. Cells are compared as text and lists are flattened first,
      // so a cell of true matches 'true', and a list matches when one of its entries is wanted.
      const rows = (await found(call))
        .filter(({ row }) => namesOf(row).includes(search))
        .filter(({ row }) =>
          filters.every(({ column, wanted }) => [column(row)].flat().some(cell => wanted.has(String(cell)))),
        );
      const { column, desc } = sort ?? { column: 'monthPayment', desc: true };
      const valueOf = columnOf(product, column);
      // The value a row is sorted by, which can differ from the one shown. A monthPayment of 100
      // with a factor of 7 sorts as 700, above one of 300 with a factor of 1, yet the row keeps
      // its own amount.
      const cell = ({ row, resource }: (typeof rows)[number]) => {
        // Amounts of several currencies.
        if (column === 'monthPayment') return (row.monthPayment ?? 0) * resource.factors.thisMonth;
        const value = valueOf(row);
        return Array.isArray(value) ? value.join() : value;
      };
      // Sorting has to come before pageOf, or each page would be ordered only within itself. The
      // total counts all rows that pass the filters, not those of the page.
      rows.sort((one, other) => compareCells(cell(one), cell(other)) * (desc ? -1 : 1));
      return { [product.field]: pageOf(rows, paginator).map(({ row }) => row), total: rows.length };
    }),

    route('GET', `${path}/${product.path}/stats`, {}, async call => statsOf(product, await billedResources(call))),

    route('POST', `${path}/${product.path}/detail`, { body: z.object({ id: z.string() }) }, async call => {
      const one = (await found(call)).find(({ row }) => row.id === call.body.id);
      if (!one) throw notFound('Resource');
      const { row, resource } = one;
      const trends = (product.trends ?? []).filter(({ metric }) => row.metrics?.[metric]?.available);
      // A missing mrn, currency or metrics is left out of the answer instead of being sent empty.
      // The product's own detail is spread last, so its fields win over the shared ones.
      const detail: InventoryDetail = {
        accountId: row.accountId,
        ...(row.mrn && { mrn: row.mrn }),
        ...(row.currency && { currency: row.currency }),
        ...(row.metrics && { metrics: row.metrics }),
        cost: resourceCost(resource),
        trendMetrics: trends.flatMap(({ id, label }) => (label ? [{ id, label }] : [])),
        trendMetricIds: Object.fromEntries(trends.flatMap(({ id, name }) => (name ? [[name, id]] : []))),
        ...product.detail?.(row, resource),
      };
      return detail;
    }),
  ];
}

/** Everything by which a resource is looked for. */
const namesOf = (row: InventoryRows[InventoryProduct]): string =>
  (['id', 'resourceId', 'alias', 'name', 'nativeId', 'publicIp', 'address'] as const)
    .flatMap(field => (row as Partial<Record<typeof field, string>>)[field] ?? [])
    .join(' ')
    .toLowerCase();

/**
 * A caller that has the product's resources already hands them in as found, as summaryOf does,
 * which saves working them out twice.
 */
function statsOf<Key extends InventoryProduct>(
  product: Product<Key>,
  all: readonly BilledResource[],
  found = resourcesIn(product, all),
): InventoryStats {
  const rows = found.map(({ row }) => row);
  const own = product.stats(rows, all);
  // The product's own figures replace shared ones of the same name. The distributions are merged
  // one level deeper, since spreading own alone would lose region and account.
  return {
    total: rows.length,
    running: rows.filter(({ active }) => active).length,
    cost: sumBy(found, ({ resource }) => resource.cost),
    costPrev: sumBy(found, ({ resource }) => resource.costPrev),
    currency: totalsCurrency,
    ...own,
    distribution: {
      region: distribution(rows, ({ regionName }) => regionName),
      account: distribution(rows, ({ accountName }) => accountName),
      ...own.distribution,
    },
  };
}

function summaryOf(product: Product<InventoryProduct>, all: readonly BilledResource[]): InventorySummaryItem {
  const found = resourcesIn(product, all);
  const { total, running, cost, cpuCores = 0, memGB = 0, totalDiskGB = 0 } = statsOf(product, all, found);
  // Compared with it are as many days of the month before.
  const costPrev = sumBy(found, ({ resource }) => resource.costBefore);
  const { category } = product;
  const sizes = { cpuCores, memGB, storageGB: totalDiskGB };
  return { category, count: total, activeCount: running, cost, costPrev, currency: totalsCurrency, ...sizes };
}
