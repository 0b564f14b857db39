import { ChartColumn, CircleDollarSign, Receipt, Tags, TicketPercent } from 'lucide-react';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { Granularity, Metric } from '#common/billRecords.ts';
import { formatCurrency } from '#common/money.ts';
import { percentText } from '#common/percentText.ts';
import { listUsageV1Span, type ServiceRecords } from '#page/api/billSpans.ts';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import { LoadingState } from '#page/components/LoadingState.tsx';
import { QueryErrorState } from '#page/components/QueryErrorState.tsx';
import { useToday } from '#page/components/useToday.ts';
import { RefreshFailure } from '#page/billParts/cards/RefreshFailure.tsx';
import { ChartCard } from './ChartCard.tsx';
import { PaymentDonut } from './PaymentDonut.tsx';
import { PaymentTrend } from './PaymentTrend.tsx';
import {
  buildBillSeries,
  buildUsageSeries,
  serviceCurrency,
  serviceDates,
  serviceTotals,
} from '#page/billParts/charts/serviceSeries.ts';
import { StatTile } from './StatTile.tsx';
import { UsageTrend } from './UsageTrend.tsx';

interface ChargeItemChartsProps {
  accountId: string;
  serviceName: string;
  granularity: Granularity;
  /** First and last day. */
  start: string;
  end: string;
  currency: string;
  metric?: Metric;
}

const MAX_USAGE_CHARTS = 12;
const NOTHING: ServiceRecords = { records: [], unposted: new Set() };

/** One service of an account: what it cost, and what for. */
export function ChargeItemCharts(props: ChargeItemChartsProps) {
  const { accountId, serviceName, granularity, start, end, metric = 'payment' } = props;
  const { t } = useTranslation('bills');
  const { data, loading, cause, error, refresh } = useAsyncData(
    () =>
      listUsageV1Span(
        accountId,
        {
          includes: { dimensions: [{ key: 'service', values: [serviceName] }] },
          toCurrency: props.currency,
          isResource: false,
        },
        start,
        end,
        granularity,
      ),
    [accountId, serviceName, granularity, start, end, props.currency],
    { enabled: accountId !== '' && serviceName !== '' },
  );
  const today = useToday();
  const dates = useMemo(() => serviceDates({ start, end }, granularity, today), [start, end, granularity, today]);
  const bills = useMemo(
    () => buildBillSeries(data ?? NOTHING, dates, serviceName, metric),
    [data, dates, serviceName, metric],
  );
  const usage = useMemo(() => buildUsageSeries(data ?? NOTHING, dates, serviceName), [data, dates, serviceName]);
  const totals = useMemo(() => serviceTotals(data?.records ?? [], serviceName), [data, serviceName]);
  const currency = useMemo(
    () => serviceCurrency(data?.records ?? [], serviceName, props.currency),
    [data, serviceName, props.currency],
  );

  if (loading) return <LoadingState label={t('loading')} className="min-h-[360px]" />;
  if (cause && !data) return <QueryErrorState error={cause} onRetry={refresh} />;

  const isPosted = dates.some(date => !data?.unposted.has(date));
  const money = (amount: number) => formatCurrency(isPosted ? amount : Number.NaN, currency);
  const discounted = totals.price > 0 && totals.invoice < totals.price;
  const metricLabel = t(metric === 'invoice' ? 'chargeItem.invoice' : 'chargeItem.payment');
  return (
    <div className="@container flex flex-col gap-3">
      <RefreshFailure error={error} onRetry={refresh} />
      <div className="grid gap-3 @min-[480px]:grid-cols-2 @min-[960px]:grid-cols-4">
        <StatTile
          icon={TicketPercent}
          tone="info"
          label={t('chargeItem.discountRate')}
          value={discounted ? percentText((Math.abs(totals.invoice) / totals.price) * 100) : '—'}
        />
        <StatTile icon={Receipt} label={t('chargeItem.invoice')} value={money(totals.invoice)} />
        <StatTile icon={Tags} tone="warning" label={t('chargeItem.coupon')} value={money(totals.coupon)} />
        <StatTile
          icon={CircleDollarSign}
          tone="success"
          emphasis
          label={t('chargeItem.payment')}
          value={money(totals.payment)}
        />
      </div>
      {bills.series.length === 0 ? (
        <div className="flex min-h-[300px] flex-col items-center justify-center gap-3 rounded-card border border-border bg-card px-6 text-center text-balance text-muted-foreground">
          <ChartColumn aria-hidden className="size-6" />
          <p className="max-w-md">{t(metric === 'invoice' ? 'chargeItem.noInvoiceData' : 'chargeItem.noData')}</p>
        </div>
      ) : (
        <div className="grid gap-3 @min-[640px]:grid-cols-2">
          <ChartCard
            title={`${serviceName} · ${t('chargeItem.billBreakdown')}`}
            description={t('chargeItem.itemCount', { count: bills.pieData.length })}
            badge={metricLabel}
          >
            <PaymentDonut data={bills.pieData} currency={currency} />
          </ChartCard>
          <ChartCard
            title={`${serviceName} · ${t('chargeItem.billTrend')}`}
            description={`${start} - ${end}`}
            badge={metricLabel}
          >
            <PaymentTrend data={bills.chartData} series={bills.series} currency={currency} />
          </ChartCard>
          {usage.slice(0, MAX_USAGE_CHARTS).map(item => (
            <ChartCard
              key={item.name}
              title={`${item.name} · ${t('chargeItem.usageTrend')}`}
              description={item.unit}
              height={240}
            >
              <UsageTrend item={item} timestamps={dates} />
            </ChartCard>
          ))}
        </div>
      )}
    </div>
  );
}
