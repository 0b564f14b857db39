/*
 * Derives the state and traffic of each public address from the number at the end of its name and
 * a few random draws. The number decides whether the address is idle and which server it belongs
 * to. Otherwise one rate, in percent of the bandwidth, is the source of all figures, so that
 * percentages, bits and bytes agree.
 */
import { figure, noFigure } from './figures.ts';
import { distribution, flagged, type Product } from './product.ts';

const weekSeconds = 7 * 86_400;
const noFigures = {
  outRatePct: noFigure,
  outBits: noFigure,
  inBits: noFigure,
  outTraffic: noFigure,
  inTraffic: noFigure,
};

/** The links of the warehouses; some of these have closed, but their addresses are still there. */
export const elasticIps: Product<'eip'> = {
  key: 'eip',
  path: 'eips',
  field: 'eips',
  category: 'net',
  services: ['EIP'],
  describe({ item }, random) {
    // A name that doesn't end in digits counts as 1, which isn't idle. A name ending in 15 is, as
    // 15 is divisible by 5.
    const number = Number(/\d+$/.exec(item.resourceName)?.[0] ?? 1);
    const isIdle = number % 5 === 0;
    const bandwidthMbps = [5, 10, 20, 50, 100][Math.floor(random() * 5)]!;
    // Links above 20 Mbps are used at 2 to 5 percent, narrower ones at 14 to 48. As P95 is 1.84
    // times the rate, only a wide link with a rate below about 4.35 gets eipBandwidthOver.
    const rate = bandwidthMbps > 20 ? 2 + random() * 3 : 14 + random() * 34;
    // One percent of 1 Mbps is 10,000 bits per second.
    const [outRatePct, perPercent] = [figure(rate, rate * 2.2), bandwidthMbps * 10_000];
    const bits = (share: number) => figure(rate * perPercent * share, rate * 2.2 * perPercent * share);
    // Average and maximum are per hour, the sum is for a week. 20 Mbps at 30 percent are 6,000,000
    // bits or 750,000 bytes a second, so 2.7 billion bytes an hour.
    const bytes = (share: number) => {
      const second = (rate * perPercent * share) / 8;
      return figure(second * 3600, second * 3600 * 2.2, second * weekSeconds);
    };
    return {
      name: item.resourceName,
      nativeId: item.resourceId,
      publicIp: `198.51.100.${10 + number}`,
      attachedTo: isIdle ? '' : `wms-${number}`,
      bandwidthMbps,
      status: isIdle ? 'Available' : 'InUse',
      active: !isIdle,
      metrics: isIdle
        ? noFigures
        : { outRatePct, outBits: bits(1), inBits: bits(0.2), outTraffic: bytes(1), inTraffic: bytes(0.2) },
      flags: isIdle ? ['idleEip'] : outRatePct.p95! < 8 ? ['eipBandwidthOver'] : [],
    };
  },
  columns: {
    bandwidth: row => row.bandwidthMbps,
    eipOutPeak: row => row.metrics?.['outBits']?.max,
  },
  stats: rows => ({
    signals: { idleEipCount: flagged(rows, 'idleEip') },
    distribution: {
      bandwidth: distribution(rows, row => `${row.bandwidthMbps} Mbps`),
      chargeType: distribution(rows, row => row.chargeType),
      status: distribution(rows, row => row.status),
    },
  }),
  trends: [
    { id: 'net_tx.ratePercentage', label: 'resource.eipOutRatePct', metric: 'outRatePct', unit: '%' },
    { id: 'net_tx.rate', label: 'resource.eipOutBits', metric: 'outBits', unit: 'bps' },
    { id: 'net_rx.rate', label: 'resource.eipInBits', metric: 'inBits', unit: 'bps' },
    { id: 'net_tx.bytes', label: 'resource.eipOutTraffic', metric: 'outTraffic', unit: 'B' },
  ],
};
