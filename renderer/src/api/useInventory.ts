import { keepPreviousData, useQueries } from '@tanstack/react-query';
import type { List } from '#common/billRecords.ts';
import type {
  InventoryListRequest,
  InventoryProduct,
  InventoryRows,
  MetricSeriesRequest,
} from '#common/inventoryRecords.ts';
import type { ApiEnvelope } from './apiRequest.ts';
import { qk } from './queryKeys.ts';
import { ResourceService } from './ResourceService.ts';
import { useAsyncData } from './useAsyncData.ts';
import { useRead } from './useRead.ts';

export interface InventoryPage<Row> {
  rows: Row[];
  /** Rows over all pages. */
  total: number;
}

type ListAnswer<Field extends string, Row> = ApiEnvelope<{ [Key in Field]?: List<Row> } & { total?: number }>;

async function pageOf<Field extends string, Row>(
  answer: Promise<ListAnswer<Field, Row>>,
  field: Field,
): Promise<InventoryPage<Row>> {
  const { data } = await answer;
  return { rows: data?.[field] ?? [], total: data?.total ?? 0 };
}

type Lists = {
  [Product in InventoryProduct]: (request: InventoryListRequest) => Promise<InventoryPage<InventoryRows[Product]>>;
};

const LISTS: Lists = {
  server: request => pageOf(ResourceService.listInventoryServers(request), 'servers'),
  disk: request => pageOf(ResourceService.listInventoryDisks(request), 'disks'),
  oss: request => pageOf(ResourceService.listInventoryOss(request), 'buckets'),
  rds: request => pageOf(ResourceService.listInventoryDatabases(request), 'databases'),
  lb: request => pageOf(ResourceService.listInventoryLbs(request), 'lbs'),
  eip: request => pageOf(ResourceService.listInventoryEips(request), 'eips'),
  nat: request => pageOf(ResourceService.listInventoryNats(request), 'nats'),
};

const STATS = {
  server: ResourceService.getServerStats,
  disk: ResourceService.getDiskStats,
  oss: ResourceService.getOssStats,
  rds: ResourceService.getDatabaseStats,
  lb: ResourceService.getLbStats,
  eip: ResourceService.getEipStats,
  nat: ResourceService.getNatStats,
};

const DETAILS = {
  server: ResourceService.getServerDetail,
  disk: ResourceService.getDiskDetail,
  oss: ResourceService.getOssDetail,
  rds: ResourceService.getDatabaseDetail,
  lb: ResourceService.getLbDetail,
  eip: ResourceService.getEipDetail,
  nat: ResourceService.getNatDetail,
};

export const useInventorySummary = () =>
  useAsyncData(async () => (await ResourceService.getResourceSummary()).data?.summary ?? [], [], {
    name: qk.resources.summary(),
  });

const statsQuery = (product: InventoryProduct) => ({
  queryKey: qk.resources.stats(product),
  queryFn: async () => (await STATS[product]()).data ?? null,
});

export const useInventoryStats = (product: InventoryProduct) => useRead(statsQuery(product));

const FRESH_MS = 60_000;

/** The statistics of several products at once; what is younger than a minute isn't read again. */
export const useAllInventoryStats = (products: readonly InventoryProduct[]) =>
  useQueries({ queries: products.map(product => ({ ...statsQuery(product), staleTime: FRESH_MS })) });

/** The rows of the last page stay until those of the next are there. */
export function useInventoryList<Product extends InventoryProduct>(product: Product, request: InventoryListRequest) {
  return useRead<InventoryPage<InventoryRows[Product]>, readonly unknown[]>({
    queryKey: qk.resources.list(product, request),
    queryFn: () => LISTS[product](request),
    placeholderData: keepPreviousData,
  });
}

export const useInventoryDetail = (product: InventoryProduct, id: string) =>
  useAsyncData(async () => (await DETAILS[product](id)).data ?? null, [product, id], {
    name: qk.resources.detail(),
  });

/** One metric of a resource over some days. */
export function useMetricSeries(accountId: string, request: MetricSeriesRequest) {
  return useAsyncData(
    async () => (await ResourceService.getResourceMetricsV2(accountId, request)).data?.set ?? null,
    [accountId, request],
    { name: qk.resources.trend() },
  );
}
