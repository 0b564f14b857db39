/*
 * Invents the engine, size and load of each billed database. The beginning of its name chooses a
 * fleet with typical values, which are varied at random into metrics, and the metrics' P95 values
 * decide the flags. One database is stopped: it has no figures and no flag but that one. The stats
 * count it in capacity but leave it out of averages and the scatter plot.
 */
import { figure, noFigure } from './figures.ts';
import { distribution, flagged, sumBy, type Product } from './product.ts';

type Fleet = {
  engine: [name: string, version: string];
  /**
   * The capacity, whereas storage below is the percentage of it in use.
   */
  storageGB: number;
  /** Average use, in percent. */
  cpu: number;
  memory: number;
  storage: number;
};

/** By the beginning of their names. */
const fleets: [name: string, fleet: Fleet][] = [
  ['orders-cn', { engine: ['MySQL', '8.0'], storageGB: 500, cpu: 34, memory: 58, storage: 55 }],
  ['orders', { engine: ['PostgreSQL', '16.4'], storageGB: 800, cpu: 38, memory: 71, storage: 74 }],
  ['catalogue', { engine: ['MySQL', '8.0'], storageGB: 400, cpu: 14, memory: 48, storage: 46 }],
  ['identity', { engine: ['PostgreSQL', '16.4'], storageGB: 200, cpu: 21, memory: 46, storage: 24 }],
  ['staging', { engine: ['PostgreSQL', '16.4'], storageGB: 100, cpu: 4, memory: 11, storage: 18 }],
  ['wms', { engine: ['MySQL', '5.7'], storageGB: 300, cpu: 19, memory: 52, storage: 68 }],
];

/** By what the bills call them. */
const classes: Record<string, { class: string; cpuCores: number; memGB: number }> = {
  'InstanceUsage:db.r6g.xlarge': { class: 'db.r6g.xlarge', cpuCores: 4, memGB: 32 },
  'mysql.n4.large': { class: 'mysql.n4.large', cpuCores: 4, memGB: 16 },
};

/** Its warehouse has moved on, but it is paid for until its term ends. */
const stopped = 'wms-4';

/**
 * Has the same keys as the metrics of a running database, so that a lookup by name finds an entry
 * marked as not available.
 */
const noFigures = { cpuUtil: noFigure, memUtil: noFigure, diskUtil: noFigure, iopsUtil: noFigure };

export const databases: Product<'rds'> = {
  key: 'rds',
  path: 'databases',
  field: 'databases',
  category: 'db',
  services: ['Amazon RDS', 'RDS'],
  describe({ account, item }, random) {
    const isAws = account.data.type === 'AWS';
    const active = item.resourceName !== stopped;
    // Fleets are tried in order, so orders-cn has to stand before orders, which would match its
    // names too. A name that fits none gets the first fleet.
    const { engine, storageGB, ...use } = (
      fleets.find(([name]) => item.resourceName.startsWith(name)) ?? fleets[0]!
    )[1];
    // The average moves between 0.7 and 1.3 times the given one, and the spread sets how far the
    // peak lies above it. With 38, a spread of 0.9 and a draw of 0.5, the average stays 38, the
    // maximum is 72.2 and the P95 61.94. The caps keep both below 100 percent.
    const percent = (avg: number, spread: number) => {
      const own = avg * (0.7 + random() * 0.6);
      return figure(Math.min(94, own), Math.min(98, own * (1 + spread)));
    };
    const metrics = {
      cpuUtil: percent(use.cpu, 0.9),
      memUtil: percent(use.memory, 0.2),
      diskUtil: percent(use.storage, 0.02),
      iopsUtil: percent(26, 1.4),
    };
    // Judged by P95, not by the average. With a spread of 0.2, memory's P95 is 1.14 times its
    // average until the cap applies, so memHigh is set from an average of about 70.2. Staging
    // memory reaches 14.3 at most, a P95 of 16.3, and so is always memOver.
    const flags = Object.entries({
      cpuOver: metrics.cpuUtil.p95! < 20,
      memOver: metrics.memUtil.p95! < 20,
      memHigh: metrics.memUtil.p95! >= 80,
      storageHigh: metrics.diskUtil.p95! >= 80,
    });
    // A charge code without an entry in the classes serves as the class itself, and the row then
    // has no cores or memory.
    return {
      name: item.resourceName,
      nativeId: item.resourceId,
      ...(classes[item.chargeCode] ?? { class: item.chargeCode }),
      engine: engine[0],
      engineVersion: engine[1],
      storageGB,
      storageType: isAws ? 'gp3' : 'cloud_essd',
      category: isAws ? 'Multi-AZ' : 'HighAvailability',
      zone: `${item.regionCode}${isAws ? '' : '-'}${'abc'[Math.floor(random() * 3)]}`,
      status: isAws ? 'available' : active ? 'Running' : 'Stopped',
      active,
      metrics: active ? metrics : noFigures,
      flags: active ? flags.flatMap(([flag, isSet]) => (isSet ? [flag] : [])) : ['stopped'],
    };
  },
  columns: {
    engine: row => row.engine,
    storage: row => row.storageGB,
  },
  stats(rows) {
    // The stopped database would pull the averages down with its zeros, and it has no P95 for the
    // scatter plot to read.
    const running = rows.filter(({ active }) => active);
    // Dividing by at least 1 avoids 0 / 0 when nothing in the list runs.
    const p95 = (name: string) => sumBy(running, row => row.metrics?.[name]?.p95) / (running.length || 1);
    return {
      cpuCores: sumBy(rows, row => row.cpuCores),
      memGB: sumBy(rows, row => row.memGB),
      totalDiskGB: sumBy(rows, row => row.storageGB),
      avgCpu: p95('cpuUtil'),
      avgMem: p95('memUtil'),
      signals: {
        lowCpuCount: flagged(rows, 'cpuOver'),
        cpuMetricCount: running.length,
        highMemCount: flagged(rows, 'memHigh'),
        memMetricCount: running.length,
        storageHighCount: flagged(rows, 'storageHigh'),
        stoppedCount: flagged(rows, 'stopped'),
      },
      distribution: {
        engine: distribution(rows, row => row.engine),
        status: distribution(rows, row => row.status),
      },
      scatter: running.map(({ name = '', metrics }) => ({
        name,
        cpu: metrics!['cpuUtil']!.p95!,
        mem: metrics!['memUtil']!.p95!,
      })),
    };
  },
  trends: [
    { id: 'CPUUtilization', name: 'cpu', metric: 'cpuUtil', unit: '%' },
    { id: 'MemoryUsage', name: 'mem', metric: 'memUtil', unit: '%' },
    { id: 'DiskUsage', name: 'storage', metric: 'diskUtil', unit: '%' },
  ],
};
