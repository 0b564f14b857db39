import type { Granularity, TimePeriod } from '#common/billRecords.ts';
import type { Queries } from '../database.ts';
import { addDays } from '../days.ts';
import type { Stored } from '../records.ts';
import type { Member, SampleCluster, Workload } from '../sample/clusters.ts';
import { randomFrom } from '../sample/random.ts';
import { getOrAdd } from './accountBills.ts';
import { postedOf } from './breakdown.ts';
import { bucketsOf } from './periods.ts';
import { sumCharges } from './charges.ts';
import { itemsOf, type Item } from './items.ts';
import { Sums } from './money.ts';
import { loadRates } from './rates.ts';

/** What one workload, or the spare capacity, bears of one resource. Amounts are converted already. */
export type ClusterPart = {
  /** Missing for spare capacity. */
  workload: Workload | undefined;
  /** A server that runs pods, rather than something that belongs to one workload. */
  node: boolean;
  product: string;
  item: Item;
  curr: Sums;
  prev: Sums;
};

export type ClusterBucket = { timestamp: string; parts: ClusterPart[] };

/** How the engine names the products that clusters are made of. */
const products: Record<string, string> = { ECS: 'ecs', ACK: 'csk', SLB: 'slb', SLS: 'sls', EIP: 'eip' };

/**
 * A cluster's costs by days or months: each charge of its resources, divided among those who cause it. Nothing is added
 * or lost, so that all parts of a resource come to what the account's own bill has for it.
 */
export async function clusterCosts(
  queries: Queries,
  account: Stored<'account'>,
  cluster: SampleCluster,
  today: string,
  query: { granularity: Granularity; timePeriod: TimePeriod; toCurrency: string },
): Promise<ClusterBucket[]> {
  const buckets = bucketsOf(query.granularity, query.timePeriod);
  const [posted, rates, all] = await Promise.all([
    postedOf(queries, account.number, today),
    loadRates(queries, today),
    itemsOf(queries, [account.number]),
  ]);
  const last = buckets.lastDay(buckets.list.at(-1) ?? buckets.before);
  if (!posted) return [];
  const members = membersOf(cluster, posted.made);
  const items = all.filter(item => members.has(memberKey(item.serviceCode, item.resourceName)));
  const charges = await sumCharges(
    queries,
    {
      accounts: [account.number],
      start: buckets.firstDay(buckets.before),
      end: last < posted.until ? last : posted.until,
      by: 'daily',
    },
    items,
    items.map((_item, index) => index),
  );

  const table = new Map(buckets.list.map(timestamp => [timestamp, new Map<string, ClusterPart>()]));
  const bucketOf = (day: string) => (query.granularity === 'daily' ? day : day.slice(0, 7));
  const next = new Map(buckets.list.map(bucket => [buckets.previous(bucket), bucket]));
  const spread = spreaderOf(cluster);
  const own = account.data.currency;
  for (const charge of charges) {
    const item = items[charge.slot]!;
    const member = members
      .get(memberKey(item.serviceCode, item.resourceName))!
      .find(({ from, until }) => charge.bucket >= from && charge.bucket <= until);
    if (!member) continue;
    const factor = rates.factor(own, query.toCurrency || own, charge.bucket.slice(0, 7));
    const bucket = bucketOf(charge.bucket);
    for (const { workload, share } of spread(member, item, charge.bucket)) {
      const key = `${item.mrn}|${workload ? `${workload.namespace}/${workload.name}` : ''}`;
      const partIn = (timestamp: string) =>
        getOrAdd(table.get(timestamp)!, key, () => ({
          workload,
          node: isNode(member),
          product: products[item.serviceCode]!,
          item,
          curr: new Sums(),
          prev: new Sums(),
        }));
      if (table.has(bucket)) partIn(bucket).curr.add(charge, item.subscription, share * factor);
      const following = next.get(bucket);
      const isCompared = query.granularity === 'daily' || charge.isCompared;
      if (following && isCompared) partIn(following).prev.add(charge, item.subscription, share * factor);
    }
  }
  return [...table]
    .map(([timestamp, parts]) => ({ timestamp, parts: [...parts.values()] }))
    .filter(({ parts }) => parts.length > 0);
}

type Owned = Pick<Member, 'service' | 'workload'>;
type DatedMember = Owned & { from: string; until: string };

/** Of a member that is still there. */
const LAST = '9999';

const memberKey = (service: string, name: string) => `${service}/${name}`;
const isNode = ({ service }: Pick<Member, 'service'>) => service === 'ECS';

function membersOf(cluster: SampleCluster, made: string): Map<string, DatedMember[]> {
  const members = new Map<string, DatedMember[]>();
  for (const { since, until, ...member } of cluster.members) {
    const dated = {
      ...member,
      from: since === undefined ? '' : addDays(made, -since),
      until: until === undefined ? LAST : addDays(made, -until),
    };
    for (const name of namesOf(member)) getOrAdd(members, memberKey(member.service, name), () => []).push(dated);
  }
  return members;
}

const namesOf = ({ name, first = 1, count = 1 }: Pick<Member, 'name' | 'first' | 'count'>) =>
  Array.from({ length: count }, (_, index) => name.replace('{n}', String(first + index)));

/** How many servers a cluster has now, or had at its end. */
export const nodesOf = ({ members }: SampleCluster) =>
  members.filter(isNode).reduce((sum, { count = 1 }) => sum + count, 0);

type Share<Bearer = Workload | undefined> = { workload: Bearer; share: number };

/** Divides a resource's costs of a day. What isn't requested of a server is spare; some days are busier than others. */
function spreaderOf(cluster: SampleCluster) {
  const { cpu, memory } = cluster.load ?? { cpu: { requested: 0.8 }, memory: { requested: 0.8 } };
  const spare = 1 - (cpu.requested + memory.requested) / 2;
  const pods = new Map<string, Share<Workload>[]>();
  /** Not every workload has pods on every server. */
  const podsOn = (node: string) =>
    getOrAdd(pods, node, () => {
      const random = randomFrom(`${cluster.id} ${node}`);
      return cluster.workloads.flatMap((workload, index) => {
        const [chance, weight] = [random(), 0.5 + random()];
        const runs = index === 0 || workload.kind === 'DaemonSet' || chance < 0.55;
        return runs ? [{ workload, share: workload.weight * weight }] : [];
      });
    });
  return ({ service, workload: owner }: Owned, item: Item, day: string): Share[] => {
    if (!isNode({ service })) {
      // What belongs to nobody in particular is the cluster's own.
      const workload = cluster.workloads.find(({ name }) => name === owner) ?? clusterItself;
      return [{ workload, share: 1 }];
    }
    const date = Date.parse(day) / 86_400_000;
    const idle = spare * (0.85 + 0.3 * randomFrom(`${item.mrn} ${day}`)());
    const sways = podsOn(item.resourceName).map(({ workload, share }) => ({
      workload,
      share: share * (1 + 0.25 * Math.sin(date / 5 + workload.name.length)),
    }));
    const sum = sways.reduce((total, { share }) => total + share, 0);
    return [
      ...sways.map(({ workload, share }) => ({ workload, share: ((1 - idle) * share) / sum })),
      { workload: undefined, share: idle },
    ];
  };
}

const clusterItself: Workload = { namespace: 'kube-system', kind: '', name: '', weight: 0 };
