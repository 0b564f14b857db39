/*
 * One line of a tooltip: a swatch, a label and an amount. `forecast` picks the label and puts "≈ "
 * before the amount, but leaves the swatch as it is.
 */
import { useTranslation } from 'react-i18next';
import { formatCurrency } from '#common/money.ts';
import { Swatch } from './TooltipBox.tsx';

interface TooltipTotalProps {
  amount: number;
  currency: string;
  /** Expected, not posted. */
  forecast: boolean;
  /**
   * May be undefined; the swatch then keeps its place without a colour.
   */
  color: string | undefined;
}

/** What a whole day or month came to, above its parts. */
export function TooltipTotal({ amount, currency, forecast, color }: TooltipTotalProps) {
  const { t } = useTranslation('bills');
  return (
    <div className="flex items-center gap-2">
      <Swatch color={color} />
      <span className="flex-1 text-muted-foreground">
        {t(forecast ? 'subscriptionCalendar.forecast' : 'charts.total')}
      </span>
      <span className="tnum pl-3 font-semibold">{(forecast ? '≈ ' : '') + formatCurrency(amount, currency)}</span>
    </div>
  );
}
