/*
 * Shows the statistics strip for disks. The component hands its own props on to StatisticsStrip
 * and adds a describe callback, which turns the statistics it is given into dimensions, figures
 * and an orphan alert. It keeps no state: whatever is shown is derived from the argument of
 * describe.
 */
import { Database, HardDrive } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { costItem } from '../statistics/costItem.ts';
import { findingAlert } from '../statistics/findingAlert.ts';
import { metric } from '../statistics/metric.tsx';
import { runningItem } from '../statistics/runningItem.tsx';
import { StatisticsStrip } from '../statistics/StatisticsStrip.tsx';
import type { ProductStatsProps } from '../workspace/productContracts.ts';

/**
 * The props are spread before product and describe, so the two set here win over props of the same
 * name.
 */
export function InventoryDiskStats(props: ProductStatsProps) {
  const { t } = useTranslation('resource');
  return (
    <StatisticsStrip
      {...props}
      product="disk"
      describe={stats => {
        // Both parts may be missing. A missing distribution leaves the entries of a dimension
        // undefined.
        const { distribution, signals } = stats;
        // Without signals, or without this count in them, the alert is built from 0.
        const orphans = signals?.orphanDiskCount ?? 0;
        const label = t('detail.flagOrphanDisk');
        return {
          dims: [
            // The engine doesn't filter by it.
            { key: 'category', label: t('disk.dim.category'), entries: distribution?.['category'] },
            { key: 'region', label: t('disk.dim.region'), filterId: 'regionName', entries: distribution?.['region'] },
            { key: 'account', label: t('disk.dim.account'), filterId: 'account', entries: distribution?.['account'] },
            { key: 'status', label: t('disk.dim.status'), filterId: 'status', entries: distribution?.['status'] },
          ],
          items: [
            costItem(stats, { label: t('disk.stat.cost'), before: t('disk.stat.prevMonth') }),
            runningItem(stats, { icon: HardDrive, label: t('disk.stat.count') }),
            {
              id: 'storage',
              icon: Database,
              label: t('disk.stat.storage'),
              value: metric(stats.totalDiskGB ?? 0, 'GB'),
            },
          ],
          alerts: findingAlert('orphanDisk', orphans, { label, icon: HardDrive }),
        };
      }}
    />
  );
}
