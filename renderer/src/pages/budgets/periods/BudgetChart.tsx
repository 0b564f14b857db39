import { useTranslation } from 'react-i18next';
import { Bar, BarChart, CartesianGrid, ResponsiveContainer, Tooltip, XAxis } from 'recharts';
import { currencyOf, formatCurrency } from '#common/money.ts';
import type { BudgetPeriod } from '#page/api/BudgetService.ts';
import { formatAxisCurrency } from '#page/components/charts/axisTexts.ts';
import type { TooltipState } from '#page/components/charts/ChartTooltip.tsx';
import { AXIS_TICK_FONT_SIZE } from '#page/components/charts/chartTheme.ts';
import { Swatch, TooltipBox } from '#page/components/charts/TooltipBox.tsx';
import { tooltipLayer } from '#page/components/charts/tooltipLayer.ts';
import { ValueAxis } from '#page/components/charts/ValueAxis.tsx';
import { useChartTheme } from '#page/components/charts/useChartTheme.ts';
import { type ActualPayment, calculateBudgetUsagePercentage } from '../spending.ts';
import { BUDGET_LINE, type BudgetChartPoint, chartPoints, GREEN, utilColor } from './chartPoints.ts';

interface BudgetChartProps {
  periods: readonly BudgetPeriod[];
  payments: readonly ActualPayment[];
}

/** Each month's budget as a block, with what was spent inside it. */
export function BudgetChart({ periods, payments }: BudgetChartProps) {
  const { t } = useTranslation('budget');
  const theme = useChartTheme('inventory');
  const currency = currencyOf(periods[0], payments[0]);
  const points = chartPoints(periods, payments, currency);
  if (!points.length) {
    return (
      <div className="flex h-[300px] flex-col items-center justify-center gap-2 rounded-card border border-dashed border-border text-muted-foreground">
        {t('budget.chart.noData')}
      </div>
    );
  }
  const tick = { fontSize: AXIS_TICK_FONT_SIZE, fill: theme.axisTick };
  const legend = [
    { color: theme.grid, label: t('budget.chart.budgetAmount') },
    { color: GREEN, label: t('budget.chart.actualSpending') },
  ];
  return (
    <div>
      <ResponsiveContainer width="100%" height={276}>
        <BarChart data={points} margin={{ top: 12, right: 16, bottom: 4, left: 4 }} barCategoryGap="18%">
          <CartesianGrid vertical={false} stroke={theme.grid} strokeDasharray="3 3" />
          <XAxis
            dataKey="label"
            tick={tick}
            tickLine={false}
            axisLine={{ stroke: theme.grid }}
            interval="preserveStartEnd"
          />
          <ValueAxis
            theme={theme}
            tickCount={6}
            formatValue={(amount, step) => formatAxisCurrency(amount, currency, step)}
          />
          <Tooltip {...tooltipLayer} cursor={{ fill: theme.cursorFill, stroke: 'none' }} content={<BudgetTooltip />} />
          <Bar dataKey="cap" isAnimationActive={false} shape={<CapacityBar capacityFill={theme.grid} />} />
        </BarChart>
      </ResponsiveContainer>
      <ul className="flex h-6 flex-wrap items-center justify-center gap-x-4 text-caption text-muted-foreground">
        {legend.map(({ color, label }) => (
          // As in the chart: the budget's colour hardly differs from the ground.
          <li key={label} className="flex items-center gap-1.5 *:ring-1 *:ring-foreground/20">
            <Swatch color={color} />
            {label}
          </li>
        ))}
        <li className="flex items-center gap-1.5">
          <span aria-hidden className="w-4 border-t-[1.5px] border-dashed" style={{ borderColor: BUDGET_LINE }} />
          {t('budget.thresholdLabel')}
        </li>
      </ul>
    </div>
  );
}

interface CapacityBarProps {
  x?: number;
  y?: number;
  width?: number;
  height?: number;
  payload?: BudgetChartPoint;
  capacityFill: string;
}

function CapacityBar({ x = 0, y = 0, width = 0, height = 0, payload, capacityFill }: CapacityBarProps) {
  if (!payload || payload.cap <= 0) return null;
  const { budget, actual = 0, cap } = payload;
  const base = y + height;
  const middle = x + width / 2;
  const budgetHeight = (height * budget) / cap;
  const actualHeight = (height * actual) / cap;
  const block = Math.min(width, 46);
  const bar = Math.min(width * 0.56, 26);
  return (
    <g>
      <rect
        x={middle - block / 2}
        y={base - budgetHeight}
        width={block}
        height={budgetHeight}
        rx={4}
        fill={capacityFill}
        className="stroke-foreground/12"
      />
      {actual > 0 && (
        <rect
          x={middle - bar / 2}
          y={base - actualHeight}
          width={bar}
          height={actualHeight}
          rx={4}
          fill={utilColor(actual, budget)}
        />
      )}
      <line
        x1={middle - block / 2 - 2}
        x2={middle + block / 2 + 2}
        y1={base - budgetHeight}
        y2={base - budgetHeight}
        stroke={BUDGET_LINE}
        strokeWidth={1.5}
        strokeDasharray="3 3"
        opacity={0.75}
      />
    </g>
  );
}

function BudgetTooltip({ active, payload }: TooltipState) {
  const { t } = useTranslation('budget');
  const point = payload?.[0]?.payload as BudgetChartPoint | undefined;
  if (!active || !point) return null;
  const { label, actual, budget, currency } = point;
  const spent =
    actual === undefined
      ? '—'
      : `${formatCurrency(actual, currency)} (${calculateBudgetUsagePercentage(actual, budget).toFixed(2)}%)`;
  return (
    <TooltipBox heading={label}>
      <dl className="tnum grid grid-cols-[auto_auto] gap-x-4 gap-y-0.5">
        <dt className="text-muted-foreground">{t('budget.chart.actualSpending')}</dt>
        <dd className="text-right font-medium">{spent}</dd>
        <dt className="text-muted-foreground">{t('budget.chart.budgetAmount')}</dt>
        <dd className="text-right font-medium">{formatCurrency(budget, currency)}</dd>
      </dl>
    </TooltipBox>
  );
}
