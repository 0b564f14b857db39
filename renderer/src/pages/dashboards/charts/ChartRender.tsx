import { useTranslation } from 'react-i18next';
import { EPSILON, formatCurrency } from '#common/money.ts';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import { ChartSpan } from '#page/components/charts/ChartSpan.ts';
import { emptyCosts } from '#page/components/charts/emptyCosts.ts';
import { toCategories } from '../data/foldSeries.ts';
import { frameOfItsOwn } from '../data/frameOfItsOwn.ts';
import { loadPanelModel } from '../data/loadPanelModel.ts';
import type { PanelChartModel, PanelRange } from '../data/PanelChartModel.ts';
import { inWholeMonths, wholeEnd } from '../dashboardPeriod.ts';
import { isComplete, isOfOneAccount, type PanelDataSource } from '../panelDataSource.ts';
import { fmtNum } from './axisLabels.ts';
import { Hint } from './Hint.tsx';
import { LackingBills } from './LackingBills.tsx';
import { MonthlyNote } from './MonthlyNote.tsx';
import { Noted } from './Noted.tsx';
import { PanelFailure } from './PanelFailure.tsx';
import { PanelPie } from './PanelPie.tsx';
import { PanelTreemap } from './PanelTreemap.tsx';
import { TimeChart } from './TimeChart.tsx';
import { useMonthlyOnlyHint } from './useMonthlyOnlyHint.ts';

export interface PanelChartProps extends PanelRange {
  panel: { chartType: string; dataSource: PanelDataSource };
  /** Of the account that it shows, where that is one. */
  providerType?: string | undefined;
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
export function ChartRender({ panel: { chartType, dataSource }, providerType, ...asked }: PanelChartProps) {
  const { t } = useTranslation('bills');
  const complete = isComplete(dataSource);
  const isCategorical = isCategoricalChart(chartType);
  const range = isCategorical ? inWholeMonths(asked) : asked;
  const monthlyOnly = useMonthlyOnlyHint(providerType, asked);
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
  if (!data) return <Hint text={HINTS.empty} />;
  const { invoiced = 0, currency } = data;
  // Some providers invoice services alone: a line at zero would pass for what their charge items cost.
  const lacksInvoice = dataSource.type === 'chargeItemBills' && dataSource.metric === 'invoice' && isFlat(data);
  const unbilled = monthlyOnly ?? (lacksInvoice ? t('chargeItem.noInvoiceData') : HINTS.empty);
  const nothing = emptyCosts(t, invoiced, currency, unbilled);
  const formatValue = valueFormat(data);
  const categories = isCategorical ? toCategories(data, t('charts.others')) : [];
  // A refund has its place in the legend and the total, but no area.
  const isEmpty =
    data.series.length === 0 || lacksInvoice || (isCategorical && !categories.some(({ value }) => value > 0));
  const note = (
    <>
      {!isEmpty && monthlyOnly && <Remark text={monthlyOnly} />}
      {!isEmpty && nothing !== unbilled && isFlat(data) && <Remark text={nothing} />}
      {!isOfOneAccount(dataSource.type) && (
        <MonthlyNote
          source={dataSource}
          range={{ ...range, granularity: data.granularity ?? range.granularity }}
          formatValue={formatValue}
        />
      )}
      <LackingBills source={dataSource} range={range} isSum={isCategorical && !isEmpty} />
    </>
  );
  if (isEmpty) return <Noted note={note} chart={<Hint text={nothing} />} />;
  if (isCategorical) {
    const Chart = chartType === 'pie' ? PanelPie : PanelTreemap;
    return <Noted note={note} chart={<Chart categories={categories} model={data} formatValue={formatValue} />} />;
  }
  return (
    <ChartSpan value={{ from: asked.from, to: wholeEnd(asked) }}>
      <TimeChart model={data} asBars={chartType === 'bar'} formatValue={formatValue} note={note} />
    </ChartSpan>
  );
}

const Remark = ({ text }: { text: string }) => (
  <p className="text-center text-[11px] leading-[14px] text-muted-foreground">{text}</p>
);

/** Whether a chart over time is a line at zero. */
const isFlat = ({ rows }: PanelChartModel) =>
  rows.every(({ values }) => values.every((value = 0) => Math.abs(value) < EPSILON));

function valueFormat({ usageMode, unit, currency }: PanelChartModel) {
  return (value: number) => (usageMode ? `${fmtNum(value)} ${unit}`.trimEnd() : formatCurrency(value, currency));
}
