/*
 * Shows the statistics strip for EIPs. StatisticsStrip calls describe with the statistics, and the
 * result holds the dimensions to break them down by, the cost and count figures, and an alert
 * about idle addresses. Most dimensions name a filterId that ties them to a filter of the list.
 */
import { Globe, Unplug } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { costItem } from '../statistics/costItem.ts';
import { findingAlert } from '../statistics/findingAlert.ts';
import { runningItem } from '../statistics/runningItem.tsx';
import { StatisticsStrip } from '../statistics/StatisticsStrip.tsx';
import type { ProductStatsProps } from '../workspace/productContracts.ts';

/**
 * The product is set after the spread, so it can't be overridden by the props.
 */
export function InventoryEipStats(props: ProductStatsProps) {
  const { t } = useTranslation('resource');
  // Translated outside describe, which uses it as the label of the alert.
  const idle = t('eip.flag.idleEip');
  return (
    <StatisticsStrip
      {...props}
      product="eip"
      describe={stats => {
        // The distribution is optional, so each lookup below can give undefined entries.
        const { distribution } = stats;
        // Missing signals and a missing count both come to 0, so findingAlert is given a number
        // either way.
        const idleCount = stats.signals?.idleEipCount ?? 0;
        return {
          dims: [
            // The list can't be filtered by it.
            { key: 'bandwidth', label: t('eip.dim.bandwidth'), entries: distribution?.['bandwidth'] },
            {
              key: 'chargeType',
              label: t('eip.dim.chargeType'),
              filterId: 'chargeType',
              entries: distribution?.['chargeType'],
            },
            { key: 'region', label: t('eip.dim.region'), filterId: 'regionName', entries: distribution?.['region'] },
            { key: 'account', label: t('eip.dim.account'), filterId: 'account', entries: distribution?.['account'] },
            { key: 'status', label: t('eip.dim.status'), filterId: 'status', entries: distribution?.['status'] },
          ],
          items: [
            costItem(stats, { label: t('eip.stat.cost'), before: t('eip.stat.prevMonth') }),
            runningItem(stats, { icon: Globe, label: t('eip.stat.count') }),
          ],
          alerts: findingAlert('idleEip', idleCount, { label: idle, icon: Unplug }),
        };
      }}
    />
  );
}
