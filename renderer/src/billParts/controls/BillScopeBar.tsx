/*
 * Shows a bar with whatever chooses the scope and, where they are given, that scope's totals at
 * its end. The amounts are formatted here, all in the one currency, and a helper lays out each
 * term with its amount.
 */
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { EPSILON, formatCurrency } from '#common/money.ts';
import { cn } from '#page/components/classNames.ts';

interface BillScopeBarProps {
  /** What chooses the scope. */
  children: ReactNode;
  /** The scope's totals. */
  metrics?: { invoice: number; coupon: number; payment: number };
  currency: string;
}

/** Above a panel that shows one account out of a larger bill. */
export function BillScopeBar({ children, metrics, currency }: BillScopeBarProps) {
  // The coupon is left out when it is within EPSILON of zero; taking the absolute value keeps a
  // negative one, say -5, on show. Invoice and payment appear even at zero.
  const { t } = useTranslation('bills');
  return (
    <div className="flex flex-wrap items-center gap-x-6 gap-y-2 rounded-card border border-border px-3 py-2">
      <div className="flex min-w-0 flex-wrap items-center gap-x-4 gap-y-2">{children}</div>
      {metrics && (
        <dl className="ml-auto flex flex-wrap items-center justify-end gap-x-4 gap-y-1">
          <Total term={t('groupTable.invoice')} amount={formatCurrency(metrics.invoice, currency)} />
          {Math.abs(metrics.coupon) > EPSILON && (
            <Total term={t('groupTable.coupon')} amount={formatCurrency(metrics.coupon, currency)} />
          )}
          <Total term={t('groupTable.payment')} amount={formatCurrency(metrics.payment, currency)} main />
        </dl>
      )}
    </div>
  );
}

/**
 * Takes an amount that is already formatted. `main` sets the pair off with a line in front and
 * heavier type.
 */
function Total({ term, amount, main = false }: { term: string; amount: string; main?: boolean }) {
  return (
    <div className={cn('flex items-baseline gap-1.5', main && 'border-l border-border pl-4')}>
      <dt className="text-caption text-muted-foreground">{term}</dt>
      <dd className={cn('tnum text-right wrap-anywhere', main && 'text-title font-semibold')}>{amount}</dd>
    </div>
  );
}
