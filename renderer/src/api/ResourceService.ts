/*
 * Reads the inventory of cloud resources: a summary over all products, then lists, statistics and
 * details for each product. The lists and details send a request body through `query`, while the
 * summary and the statistics are plain reads whose answers pass through `filled`. The statistics
 * and detail calls come from two small factories that differ only in the product's path segment.
 */
import { pathTo } from '#common/pathTo.ts';
import type { List } from '#common/billRecords.ts';
import type {
  InventoryBucket,
  InventoryDatabase,
  InventoryDetail,
  InventoryDisk,
  InventoryElasticIp,
  InventoryListRequest,
  InventoryLoadBalancer,
  InventoryNatGateway,
  InventoryServer,
  InventoryStats,
  InventorySummaryItem,
  MetricSeries,
  MetricSeriesRequest,
} from '#common/inventoryRecords.ts';
import { filled, query, read } from './engineCalls.ts';

const PATH = '/v1/qan/prov/resources';

const COST = { cost: 0, costPrev: 0 };
const BANDS = [{ value: 0 }];
/**
 * This one object, with `BANDS` in three of its fields, serves all the statistics calls, so
 * changing it in place would change the defaults for every product.
 */
const EMPTY_STATS = {
  ...COST,
  total: 0,
  running: 0,
  scatter: [{ cpu: 0, mem: 0 }],
  distribution: { '*': BANDS },
  cpuBands: BANDS,
  memBands: BANDS,
};

/**
 * Returns a function: `stats('disks')` fixes the product when the service object is built, but the
 * request goes out only when `getDiskStats()` is called.
 */
const stats = (product: string) => () => filled(read<InventoryStats>(`${PATH}/${product}/stats`), EMPTY_STATS);
const detail = (product: string) => (id: string) => query<InventoryDetail>(`${PATH}/${product}/detail`, { id });

/** The inventory is read with POSTs that change nothing. */
export const ResourceService = {
  getResourceSummary: () =>
    filled(read<{ summary?: List<InventorySummaryItem> }>(`${PATH}/summary`), {
      summary: [{ ...COST, count: 0, activeCount: 0 }],
    }),

  // Each product's rows come under a key of their own, which need not match the path: `oss`
  // answers with `buckets`, `loadbalancers` with `lbs`.
  listInventoryServers: (req: InventoryListRequest) =>
    query<{ servers?: List<InventoryServer>; total?: number }>(`${PATH}/servers`, req),
  listInventoryDisks: (req: InventoryListRequest) =>
    query<{ disks?: List<InventoryDisk>; total?: number }>(`${PATH}/disks`, req),
  listInventoryOss: (req: InventoryListRequest) =>
    query<{ buckets?: List<InventoryBucket>; total?: number }>(`${PATH}/oss`, req),
  listInventoryDatabases: (req: InventoryListRequest) =>
    query<{ databases?: List<InventoryDatabase>; total?: number }>(`${PATH}/databases`, req),
  listInventoryLbs: (req: InventoryListRequest) =>
    query<{ lbs?: List<InventoryLoadBalancer>; total?: number }>(`${PATH}/loadbalancers`, req),
  listInventoryEips: (req: InventoryListRequest) =>
    query<{ eips?: List<InventoryElasticIp>; total?: number }>(`${PATH}/eips`, req),
  listInventoryNats: (req: InventoryListRequest) =>
    query<{ nats?: List<InventoryNatGateway>; total?: number }>(`${PATH}/nats`, req),

  getServerStats: stats('servers'),
  getDiskStats: stats('disks'),
  getOssStats: stats('oss'),
  getDatabaseStats: stats('databases'),
  getLbStats: stats('loadbalancers'),
  getEipStats: stats('eips'),
  getNatStats: stats('nats'),

  getServerDetail: detail('servers'),
  getDiskDetail: detail('disks'),
  getOssDetail: detail('oss'),
  getDatabaseDetail: detail('databases'),
  getLbDetail: detail('loadbalancers'),
  getEipDetail: detail('eips'),
  getNatDetail: detail('nats'),

  // Addressed by account instead of by product, so it doesn't start from `PATH`.
  getResourceMetricsV2: (accountId: string, req: MetricSeriesRequest) =>
    query<{ set?: MetricSeries | null }>(pathTo`/v1/qan/prov/account/${accountId}/resource/metrics/v2`, req),
};
