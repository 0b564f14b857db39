import type { K8sCluster, K8sGroupBy } from '#page/api/K8sService.ts';
import type { K8sScope } from '#page/api/useK8sBills.ts';
import { K8sOverviewCards } from './cards/K8sOverviewCards.tsx';
import { K8sChartTabShell } from './charts/K8sChartTabShell.tsx';
import { K8sBillTable } from './tables/K8sBillTable.tsx';
import type { useClusterBill } from './useClusterBill.ts';
import type { K8sPeriod } from './useK8sAddress.ts';

interface ClusterBillProps {
  scope: K8sScope;
  grouping: { groupBy: K8sGroupBy; labelKey: string };
  period: K8sPeriod;
  cluster: K8sCluster;
  /** The cluster's own amounts are still those of another month. */
  outdated: boolean;
  bill: ReturnType<typeof useClusterBill>;
}

/** One cluster's bill of a month or a day. */
export function ClusterBill({ scope, grouping, period: { day, month }, cluster, outdated, bill }: ClusterBillProps) {
  const span = day ? { from: day, to: day, granularity: 'daily' as const } : { month };
  return (
    <>
      <K8sOverviewCards
        summary={cluster}
        prevTotal={outdated && !day ? undefined : bill.prevTotal}
        currency={scope.currency}
        costTotals={bill.totals}
        costLoading={bill.loading}
        daily={day !== undefined}
        efficiency={bill.efficiency}
        efficiencyLoading={bill.efficiencyLoading}
        cpuSeries={bill.cpuSeries}
        memSeries={bill.memSeries}
        seriesLoading={bill.seriesLoading}
      />
      <K8sChartTabShell {...scope} {...grouping} month={month} day={day} />
      <K8sBillTable {...scope} {...grouping} {...span} />
    </>
  );
}
