/*
 * Fills the tooltip of a daily trend chart for the point under the pointer. The point comes from
 * the first payload entry, and its date becomes the heading. One line follows for the main metric,
 * and a second, muted and dashed, for the other metric when two are compared.
 */
import { useTranslation } from 'react-i18next';
import type { Metric } from '#common/billRecords.ts';
import type { DailyTrendPoint } from '#common/estimates.ts';
import { formatCurrency } from '#common/money.ts';
import type { TooltipState } from '#page/components/charts/ChartTooltip.tsx';
import { estimateKey } from '#page/components/charts/dailyPoints.ts';
import { TooltipBox } from '#page/components/charts/TooltipBox.tsx';
import { LineSample } from './LineSample.tsx';
import { METRIC_LEGENDS, otherMetric } from './metricLegends.ts';

type DailyTrendTooltipProps = Pick<TooltipState, 'active' | 'payload'> & {
  currency: string;
  metric?: Metric;
  compareMetrics?: boolean;
};

/** The figures of one day. */
export function DailyTrendTooltip({
  active,
  payload,
  currency,
  metric = 'payment',
  compareMetrics = false,
}: DailyTrendTooltipProps) {
  const { t } = useTranslation('bills');
  const point = payload?.[0]?.payload as DailyTrendPoint | undefined;
  // Recharts also renders the content while nothing is hovered. The translation hook stands above
  // this return because React needs the same hooks in each render.
  if (!active || !point) return null;
  const metrics = compareMetrics ? [metric, otherMetric(metric)] : [metric];
  return (
    <TooltipBox heading={point.forecast ? `${point.date} · ${t('subscriptionCalendar.forecast')}` : point.date}>
      {metrics.map(each => {
        // A forecast day reads its estimate field, a posted day the metric's own. Null becomes a
        // dash, while 0 is still formatted as money.
        const amount = point[point.forecast ? estimateKey(each) : each];
        const isMain = each === metric;
        return (
          <div key={each} className="flex items-center gap-2">
            <LineSample dashed={!isMain} muted={!isMain} />
            <span className="flex-1 text-muted-foreground">{t(METRIC_LEGENDS[each])}</span>
            <span className={isMain ? 'tnum pl-3 font-semibold' : 'tnum pl-3'}>
              {amount === null ? '—' : formatCurrency(amount, currency)}
            </span>
          </div>
        );
      })}
    </TooltipBox>
  );
}
