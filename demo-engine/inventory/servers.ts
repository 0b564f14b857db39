import { figure, noFigure } from './figures.ts';
import { distribution, flagged, sumBy, type Product } from './product.ts';

export const servers: Product<'server'> = {
  key: 'server',
  path: 'servers',
  field: 'servers',
  category: 'compute',
  services: ['Amazon EC2', 'ECS'],
  describe({ item }, random) {
    const stopped = random() < 0.04;
    const cpu = random() * 60;
    return {
      resourceId: item.resourceId,
      alias: item.resourceName,
      instanceTypeCode: item.chargeCode.replace(/^BoxUsage:/, ''),
      cpuCores: 4,
      memGB: 16,
      totalDiskGB: 80,
      status: stopped ? 'Stopped' : 'Running',
      active: !stopped,
      flags: stopped ? ['stopped'] : cpu < 12 ? ['cpuOver'] : [],
      metrics: { cpuUtil: stopped ? noFigure : figure(cpu, Math.min(99, cpu * 1.6 + 4)) },
    };
  },
  columns: {
    cpuP95: row => row.metrics?.['cpuUtil']?.p95,
  },
  stats: rows => ({
    cpuCores: sumBy(rows, row => row.cpuCores),
    memGB: sumBy(rows, row => row.memGB),
    totalDiskGB: sumBy(rows, row => row.totalDiskGB),
    signals: { lowCpuCount: flagged(rows, 'cpuOver'), stoppedCount: flagged(rows, 'stopped') },
    distribution: { type: distribution(rows, row => row.instanceTypeCode) },
  }),
  trends: [{ id: 'cpuUtil', name: 'cpu', metric: 'cpuUtil', unit: '%' }],
};
