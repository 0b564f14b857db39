/*
 * Reports what the sample Kubernetes clusters of an account cost and how well they are used. Each
 * cost route except the one for single resources resolves the account, then the cluster, and gets
 * buckets of parts from `costsOf`; a part without a workload is idle cost. `moneyOfParts` adds
 * parts up for rows, trends and summaries alike. Efficiency and utilization don't touch the bills:
 * they are worked out from the cluster's `load`.
 */
import { z } from 'zod';
import { ownAccount, ownAccounts, type ReadableAccount } from '../access.ts';
import { clusterCosts, nodesOf, type ClusterPart } from '../bills/clusterCosts.ts';
import { postedOf } from '../bills/breakdown.ts';
import { moneyOf, sumOf } from '../bills/money.ts';
import { chargedResources, summaryOf } from '../bills/resources.ts';
import { addDays, addMonths, lastDayOf } from '../days.ts';
import type { Engine } from '../engine.ts';
import { notFound, route, type Route } from '../router.ts';
import { sampleClusters, type SampleCluster } from '../sample/clusters.ts';
import { randomFrom } from '../sample/random.ts';
import { granularity, text, toCurrency } from './inputs.ts';

const month = z.string();
const clusterId = z.string();
const span = z.object({ granularity, from: z.string(), to: z.string(), clusterId, toCurrency });
/**
 * The first shape that fits wins, so a body with a `month` is read as that month even if it also
 * carries `from` and `to`.
 */
const billsOf = z.union([z.object({ month, clusterId, toCurrency }), span]);
const grouped = span.extend({ groupBy: z.enum(['namespace', 'product', 'label']), labelKey: text });

/** What the accounts' Kubernetes clusters cost, and how well they are used. */
export const clusters: Route[] = [
  route('POST', '/v1/qan/prov/k8s/clusters', { body: z.object({ month, toCurrency }) }, async call => {
    const accounts = await ownAccounts(call);
    const lists = accounts.map(account => clustersOf(call.engine, account, call.body));
    return { clusters: (await Promise.all(lists)).flat() };
  }),

  route(
    'POST',
    '/v1/qan/prov/account/:accountId/k8s/clusters',
    { body: z.object({ month, toCurrency }) },
    async call => ({
      clusters: await clustersOf(call.engine, await ownAccount(call, call.params.accountId), call.body),
    }),
  ),

  route('POST', '/v1/qan/prov/account/:accountId/k8s/bills', { body: billsOf }, async call => {
    const account = await ownAccount(call, call.params.accountId);
    const cluster = clusterOf(account, call.body.clusterId);
    // Both shapes end up as one period. A month brings its own `monthly` granularity, which the
    // rows below repeat.
    const period = 'month' in call.body ? monthOf(call.body.month) : call.body;
    const buckets = await costsOf(call.engine, account, cluster, { ...period, toCurrency: call.body.toCurrency });
    return {
      bills: buckets.flatMap(({ timestamp, parts }) =>
        parts.map(part => ({ ...rowOf(cluster, part), timestamp, granularity: period.granularity })),
      ),
    };
  }),

  route('POST', '/v1/qan/prov/account/:accountId/k8s/trend', { body: span }, async call => {
    const account = await ownAccount(call, call.params.accountId);
    const buckets = await costsOf(call.engine, account, clusterOf(account, call.body.clusterId), call.body);
    return {
      trend: charged(buckets).map(({ timestamp, parts }) => {
        const { price, invoice, coupon, payment } = moneyOfParts(parts);
        // Idle cost is a share of `total`, not an addition to it: with parts of 70 for workloads
        // and 30 without one, `total` is 100 and `idle` 30.
        const idle = moneyOfParts(parts.filter(({ workload }) => !workload)).payment.curr.total;
        return {
          timestamp,
          total: payment.curr.total,
          idle,
          invoice: invoice.curr.total,
          gross: price.total,
          coupon: coupon.total,
        };
      }),
    };
  }),

  route('POST', '/v1/qan/prov/account/:accountId/k8s/trend-grouped', { body: grouped }, async call => {
    const account = await ownAccount(call, call.params.accountId);
    const { groupBy, labelKey } = call.body;
    const buckets = await costsOf(call.engine, account, clusterOf(account, call.body.clusterId), call.body);
    // Gives the group and the subgroup of a part. Grouping by product puts namespaces second, and
    // the other two groupings put products second. Idle parts have no namespace or label, so they
    // get `__idle__`, in both places unless products lead; a workload that lacks the label asked
    // for goes under `__nolabel__`.
    const keysOf = ({ workload, product }: ClusterPart) => {
      if (groupBy === 'product') return [product, workload?.namespace ?? '__idle__'];
      if (!workload) return ['__idle__', '__idle__'];
      return [groupBy === 'label' ? (workload.labels?.[labelKey] ?? '__nolabel__') : workload.namespace, product];
    };
    return {
      trend: charged(buckets).flatMap(({ timestamp, parts }) =>
        [...Map.groupBy(parts, part => keysOf(part).join('|')).values()].map(group => {
          // All parts of a group gave the same keys, so the first can speak for the rest. A group
          // is never empty, since it exists only because a part fell into it.
          const [groupKey, subKey] = keysOf(group[0]!);
          const { invoice, payment } = moneyOfParts(group);
          return { timestamp, groupKey, subKey, total: payment.curr.total, invoice: invoice.curr.total };
        }),
      ),
    };
  }),

  route(
    'POST',
    '/v1/qan/prov/account/:accountId/k8s/rbills',
    { body: z.object({ month, resourceIds: z.array(z.string()), toCurrency }) },
    async call => {
      const account = await ownAccount(call, call.params.accountId);
      const { database, today } = await call.engine.ready();
      const { resourceIds, toCurrency: wanted } = call.body;
      // No ids means no rows. Returning here also keeps a resource filter without values from
      // being passed on.
      if (resourceIds.length === 0) return { rbills: [] };
      // The account's own currency stands in when none is asked for, so that the rows can name the
      // currency of their amounts.
      const currency = wanted || account.data.currency;
      // The month before serves as the comparison: for 2024-03 the charges run from 2024-03-01 to
      // 2024-03-31 and are set against 2024-02-01 to 2024-02-29.
      const [{ from, to }, before] = [monthOf(call.body.month), monthOf(addMonths(call.body.month, -1))];
      const resources = await chargedResources(database, account, today, {
        timePeriod: { start: from, end: to },
        comparison: { start: before.from, end: before.to },
        granularity: 'monthly',
        toCurrency: wanted,
        includes: { dimensions: [{ key: 'resource', values: resourceIds }] },
        narrowing: {},
      });
      const timestamp = call.body.month;
      return {
        rbills: resources.map(resource => ({
          ...summaryOf(resource, account, { timestamp, currency, brief: false }),
          granularity: 'monthly',
        })),
      };
    },
  ),

  route(
    'POST',
    '/v1/qan/prov/account/:accountId/k8s/cluster/efficiency',
    { body: z.object({ clusterId, month }) },
    async call => {
      const account = await ownAccount(call, call.params.accountId);
      // A cluster without load figures is answered with an explicit null, since JSON would drop an
      // undefined field.
      return { efficiency: efficiencyOf(clusterOf(account, call.body.clusterId)) ?? null };
    },
  ),

  route(
    'POST',
    '/v1/qan/prov/account/:accountId/k8s/cluster/utilization',
    { body: z.object({ clusterId, hours: z.number().int().min(1).max(744) }) },
    async call => {
      const account = await ownAccount(call, call.params.accountId);
      const cluster = clusterOf(account, call.body.clusterId);
      return { utilization: utilizationOf(cluster, call.engine.today(), call.body.hours) ?? null };
    },
  ),
];

/** Clusters are found unless the account says otherwise. */
function clustersIn({ id, data }: ReadableAccount): SampleCluster[] {
  // Going through text accepts both the boolean and a written `False`. A missing setting becomes
  // the text `undefined`, which isn't `false`, so the clusters are shown.
  if (String(data.ext?.['enableK8s']).toLowerCase() === 'false') return [];
  return sampleClusters.filter(({ accountId }) => accountId === id);
}

/**
 * The search covers only what `clustersIn` gives for this account. The id of another account's
 * cluster, or any id while clusters are switched off, therefore ends as not found.
 */
function clusterOf(account: ReadableAccount, id: string): SampleCluster {
  const cluster = clustersIn(account).find(cluster => cluster.id === id);
  if (!cluster) throw notFound('Cluster');
  return cluster;
}

/** Those that cost something in a month or the one before, the dearest first. */
async function clustersOf(engine: Engine, account: ReadableAccount, query: { month: string; toCurrency: string }) {
  const { database, today } = await engine.ready();
  // `made` falls back to today if nothing is posted for the account. It matters only for deleted
  // clusters, whose last sync is counted back from it.
  const { made = today } = (await postedOf(database, account.number, today)) ?? {};
  const found = await Promise.all(
    clustersIn(account).map(async cluster => {
      // The range is a single month, so the first bucket is the whole answer. Without one the
      // cluster drops out through the empty list. The parts aren't passed through `charged`, which
      // keeps clusters that had costs only in the month before.
      const [bucket] = await costsOf(engine, account, cluster, { ...monthOf(query.month), ...query });
      return bucket ? [summaryOfCluster(account, cluster, bucket.parts, { ...query, today, made })] : [];
    }),
  );
  return found.flat().sort((one, other) => other.total.curr.total - one.total.curr.total);
}

function summaryOfCluster(
  { id: accountId, data }: ReadableAccount,
  cluster: SampleCluster,
  parts: ClusterPart[],
  { toCurrency, today, made }: { toCurrency: string; today: string; made: string },
) {
  const { curr, prev } = moneyOfParts(parts).payment;
  // A deleted cluster gets no efficiency, and with that no `stats` at all, even if it has load
  // figures.
  const efficiency = cluster.deleted ? undefined : efficiencyOf(cluster);
  // `deleted` counts days: a value of 3 puts the last sync three days before `made`. Namespaces
  // are counted over all workloads of the cluster, whether or not they cost anything in this
  // month.
  return {
    clusterId: cluster.id,
    clusterName: cluster.name,
    clusterType: cluster.type,
    version: cluster.version,
    accountId,
    accountName: data.name,
    accountType: data.type,
    currency: toCurrency || data.currency,
    namespaceCount: new Set(cluster.workloads.map(({ namespace }) => namespace)).size,
    active: !cluster.deleted,
    lastSyncedAt: `${cluster.deleted ? addDays(made, -cluster.deleted) : today}T06:20:00Z`,
    total: { curr, prev },
    idle: moneyOfParts(parts.filter(({ workload }) => !workload)).payment.curr,
    ...(efficiency && { stats: { ...efficiency, ...utilizationOf(cluster, today, 24) } }),
  };
}

const monthOf = (month: string) => ({ granularity: 'monthly' as const, from: `${month}-01`, to: lastDayOf(month) });

type Period = { granularity: 'daily' | 'monthly'; from: string; to: string; toCurrency: string };

/**
 * The way to cluster costs for the lists, rows and trends. Clients may end a month on its 31st
 * whatever its length, so 2024-04-31 is turned into 2024-04-30 before the query; ends that aren't
 * a full date or don't fall on a 31st pass unchanged.
 */
async function costsOf(
  engine: Engine,
  account: ReadableAccount,
  cluster: SampleCluster,
  { granularity: by, from, to, toCurrency: currency }: Period,
) {
  const { database, today } = await engine.ready();
  // Every month may be asked for up to its 31st.
  const last = to.length === 10 && to.endsWith('-31') ? lastDayOf(to.slice(0, 7)) : to;
  const query = { granularity: by, timePeriod: { start: from, end: last }, toCurrency: currency };
  return clusterCosts(database, account, cluster, today, query);
}

/** Amounts are converted already. */
const moneyOfParts = (parts: readonly ClusterPart[]) =>
  moneyOf(
    { curr: sumOf(parts.map(({ curr }) => curr)), prev: sumOf(parts.map(({ prev }) => prev)) },
    { curr: 1, prev: 1 },
  );

/** Without what only the period before had. */
const charged = (buckets: { timestamp: string; parts: ClusterPart[] }[]) =>
  buckets
    .map(({ timestamp, parts }) => ({ timestamp, parts: parts.filter(({ curr }) => curr.charges > 0) }))
    .filter(({ parts }) => parts.length > 0);

/**
 * Turns one part into a bill row. The charged resource's id goes into `nodeInstanceId` for a node
 * and into `resourceId` otherwise, so one of the two is blank. Without a workload the category is
 * `idle`, node or not; with one it is `workload` on a node and `resource` elsewhere.
 */
function rowOf({ id }: SampleCluster, part: ClusterPart) {
  const { workload, node, product, item } = part;
  const { price, invoice, coupon, payment } = moneyOfParts([part]);
  const { serviceCode, serviceName, regionCode, regionName, orderType, project } = item;
  return {
    clusterId: id,
    namespace: workload?.namespace ?? '',
    workloadKind: workload?.kind ?? '',
    workload: workload?.name ?? '',
    category: workload ? (node ? 'workload' : 'resource') : 'idle',
    product,
    resourceId: node ? '' : item.resourceId,
    nodeInstanceId: node ? item.resourceId : '',
    isIdle: !workload,
    labels: workload?.labels ?? null,
    dims: [
      { key: 'service', code: serviceCode, name: serviceName },
      { key: 'region', code: regionCode, name: regionName },
      { key: 'chargeType', code: orderType, name: orderType },
      { key: 'costUnit', code: project, name: project },
    ],
    price,
    invoice: { curr: invoice.curr, prev: invoice.prev },
    coupon,
    payment: { curr: payment.curr, prev: payment.prev },
  };
}

/** What a server has: cores, and bytes of memory; and the part of it that pods can have. */
const server = { cores: 8, memory: 32 * 1024 ** 3, cpuForPods: 0.97, memoryForPods: 0.92 };

/**
 * Derives cores and bytes from the node count and the load shares. Three nodes have 24 cores, of
 * which 24 × 0.97 = 23.28 can go to pods; a requested share of 0.5 then makes 11.64 cores. Memory
 * goes the same way, from 96 GiB to 88.32 GiB for pods. Without load figures the result is
 * undefined, which callers have to handle.
 */
function efficiencyOf(cluster: SampleCluster) {
  if (!cluster.load) return undefined;
  const { cpu, memory } = cluster.load;
  const nodes = nodesOf(cluster);
  const [cpuCapacity, memCapacity] = [nodes * server.cores, nodes * server.memory];
  // The requested and used shares apply to these allocatable amounts, not to the full capacity.
  const [cpuAllocatable, memAllocatable] = [cpuCapacity * server.cpuForPods, memCapacity * server.memoryForPods];
  return {
    nodes,
    cpuCapacity,
    cpuAllocatable,
    cpuRequest: cpuAllocatable * cpu.requested,
    cpuUsage: cpuAllocatable * cpu.used,
    memCapacity,
    memAllocatable,
    memRequest: memAllocatable * memory.requested,
    memUsage: memAllocatable * memory.used,
  };
}

/** Four points an hour, highest in the evening. */
function utilizationOf(cluster: SampleCluster, today: string, hours: number) {
  if (!cluster.load) return undefined;
  const { cpu, memory } = cluster.load;
  // Builds one series around `level`, the average share in use; `swing` says how far the daily
  // wave carries it up and down.
  const seriesOf = (name: string, level: number, swing: number) => {
    // The name is part of the seed, so processor and memory get separate noise, and the date is
    // too, so the noise isn't tied to the cluster alone.
    const random = randomFrom(`${cluster.id} ${name} ${today}`);
    return Array.from({ length: hours * 4 }, (_, index) => {
      const hour = (index / 4) % 24;
      // The sine peaks at hour 19, six hours after its zero at 13, and is lowest at hour 7. With a
      // level of 0.6 and a swing of 0.35 the peak is 0.6 × 1.35 = 0.81, before noise of up to 4
      // percent of the level either way.
      const course = 1 + swing * Math.sin(((hour - 13) / 24) * 2 * Math.PI) + (random() - 0.5) * 0.08;
      // Points are 900,000 ms apart, a quarter of an hour, to match the four per hour above. The
      // cap matters for busy clusters: a level of 0.8 would peak at 1.08, more than the whole.
      return { t: Date.parse(today) + index * 900_000, v: Math.min(level * course, 1) };
    });
  };
  return { cpuUtil: seriesOf('cpu', cpu.used, 0.35), memUtil: seriesOf('memory', memory.used, 0.15) };
}
