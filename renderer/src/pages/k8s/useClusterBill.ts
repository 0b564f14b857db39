import { useMemo } from 'react';
import { addDays } from '#common/period.ts';
import { type K8sCluster, K8sService } from '#page/api/K8sService.ts';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import { type K8sScope, useK8sBills } from '#page/api/useK8sBills.ts';
import { useK8sTrend } from '#page/api/useK8sTrend.ts';
import { useLast } from '#page/components/table/useLast.ts';
import { costTotals } from './costTotals.ts';
import { labelKeysOf } from './labelKeysOf.ts';
import type { K8sPeriod } from './useK8sAddress.ts';

/** Hours of the small charts of utilization. */
const RECENT = 24;

/**
 * All that the page itself reads of one cluster; a longer period leaves that to its views.
 * `byLabel`: it offers label keys, which the last month's rows tell.
 */
export function useClusterBill(
  scope: K8sScope,
  cluster: K8sCluster | undefined,
  { day, month, trend }: K8sPeriod,
  byLabel: boolean,
) {
  const { accountId, clusterId } = scope;
  const bills = useK8sBills(scope, day ? { granularity: 'daily', from: day, to: day } : { month }, !trend || byLabel);
  const rows = bills.data;
  const totals = useMemo(() => (rows ? costTotals(rows) : undefined), [rows]);
  const found = useMemo(() => rows && labelKeysOf(rows), [rows]);
  // Another month most likely has the same: its charts needn't be read twice.
  const labelKeys = useLast<string[] | undefined>(found, undefined);

  const before = day ? addDays(day, -1) : '';
  const dayBefore = useK8sTrend(scope, { granularity: 'daily', from: before, to: before }, Boolean(day));

  // Where there is a snapshot, the list of clusters has brought it.
  const wanted = Boolean(cluster && !cluster.stats) && !trend;
  const efficiency = useAsyncData(
    async () => (await K8sService.getClusterEfficiency(accountId, { clusterId, month })).data?.efficiency,
    [accountId, clusterId, month],
    { enabled: wanted },
  );
  const utilization = useAsyncData(
    async () => (await K8sService.getClusterUtilization(accountId, { clusterId, hours: RECENT })).data?.utilization,
    [accountId, clusterId],
    { enabled: wanted },
  );
  const series = cluster?.stats ?? utilization.data;
  return {
    totals,
    labelKeys,
    loading: bills.loading,
    cause: bills.cause,
    refresh: bills.refresh,
    prevTotal: day ? dayBefore.data?.[0]?.total : cluster?.total.prev?.total,
    efficiency: cluster?.stats ?? efficiency.data ?? undefined,
    efficiencyLoading: efficiency.loading,
    cpuSeries: series?.cpuUtil ?? [],
    memSeries: series?.memUtil ?? [],
    seriesLoading: utilization.loading,
  };
}
