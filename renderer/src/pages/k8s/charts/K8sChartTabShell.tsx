/*
 * Shows one of three charts of a cluster's bill, chosen by tab, with the controls that fit it. The
 * bills are asked for here once and serve both the composition and the money flow, while the trend
 * fetches its own data. The choices of tab, metric and chart type are kept in this component, so
 * they survive a change of tab.
 */
import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { Metric } from '#common/billRecords.ts';
import { parsePeriod } from '#common/period.ts';
import type { K8sGroupBy } from '#page/api/K8sService.ts';
import { type K8sScope, useK8sBills } from '#page/api/useK8sBills.ts';
import { ChartEmpty } from '#page/components/charts/ChartEmpty.tsx';
import { ChartError } from '#page/components/charts/panel/ChartError.tsx';
import { ChartLoading } from '#page/components/charts/panel/ChartLoading.tsx';
import { ChartPanel } from '#page/components/charts/panel/ChartPanel.tsx';
import { GroupChartToggle, type GroupChartType } from '#page/components/charts/panel/GroupChartToggle.tsx';
import { KindToggle } from '#page/components/charts/panel/KindToggle.tsx';
import { SankeyView } from '#page/components/charts/SankeyView.tsx';
import { buildSankey } from './buildSankey.ts';
import { K8sComposition } from './K8sComposition.tsx';
import { K8sTrendStacked, type TrendChartType } from './K8sTrendStacked.tsx';
import { TrendTypeToggle } from './TrendTypeToggle.tsx';

const CHART_TABS = [
  { id: 'composition', key: 'k8s:charts.tab.composition' },
  { id: 'trend', key: 'k8s:charts.tab.trend' },
  { id: 'flow', key: 'k8s:charts.tab.flow' },
] as const;

interface K8sChartTabShellProps extends K8sScope {
  /**
   * The month that the view is in, also where `day` is given: with the day 2026-02-03 it is
   * 2026-02.
   */
  month: string;
  /** Given where the view shows a day; the trend is that of its month all the same. */
  day?: string | undefined;
  groupBy: K8sGroupBy;
  labelKey: string;
}

/** The charts of a cluster's bill of a month or a day. */
export function K8sChartTabShell(props: K8sChartTabShellProps) {
  const { month, day, currency, groupBy, labelKey } = props;
  const { t } = useTranslation('k8s');
  const [tab, setTab] = useState<(typeof CHART_TABS)[number]['id']>('composition');
  // Chosen on the composition tab but used by the money flow as well, which shows no toggle for
  // it. The trend is not given it and falls back to its own default.
  const [metric, setMetric] = useState<Metric>('payment');
  const [groupType, setGroupType] = useState<GroupChartType>('treemap');
  const [trendType, setTrendType] = useState<TrendChartType>('bar');
  // A day is asked for as a daily span that starts and ends on it. The hook runs whichever tab is
  // open, since hooks can't be called conditionally.
  const bills = useK8sBills(props, day ? { granularity: 'daily', from: day, to: day } : { month });
  const rows = bills.data;
  // Built only while its tab is open. `chart` relies on the null elsewhere: a flow that exists
  // means that the flow tab is active.
  const flow = useMemo(
    () => (tab === 'flow' && rows ? buildSankey(rows, groupBy, labelKey, metric, t) : null),
    [tab, rows, groupBy, labelKey, metric, t],
  );
  const noData = t('empty.noBillData', { month: day ?? month });

  // The trend comes before the checks of the bills, so that their loading or failure can't hide
  // it. For the others the order is loading, error, empty: rows are missing in the first two cases
  // as well, and would otherwise read as no cost.
  function chart() {
    if (tab === 'trend') {
      // The first and last day of the month: 2026-02 gives 2026-02-01 and 2026-02-28.
      const { start, end } = parsePeriod(month);
      return <K8sTrendStacked {...props} granularity="daily" from={start} to={end} chartType={trendType} />;
    }
    if (bills.loading) return <ChartLoading />;
    if (bills.error) return <ChartError message={bills.error} onRetry={bills.refresh} />;
    if (!rows?.length) return <ChartEmpty message={noData} />;
    // Spare capacity is a group like the others, though it consists of nothing.
    if (flow) return <SankeyView {...flow} align="left" currency={currency} emptyHint={noData} />;
    return <K8sComposition {...{ rows, groupBy, labelKey, metric, currency, noData }} type={groupType} />;
  }
  return (
    <ChartPanel
      active={tab}
      setActive={setTab}
      tabs={CHART_TABS}
      controls={
        <>
          {tab === 'composition' && <KindToggle value={metric} onChange={setMetric} />}
          {tab === 'composition' && <GroupChartToggle value={groupType} onChange={setGroupType} />}
          {tab === 'trend' && <TrendTypeToggle value={trendType} onChange={setTrendType} />}
        </>
      }
    >
      {chart()}
    </ChartPanel>
  );
}
