import { useTranslation } from 'react-i18next';
import type { K8sCluster, K8sEfficiency } from '#page/api/K8sService.ts';
import { formatCoresPair, formatMemPair, usedPart } from '../capacity.ts';
import type { K8sCostTotals } from '../costTotals.ts';
import { OVERVIEW_GRID } from '../overviewGrid.ts';
import { PaymentCard } from './PaymentCard.tsx';
import { SpareCard } from './SpareCard.tsx';
import { UtilCard } from './UtilCard.tsx';

interface K8sOverviewCardsProps {
  summary: K8sCluster;
  /** What the month or day before came to, where that is known. */
  prevTotal?: number | undefined;
  currency: string;
  /** Missing when they couldn't be read: the cluster's own figures stand for a month then. */
  costTotals?: K8sCostTotals | undefined;
  costLoading: boolean;
  /** One day in place of a month. */
  daily: boolean;
  efficiency?: K8sEfficiency | undefined;
  efficiencyLoading: boolean;
  cpuSeries: { v: number }[];
  memSeries: { v: number }[];
  seriesLoading: boolean;
}

/** What a cluster costs, what of that is spare, and how well its processors and memory are used. */
export function K8sOverviewCards({
  summary,
  prevTotal,
  currency,
  costTotals,
  costLoading,
  daily,
  efficiency,
  efficiencyLoading,
  cpuSeries,
  memSeries,
  seriesLoading,
}: K8sOverviewCardsProps) {
  const { t } = useTranslation('k8s');
  const ofMonth = (amount: number) => (daily ? Number.NaN : amount);
  const payment = costTotals?.payment ?? ofMonth(summary.total.curr.total);
  return (
    <div className="@container">
      <div className={OVERVIEW_GRID}>
        <PaymentCard
          payment={payment}
          prevTotal={prevTotal}
          totals={costTotals}
          loading={costLoading}
          daily={daily}
          currency={currency}
        />
        <SpareCard
          amount={costTotals?.idle ?? ofMonth(summary.idle.total)}
          payment={payment}
          currency={currency}
          costLoading={costLoading}
          efficiency={efficiency}
          efficiencyLoading={efficiencyLoading}
        />
        <UtilCard
          label={t('cards.cpuUtil')}
          ratio={efficiency && usedPart(efficiency.cpuUsage, efficiency.cpuAllocatable)}
          subtitle={
            efficiency && `${formatCoresPair(efficiency.cpuAllocatable, efficiency.cpuCapacity)} ${t('cards.coreUnit')}`
          }
          loading={efficiencyLoading}
          series={cpuSeries}
          seriesLoading={seriesLoading}
        />
        <UtilCard
          label={t('cards.memUtil')}
          ratio={efficiency && usedPart(efficiency.memUsage, efficiency.memAllocatable)}
          subtitle={efficiency && formatMemPair(efficiency.memAllocatable, efficiency.memCapacity)}
          loading={efficiencyLoading}
          series={memSeries}
          seriesLoading={seriesLoading}
        />
      </div>
    </div>
  );
}
