import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { formatCurrency } from '#common/money.ts';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import { ChartSpan } from '#page/components/charts/ChartSpan.ts';
import { toCategories } from '../data/foldSeries.ts';
import { frameOfItsOwn } from '../data/frameOfItsOwn.ts';
import { loadPanelModel } from '../data/loadPanelModel.ts';
import type { PanelChartModel, PanelRange } from '../data/PanelChartModel.ts';
import { inWholeMonths, runningWhole } from '../dashboardPeriod.ts';
import { isComplete, isOfOneAccount, type PanelDataSource } from '../panelDataSource.ts';
import { fmtNum } from './axisLabels.ts';
import { Hint } from './Hint.tsx';
import { LackingBills } from './LackingBills.tsx';
import { MonthlyNote } from './MonthlyNote.tsx';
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
  const isCategorical = isCategoricalChart(chartType);
  const asked = { granularity, from, to, toCurrency };
  const range = isCategorical ? inWholeMonths(asked) : asked;
  const { data, loading, cause, refresh } = useAsyncData(
    async () => {
      const model = await loadPanelModel(dataSource, range);
      await frameOfItsOwn();
      return model;
    },
    [dataSource, range],
    { enabled: complete },
  );
  if (!complete) return <Hint text={HINTS.incomplete} />;
  if (loading) return <Hint busy text={HINTS.loading} />;
  if (cause !== null) return <PanelFailure text={HINTS.failed} cause={cause} onRetry={refresh} />;
  if (!data?.series.length) return <Hint text={HINTS.empty} />;
  const formatValue = valueFormat(data);
  const isOfSeveral = !isOfOneAccount(dataSource.type);
  const note = (
    <>
      {isOfSeveral && (
        <MonthlyNote
          source={dataSource}
          range={{ ...range, granularity: data.granularity ?? range.granularity }}
          formatValue={formatValue}
        />
      )}
      {/* The days of one account end where its bills do. */}
      {(isOfSeveral || (dataSource.type === 'vIzoze' && range.granularity === 'monthly')) && (
        <LackingBills source={dataSource} range={range} />
      )}
    </>
  );
  return isCategorical ? (
    <CategoryChart model={data} chartType={chartType} formatValue={formatValue} note={note} />
  ) : (
    <ChartSpan value={{ from, to: runningWhole(to) }}>
      <TimeChart model={data} asBars={chartType === 'bar'} formatValue={formatValue} note={note} />
    </ChartSpan>
  );
}

interface CategoryChartProps {
  model: PanelChartModel;
  chartType: string;
  formatValue: (value: number) => string;
  note: ReactNode;
}

function CategoryChart({ model, chartType, formatValue, note }: CategoryChartProps) {
  const { t } = useTranslation('bills');
  const categories = toCategories(model, t('charts.others'));
  // A refund has its place in the legend and the total, but no area.
  if (!categories.some(({ value }) => value > 0)) return <Hint text={HINTS.empty} />;
  const Chart = chartType === 'pie' ? PanelPie : PanelTreemap;
  return (
    <div className="flex h-full flex-col gap-1.5">
      <div className="min-h-0 flex-1">
        <Chart categories={categories} model={model} formatValue={formatValue} />
      </div>
      {note}
    </div>
  );
}

function valueFormat({ usageMode, unit, currency }: PanelChartModel) {
  return (value: number) => (usageMode ? `${fmtNum(value)} ${unit}`.trimEnd() : formatCurrency(value, currency));
}
