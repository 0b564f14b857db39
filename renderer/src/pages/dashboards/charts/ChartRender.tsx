import { useTranslation } from 'react-i18next';
import { formatCurrency } from '#common/money.ts';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import { toCategories } from '../data/foldSeries.ts';
import { frameOfItsOwn } from '../data/frameOfItsOwn.ts';
import { loadPanelModel } from '../data/loadPanelModel.ts';
import type { PanelChartModel, PanelRange } from '../data/PanelChartModel.ts';
import { inMonths } from '../dashboardPeriod.ts';
import { isComplete, type PanelDataSource } from '../panelDataSource.ts';
import { fmtNum } from './axisLabels.ts';
import { Hint } from './Hint.tsx';
import { PanelFailure } from './PanelFailure.tsx';
import { PanelPie } from './PanelPie.tsx';
import { PanelTreemap } from './PanelTreemap.tsx';
import { TimeChart } from './TimeChart.tsx';

export interface PanelChartProps extends PanelRange {
  panel: { chartType: string; dataSource: PanelDataSource };
}

const isCategoricalChart = (chartType: string) => chartType === 'pie' || chartType === 'treemap';

/** What panels say in place of a chart; the same in every interface language. */
const HINTS = {
  incomplete: 'Configure this panel to pick a data source',
  loading: 'Loading…',
  failed: 'Error loading data',
  empty: 'No data available',
};

/** Reads what a panel shows and draws it. */
export function ChartRender({ panel: { chartType, dataSource }, granularity, from, to, toCurrency }: PanelChartProps) {
  const complete = isComplete(dataSource);
  const isSum = isCategoricalChart(chartType);
  const { data, loading, cause, refresh } = useAsyncData(
    async () => {
      const range = { granularity, from, to, toCurrency };
      const model = await loadPanelModel(dataSource, isSum || granularity === 'monthly' ? inMonths(range) : range);
      await frameOfItsOwn();
      return model;
    },
    [dataSource, granularity, from, to, toCurrency, isSum],
    { enabled: complete },
  );
  if (!complete) return <Hint text={HINTS.incomplete} />;
  if (loading) return <Hint busy text={HINTS.loading} />;
  if (cause !== null) return <PanelFailure text={HINTS.failed} cause={cause} onRetry={refresh} />;
  if (!data?.series.length) return <Hint text={HINTS.empty} />;
  return isSum ? (
    <CategoryChart model={data} chartType={chartType} />
  ) : (
    <TimeChart model={data} asBars={chartType === 'bar'} formatValue={valueFormat(data)} />
  );
}

function CategoryChart({ model, chartType }: { model: PanelChartModel; chartType: string }) {
  const { t } = useTranslation('bills');
  const categories = toCategories(model, t('charts.others'));
  // A refund has its place in the legend and the total, but no area.
  if (!categories.some(({ value }) => value > 0)) return <Hint text={HINTS.empty} />;
  const Chart = chartType === 'pie' ? PanelPie : PanelTreemap;
  return <Chart categories={categories} model={model} formatValue={valueFormat(model)} />;
}

function valueFormat({ usageMode, unit, currency }: PanelChartModel) {
  return (value: number) => (usageMode ? `${fmtNum(value)} ${unit}`.trimEnd() : formatCurrency(value, currency));
}
