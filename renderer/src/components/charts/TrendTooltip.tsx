/*
 * Fills the tooltip of one point of a trend: its date as the heading, the total, an estimate where
 * there is one, and a numbered list of contributors. Date and order are shown just as the point
 * brings them.
 */
import { useTranslation } from 'react-i18next';
import { formatCurrency } from '#common/money.ts';
import { TooltipBox } from './TooltipBox.tsx';
import { TooltipTotal } from './TooltipTotal.tsx';

export interface TrendTooltipPoint {
  /** A day or a month. */
  date: string;
  /**
   * Shown with "≈ " and the forecast label when `forecast` is set.
   */
  total: number;
  /** The total is expected, not posted. */
  forecast: boolean;
  /** What is expected beside a posted total. */
  estimate?: number | undefined;
  /** The largest contributors, chosen and ordered by the caller. */
  items: readonly { name: string; value: number }[];
}

interface TrendTooltipProps {
  active?: boolean | undefined;
  point?: TrendTooltipPoint | null | undefined;
  currency: string;
  accentColor?: string | undefined;
}

export function TrendTooltip({ active, point, currency, accentColor }: TrendTooltipProps) {
  const { t } = useTranslation('bills');
  // Nothing is drawn without a point, even while the tooltip is active. The hook above has to run
  // before this return.
  if (!active || !point) return null;
  // The estimate is compared with undefined, so an estimate of 0 still gets its line. Without
  // items the whole list is left out, and with it the rule above it.
  return (
    <TooltipBox heading={point.date}>
      <TooltipTotal amount={point.total} currency={currency} forecast={point.forecast} color={accentColor} />
      {point.estimate !== undefined && (
        <div className="flex items-center gap-2 pl-4 text-muted-foreground">
          <span className="flex-1">{t('subscriptionCalendar.forecast')}</span>
          <span className="tnum pl-3">{`≈ ${formatCurrency(point.estimate, currency)}`}</span>
        </div>
      )}
      {point.items.length > 0 && (
        <ol className="mt-1.5 border-t border-rule pt-1.5">
          {point.items.map(({ name, value }, index) => (
            <li key={index} className="flex items-baseline gap-2">
              <span className="tnum w-4 shrink-0 text-muted-foreground">{`${index + 1}.`}</span>
              <span className="min-w-0 flex-1 truncate">{name}</span>
              <span className="tnum pl-3">{formatCurrency(value, currency)}</span>
            </li>
          ))}
        </ol>
      )}
    </TooltipBox>
  );
}
