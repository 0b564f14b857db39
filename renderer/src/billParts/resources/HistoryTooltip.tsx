/*
 * Lists the amounts of one chart period, with the estimate below a rule where there is one.
 * Recharts hands over the hovered point as payload; the series supply names and colours, matched
 * to the point's values by position.
 */
import { useTranslation } from 'react-i18next';
import { EPSILON, formatCurrency } from '#common/money.ts';
import type { TooltipState } from '#page/components/charts/ChartTooltip.tsx';
import { Swatch, TooltipBox } from '#page/components/charts/TooltipBox.tsx';
import { EST_COLOR, type HistoryPoint } from './historySeries.ts';

interface HistoryTooltipProps extends Pick<TooltipState, 'active' | 'payload'> {
  series: readonly { name: string; color: string }[];
  currency: string;
}

/** What each charge item cost in the period under the pointer, the largest first. */
export function HistoryTooltip({ active, payload, series, currency }: HistoryTooltipProps) {
  const { t } = useTranslation('bills');
  // Every entry of the payload refers to the same data point, so the first is enough.
  const point = payload?.[0]?.payload as HistoryPoint | undefined;
  if (!active || !point) return null;
  // Values must be paired by index before filtering and sorting change the positions. The absolute
  // value keeps credits while dropping amounts near zero: 5, 0, -3 and 8 become 8, 5, -3.
  const items = series
    .map((item, index) => ({ ...item, value: point.values[index] ?? 0 }))
    .filter(({ value }) => Math.abs(value) >= EPSILON)
    .sort((one, other) => other.value - one.value);
  return (
    <TooltipBox heading={point.label}>
      {items.map(({ name, color, value }, index) => (
        <div key={index} className="flex items-center gap-2">
          <Swatch color={color} />
          <span className="min-w-0 flex-1 truncate text-muted-foreground">{name}</span>
          <span className="tnum pl-3 font-medium">{formatCurrency(value, currency)}</span>
        </div>
      ))}
      {point.estimation > EPSILON && (
        <div className="mt-1.5 flex items-center gap-2 border-t border-rule pt-1.5">
          <span className="flex-1 text-muted-foreground">{t('overview.estInvoice')}</span>
          <span className="tnum pl-3 font-medium" style={{ color: EST_COLOR }}>
            {formatCurrency(point.estimation, currency)}
          </span>
        </div>
      )}
    </TooltipBox>
  );
}
