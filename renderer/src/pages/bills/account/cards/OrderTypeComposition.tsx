/*
 * Sums the order amounts of the buckets by type and shows them as a composition bar with described
 * rows. The sums pass from billTypes through toRow, which adds names, shares and descriptions, to
 * the bar. Loading, failure and an empty result take the bar's place, in that order. The same body
 * then stands in a card of its own or in a section of another card.
 */
import { type ReactNode, useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { Metric } from '#common/billRecords.ts';
import { formatCurrency } from '#common/money.ts';
import { useChartTheme } from '#page/components/charts/useChartTheme.ts';
import { Skeleton } from '#page/components/Skeleton.tsx';
import { StatePanel } from '#page/components/StatePanel.tsx';
import { BillCard } from '#page/billParts/cards/BillCard.tsx';
import { BillCompositionBar } from '#page/billParts/cards/BillCompositionBar.tsx';
import { type BillType, billTypes, type OrderBucket } from './billTypes.ts';
import { nameText } from '#page/billParts/cards/nameText.ts';

interface OrderTypeCompositionProps {
  buckets: readonly OrderBucket[];
  currency: string;
  metric?: Metric;
  /** The cost has a part without a value, which isn't in the buckets. */
  assignedOnly?: boolean;
  /** A section of another card in place of a card. */
  embedded?: boolean;
  accountType?: string | undefined;
  loading?: boolean;
  error?: unknown;
  onRetry?: () => unknown;
}

/** How a cost splits into usage, subscriptions, refunds and whatever else the provider bills. */
export function OrderTypeComposition({
  buckets,
  currency,
  metric = 'payment',
  assignedOnly = false,
  embedded = false,
  accountType,
  loading = false,
  error,
  onRetry,
}: OrderTypeCompositionProps) {
  const { t } = useTranslation('bills');
  const { colors } = useChartTheme();
  const types = useMemo(() => billTypes(buckets, metric, colors), [buckets, metric, colors]);
  // The base of the shares leaves negative amounts out: with 90, 30 and -30 it is 120, not 90, so
  // the positive shares add up to 100%.
  const positive = types.reduce((sum, { amount }) => sum + Math.max(amount, 0), 0);

  const toRow = ({ type, amount, color }: BillType) => {
    // Without an account type there is no provider to look names up for, and the type itself
    // becomes the label.
    const known = accountType && nameText(`orderComposition.providers.${accountType}`, type);
    const label = known || type || t('common:unknown');
    const parts = [label];
    // A translated label is followed by the raw type, which keeps two types with the same label
    // apart. For the type "" this pushes an empty part, which the filter below takes out.
    if (label !== type) parts.push(type);
    parts.push(formatCurrency(amount, currency));
    // With 90, 30 and -30 this gives 75.0% and 25.0%; the -30 gets no share.
    if (amount > 0 && positive > 0) parts.push(`${((amount / positive) * 100).toFixed(1)}%`);
    return { key: type, label, amount, color, description: parts.filter(Boolean).join(' · ') };
  };

  let body: ReactNode;
  // Loading comes first, so a retry after a failure shows the skeleton and not the old error.
  if (loading) {
    body = (
      <output aria-busy aria-label={t('loading')} className="block">
        <Skeleton className="mb-2 h-1.5" />
        <Skeleton className="w-2/3" />
      </output>
    );
  } else if (error) {
    const title = t('common:state.loadFailed');
    body = <StatePanel variant="inline" kind="error" title={title} error={error} onRetry={onRetry} />;
  } else if (!types.length) body = <p className="text-caption text-muted-foreground">{t('orderComposition.empty')}</p>;
  else body = <BillCompositionBar rows={types.map(toRow)} currency={currency} />;

  const name = t('orderComposition.title');
  const title = assignedOnly ? `${name} · ${t('vt:assignedOnly')}` : name;
  // A card of its own brings its frame and heading; the embedded section must draw its rule and
  // heading itself.
  if (!embedded) {
    return (
      <BillCard title={title} className="h-full">
        <div className="px-4 pt-1 pb-4">{body}</div>
      </BillCard>
    );
  }
  return (
    <section aria-label={title} className="border-t border-rule px-4 py-3">
      <h3 className="mb-2 text-caption text-muted-foreground">{title}</h3>
      {body}
    </section>
  );
}
