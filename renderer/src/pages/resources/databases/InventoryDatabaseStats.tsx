/*
 * Describes the database statistics to StatisticsStrip: totals, distributions to filter by, and
 * alerts. The strip calls describe with the stats, and findingsOf turns their signals into a list
 * that feeds both the flag distribution and the alerts. Both use the flag's id as the filter value
 * for the flags column, so these ids have to match the keys of FLAG_META in databaseFlags.
 */
import { Boxes, Cpu, Database, HardDrive, MemoryStick, Power, TrendingUp, TriangleAlert } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { InventoryStats } from '#common/inventoryRecords.ts';
import { costItem } from '../statistics/costItem.ts';
import { metric } from '../statistics/metric.tsx';
import { runningItem } from '../statistics/runningItem.tsx';
import { StatisticsStrip } from '../statistics/StatisticsStrip.tsx';
import type { KpiAlert } from '../statistics/toggleAlertFilter.ts';
import { OVER } from '../statistics/utilisationSeries.ts';
import type { ProductStatsProps } from '../workspace/productContracts.ts';

export function InventoryDatabaseStats(props: ProductStatsProps) {
  const { t } = useTranslation('resource');
  // The caller's props are spread first, so the product and describe given here win over any of
  // the same name.
  return (
    <StatisticsStrip
      {...props}
      product="rds"
      describe={stats => {
        // Either can be missing; a distribution's entries are then passed on as undefined.
        const { distribution, signals } = stats;
        // Worked out once, so the flag distribution and the alerts agree on kinds, counts and
        // order.
        const found = findingsOf(stats, key => t(key));
        // The cpuOver alert alone sets its count against the databases with a CPU metric: 3 of 12
        // reads "3/12". The others show the bare number. Memory is rounded to whole units, so
        // 127.6 becomes 128, while cores and storage are passed on as they are.
        return {
          util: stats,
          dims: [
            { key: 'engine', label: t('rds.dim.engine'), filterId: 'engine', entries: distribution?.['engine'] },
            { key: 'region', label: t('rds.dim.region'), filterId: 'regionName', entries: distribution?.['region'] },
            { key: 'account', label: t('rds.dim.account'), filterId: 'account', entries: distribution?.['account'] },
            { key: 'status', label: t('rds.dim.status'), filterId: 'status', entries: distribution?.['status'] },
            {
              key: 'flag',
              label: t('rds.dim.flag'),
              filterId: 'flags',
              entries: found.map(({ id, label, value }) => ({ label, value, fv: id })),
            },
          ],
          items: [
            costItem(stats, { label: t('rds.stat.cost'), before: t('rds.stat.prevMonth') }),
            runningItem(stats, { icon: Boxes, label: t('rds.stat.count') }),
            {
              id: 'cpu',
              icon: Cpu,
              label: t('rds.stat.cpu'),
              value: metric(stats.cpuCores ?? 0, t('rds.stat.cpuUnit')),
            },
            {
              id: 'mem',
              icon: MemoryStick,
              label: t('rds.stat.mem'),
              value: metric(Math.round(stats.memGB ?? 0), t('rds.stat.memUnit')),
            },
            {
              id: 'storage',
              icon: Database,
              label: t('rds.stat.storage'),
              value: metric(stats.totalDiskGB ?? 0, t('rds.stat.storageUnit')),
            },
          ],
          alerts: found.map(({ id, label, value, tone, icon }) => ({
            id,
            label,
            count: id === 'cpuOver' ? `${value}/${signals?.cpuMetricCount ?? 0}` : value,
            tone,
            icon,
            filter: { id: 'flags', value: id, label },
          })),
        };
      }}
    />
  );
}

/** What was noticed on any database, the most urgent kinds in a louder tone. */
function findingsOf({ signals, avgCpu = 0 }: InventoryStats, text: (key: string) => string) {
  // The order here is the order in which findings are handed to the strip. The average CPU falls
  // back to 0, so when it is missing, cpuOver gets the high tone, the same as for an average below
  // OVER.
  const all: (Pick<KpiAlert, 'id' | 'label' | 'tone' | 'icon'> & { value: number | undefined })[] = [
    {
      id: 'cpuOver',
      label: text('resource:server.flag.cpuOver'),
      value: signals?.lowCpuCount,
      // One that idles is normal; when all do, they are too large.
      tone: avgCpu < OVER ? 'high' : 'mid',
      icon: TrendingUp,
    },
    {
      id: 'memHigh',
      label: text('resource:server.flag.memHigh'),
      value: signals?.highMemCount,
      tone: 'mid',
      icon: TriangleAlert,
    },
    {
      id: 'storageHigh',
      label: text('resource:server.flag.storageHigh'),
      value: signals?.storageHighCount,
      tone: 'high',
      icon: HardDrive,
    },
    {
      id: 'stopped',
      label: text('resource:server.flag.stopped'),
      value: signals?.stoppedCount,
      tone: 'low',
      icon: Power,
    },
  ];
  // Drops a kind whose count is 0 or missing and narrows value to a number for the rest. With 2
  // stopped, 0 high on memory and nothing else, only the stopped finding remains.
  return all.flatMap(({ value, ...finding }) => (value ? [{ ...finding, value }] : []));
}
