import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import type { Overview } from '#common/overview/overviewRecords.ts';
import { BriefMoney } from '#page/components/money/BriefMoney.tsx';
import { MoneyAmount } from '#page/components/money/MoneyAmount.tsx';
import { Skeleton } from '#page/components/Skeleton.tsx';
import type { useForecast } from './useBriefReads.ts';

interface BriefFiguresProps {
  overview: Overview;
  loading: boolean;
  failed: boolean;
  /** The account can tell of the period before. */
  previousSupported: boolean;
  forecast: ReturnType<typeof useForecast>;
}

/** What a period cost and will have cost. */
export function BriefFigures({ overview, loading, failed, previousSupported, forecast }: BriefFiguresProps) {
  const { t } = useTranslation('bills');
  const { meta, totals } = overview;
  const { currency } = meta;
  const isDaily = meta.granularity === 'daily';
  const known = !loading && !failed;
  const text = (key: string) => t(`billOverview.briefView.${key}`);
  const money = (amount: number) => <BriefMoney amount={amount} currency={currency} />;

  const comparison = !previousSupported ? (
    t('billOverview.monthlyOnly.previousUnavailable')
  ) : meta.mode === 'per-bucket' ? (
    <Small label={text('previousWhole')}>{meta.prevSpan ? money(totals.prevWhole) : '—'}</Small>
  ) : (
    <Small label={text('previous')}>{money(totals.prev)}</Small>
  );
  const peak = !forecast.isShown && totals.peak;
  return (
    <section
      aria-label={text('label')}
      className="grid min-h-[94px] min-w-0 auto-cols-fr grid-flow-col rounded-card border border-border bg-card py-3"
    >
      <Figure
        label={
          known
            ? t('billOverview.briefView.total', { count: meta.currBuckets, unit: text(isDaily ? 'days' : 'months') })
            : t('aiUsage.total')
        }
        value={failed || meta.noData ? null : totals.curr}
        currency={currency}
        loading={loading}
      >
        {known && comparison}
        {known && peak && (
          <Small label={`${text(isDaily ? 'peakDay' : 'peakMonth')} ${peak.ts}`}>{money(peak.v)}</Small>
        )}
      </Figure>
      {forecast.isShown && (
        <Figure
          label={text('forecast')}
          value={failed ? null : forecast.total}
          currency={currency}
          loading={loading}
          expected
        >
          {known &&
            (forecast.amount ? (
              <>
                <Small label={t('anomaly.chargeOnDemand')}>{money(forecast.amount.onDemand)}</Small>
                <Small label={t('anomaly.chargeSubscription')}>{money(forecast.amount.subscription)}</Small>
              </>
            ) : (
              t('subscriptionCalendar.estimateUnavailable')
            ))}
        </Figure>
      )}
    </section>
  );
}

interface FigureProps {
  label: string;
  value: number | null;
  currency: string;
  loading: boolean;
  expected?: boolean;
  children: ReactNode;
}

function Figure({ label, value, currency, loading, expected = false, children }: FigureProps) {
  return (
    <div className="min-w-0 border-rule px-4 not-first:border-l">
      <div className="truncate text-caption text-muted-foreground">{label}</div>
      <div className="flex h-8 items-center gap-1.5">
        {loading ? (
          <Skeleton className="h-6 w-32" />
        ) : value === null ? (
          <span className="text-[28px] leading-tight font-semibold text-muted-foreground">{'—'}</span>
        ) : (
          <>
            {expected && <span className="text-[26px] leading-tight text-muted-foreground">{'≈'}</span>}
            <MoneyAmount value={value} currency={currency} size="lg" compactAmounts />
          </>
        )}
      </div>
      <div className="flex min-h-4 flex-wrap gap-x-4 text-caption text-muted-foreground">{children}</div>
    </div>
  );
}

function Small({ label, children }: { label: string; children: ReactNode }) {
  return (
    <span className="whitespace-nowrap">
      {`${label} `}
      <span className="font-medium text-foreground">{children}</span>
    </span>
  );
}
