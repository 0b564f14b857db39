import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { EPSILON, formatCurrency } from '#common/money.ts';

interface NotDrawnProps {
  /** The bill's. */
  total: number;
  /** What the amounts in the chart add up to. */
  drawn: number;
  currency: string;
  children: ReactNode;
}

/** A chart that can't draw refunds; below it stands what they take from the amounts in it. */
export function NotDrawn({ total, drawn, currency, children }: NotDrawnProps) {
  const { t } = useTranslation('bills');
  const refunds = total - drawn;
  if (refunds > -2 * EPSILON) return children;
  return (
    <div className="flex h-full min-h-0 flex-col">
      <div className="min-h-0 flex-1">{children}</div>
      <p className="px-4 pt-1 text-caption text-muted-foreground">
        {t('charts.notDrawn', { amount: formatCurrency(refunds, currency) })}
      </p>
    </div>
  );
}
