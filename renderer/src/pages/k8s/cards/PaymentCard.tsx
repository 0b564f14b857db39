import { useTranslation } from 'react-i18next';
import { EPSILON, formatCurrency } from '#common/money.ts';
import { percentText } from '#common/percentText.ts';
import { DeltaBadge } from '#page/components/money/DeltaBadge.tsx';
import { MoneyAmount } from '#page/components/money/MoneyAmount.tsx';
import { Skeleton } from '#page/components/Skeleton.tsx';
import type { K8sCostTotals } from '../costTotals.ts';
import { OverviewCard } from '../OverviewCard.tsx';

interface PaymentCardProps {
  payment: number;
  prevTotal: number | undefined;
  totals: K8sCostTotals | undefined;
  loading: boolean;
  daily: boolean;
  currency: string;
}

/** Less than 0.05 % of the list price is no rate. */
const LEAST_RATE = 0.0005;

/** Reads "—". */
const UNKNOWN = { gross: Number.NaN, invoice: Number.NaN, coupon: Number.NaN };

/** What is due, and how it comes from the list price. */
export function PaymentCard({ payment, prevTotal, totals, loading, daily, currency }: PaymentCardProps) {
  const { t } = useTranslation('k8s');
  const { gross, invoice, coupon } = totals ?? UNKNOWN;
  const rate = gross > EPSILON ? Math.min(invoice / gross, 1) : 0;
  const rated = rate > LEAST_RATE;
  const money = (amount: number) => formatCurrency(amount, currency);
  const lines = [
    { sign: '', label: t('cost.listPrice'), value: money(gross) },
    ...(rated ? [{ sign: '×', label: t('cost.discountRate'), value: percentText(rate * 100), muted: true }] : []),
    { sign: rated ? '=' : '', label: t('cost.invoiceBill'), value: money(invoice) },
    { sign: '−', label: t('cost.deduction'), value: money(coupon) },
    { sign: '=', label: t('cost.payment'), value: money(payment), total: true },
  ];
  return (
    <OverviewCard
      title={t(daily ? 'cost.paymentDueDay' : 'cost.paymentDue')}
      aside={!loading && prevTotal !== undefined && <DeltaBadge curr={payment} prev={prevTotal} currency={currency} />}
    >
      {loading ? (
        <Skeleton className="my-1.5 h-6 w-1/2" />
      ) : (
        <MoneyAmount value={payment} currency={currency} size="lg" />
      )}
      <dl className="mt-auto flex flex-col gap-1.5 pt-4 text-caption">
        {loading
          ? [1, 2, 3, 4].map(line => <Skeleton key={line} className="my-1" />)
          : lines.map(({ sign, label, value, muted, total }) => (
              <div
                key={label}
                className={
                  total
                    ? 'mt-0.5 flex gap-2 border-t border-rule pt-1.5 font-semibold'
                    : 'flex gap-2 text-muted-on-shell'
                }
              >
                <span aria-hidden className="w-2 shrink-0 text-center text-muted-foreground">
                  {sign}
                </span>
                <dt className="min-w-0 flex-1 truncate">{label}</dt>
                <dd className={muted ? 'tnum text-muted-foreground' : 'tnum font-medium text-foreground'}>{value}</dd>
              </div>
            ))}
      </dl>
    </OverviewCard>
  );
}
