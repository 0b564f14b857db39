/*
 * Shows the total of a period for one metric, with an optional forecast box and an optional block
 * below it. The card decides whether a forecast is worth showing; the box then lays out its total
 * and its two parts. It reads no bills itself: the amounts come in as props, in one currency.
 */
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import type { Metric } from '#common/billRecords.ts';
import type { RangeEstimate } from '#common/estimates.ts';
import { formatCompactCurrency, formatCurrency } from '#common/money.ts';
import { MoneyAmount } from '#page/components/money/MoneyAmount.tsx';
import { MoneyFigures } from '#page/components/money/MoneyFigures.tsx';

interface PayableCardProps {
  metric: Metric;
  /** Null: nothing is posted yet. */
  total: number | null;
  /**
   * Applies to the total and to the estimate alike, so both must be in this currency.
   */
  currency: string;
  /**
   * Reaches the total alone; the forecast is compact either way.
   */
  compactAmounts?: boolean;
  /** What the period will have cost at its end. */
  estimate?: RangeEstimate | null | undefined;
  /** What the total is made of. */
  composition?: ReactNode;
}

/** What a period cost, and what is expected by its end. */
export function PayableCard({
  metric,
  total,
  currency,
  compactAmounts = false,
  estimate,
  composition,
}: PayableCardProps) {
  const { t } = useTranslation('bills');
  // The metric is part of the translation key, so a new metric needs a text under `usage` as well.
  const label = t(`usage.${metric}`);
  // The forecast box needs a finite total above zero: null, NaN, 0 or a negative estimate leaves
  // it out. The composition stands outside the padded block, since it brings its own padding and
  // rule.
  return (
    <section
      aria-label={label}
      className="flex h-full min-w-0 flex-col rounded-card border border-border bg-card shadow-[0_1px_2px_rgb(0_0_0/0.03)]"
    >
      <div className="px-4 pt-3 pb-3">
        <div className="text-caption text-muted-foreground">{label}</div>
        <MoneyAmount value={total} currency={currency} size="lg" compactAmounts={compactAmounts} />
        {!!estimate && Number.isFinite(estimate.total) && estimate.total > 0 && (
          <EstimateBox estimate={estimate} currency={currency} />
        )}
      </div>
      {composition}
    </section>
  );
}

/**
 * Relies on the card's check of the total; the two parts are formatted unchecked. Rounded figures
 * are shown and the exact ones are in the titles.
 */
function EstimateBox({ estimate, currency }: { estimate: RangeEstimate; currency: string }) {
  const { t } = useTranslation('bills');
  // The total takes a full row through `basis-full`, and the two parts wrap onto the row below it.
  return (
    <dl className="tnum mt-2 flex flex-wrap justify-between gap-x-2 rounded-control border border-dashed border-border px-2.5 py-1.5 text-caption text-muted-foreground">
      <div className="flex basis-full items-baseline justify-between gap-2">
        <dt>{t('billOverview.briefView.forecast')}</dt>
        <dd title={formatCurrency(estimate.total, currency)} className="font-semibold text-foreground">
          {'≈ '}
          <MoneyFigures text={formatCompactCurrency(estimate.total, currency)} />
        </dd>
      </div>
      {(['onDemand', 'subscription'] as const).map(part => (
        <div key={part} className="flex gap-1 text-[11px]">
          <dt>{t(`costCalendar.${part}`)}</dt>
          <dd title={formatCurrency(estimate[part], currency)}>{formatCompactCurrency(estimate[part], currency)}</dd>
        </div>
      ))}
    </dl>
  );
}
