import type { InventoryServer, ResourceCost } from '#common/inventoryRecords.ts';
import type { Item } from '../bills/items.ts';
import { partOf, resourceCost, type BilledResource } from './billedResources.ts';
import { randomFrom } from '../sample/random.ts';
import { diskOf } from './disks.ts';
import { elasticIps } from './elasticIps.ts';
import { figureWithin, noFigure } from './figures.ts';
import { distribution, flagged, resourcesIn, sumBy, type Product } from './product.ts';
import { isDataDisk, serverServices, volumesIn } from './volumes.ts';

type Range = readonly [low: number, high: number];

/** How busy the servers of each fleet are, by the beginning of their names; the first that fits holds. */
const loads: { fleet: string; cpu: Range; mem: Range }[] = [
  { fleet: 'loadtest', cpu: [1.2, 4], mem: [6, 15] },
  { fleet: 'staging', cpu: [4, 14], mem: [38, 58] },
  { fleet: 'mobile-api', cpu: [10, 22], mem: [34, 48] },
  { fleet: 'shop-web', cpu: [24, 58], mem: [48, 72] },
  { fleet: 'checkout', cpu: [40, 74], mem: [66, 90] },
  { fleet: 'search', cpu: [24, 48], mem: [60, 76] },
  { fleet: 'shop-cn-burst', cpu: [6, 42], mem: [22, 58] },
  { fleet: 'wms', cpu: [42, 78], mem: [56, 82] },
  { fleet: '', cpu: [21, 44], mem: [44, 70] },
];

const memoryPerCore: Record<string, number> = { c: 2, m: 4, g: 4, r: 8 };

/** What an instance type such as "m6i.xlarge" or "ecs.g7.large" stands for. */
function sizeOf(type: string): { cpuCores: number; memGB: number } {
  const [, family = 'm', times, size] = /([a-z])\d\w*\.(\d*)(x?large)$/.exec(type) ?? [];
  const cpuCores = size === 'large' ? 2 : 4 * Number(times || 1);
  return { cpuCores, memGB: cpuCores * (memoryPerCore[family] ?? 4) };
}

const isTransfer = (item: Item) => item.chargeCode.startsWith('DataTransfer');

/** Volumes and addresses cost on their own, but the server is why. */
function attachedTo(all: readonly BilledResource[]): Map<string, BilledResource[]> {
  const byServer = new Map<string, BilledResource[]>();
  const attach = (key: string | undefined, resource: BilledResource) => {
    if (key) byServer.set(key, [...(byServer.get(key) ?? []), resource]);
  };
  for (const volume of volumesIn(all)) attach(volume.attached?.[0]?.item.mrn, volume);
  const names = new Map(all.map(({ account, item }) => [`${account.id} ${item.resourceName}`, item.mrn]));
  for (const { row, resource } of resourcesIn(elasticIps, all)) {
    attach(names.get(`${row.accountId} ${row.attachedTo}`), resource);
  }
  return byServer;
}

const partsOf = (server: BilledResource) => {
  const attached = server.attached ?? [];
  const address = resourcesIn(elasticIps, attached)[0];
  const volumes = attached.filter(resource => resource !== address?.resource);
  return { address, volumes: volumes.map(resource => ({ resource, row: diskOf(resource) })) };
};

export const servers: Product<'server'> = {
  key: 'server',
  path: 'servers',
  field: 'servers',
  category: 'compute',
  services: serverServices,
  resources(all) {
    const attached = attachedTo(all);
    return all
      .filter(({ item }) => serverServices.includes(item.serviceCode))
      .map(server => ({
        ...partOf(server, item => !isDataDisk(item)),
        attached: attached.get(server.item.mrn) ?? [],
      }));
  },

  describe(server, random) {
    const { account, item } = server;
    const onAws = account.data.type === 'AWS';
    const { cpu, mem } = loads.find(({ fleet }) => item.resourceName.startsWith(fleet))!;
    const isBurst = item.resourceName.includes('burst');
    const active = !isBurst || random() > 0.2;
    const { address, volumes } = partsOf(server);
    const bandwidthOutMbps = address?.row.bandwidthMbps ?? (isBurst ? 5 : 0);
    const moment = randomFrom(`${item.mrn} ${server.readings}`);
    const busy = () => (server.readings ? random() * 0.9 + moment() * 0.1 : random());
    const use = (range: Range, most?: number) => (active ? figureWithin(range, busy, most) : noFigure);
    const metrics = {
      cpuUtil: use(cpu),
      memUtil: use(mem),
      iopsUtil: use(item.resourceName.startsWith('wms') ? [30, 88] : [1, 34]),
      diskUtil: use([18, 76]),
      netOutKbps: use(bandwidthOutMbps ? [bandwidthOutMbps * 90, bandwidthOutMbps * 860] : [900, 24_000], 1e6),
    };
    const type = item.chargeCode.replace(/^BoxUsage:/, '');
    const systemDiskGB = onAws ? 40 : 60;
    const dataDiskGB = sumBy(volumes, ({ row }) => row.sizeGB);
    const size = sizeOf(type);
    const p95 = (metric: keyof typeof metrics) => metrics[metric].p95 ?? 0;
    const flags = active
      ? [
          ...(p95('cpuUtil') < 20 && size.cpuCores > 1 ? ['cpuOver'] : []),
          ...(p95('memUtil') < 30 ? ['memOver'] : []),
          ...(p95('memUtil') >= 80 ? ['memHigh'] : []),
          ...(p95('iopsUtil') >= 80 ? ['iopsHigh'] : []),
        ]
      : ['stopped'];
    return {
      resourceId: item.resourceId,
      alias: item.resourceName,
      zone: `${item.regionCode}${onAws ? '' : '-'}${'abc'[Math.floor(random() * 3)]}`,
      instanceTypeCode: type,
      ...size,
      os: onAws ? (random() < 0.7 ? 'Amazon Linux 2023' : 'Ubuntu 24.04') : 'Alibaba Cloud Linux 3',
      systemDiskGB,
      dataDiskGB,
      totalDiskGB: systemDiskGB + dataDiskGB,
      bandwidthOutMbps,
      publicIp: address?.row.publicIp ?? (isBurst ? `203.0.113.${/\d+$/.exec(item.resourceName)?.[0] ?? 1}` : ''),
      status: active ? 'Running' : 'Stopped',
      active,
      metrics,
      flags,
    };
  },

  columns: {
    spec: row => row.instanceTypeCode,
    os: row => row.os,
    totalDiskGB: row => row.totalDiskGB,
    cpuUtil: row => row.metrics?.['cpuUtil']?.p95,
    memUtil: row => row.metrics?.['memUtil']?.p95,
    diskUtil: row => row.metrics?.['diskUtil']?.p95,
    netOutKbps: row => row.metrics?.['netOutKbps']?.p95,
  },

  stats(rows, all) {
    const measured = (metric: string) => rows.flatMap(row => row.metrics?.[metric]?.p95 ?? []);
    const [cpu, mem] = [measured('cpuUtil'), measured('memUtil')];
    const mean = (values: number[]) => sumBy(values, value => value) / (values.length || 1);
    return {
      cpuCores: sumBy(rows, row => row.cpuCores),
      memGB: sumBy(rows, row => row.memGB),
      totalDiskGB: sumBy(rows, row => row.totalDiskGB),
      avgCpu: mean(cpu),
      avgMem: mean(mem),
      signals: {
        lowCpuCount: flagged(rows, 'cpuOver'),
        cpuMetricCount: cpu.length,
        highMemCount: flagged(rows, 'memHigh'),
        memMetricCount: mem.length,
        stoppedCount: flagged(rows, 'stopped'),
        orphanDiskCount: volumesIn(all).filter(({ attached }) => !attached?.length).length,
        idleEipCount: resourcesIn(elasticIps, all).filter(({ row }) => row.flags?.includes('idleEip')).length,
      },
      distribution: {
        type: distribution(rows, row => row.instanceTypeCode),
        charge: distribution(rows, row => row.chargeType),
        status: distribution(rows, row => row.status),
        os: distribution(rows, row => row.os),
      },
      scatter: rows.flatMap(({ alias, resourceId, metrics }) => {
        const [x, y] = [metrics?.['cpuUtil']?.p95, metrics?.['memUtil']?.p95];
        return x === undefined || y === undefined ? [] : [{ name: alias || resourceId, cpu: x, mem: y }];
      }),
    };
  },

  detail(row, server) {
    const { address, volumes } = partsOf(server);
    const computeCost = resourceCost(server, item => !isTransfer(item));
    const diskCost = together(volumes.map(({ resource }) => resourceCost(resource)));
    const netCost = together([resourceCost(server, isTransfer), ...(address ? [resourceCost(address.resource)] : [])]);
    return {
      totalCost: together([computeCost, diskCost, netCost]),
      computeCost,
      diskCost,
      netCost,
      disks: [
        systemDiskOf(row),
        ...volumes.map(({ resource, row: disk }) => ({
          diskId: disk.nativeId,
          isSystem: false,
          sizeGB: disk.sizeGB ?? 0,
          category: disk.category ?? '',
          iops: disk.iops ?? 0,
          cost: resourceCost(resource),
        })),
      ],
      hasEip: Boolean(address),
      eips: address
        ? [
            {
              ipAddress: address.row.publicIp ?? '',
              bandwidthMbps: address.row.bandwidthMbps ?? 0,
              chargeType: address.row.chargeType ?? '',
            },
          ]
        : [],
      publicIp: row.publicIp ?? '',
      netChargeType: row.publicIp ? 'PayByTraffic' : '',
    };
  },

  trends: [
    { id: 'CPUUtilization', name: 'cpu', metric: 'cpuUtil', unit: '%' },
    { id: 'MemoryUtilization', name: 'mem', metric: 'memUtil', unit: '%' },
    { id: 'DiskIOPSUtilization', name: 'iops', metric: 'iopsUtil', unit: '%' },
    { id: 'InternetOutRate', name: 'net', metric: 'netOutKbps', unit: 'kbps' },
  ],
};

/** It costs nothing beside its server. */
const systemDiskOf = ({ resourceId, provider, systemDiskGB = 0 }: InventoryServer) => ({
  diskId: `${provider === 'AWS' ? 'vol' : 'd'}-${resourceId.slice(-12)}`,
  isSystem: true,
  sizeGB: systemDiskGB,
  category: provider === 'AWS' ? 'gp3' : 'cloud_essd',
  iops: 3000,
});

function together(costs: readonly ResourceCost[]): ResourceCost {
  const billed = costs.filter(({ available }) => available);
  return {
    available: billed.length > 0,
    payment: sumBy(billed, ({ payment }) => payment),
    chargeItems: billed.flatMap(({ chargeItems }) => chargeItems ?? []),
  };
}
