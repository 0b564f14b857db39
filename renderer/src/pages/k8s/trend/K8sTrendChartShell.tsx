import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { Metric } from '#common/billRecords.ts';
import { useK8sGroupedTrend } from '#page/api/useK8sTrend.ts';
import { ChartEmpty } from '#page/components/charts/ChartEmpty.tsx';
import { ChartError } from '#page/components/charts/panel/ChartError.tsx';
import { ChartLoading } from '#page/components/charts/panel/ChartLoading.tsx';
import { ChartPanel } from '#page/components/charts/panel/ChartPanel.tsx';
import { GroupChartToggle, type GroupChartType } from '#page/components/charts/panel/GroupChartToggle.tsx';
import { KindToggle } from '#page/components/charts/panel/KindToggle.tsx';
import { K8sTrendStacked, type TrendChartType } from '../charts/K8sTrendStacked.tsx';
import { TrendTypeToggle } from '../charts/TrendTypeToggle.tsx';
import type { K8sTrendProps } from './K8sTrendProps.ts';
import { ShareChart } from './ShareChart.tsx';
import { shareGroups } from './shareGroups.ts';

/** The charts of a cluster's cost over a longer period. */
export function K8sTrendChartShell(props: K8sTrendProps) {
  const { granularity, from, to, currency, groupBy, labelKey } = props;
  const { t } = useTranslation('k8s');
  const [tab, setTab] = useState<'composition' | 'trend'>('composition');
  const [metric, setMetric] = useState<Metric>('payment');
  const [trendType, setTrendType] = useState<TrendChartType>('bar');
  const [shareType, setShareType] = useState<GroupChartType>('treemap');
  const { data, loading, error, refresh } = useK8sGroupedTrend(props, props, groupBy, labelKey);
  const groups = useMemo(() => shareGroups(data ?? [], groupBy, metric, t), [data, groupBy, metric, t]);

  function chart() {
    if (tab === 'trend') return <K8sTrendStacked {...props} chartType={trendType} metric={metric} />;
    if (loading) return <ChartLoading />;
    if (error) return <ChartError message={error} onRetry={refresh} />;
    if (!groups.length) return <ChartEmpty message={t('empty.noBillData', { month: `${from} ~ ${to}` })} />;
    return <ShareChart groups={groups} type={shareType} currency={currency} metric={metric} />;
  }
  return (
    <ChartPanel
      active={tab}
      setActive={setTab}
      tabs={[
        { id: 'composition', key: 'k8s:charts.tab.composition' },
        { id: 'trend', key: granularity === 'daily' ? 'k8s:charts.tab.trend' : 'k8s:charts.tab.trendMonthly' },
      ]}
      keepTabs
      controls={
        <>
          <KindToggle value={metric} onChange={setMetric} />
          {tab === 'trend' ? (
            <TrendTypeToggle value={trendType} onChange={setTrendType} />
          ) : (
            <GroupChartToggle value={shareType} onChange={setShareType} />
          )}
        </>
      }
    >
      {chart()}
    </ChartPanel>
  );
}
