import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ABill, BillIncludes, Metric } from '#common/billRecords.ts';
import { useGrant } from '#page/api/GrantContext.tsx';
import { Select } from '#page/components/Select.tsx';
import { ChartError } from '../charts/ChartError.tsx';
import { ChartHeader } from '../charts/ChartHeader.tsx';
import { ChartLoading } from '../charts/ChartLoading.tsx';
import { GROUP_CHART_TYPES, type GroupChartType } from '../charts/ChartTabShell.tsx';
import { ChartTypeToggle } from '../charts/ChartTypeToggle.tsx';
import { GroupChargeItemChart } from '../charts/GroupChargeItemChart.tsx';
import { useUsageSummary } from '../charts/useUsageSummary.ts';
import { BillTrendBarChart } from './BillTrendBarChart.tsx';
import { BillTrendSankeyChart } from './BillTrendSankeyChart.tsx';
import { overlayGroups } from './trendPoints.ts';

const TABS = [
  { id: 'group', key: 'charts.group' },
  { id: 'trend', key: 'charts.trend' },
  { id: 'sankey', key: 'charts.sankey' },
] as const;

const ALL_GROUPS = '__all__';

interface BillTrendChartShellProps {
  /** The oldest first. */
  vizoze: readonly ABill[];
  currency: string;
  accountId: string;
  startPeriod: string;
  endPeriod: string;
  groupBy: string;
  billIncludes: BillIncludes;
  metric: Metric;
}

/** The charts of a range of months or days. */
export function BillTrendChartShell(props: BillTrendChartShellProps) {
  const { vizoze, currency, accountId, startPeriod: start, endPeriod: end, groupBy, billIncludes, metric } = props;
  const { t } = useTranslation('bills');
  const { rbacAccessId } = useGrant();
  const [tab, setTab] = useState<(typeof TABS)[number]['id']>('group');
  const [groupType, setGroupType] = useState<GroupChartType>('treemap');
  const [overlay, setOverlay] = useState(ALL_GROUPS);
  const groups = useMemo(() => overlayGroups(vizoze), [vizoze]);
  const usage = useUsageSummary({
    accountId,
    start,
    end,
    groupBy,
    currency,
    includes: billIncludes,
    rbacAccessId,
    enabled: tab === 'group',
  });
  const rows = useMemo(() => (usage.data?.periods ?? []).flatMap(period => period.rows), [usage.data]);
  const [first] = vizoze;
  const last = vizoze.at(-1);

  const groupChart = () => {
    if (usage.loading) return <ChartLoading />;
    if (usage.error) return <ChartError message={usage.error} onRetry={usage.refresh} />;
    if (!first || !last) return null;
    return (
      <GroupChargeItemChart
        key={metric}
        rows={rows}
        kind={metric}
        currency={currency}
        chartType={groupType}
        showDelta={false}
        drill={{
          abill: { ...last, id: accountId, type: first.type },
          groupBy,
          start,
          end,
          filterDimensions: billIncludes.dimensions,
          filterTags: billIncludes.tag ?? null,
        }}
      />
    );
  };
  return (
    <section className="flex min-w-0 flex-col rounded-card border border-border bg-card shadow-[0_1px_2px_rgb(0_0_0/0.03)]">
      <ChartHeader active={tab} setActive={setTab} tabs={TABS}>
        {tab === 'group' && (
          <ChartTypeToggle
            value={groupType}
            onChange={setGroupType}
            options={GROUP_CHART_TYPES.map(({ key, ...type }) => ({ ...type, label: t(key) }))}
          />
        )}
        {tab === 'trend' && groups.length > 0 && (
          <Select
            value={overlay}
            onChange={setOverlay}
            options={[{ value: ALL_GROUPS, label: t('trend.allGroups') }, ...groups]}
            ariaLabel={t('trend.overlayGroup')}
            align="right"
            className="h-8 max-w-60 min-w-0"
            menuClassName="w-64"
          />
        )}
      </ChartHeader>
      <div className="h-[360px] px-3 pb-3">
        {tab === 'group' && groupChart()}
        {tab === 'trend' && (
          <BillTrendBarChart
            vizoze={vizoze}
            currency={currency}
            metric={metric}
            highlightGroup={overlay === ALL_GROUPS ? undefined : overlay}
          />
        )}
        {tab === 'sankey' && (
          <BillTrendSankeyChart
            metric={metric}
            accountId={accountId}
            vizoze={vizoze}
            start={start}
            end={end}
            groupBy={groupBy}
            currency={currency}
            billIncludes={billIncludes}
          />
        )}
      </div>
    </section>
  );
}
