/*
 * Turns the statistics of the server inventory into what `StatisticsStrip` draws: headline
 * figures, breakdowns and alerts. The component only hands over `figuresOf`, which is a plain
 * function of the statistics and a translator and can be called again whenever they change.
 * Breakdowns and flag alerts name a column of the server table by its id, so a renamed column
 * there must be renamed here as well.
 */
import { Cpu, Globe, HardDrive, MemoryStick, Power, Server } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { InventoryStats } from '#common/inventoryRecords.ts';
import { costItem } from '../statistics/costItem.ts';
import { metric } from '../statistics/metric.tsx';
import { runningItem } from '../statistics/runningItem.tsx';
import { type ProductFigures, StatisticsStrip } from '../statistics/StatisticsStrip.tsx';
import type { KpiAlert } from '../statistics/toggleAlertFilter.ts';
import { OVER } from '../statistics/utilisationSeries.ts';
import type { ProductStatsProps } from '../workspace/productContracts.ts';
import { p95Sub } from './p95Sub.tsx';

export function InventoryServerStats(props: ProductStatsProps) {
  const { t } = useTranslation('resource');
  // The keys in `figuresOf` carry the "resource:" prefix themselves, and the wrapper narrows `t`
  // to a function from string to string.
  return <StatisticsStrip {...props} product="server" describe={stats => figuresOf(stats, key => t(key))} />;
}

function figuresOf(stats: InventoryStats, text: (key: string) => string): ProductFigures {
  // Missing figures count as 0, so the rest needs no checks: a missing signal raises no alert, as
  // alerts with a count of 0 are dropped at the end.
  const { distribution, avgCpu = 0, avgMem = 0 } = stats;
  const { lowCpuCount = 0, cpuMetricCount = 0, highMemCount = 0, stoppedCount = 0 } = stats.signals ?? {};
  const { orphanDiskCount = 0, idleEipCount = 0 } = stats.signals ?? {};

  // Used twice: as alerts and as the entries of the flag breakdown. `fv` is the flag's value in
  // the table's filter.
  const flags = [
    { fv: 'cpuOver', label: text('resource:server.flag.cpuOver'), value: lowCpuCount },
    { fv: 'memHigh', label: text('resource:server.flag.memHigh'), value: highMemCount },
    { fv: 'stopped', label: text('resource:server.flag.stopped'), value: stoppedCount },
  ];
  // Needs an entry for each `fv` above, as the lookup below asserts that there is one. A missing
  // average is 0 here and so falls on the side of "high" as long as `OVER` is above 0.
  const looks: Record<string, Pick<KpiAlert, 'tone' | 'icon'>> = {
    // One that idles is normal; when all do, they are too large.
    cpuOver: { tone: avgCpu < OVER ? 'high' : 'mid', icon: Cpu },
    memHigh: { tone: 'high', icon: MemoryStick },
    stopped: { tone: 'low', icon: Power },
  };
  // The CPU flag is set against the servers that were measured: 3 of 12 gives "3/12". A value of 0
  // must stay the number 0, for the text "0/12" would pass the filter on `count !== 0` and show an
  // alert about nothing. Flag alerts carry a filter for this table; the last two concern disks and
  // addresses, so they carry `go` with another product instead.
  const alerts: KpiAlert[] = [
    ...flags.map(({ fv, label, value }) => ({
      id: fv,
      label,
      count: value && fv === 'cpuOver' ? `${value}/${cpuMetricCount}` : value,
      ...looks[fv]!,
      filter: { id: 'flags', value: fv, label },
    })),
    {
      id: 'orphan',
      label: text('resource:server.flag.orphanDisk'),
      count: orphanDiskCount,
      tone: 'high',
      icon: HardDrive,
      go: 'disk',
    },
    {
      id: 'idleEip',
      label: text('resource:server.flag.idleEip'),
      count: idleEipCount,
      tone: 'high',
      icon: Globe,
      go: 'eip',
    },
  ];

  // `key` names the distribution and `filterId` the column, and the two can differ: "type" filters
  // the column "spec". A distribution that wasn't sent leaves its entries undefined. Flags that no
  // server has are left out of the breakdown.
  return {
    util: stats,
    dims: [
      {
        key: 'region',
        label: text('resource:server.dim.region'),
        filterId: 'regionName',
        entries: distribution?.['region'],
      },
      {
        key: 'account',
        label: text('resource:server.dim.account'),
        filterId: 'account',
        entries: distribution?.['account'],
      },
      { key: 'type', label: text('resource:server.dim.type'), filterId: 'spec', entries: distribution?.['type'] },
      {
        key: 'charge',
        label: text('resource:server.dim.charge'),
        filterId: 'chargeType',
        entries: distribution?.['charge'],
      },
      {
        key: 'flag',
        label: text('resource:server.dim.flag'),
        filterId: 'flags',
        entries: flags.filter(({ value }) => value > 0),
      },
    ],
    items: [
      costItem(stats, { label: text('resource:server.stat.cost'), before: text('resource:server.stat.prevMonth') }),
      runningItem(stats, { icon: Server, label: text('resource:server.stat.count') }),
      {
        id: 'cpu',
        icon: Cpu,
        label: text('resource:server.stat.cpu'),
        value: metric(stats.cpuCores ?? 0, text('resource:server.stat.cpuUnit')),
        sub: p95Sub(avgCpu, 'low'),
      },
      {
        id: 'mem',
        icon: MemoryStick,
        label: text('resource:server.stat.mem'),
        value: metric(stats.memGB ?? 0, text('resource:server.stat.memUnit')),
        sub: p95Sub(avgMem, 'high'),
      },
      {
        id: 'disk',
        icon: HardDrive,
        label: text('resource:server.stat.disk'),
        value: metric(stats.totalDiskGB ?? 0, text('resource:server.stat.diskUnit')),
      },
    ],
    alerts: alerts.filter(({ count }) => count !== 0),
  };
}
