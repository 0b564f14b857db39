import { ChartColumn, ChartLine } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ABill, BillIncludes, Granularity, Metric } from '#common/billRecords.ts';
import { supportsDailyCostData } from '#common/estimates.ts';
import { parsePeriod, type PeriodKey } from '#common/period.ts';
import { useGrant } from '#page/api/GrantContext.tsx';
import { CostSankeyChart } from '#page/components/charts/CostSankeyChart.tsx';
import { DailyBarChart } from '#page/components/charts/DailyBarChart.tsx';
import { DailyTrendChart } from '#page/components/charts/DailyTrendChart.tsx';
import { useKeptState } from '#page/components/KeptChoices.tsx';
import { DailyBillingUnavailable } from './cards/DailyBillingUnavailable.tsx';
import { useABillData } from '#page/api/useABillData.ts';
import { ChartError } from '#page/components/charts/panel/ChartError.tsx';
import { ChartLoading } from '#page/components/charts/panel/ChartLoading.tsx';
import { ChartPanel } from '#page/components/charts/panel/ChartPanel.tsx';
import { ChartTypeToggle } from '#page/components/charts/panel/ChartTypeToggle.tsx';
import { GroupChargeItemChart } from '#page/billParts/charts/GroupChargeItemChart.tsx';
import { GroupChartToggle, type GroupChartType } from '#page/components/charts/panel/GroupChartToggle.tsx';
import { KindToggle } from '#page/components/charts/panel/KindToggle.tsx';
import { useUsageSummary } from './useUsageSummary.ts';

export const CHART_TABS = [
  { id: 'group', key: 'charts.group' },
  { id: 'daily', key: 'charts.daily' },
  { id: 'sankey', key: 'charts.sankey' },
] as const;

const DAILY_CHART_TYPES = [
  { id: 'line', icon: ChartLine, key: 'charts.asLine' },
  { id: 'bar', icon: ChartColumn, key: 'charts.asBar' },
] as const;

interface ChartTabShellProps {
  abill: ABill;
  accountId: string;
  /** The month or the day that the view shows. */
  period: PeriodKey;
  /** "daily" where the view shows a day. */
  granularity: Granularity;
  groupBy: string;
  billIncludes: BillIncludes;
  currency: string;
  /** Absent: the card offers the choice itself. */
  metric?: Metric | undefined;
  /** The period's days, where the view has them already. */
  forecastBills?: readonly ABill[] | undefined;
  forecastLoading?: boolean | undefined;
  forecastError?: string | null | undefined;
}

function daysOf(period: PeriodKey) {
  const { start, end } = parsePeriod(period);
  return { start, end };
}

/** The charts of one account's bill of a month or a day. */
export function ChartTabShell(props: ChartTabShellProps) {
  const { abill, accountId, period, granularity, groupBy, billIncludes, currency, forecastBills } = props;
  const { t } = useTranslation('bills');
  const { rbacAccessId } = useGrant();
  const [chosenTab, setTab] = useKeptState<(typeof CHART_TABS)[number]['id']>('account chart', 'group');
  const [groupType, setGroupType] = useKeptState<GroupChartType>('chart of groups', 'treemap');
  const [dailyType, setDailyType] = useKeptState<(typeof DAILY_CHART_TYPES)[number]['id']>('chart of days', 'line');
  const [ownMetric, setOwnMetric] = useState<Metric>('payment');
  const metric = props.metric ?? ownMetric;

  const monthly = granularity !== 'daily';
  // A day has no days to compare.
  const tab = !monthly && chosenTab === 'daily' ? 'group' : chosenTab;
  const hasDays = supportsDailyCostData(abill.type);
  const givenDays = !!(forecastBills || props.forecastLoading || props.forecastError);

  const usage = useUsageSummary({
    accountId,
    start: period,
    end: period,
    groupBy,
    currency,
    includes: billIncludes,
    rbacAccessId,
    enabled: tab === 'group',
  });
  const ownDays = useABillData(
    accountId,
    {
      granularity: 'daily',
      groupBy,
      timePeriod: daysOf(period),
      includes: billIncludes,
      toCurrency: currency,
      skipRows: true,
    },
    rbacAccessId,
    tab === 'daily' && hasDays && !givenDays,
  );

  const groupChart = () => {
    if (usage.loading) return <ChartLoading />;
    if (usage.error) return <ChartError message={usage.error} onRetry={usage.refresh} />;
    const periods = usage.data?.periods ?? [];
    const { rows = [] } = periods.find(({ timestamp }) => timestamp === period) ?? periods[0] ?? {};
    return (
      <GroupChargeItemChart
        key={metric}
        rows={rows}
        metric={metric}
        currency={currency}
        chartType={groupType}
        drill={{
          abill,
          groupBy,
          start: period,
          end: period,
          filterDimensions: billIncludes.dimensions,
          filterTags: billIncludes.tag ?? null,
        }}
      />
    );
  };
  const dailyChart = () => {
    if (!hasDays) {
      return (
        // Inside this card it needs no frame of its own.
        <div className="h-full *:border-0 *:shadow-none">
          <DailyBillingUnavailable title={t('charts.daily')} />
        </div>
      );
    }
    if (props.forecastLoading || ownDays.loading) return <ChartLoading />;
    if (props.forecastError) return <ChartError message={props.forecastError} />;
    if (ownDays.error) return <ChartError message={ownDays.error} onRetry={ownDays.refresh} />;
    const Chart = dailyType === 'bar' ? DailyBarChart : DailyTrendChart;
    return <Chart key={metric} metric={metric} dailyBills={forecastBills ?? ownDays.data ?? []} currency={currency} />;
  };

  return (
    <ChartPanel
      active={tab}
      setActive={setTab}
      tabs={monthly ? CHART_TABS : CHART_TABS.filter(({ id }) => id !== 'daily')}
      controls={
        <>
          {tab === 'group' && !props.metric && <KindToggle value={metric} onChange={setOwnMetric} />}
          {tab === 'group' && <GroupChartToggle value={groupType} onChange={setGroupType} />}
          {tab === 'daily' && hasDays && (
            <ChartTypeToggle
              value={dailyType}
              onChange={setDailyType}
              options={DAILY_CHART_TYPES.map(({ key, ...type }) => ({ ...type, label: t(key) }))}
            />
          )}
        </>
      }
    >
      {tab === 'group' && groupChart()}
      {tab === 'daily' && dailyChart()}
      {tab === 'sankey' && (
        <CostSankeyChart
          metric={metric}
          groupBy={groupBy}
          accountId={accountId}
          abill={abill}
          currency={currency}
          billIncludes={billIncludes}
        />
      )}
    </ChartPanel>
  );
}
