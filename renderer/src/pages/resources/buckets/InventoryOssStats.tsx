/*
 * Describes the bucket statistics for the shared `StatisticsStrip`, which gets the page's props
 * unchanged. The strip calls `describe` with the stats, and the result holds the breakdowns, the
 * key figures and the alerts to draw. Nothing is fetched or stored here.
 */
import { Database, Globe, Package } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { fmtBytes } from '#common/resourceUnits.ts';
import { costItem } from '../statistics/costItem.ts';
import { findingAlert } from '../statistics/findingAlert.ts';
import { StatisticsStrip } from '../statistics/StatisticsStrip.tsx';
import type { ProductStatsProps } from '../workspace/productContracts.ts';

export function InventoryOssStats(props: ProductStatsProps) {
  const { t } = useTranslation('resource');
  return (
    <StatisticsStrip
      {...props}
      product="oss"
      describe={stats => {
        // Both can be missing from the stats; a breakdown without data then gets undefined
        // entries.
        const { distribution, signals } = stats;
        const publicBuckets = signals?.idleEipCount ?? 0;
        const label = t('oss.flag.bucketPublic');
        // In a breakdown `key` and `filterId` are separate names: the region is read as `region`
        // but filtered as `regionName`. The storage figure arrives in GB and is turned into bytes
        // for `fmtBytes`, so 2 becomes 2 × 1024³ = 2,147,483,648, and a missing total counts as 0.
        return {
          dims: [
            {
              key: 'storageClass',
              label: t('oss.dim.storageClass'),
              filterId: 'storageClass',
              entries: distribution?.['storageClass'],
            },
            // The engine doesn't filter by it.
            { key: 'redundancy', label: t('oss.dim.redundancy'), entries: distribution?.['redundancy'] },
            { key: 'region', label: t('oss.dim.region'), filterId: 'regionName', entries: distribution?.['region'] },
            { key: 'account', label: t('oss.dim.account'), filterId: 'account', entries: distribution?.['account'] },
          ],
          items: [
            costItem(stats, { label: t('oss.stat.cost'), before: t('oss.stat.prevMonth') }),
            { id: 'count', icon: Package, label: t('oss.stat.count'), value: stats.total },
            {
              id: 'storage',
              icon: Database,
              label: t('oss.stat.storage'),
              value: fmtBytes((stats.totalDiskGB ?? 0) * 1024 ** 3),
            },
          ],
          alerts: findingAlert('bucketPublic', publicBuckets, { label, icon: Globe }),
        };
      }}
    />
  );
}
