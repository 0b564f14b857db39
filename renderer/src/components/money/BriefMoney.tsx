import { formatCompactCurrency, formatCurrency } from '#common/money.ts';
import { MoneyFigures } from './MoneyFigures.tsx';

/** A short amount whose exact value shows on hover. A dash where there is none. */
export function BriefMoney({ amount, currency }: { amount?: number | null | undefined; currency: string }) {
  const value = amount ?? Number.NaN;
  const exact = formatCurrency(value, currency);
  return (
    <span title={exact} aria-label={exact} className="tnum">
      <MoneyFigures text={formatCompactCurrency(value, currency)} />
    </span>
  );
}
