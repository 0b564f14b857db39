import { Network, JapaneseYen, Unplug } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { formatCurrency } from '#common/money.ts';
import { runningItem } from '../statistics/runningItem.tsx';
import { StatisticsStrip } from '../statistics/StatisticsStrip.tsx';
import type { ProductStatsProps } from '../workspace/productContracts.ts';

export function InventoryNatStats(props: ProductStatsProps) {
  const { t } = useTranslation('resource');
  const idle = t('nat.flag.idleNat');
  return (
    <StatisticsStrip
      {...props}
      product="nat"
      describe={stats => {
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
            {
              id: 'cost',
              icon: JapaneseYen,
              label: t('nat.stat.cost'),
              value: formatCurrency(stats.cost, stats.currency),
              sub: `${t('nat.stat.prevMonth')} ${formatCurrency(stats.costPrev, stats.currency)}`,
            },
            runningItem(stats, { icon: Network, label: t('nat.stat.count') }),
          ],
          alerts:
            idleCount > 0
              ? [
                  {
                    id: 'idle',
                    label: idle,
                    count: idleCount,
                    tone: 'high',
                    icon: Unplug,
                    filter: { id: 'flags', value: 'idleNat', label: idle },
                  },
                ]
              : [],
        };
      }}
    />
  );
}
