import type { UtilMetric } from '#common/inventoryRecords.ts';
import { figure } from './figures.ts';
import { distribution, flagged, type Product } from './product.ts';

const events = (sum: number): UtilMetric => ({ available: true, avg: sum / 168, max: sum / 9, sum });

/** Through the first went the logs that a loop wrote over and over; the last only leads to the office. */
const crowded = 'nat-zone-1';
const inside = 'nat-zone-3';

export const natGateways: Product<'nat'> = {
  key: 'nat',
  path: 'nats',
  field: 'nats',
  category: 'nat',
  services: ['Amazon VPC'],
  describe({ item }, random) {
    const [isCrowded, isInside] = [item.resourceName === crowded, item.resourceName === inside];
    const load = isCrowded ? 24 : isInside ? 0.04 : 0.8 + random() * 0.4;
    const busy = (avg: number, peak: number, most = Infinity) =>
      figure(Math.min(avg * load, most * 0.7), Math.min(peak * load, most));
    return {
      name: item.resourceName,
      nativeId: item.resourceId,
      natType: isInside ? 'Private' : 'Public',
      networkType: isInside ? 'intranet' : 'internet',
      vpcId: 'vpc-0a41c7e2',
      boundEipNum: isInside ? 0 : isCrowded ? 2 : 1,
      status: 'available',
      metrics: {
        connWaterPct: busy(6, 19, 98),
        newConnWaterPct: busy(3, 8, 81),
        connActive: busy(3300, 10_400, 54_000),
        newConn: busy(31, 120, 1400),
        throughput: busy(21e6, 78e6),
        portAllocErr: events(isCrowded ? 1284 : 0),
        sessionDrop: events(isCrowded ? 317 : 0),
      },
      flags: isCrowded ? ['natPortWait', 'natConnFull'] : isInside ? ['idleNat'] : [],
    };
  },
  columns: {
    natType: row => row.natType,
    boundEip: row => row.boundEipNum,
    natThroughput: row => row.metrics?.['throughput']?.max,
    natConn: row => row.metrics?.['connActive']?.max,
  },
  stats: rows => ({
    // Named after the addresses, but every product counts its own here.
    signals: { idleEipCount: flagged(rows, 'idleNat') },
    distribution: {
      natType: distribution(rows, row => row.natType),
      status: distribution(rows, row => row.status),
    },
  }),
  trends: [
    { id: 'SessionActiveConnectionWaterLever', label: 'resource.natConnWaterPct', metric: 'connWaterPct', unit: '%' },
    { id: 'SessionActiveConnection', label: 'resource.natConnActive', metric: 'connActive', unit: '' },
    { id: 'BWRate', label: 'resource.natThroughput', metric: 'throughput', unit: 'bps' },
    { id: 'ErrorPortAllocationCount', label: 'resource.natPortAllocErr', metric: 'portAllocErr', unit: '' },
  ],
};
