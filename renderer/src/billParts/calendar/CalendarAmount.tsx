/*
 * Shows one amount of money in two forms and lets the width of the container named `day` choose
 * between them by CSS alone, with the exact amount kept as title and label.
 */
import { formatCompactCurrency, formatCurrency } from '#common/money.ts';
import { MoneyFigures } from '#page/components/money/MoneyFigures.tsx';
import { compactCalendarAmount } from './compactCalendarAmount.ts';

interface CalendarAmountProps {
  amount: number;
  currency: string;
  /** Expected, not posted. */
  forecast?: boolean;
}

/** A day's amount, in a shorter form where days are narrow. */
export function CalendarAmount({ amount, currency, forecast = false }: CalendarAmountProps) {
  // Both visible forms are shortened and the narrow one may be cut off, so this one stays
  // complete, with the sign for a forecast.
  const exact = (forecast ? '≈ ' : '') + formatCurrency(amount, currency);
  const compact = formatCompactCurrency(amount, currency);
  return (
    <span
      title={exact}
      aria-label={exact}
      className="tnum block w-full text-right tracking-[-0.02em] [word-spacing:-0.2em]"
    >
      <span className="block whitespace-nowrap @max-[80px]/day:hidden">
        {forecast ? `≈ ${compact}` : <MoneyFigures text={compact} />}
      </span>
      <span className="block truncate @min-[80px]/day:hidden">
        {(forecast ? '≈' : '') + compactCalendarAmount(amount)}
      </span>
    </span>
  );
}
