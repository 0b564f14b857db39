/*
 * Shows the statistics strip for NAT gateways. The strip hands the statistics to describe, which
 * answers with the dimensions, the cost and count figures and an alert. Every dimension here has a
 * filterId, natType included.
 */
import { Network, Unplug } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { costItem } from '../statistics/costItem.ts';
import { findingAlert } from '../statistics/findingAlert.ts';
import { runningItem } from '../statistics/runningItem.tsx';
import { StatisticsStrip } from '../statistics/StatisticsStrip.tsx';
import type { ProductStatsProps } from '../workspace/productContracts.ts';

/**
 * Spreading the props first keeps product and describe from being replaced by the caller.
 */
export function InventoryNatStats(props: ProductStatsProps) {
  const { t } = useTranslation('resource');
  // Serves as the label of the alert built in describe.
  const idle = t('nat.flag.idleNat');
  return (
    <StatisticsStrip
      {...props}
      product="nat"
      describe={stats => {
        // May be undefined; the dimensions are then still listed, with undefined entries.
        const { distribution } = stats;
        const idleCount = stats.signals?.idleEipCount ?? 0;
        return {
          dims: [
            { key: 'natType', label: t('nat.dim.natType'), filterId: 'natType', entries: distribution?.['natType'] },
            { key: 'region', label: t('nat.dim.region'), filterId: 'regionName', entries: distribution?.['region'] },
            { key: 'account', label: t('nat.dim.account'), filterId: 'account', entries: distribution?.['account'] },
            { key: 'status', label: t('nat.dim.status'), filterId: 'status', entries: distribution?.['status'] },
          ],
          items: [
            costItem(stats, { label: t('nat.stat.cost'), before: t('nat.stat.prevMonth') }),
            runningItem(stats, { icon: Network, label: t('nat.stat.count') }),
          ],
          alerts: findingAlert('idleNat', idleCount, { label: idle, icon: Unplug }),
        };
      }}
    />
  );
}
